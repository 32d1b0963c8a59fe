using System.Numerics;
using Tallowmere.App;
using Tallowmere.Board;
using Tallowmere.HUD;
using Tallowmere.Rules.Runtime;
using Tallowmere.Rules.Runtime.Statements;
using Tallowmere.UI;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Motion;
using Tallowmere.UI.Pictures;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.Levels.Play.Moments;

/// <summary>Starts the moments of a level, and holds what they need of its screen.</summary>
public sealed class LevelMoments : Component
{
    /// <summary>Only one word burns at a time. The one before lands within so many milliseconds.</summary>
    const float MakesWayWithin = 60;

    /// <summary>Where moments are drawn, and below that the pictures of tiles that the rules have removed already.</summary>
    [Cloned] internal MomentLayer _layer = null!;
    [Cloned] internal SceneObject _pieces = null!;

    /// <summary>The place between header and ribbon where words burn: the line on which they stand.</summary>
    [Cloned] internal Transform _sky = null!;
    [Cloned] internal WordRibbon _ribbon = null!;
    [Cloned] internal LandingCounter _score = null!, _depth = null!;
    [Cloned] internal BoardFrame _board = null!;
    [Cloned] internal CounterTextController _left = null!;
    [Cloned] internal MakesWay _header = null!;
    [Cloned] internal SpellbookIcon _book = null!;

    readonly List<TileController> word = [];
    readonly List<FallingTile> falling = [];
    GameState? state;
    GoldWord? next;
    AcceptedWord? burning;
    Notice? notice;
    Savings? savings;
    Vector2? wonAt;
    int worth;

    public MomentLayer Layer => _layer;

    public LandingCounter Score => _score;

    /// <summary>What has been dug out.</summary>
    public LandingCounter Depth => _depth;

    public WordRibbon Ribbon => _ribbon;

    public BoardFrame Board => _board;

    /// <summary>The number of words or seconds that are left.</summary>
    public Transform Left => _left.Transform;

    /// <summary>Whether the level counts how deep something has fallen.</summary>
    public bool CountsDepth => _depth.Object.IsActive;

    /// <summary>Whether a won level still shows its header, where the purse will come.</summary>
    public bool KeepsHeader { get; private set; }

    internal Savings Savings => savings ??= new(_score, _left);

    /// <summary>The line on which a word in the sky stands, in the layer's units. Where the board has scrolled, the ribbon lies higher, and leaves less room.</summary>
    public Vector2 Sky
    {
        get
        {
            var usual = _layer.PlaceOf(_sky);
            return usual with { Y = Math.Min(usual.Y, _layer.PlaceOf(_ribbon.Transform).Y - 141) };
        }
    }

    /// <summary>How much larger words burn than in a window of 9:16.</summary>
    internal float WordGrowth => 1 + .3f * TallWindow.ShareOf(_layer.Transform.Size.Y);

    /// <summary>Follows the tiles of a level that begins.</summary>
    public void Setup(GameState state)
    {
        Forget();
        this.state = state;
        state.TileChanged += OnTileChanged;
        Savings.Reset();
        wonAt = null;
    }

    /// <summary>Finds out what the rules have done by themselves. Call it in every frame before the header is updated.</summary>
    public void FollowRules() => Savings.Look();

    /// <summary>The middle of a cell of the board, in the layer's units.</summary>
    public Vector2 PlaceOf(int x, int y) => _layer.PlaceOf(_board.Grid.Transform, _board.Grid.GetArea(x, y, 1, 1).Center);

    /// <summary>Paints the picture of a word while it is still in the ribbon.</summary>
    public void Prepare(string letters, int worth)
    {
        if (next?.Letters == letters && next.Worth == worth) return;
        next?.Dispose();
        next = new(letters, worth, WordGrowth);
        next.PaintAhead(Object);
    }

    /// <summary>Remembers the tiles of a word. Call it before the rules change them.</summary>
    public void Take(List<TileObject> tiles)
    {
        word.Clear();
        foreach (var tile in tiles)
            if (tile.GetTileController() is TileController view) word.Add(view);
    }

    /// <summary>Prepares for the word that was taken. Call it before the rules count it, since they may end the level at once.</summary>
    public void Expect()
    {
        if (word.Count == 0) return;
        worth = Selection.Score([.. word.Select(static view => view.tileObject!)]);
        Savings.Expect(worth, words: 1);
        wonAt = _layer.PlaceOf(word[^1].Transform);
    }

    /// <summary>The word that was expected did not count.</summary>
    public void Withdraw()
    {
        if (word.Count > 0) Savings.Expect(-worth, words: -1);
    }

    /// <summary>The word that was expected has counted.</summary>
    public void Accept()
    {
        if (word.Count == 0) return;
        Prepare(string.Concat(word.Select(static view => view.tileObject!.GetCharacter())), worth);
        Hint?.End();
        burning?.Land(MakesWayWithin);
        _layer.Play(burning = new(this, next!, word));
        next = null;   // the moment disposes of it
    }

    /// <summary>The letters that were taken are no word.</summary>
    /// <param name="isKnown">Whether they are a word that has counted before.</param>
    public void Refuse(bool isKnown)
    {
        if (word.Count > 0) _layer.Play(new RefusedWord(this, word, isKnown));
    }

    /// <summary>The hint that is lit, or whose light still flies; null when there was none.</summary>
    internal HintedWord? Hint { get; private set; }

    /// <summary>Starts a hint in place of the one before. Its letters are added as the light reaches them.</summary>
    internal HintedWord BeginHint()
    {
        Hint?.End();
        _layer.Play(Hint = new(_board.Tray));
        return Hint;
    }

    /// <summary>A firefly has reached a tile, whose letter is worth more from now on.</summary>
    public void Multiply(TileController tile) => _layer.Play(new MultipliedTile(tile));

    /// <summary>Tips the flask out of which the fireflies come.</summary>
    public void Tip(SceneObject flask)
    {
        const float angle = -18;
        if (!flask.Transform.LocalAngle.Equals(0) || Scene.Tweens.IsRunning(flask.Transform)) return;   // the first of them has tipped it
        new Sequence(flask.Transform).Append(flask.Transform.RotateTo(angle, .1f)).Append(flask.Transform.RotateTo(0, .16f).Ease(Ease.InOutQuad));
    }

    /// <summary>Paints the golden "+10" of points that fly to the score. Whoever asks for it disposes of it.</summary>
    internal WaxPicture PaintPoints(int points)
    {
        var sum = new WaxPicture(FormattableString.Invariant($"+{points}"), 92, Theme.GoldTop, Color.Hex("#ffb844"));
        sum.PaintAhead(Object);
        return sum;
    }

    /// <summary>Draws light along the rim of the board's tray.</summary>
    internal void DrawRim(Painter painter, float opacity)
    {
        var (size, middle) = (_board.Tray.Size / 2, _layer.PlaceOf(_board.Tray));
        MomentArt.DrawTrayRim(painter, new(middle.X - size.X, middle.Y - size.Y, middle.X + size.X, middle.Y + size.Y), opacity);
    }

    // ---- Short texts ----

    /// <summary>Whether a word burns where texts are read.</summary>
    public bool IsSkyTaken => burning is { HasLanded: false };

    /// <summary>The middle of a line of text in the sky, above the ribbon. Where the board has scrolled, it lies beside the spellbook, and makes room for that.</summary>
    /// <param name="width">The width of its chip.</param>
    internal Vector2 PlaceNotice(float width)
    {
        const float gap = 16;
        var sky = Sky;
        var place = sky with { Y = Math.Min(sky.Y + 56, _layer.PlaceOf(_ribbon.Transform).Y - 118) };
        if (!_book.Object.IsActive) return place;
        var (book, radius) = (_layer.PlaceOf(_book.Transform), _book.Transform.Size.X / 2);
        var aside = Math.Max(0, book.X + radius + gap + width / 2 - place.X);
        var beside = Math.Clamp((book.Y + radius + gap - (place.Y - NoticeArt.Height / 2)) / gap, 0, 1);   // it glides as the board scrolls
        return place with { X = place.X + aside * beside };
    }

    /// <summary>Shows a text in the sky, in place of the one before.</summary>
    /// <param name="text">What it says.</param>
    /// <param name="world">Where in the world something happened.</param>
    internal Notice Tell(string text, Vector3 world)
    {
        if (notice is { IsOver: false }) notice.Land(within: 0);
        _layer.Play(notice = new(this, text, _layer.PlaceOf(world)));
        return notice;
    }

    /// <summary>Lets a text fly into the spellbook, if its button is there.</summary>
    internal void LeadToBook(Notice told)
    {
        if (_book.Object.IsActive) told.LeadTo(_book);
    }

    // ---- The end of the level ----

    /// <summary>The rules have ended the level. When it is won, the header stays until all points are there.</summary>
    public void gameOver((int Won, bool BestScore, bool BestStars) result)
    {
        Savings.Look();
        KeepsHeader = result.Won >= 1;
        notice?.LeaveWithin(KeepsHeader ? LastWord.HeaderLeaves - Notice.Flight : 0);   // the spellbook leaves with the header
        if (KeepsHeader) _layer.Play(new LastWord(this, falling is [.., { IsOver: false } last] ? last.Ground : wonAt ?? _layer.PlaceOf(_board.Tray), Savings.Take()));
        else
        {
            Savings.Release();
            _header.Leave();
        }
    }

    /// <summary>Makes room for the purse.</summary>
    internal void ClearHeader()
    {
        KeepsHeader = false;
        if (!Object.IsActive) return;
        _header.Leave();
        AppManager.singleton.UIManager.UpdateHudVisibility();
    }

    // ---- What falls ----

    /// <summary>Tiles were removed: some of those above may fall now.</summary>
    public void LookForFalls()
    {
        for (var x = 0; x < state?.sizeX; x++)
            for (var y = 0; y < state.sizeY - 1; y++)
                if (state.GetTile(x, y + 1).GetCharacter() == FallingTile.Gap && state.GetTile(x, y).GetTileController() is TileController { gravity: true } view) Follow(view);
    }

    /// <summary>The rules let an item fly out of a treasure. That lands first, since it is still seen above the ground.</summary>
    /// <returns>How the item flies out, and seconds until then.</returns>
    internal (IItemFlyOutStyle Style, float After) TakeUp(TileController treasure) => Follow(treasure).TakeUp();

    void OnTileChanged(int x, int y, TileObject? previous, TileObject placed)
    {
        if (placed.GetTileController() is TileController { gravity: true } view) Follow(view);
    }

    FallingTile Follow(TileController view)
    {
        falling.RemoveAll(static fall => fall.IsOver);
        if (falling.Find(fall => fall.View == view) is { } known) return known;
        var begun = new FallingTile(this, state!, view);
        falling.Add(begun);
        _layer.Play(begun);
        return begun;
    }

    void Forget() => state?.TileChanged -= OnTileChanged;

    /// <summary>Moves a removed tile's picture above the board, and returns it.</summary>
    internal SceneObject? Keep(TileController view) => view.HandOver(_pieces);

    protected override void OnDestroyed()
    {
        Forget();
        next?.Dispose();
    }
}
