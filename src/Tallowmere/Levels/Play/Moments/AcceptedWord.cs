using System.Numerics;
using Tallowmere.Board;
using Tallowmere.UI.Motion;
using Tallowmere.UI.Pictures;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.Levels.Play.Moments;

/// <summary>
/// The animation of an accepted word. The word rises from the ribbon to the area above it (the "sky") and lights up, while its tiles flash in order and
/// their points fly to it. Then it flies to the score.
/// </summary>
sealed class AcceptedWord : Moment
{
    /// <summary>How long points hop out of a tile, in milliseconds.</summary>
    const float Hop = 80;
    /// <summary>How long the word rises, in milliseconds.</summary>
    const float Rise = 160;
    /// <summary>Milliseconds from the flash of a removed tile until it breaks.</summary>
    const float BreaksAfter = 90;

    /// <summary>How long a tile flashes and hops, in milliseconds.</summary>
    const float Flash = 220;
    /// <summary>How high a tile hops, in units.</summary>
    const float HopHeight = 14;
    /// <summary>How much larger a tile is at the top of its hop, as a share of its size.</summary>
    const float HopGrowth = .08f;
    /// <summary>How much larger the tile's badge is at the top of the hop, as a share of its size.</summary>
    const float BadgeGrowth = .4f;

    /// <summary>Times, in milliseconds, and effects that depend on the length of the word.</summary>
    /// <param name="Whole">The longest time from the first tile's flash to the last one's. Two flashes are never more than 40 apart.</param>
    /// <param name="Fly">How long points fly to the word.</param>
    /// <param name="Rest">How long the word waits when all points have reached it.</param>
    /// <param name="Home">How long the word flies to the score.</param>
    /// <param name="Swelling">How long the score swells.</param>
    /// <param name="Sparks">The number of sparks from each tile.</param>
    /// <param name="IsLarge">Whether the board glows, and rays of light appear behind the word.</param>
    readonly record struct Style(float Whole, float Fly, float Rest, float Home, float Swelling, int Sparks, bool IsLarge = false);

    static readonly Style small = new(120, 120, 0, 140, 100, 3);
    static readonly Style usual = new(180, 180, 0, 160, 100, 5);
    static readonly Style large = new(280, 220, 120, 180, 80, 7, IsLarge: true);

    readonly LevelMoments level;
    readonly WordPictures word;
    readonly Letter[] letters;
    readonly Style style;
    /// <summary>The light over the board; null unless the word is long.</summary>
    readonly BoardLight? light;

    /// <summary>Milliseconds from the start until the last tile flashes.</summary>
    readonly float last;
    /// <summary>Milliseconds from the start until the word leaves for the score.</summary>
    float leaves;
    /// <summary>Milliseconds from the start until the word arrives at the score.</summary>
    float home;
    bool hasLanded;

    /// <summary>The position of the word in the ribbon, in the layer's units.</summary>
    readonly Vector2 ribbon;
    /// <summary>The position of the word's points in the ribbon, in the layer's units.</summary>
    readonly Vector2 chip;
    /// <summary>The position of the score, in the layer's units.</summary>
    readonly Vector2 score;
    /// <summary>The position of the word in the sky, in the layer's units. It changes while the board scrolls.</summary>
    Vector2 sky;
    /// <summary>The scale of the word in the sky. It changes while the board scrolls.</summary>
    float scale;

    /// <summary>Call it when the rules have counted the word. The animation disposes of <paramref name="word"/> at its end.</summary>
    public AcceptedWord(LevelMoments level, WordPictures word, List<TileController> tiles)
    {
        (this.level, this.word) = (level, word);
        style = tiles.Count switch { < 5 => small, < 7 => usual, _ => large };
        if (tiles.Exists(static view => view.IsGone)) style = style with { Sparks = small.Sparks };   // removed tiles also crumble, so they need fewer sparks
        var step = Math.Min(40, style.Whole / Math.Max(1, tiles.Count - 1));
        letters = [.. tiles.Select((view, place) => new Letter(level, view, place * step))];
        foreach (var letter in letters) letter.View.BeginPoses(this, TileController.ColorState.VALID);
        last = letters[^1].Start;
        leaves = last + 20 + Hop + style.Fly + style.Rest;
        home = leaves + style.Home;
        if (style.IsLarge) light = new(level, letters[^1].Place);
        (ribbon, chip) = (level.Layer.PlaceOf(level.Ribbon.WordPlace) + new Vector2(0, 26), level.Layer.PlaceOf(level.Ribbon.WorthPlace) + new Vector2(0, 21));
        score = level.Layer.PlaceOf(level.Score.Transform);
        FindPlace();
        level.Score.Hold(word.Worth);
        level.Ribbon.ShowGoalAgain();
    }

    /// <summary>Whether the word has reached the score, which shows its points now.</summary>
    public bool HasLanded => hasLanded;

    Vector2 SumPlace => sky + new Vector2(0, SumOffset * scale);

    /// <summary>The distance between the baselines of the word and its points at full size.</summary>
    float SumOffset => 96 * level.WordGrowth;

    /// <summary>How much higher a long word is shown, at full size.</summary>
    float Raise => style.IsLarge ? 16 : 0;

    void FindPlace()
    {
        const float capitals = .76f;   // the height of the letters with their edge, relative to the font size
        const float edge = 8;   // the edge of the points, in units
        (sky, scale) = level.PlaceWord(above: Raise + capitals * word.Size, below: SumOffset + edge);
    }

    public override void Complete(float within)
    {
        (leaves, home) = (Math.Min(leaves, Now), Math.Min(home, Now + within));
        if (within > 0) return;
        Finish();
        light?.Show(float.MaxValue);
        foreach (var letter in letters)
        {
            letter.Piece.OrNull()?.Destroy();
            letter.View.Pose(this, default);
        }
    }

    protected override void Update()
    {
        if (Now < leaves) FindPlace();
        foreach (var letter in letters)
        {
            PlayEffects(letter);
            Pose(letter);
        }
        if (light is not null)
        {
            if (Reaches(last))
            {
                light.Begin();
                level.Layer.PlaySound("e_sfx_word_long");
            }
            light.Show(Now - last);
        }
        if (Now >= home) OnArrived();
        IsOver = hasLanded && (light is null || light.IsOver) && Now > last + 300;
    }

    /// <summary>Plays the effects of a tile when their time has come: sparks, and crumbs if the rules have removed the tile.</summary>
    void PlayEffects(Letter letter)
    {
        if (Reaches(letter.Start))
            level.Layer.Particles.Burst(letter.Place, style.Sparks, size: 15 * letter.Scale, spread: 56 * letter.Scale);
        if (letter.Piece is null || !Reaches(letter.Start + BreaksAfter)) return;
        letter.Piece.Destroy();
        level.Layer.Particles.Crumble(letter.Place, letter.Scale);
        level.Layer.PlaySound("e_sfx_crumble");
    }

    /// <summary>Sets the pose of a tile: it hops while it flashes, and then loses the look of a selected letter.</summary>
    void Pose(Letter letter)
    {
        var hop = letter.HopAt(Now);
        if (letter.Piece is null) letter.View.Pose(this, new(HopHeight * letter.Scale * hop, HopGrowth * hop, 1 - Share(letter.Start + 140, 160), BadgeGrowth: BadgeGrowth * hop));
        else if (letter.Piece.Exists()) letter.Rise(HopHeight * letter.Scale * hop, 1 + HopGrowth * hop);
    }

    void OnArrived()
    {
        if (hasLanded) return;
        Finish();
        level.Layer.PlaySound("e_sfx_coin_land");
        level.Layer.Particles.Burst(score, 10, speed: 260, life: 320, size: 6, gravity: 300, spread: 40);
    }

    void Finish()
    {
        if (hasLanded) return;
        hasLanded = true;
        level.Score.Release(word.Worth, style.Swelling);
        word.Dispose();
    }

    // ---- Drawing ----

    protected internal override void Draw(Painter painter)
    {
        light?.Draw(painter);
        foreach (var letter in letters) DrawFlash(painter, letter);
        if (hasLanded) return;
        DrawWord(painter);
        foreach (var letter in letters) DrawPoints(painter, letter);
    }

    void DrawFlash(Painter painter, Letter letter)
    {
        var since = Now - letter.Start;
        if (since is <= 0 or > Flash || letter.Piece is not null && since > BreaksAfter) return;
        painter.Draw(MomentArt.Flash, letter.Place.X, letter.Place.Y - HopHeight * letter.Scale * letter.HopAt(Now), letter.Scale, 0, FlashStrength(since, 40, 180));
    }

    void DrawWord(Painter painter)
    {
        float up = Ease.OutCubic.At(Share(0, Rise)), go = Ease.InQuad.At(Math.Clamp((Now - leaves) / (home - leaves), 0, 1)), lit = Share(0, last + 40);
        var (at, sum) = (Vector2.Lerp(ribbon, sky - new Vector2(0, Raise * scale), up), Vector2.Lerp(chip, SumPlace, up));
        if (style.IsLarge && Now > last && !Painter.DrawsInMemory)
            painter.Draw(MomentArt.Rays, sky.X, sky.Y, 1, -Now * .016f, .5f * Hill(Share(last, home - last)));
        var shrinks = float.Lerp(1, .3f, go);
        painter.Draw(MomentArt.WordLight, at.X, at.Y - 30, 1, 0, .55f * lit * (1 - go));

        var swell = 1f;
        foreach (var letter in letters) swell += .08f * Hill(Share(letter.Start + 20 + Hop + style.Fly, 90));
        var place = Fly(painter, sum, go);
        word.DrawSum(painter, place.X, place.Y, float.Lerp(44, word.SumSize * scale, up) * swell * shrinks);
        place = Fly(painter, at, go);
        word.Draw(painter, place.X, place.Y, float.Lerp(76, word.Size * scale, up) * shrinks, lit);
    }

    /// <summary>Draws the tail of something on its way to the score, and returns its position.</summary>
    Vector2 Fly(Painter painter, Vector2 from, float share)
    {
        if (share <= 0) return from;
        var (over, to) = (new Vector2(from.X - 60, (from.Y + score.Y) / 2 - 60), score + new Vector2(0, 14));
        var place = Arc(from, over, to, share);
        MomentArt.DrawTail(painter, MomentArt.GoldTail, Arc(from, over, to, share * .55f), place, 50);
        return place;
    }

    /// <summary>Draws the points of a letter, which hop out of the tile's corner and fly to the word.</summary>
    void DrawPoints(Painter painter, Letter letter)
    {
        var since = Now - letter.Start - 20;
        if (since <= 0 || since >= Hop + style.Fly || letter.Points < 1 || Now > leaves) return;
        Vector2 from = letter.Place + new Vector2(42, 36) * letter.Scale, top = from - new Vector2(0, 64), to = SumPlace - new Vector2(0, 28);
        Vector2 over = new(float.Lerp(top.X, to.X, .2f), float.Lerp(top.Y, to.Y, .75f));
        float hop = Ease.OutQuad.At(since / Hop), fly = Ease.InQuad.At((since - Hop) / style.Fly);
        var at = fly > 0 ? Arc(top, over, to, fly) : Vector2.Lerp(from, top, hop);
        if (fly > 0) MomentArt.DrawTail(painter, MomentArt.MintTail, Arc(top, over, to, fly * .6f), at, 40);
        painter.Draw(MomentArt.MintLight, at.X, at.Y - 16, 1, 0, .7f);
        MomentArt.Points(letter.Points).Draw(painter, at.X, at.Y, float.Lerp(30, 80, hop));
    }

    /// <summary>A tile of the word.</summary>
    sealed class Letter
    {
        readonly Vector2 pieceAt;

        public Letter(LevelMoments level, TileController view, float start)
        {
            (View, Start, Points) = (view, start, view.tileObject!.GetCalculatedScore());
            (Place, Scale) = (level.Layer.PlaceOf(view.Transform), view.RelativeSize);
            if (!view.IsGone || level.Keep(view) is not { } piece) return;
            (Piece, pieceAt) = (piece, piece.Transform.AnchoredPosition);
        }

        public TileController View { get; }

        /// <summary>When the tile flashes, in milliseconds.</summary>
        public float Start { get; }

        public int Points { get; }

        public Vector2 Place { get; }

        /// <summary>The size of the tile as a share of the usual one.</summary>
        public float Scale { get; }

        /// <summary>The pictures of a tile that the rules have removed, which are shown until it breaks; null if the tile stays on the board.</summary>
        public SceneObject? Piece { get; }

        /// <summary>How high the tile is in its hop, from 0 to 1.</summary>
        public float HopAt(float now) => Hill(Math.Clamp((now - Start) / Flash, 0, 1));

        /// <summary>Moves and scales the pictures of a removed tile.</summary>
        public void Rise(float height, float size)
        {
            Piece!.Transform.AnchoredPosition = pieceAt + new Vector2(0, height);
            Piece.Transform.LocalScale = new(size);
        }
    }
}
