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

/// <summary>Starts the moments (short animations) of a level, and gives them access to the parts of its screen.</summary>
public sealed class LevelMoments : Component
{
    /// <summary>
    /// The milliseconds within which the animation of an accepted word must end when the next word is accepted, because only one is shown at a time.
    /// </summary>
    const float MakesWayWithin = 60;

    /// <summary>The layer on which moments are drawn.</summary>
    [Cloned] internal MomentLayer _layer = null!;

    /// <summary>The parent for the pictures of tiles that the rules have removed.</summary>
    [Cloned] internal SceneObject _pieces = null!;

    /// <summary>The baseline of accepted words, in the area between the header and the ribbon (the "sky").</summary>
    [Cloned] internal Transform _sky = null!;

    [Cloned] internal WordRibbon _ribbon = null!;
    [Cloned] internal LandingCounter _score = null!, _depth = null!;
    [Cloned] internal BoardFrame _board = null!;
    [Cloned] internal CounterTextController _left = null!;
    [Cloned] internal SlidesAway _header = null!;
    [Cloned] internal SpellbookIcon _book = null!;

    readonly List<TileController> word = [];
    readonly List<FallingTile> falling = [];
    GameState? state;
    WordPictures? preparedWord;
    AcceptedWord? acceptedWord;
    Notice? notice;
    BonusPoints? bonuses;
    Vector2? wonAt;
    int worth;

    public MomentLayer Layer => _layer;

    public LandingCounter Score => _score;

    /// <summary>The counter of treasures that were dug out, or of the orb's depth.</summary>
    public LandingCounter Depth => _depth;

    public WordRibbon Ribbon => _ribbon;

    public BoardFrame Board => _board;

    /// <summary>The object that shows the number of words or seconds that are left.</summary>
    public Transform Left => _left.Transform;

    /// <summary>Whether the level shows the <see cref="Depth"/> counter.</summary>
    public bool CountsDepth => _depth.Object.IsActive;

    /// <summary>Whether a level that has ended still shows its header. The head-up display takes its place only afterwards.</summary>
    public bool KeepsHeader { get; private set; }

    internal BonusPoints BonusPoints => bonuses ??= new(_score, _left);

    /// <summary>
    /// Returns where an accepted word is shown between the header and the ribbon: its baseline, in the layer's units, and its scale. When the board has
    /// scrolled, the ribbon is higher, and the word has to be smaller.
    /// </summary>
    /// <param name="above">How far the word extends above its baseline at full size.</param>
    /// <param name="below">How far its points extend below that.</param>
    internal (Vector2 Place, float Scale) PlaceWord(float above, float below)
    {
        const float gap = 10, headerHeight = 88;
        var (usual, top, bottom) = (_layer.PlaceOf(_sky), _layer.PlaceOf(_header.Transform).Y + headerHeight / 2 + gap, _layer.PlaceOf(_ribbon.Transform).Y - _ribbon.Transform.Size.Y / 2 - gap);
        var scale = Math.Min(1, (bottom - top) / (above + below));
        return (usual with { Y = Math.Min(usual.Y, bottom - below * scale) }, scale);
    }

    /// <summary>The size of accepted words relative to that in a window of 9:16.</summary>
    internal float WordGrowth => 1 + .3f * TallWindow.ShareOf(_layer.Transform.Size.Y);

    /// <summary>Starts to observe the tiles of a new level.</summary>
    public void Setup(GameState state)
    {
        StopObserving();
        this.state = state;
        state.TileChanged += OnTileChanged;
        BonusPoints.Reset();
        wonAt = null;
    }

    /// <summary>Checks whether the rules have given points without a spelled word. Call it in every frame, before the header is updated.</summary>
    public void DetectBonusPoints() => BonusPoints.Look();

    /// <summary>Returns the centre of a cell of the board, in the layer's units.</summary>
    public Vector2 PlaceOf(int x, int y) => _layer.PlaceOf(_board.Grid.Transform, _board.Grid.GetArea(x, y, 1, 1).Center);

    /// <summary>Paints the pictures of a valid word in advance, while it is still in the ribbon.</summary>
    public void Prepare(string letters, int worth)
    {
        if (preparedWord?.Letters == letters && preparedWord.Worth == worth) return;
        preparedWord?.Dispose();
        preparedWord = new(letters, worth, WordGrowth);
        preparedWord.PaintAhead(Object);
    }

    /// <summary>Submits a word to the rules, and starts its animation if they accept it.</summary>
    /// <param name="tiles">The tiles of the word.</param>
    /// <param name="submit">Runs the rules, and returns whether they have accepted the word.</param>
    public void Submit(List<TileObject> tiles, Func<bool> submit)
    {
        Take(tiles);
        Expect();
        if (submit()) Accept();
        else UndoExpect();
    }

    /// <summary>Stores the selected tiles for the animation that follows. Call it before the rules deselect or change them.</summary>
    public void Take(List<TileObject> tiles)
    {
        word.Clear();
        foreach (var tile in tiles)
            if (tile.GetTileController() is TileController view) word.Add(view);
    }

    /// <summary>
    /// Announces the points of the stored word, so that they are not taken for points without a word. Call it before the rules count the word, since they
    /// may end the level at once.
    /// </summary>
    void Expect()
    {
        if (word.Count == 0) return;
        worth = Selection.Score([.. word.Select(static view => view.tileObject!)]);
        BonusPoints.Expect(worth, words: 1);
        wonAt = _layer.PlaceOf(word[^1].Transform);
    }

    /// <summary>Undoes <see cref="Expect"/>, because the rules have not accepted the word.</summary>
    void UndoExpect()
    {
        if (word.Count > 0) BonusPoints.Expect(-worth, words: -1);
    }

    /// <summary>Starts the animation of the stored word, which the rules have accepted.</summary>
    void Accept()
    {
        if (word.Count == 0) return;
        Prepare(string.Concat(word.Select(static view => view.tileObject!.GetCharacter())), worth);
        Hint?.End();
        acceptedWord?.Complete(MakesWayWithin);
        if (notice is { IsWaiting: false }) notice.EndWithin(0);   // the word needs its place; a text that waits appears after the word
        _layer.Play(acceptedWord = new(this, preparedWord!, word));
        preparedWord = null;   // the moment disposes of it
    }

    /// <summary>Starts the animation of the stored letters, which are not a word that counts.</summary>
    /// <param name="isKnown">Whether they are a word that was counted before.</param>
    public void Refuse(bool isKnown)
    {
        if (word.Count > 0) _layer.Play(new RefusedWord(this, word, isKnown));
    }

    /// <summary>The last hint, which may have ended; null if there was none.</summary>
    internal HintedWord? Hint { get; private set; }

    /// <summary>Starts a hint and ends the previous one. The caller adds the letters as the light reaches them.</summary>
    internal HintedWord BeginHint()
    {
        Hint?.End();
        _layer.Play(Hint = new(_board.Tray));
        return Hint;
    }

    /// <summary>Starts the animation of a tile's new multiplier, when the firefly that brings it has arrived.</summary>
    public void Multiply(TileController tile) => _layer.Play(new MultipliedTile(tile));

    /// <summary>Tilts the flask from which the fireflies come.</summary>
    public void TiltFlask(SceneObject flask)
    {
        const float angle = -18;
        if (!flask.Transform.LocalAngle.Equals(0) || Scene.Tweens.IsRunning(flask.Transform)) return;   // another firefly has tilted it already
        new Sequence(flask.Transform).Append(flask.Transform.RotateTo(angle, .1f)).Append(flask.Transform.RotateTo(0, .16f).Ease(Ease.InOutQuad));
    }

    /// <summary>Paints the text of points that fly to the score, such as "+10". The caller has to dispose of it.</summary>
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

    /// <summary>Whether an accepted word is shown in the area for short texts.</summary>
    public bool IsSkyTaken => acceptedWord is { HasLanded: false };

    /// <summary>
    /// Returns the centre of a short text above the ribbon, in the layer's units. When the board has scrolled, there is less room, and the text moves
    /// aside for the spellbook's button.
    /// </summary>
    /// <param name="width">The width of the text's chip.</param>
    internal Vector2 PlaceNotice(float width)
    {
        const float gap = 16;
        var sky = _layer.PlaceOf(_sky);
        var place = sky with { Y = Math.Min(sky.Y + 56, _layer.PlaceOf(_ribbon.Transform).Y - 118) };
        if (!_book.Object.IsActive) return place;
        var (book, radius) = (_layer.PlaceOf(_book.Transform), _book.Transform.Size.X / 2);
        var aside = Math.Max(0, book.X + radius + gap + width / 2 - place.X);
        var beside = Math.Clamp((book.Y + radius + gap - (place.Y - NoticeArt.Height / 2)) / gap, 0, 1);   // changes gradually as the board scrolls
        return place with { X = place.X + aside * beside };
    }

    /// <summary>Shows a short text above the ribbon, in place of the previous one.</summary>
    /// <param name="text">The text.</param>
    /// <param name="world">The world position of what the text is about.</param>
    internal Notice Tell(string text, Vector3 world)
    {
        if (notice is { IsOver: false }) notice.Complete(within: 0);
        _layer.Play(notice = new(this, text, _layer.PlaceOf(world)));
        return notice;
    }

    /// <summary>Makes a text fly into the spellbook's button at its end, if that is shown.</summary>
    internal void FlyToSpellbook(Notice told)
    {
        if (_book.Object.IsActive) told.FlyTo(_book);
    }

    // ---- The end of the level ----

    /// <summary>
    /// Called when the rules have ended the level. After a win, the header stays until all points have reached it, and after a loss until the last word
    /// has.
    /// </summary>
    public void gameOver((int Won, bool BestScore, bool BestStars) result)
    {
        BonusPoints.Look();
        var hasWon = result.Won >= 1;
        KeepsHeader = true;
        notice?.EndWithin(hasWon ? WonLevel.HeaderSlidesAt - Notice.Flight : 0);   // the spellbook leaves with the header
        if (hasWon) _layer.Play(new WonLevel(this, falling is [.., { IsOver: false } last] ? last.Ground : wonAt ?? _layer.PlaceOf(_board.Tray), BonusPoints.Take()));
        else
        {
            BonusPoints.Release();
            _layer.Play(new LostLevel(this));
        }
    }

    /// <summary>Slides the header away and lets the head-up display take its place.</summary>
    internal void ClearHeader()
    {
        KeepsHeader = false;
        if (!Object.IsActive) return;
        _header.SlideOut();
        AppManager.singleton.UIManager.UpdateHudVisibility();
    }

    // ---- Falling tiles ----

    /// <summary>Starts the animations of tiles that can fall now, because tiles below them were removed.</summary>
    public void StartFalls()
    {
        for (var x = 0; x < state?.sizeX; x++)
            for (var y = 0; y < state.sizeY - 1; y++)
                if (state.GetTile(x, y + 1).GetCharacter() == FallingTile.Gap && state.GetTile(x, y).GetTileController() is TileController { gravity: true } view) Follow(view);
    }

    /// <summary>Called when the rules let an item fly out of a treasure. The treasure has to land first, since it is still shown above the ground.</summary>
    /// <returns>How the item flies out, and the seconds until then.</returns>
    internal (IItemFlyOutStyle Style, float After) PrepareRemoval(TileController treasure) => Follow(treasure).PrepareRemoval();

    void OnTileChanged(int x, int y, TileObject? previous, TileObject placed)
    {
        if (placed.GetTileController() is TileController { gravity: true } view) Follow(view);
    }

    /// <summary>Returns how many treasures that lie side by side to the right of a column send off their points now.</summary>
    internal int CountPointsBeside(int column)
    {
        foreach (var fall in falling)
            if (fall.SendsPoints && fall.View.tileObject!.X == column + 1) return 1 + CountPointsBeside(column + 1);
        return 0;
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

    void StopObserving() => state?.TileChanged -= OnTileChanged;

    /// <summary>Moves the pictures of a removed tile in front of the board, and returns them; null if there are none.</summary>
    internal SceneObject? Keep(TileController view) => view.DetachPictures(_pieces);

    protected override void OnDestroyed()
    {
        StopObserving();
        preparedWord?.Dispose();
    }
}
