/*
 * Fills the play screen from the game state and turns touches into actions for the in-game
 * manager. Nothing is set until the grid-setup event arrives: OnGridSetup then stores the level,
 * on which the star places and the score bar depend. From there RenderSelectedTileTray redraws the
 * ribbon when the selection changes, and OnShown lets the bar catch up with the score. Word and
 * power-up changes are submitted as named actions, and the outcome is read back from the state.
 * The objects in the underscored fields are built and assigned by LevelTemplates.
 */
using Quarro.Qdk.Services.Leaderboard;
using Tallowmere.App.Events;
using Tallowmere.Board;
using Tallowmere.Progress;
using Tallowmere.Progress.Items;
using Tallowmere.Rules.Runtime;
using Tallowmere.UI;
using Tallowmere.UI.Elements;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.Levels.Play;

/// <summary>
/// The screen around a board: the word being spelled and what it is worth, the way to the stars, what is left, and the
/// helpers. It is made anew for each level.
/// </summary>
public sealed class LevelScreen : Dialog, ILevelScreen, IGridControlListener
{
    [Cloned] internal Text _word = null!, _worth = null!, _goal = null!, _left = null!, _leftName = null!;
    [Cloned] internal SceneObject _worthPill = null!, _tray = null!, _opening = null!, _powerups = null!;
    [Cloned] internal Picture _progress = null!;
    /// <summary>
    /// In order of threshold: index i belongs to star threshold i + 1.
    /// </summary>
    [Cloned] internal Picture[] _stars = [];
    [Cloned] internal GameGridController _grid = null!;
    [Cloned] internal EndPopup _end = null!;
    [Cloned] internal UIButton _spell = null!;

    readonly List<PowerupActionButtonController> powerups = [];
    /// <summary>
    /// What the ribbon shows now, one entry per tile. Together with shownWorth it lets
    /// RenderSelectedTileTray skip equal states; the worth of -1 there makes the first call draw
    /// even for an empty word, whose worth is 0.
    /// </summary>
    readonly List<string> shown = [];
    (int Worth, bool IsValid) shownWorth = (-1, false);
    Level? level;
    /// <summary>
    /// The score as the bar shows it, which trails the real counter and is only ever raised.
    /// </summary>
    float shownScore;
    /// <summary>
    /// The stars lit so far, and the drag steps since the last press. OnGridDown reads draggedOver
    /// before clearing it, so there it still tells of the previous gesture.
    /// </summary>
    int starsShown, draggedOver;

    IngameManager Engine => _appManager!.InGameManager!;

    protected override bool OnInit() => true;

    protected override void OnSubscribe() => _appManager!.SystemEventManager!.Subscribe(SystemEventType.OnGridSetup, OnGridSetup);

    protected override void OnUnsubscribe() => _appManager!.SystemEventManager!.Unsubscribe(SystemEventType.OnGridSetup, OnGridSetup);

    /// <summary>The board is there: the tray takes its size, and the screen says what the level is about.</summary>
    void OnGridSetup(SystemEvent systemEvent)
    {
        var state = GameState.GetGameState();
        level = state.GetLevel();
        _grid.AddGridControlListener(this);
        // Boards with more than seven rows keep a tray of seven.
        var rows = Math.Min(state.sizeY, 7);
        var pitch = (_grid.xMax - _grid.xMin) / (float)state.sizeX;
        // With seven columns and seven rows the pitch is 966 / 7 = 138, so the opening becomes 966
        // + 24 = 990 high and the tray 1028.
        _opening.Transform.Size = new(_opening.Transform.Size.X, rows * pitch + 24);
        _tray.Transform.Size = new(1024, rows * pitch + 62);
        _goal.Content = level?.levelName ?? "";
        // A positive maxTime makes it a timed level, and the label, the counter and its warning
        // threshold must all switch together.
        var timed = state.getCounter("maxTime") > 0;
        _leftName.Content = timed ? "seconds" : "words";
        var left = _left.Object.Get<CounterTextController>()!;
        (left.counterName, left.LowerThreshold) = timed ? ("level.time_remaining", 11) : ("level.wordsLeft", 2);
        PlaceStars();
        FillPowerups(state);
        Picture.PaintAhead(_end.Object);
    }

    void PlaceStars()
    {
        // At least 1, so that the division below holds without a level or without points.
        var most = Math.Max(1, level?.GetPointsForMaxStars() ?? 1);
        for (var i = 0; i < _stars.Length; i++)
        {
            var points = level?.GetPointsForStarThreshold(i + 1) ?? 0;
            _stars[i].Object.Parent!.SetActive(points > 0);
            // Measured from the middle of the bar: on a bar 500 wide, 300 of 1000 points gives 500
            // * (.3 - .5) = -100. The parent is moved and hidden so that the dark star behind goes
            // along.
            _stars[i].Object.Parent!.Transform.AnchoredPosition = new(_progress.Transform.Size.X * (points / (float)most - .5f), 0);
        }
    }

    // ---- Helpers ----

    void FillPowerups(GameState state)
    {
        powerups.Clear();
        _powerups.GetAllBelow(powerups);
        // Items and buttons are paired by index, so the tray order decides who gets a place: spare
        // buttons are hidden, and items beyond the last button are not shown.
        var items = ModelDatabase.GetAllOfType<PowerupItem>().OrderBy(static item => item.TrayOrder).ToList();
        for (var i = 0; i < powerups.Count; i++)
        {
            powerups[i].Object.SetActive(i < items.Count);
            if (i >= items.Count) continue;
            if (state.getCounter($"system.unlock_{items[i].ModelId}") < 1) powerups[i].SetupLocked(items[i], static _ => { });
            else powerups[i].Setup(items[i], AmountOf(items[i]), UsePowerup, _appManager);
        }
    }

    int AmountOf(PowerupItem item) => _appManager!.Context!.Player!.Inventory.GetAmount(item);

    void UsePowerup(PowerupActionButtonController button)
    {
        if (button.PowerUp is not { } item) return;
        Engine.submitAction(button.actionName, button.Object);
        // Set up again after the action, so that the amount is read anew.
        button.Setup(item, AmountOf(item), UsePowerup, _appManager);
    }

    // ---- The word ----

    public void RenderSelectedTileTray(List<TileObject> selected)
    {
        // Unequal lengths make isSame false from the start, which also keeps shown[i] from being
        // read past its end.
        var (state, worth, isSame) = (GameState.GetGameState(), 0, shown.Count == selected.Count);
        for (var i = 0; i < selected.Count; i++)
        {
            worth += selected[i].GetCalculatedScore();
            isSame = isSame && shown[i] == selected[i].GetCharacter();
        }
        // Asked for whenever rules have run, several times a second, but seldom is there anything new.
        if (isSame && (worth, state.getValid()) == shownWorth) return;

        shown.Clear();
        foreach (var tile in selected) shown.Add(tile.GetCharacter());
        shownWorth = (worth, state.getValid());
        var word = string.Concat(shown);
        // Only matters for a word that is not valid now: one spelled before gets a paler tint than
        // one that is merely unfinished or unknown.
        var isKnown = word.Length > 2 && state.wasPreviouslySpelled(word.ToLowerInvariant());
        _word.Content = word;
        _word.Tint = state.getValid() ? Theme.InkBrown : isKnown ? Theme.FaintBrown.WithAlpha(.55f) : Theme.FaintBrown;
        _goal.Object.SetActive(word.Length == 0);
        _worthPill.SetActive(state.getValid());
        _worth.Content = FormattableString.Invariant($"+{worth}");
        _spell.Interactable = state.getValid();
    }

    /// <summary>Submits the word. It leaves the ribbon for the stars.</summary>
    public void SpellWord()
    {
        // Read before the action, because the ribbon may have been redrawn by the time the copy
        // needs the word.
        var word = _word.Content;
        if (!GameState.GetGameState().getValid()) return;
        Engine.submitAction("spellWord", _spell.Object);
        // Letters that are still selected mean a refusal. Without a game state the comparison is
        // false, and the animation plays.
        if (Engine.GameState?.selected.Count > 0) return;   // it did not count
        var flying = _word.Object.Clone(_word.Object.Parent, keepPlace: false);
        flying.Get<Text>()!.Content = word;
        flying.Transform.ScaleTo(new(.3f), .6f).Ease(Ease.InQuad);
        flying.Transform.MoveTo(_progress.Transform.Position, .6f).Ease(Ease.InQuad).OnComplete(() => flying.Destroy());
        flying.Get<Text>()!.ColorTo(Theme.Candle, .25f);   // before the night, ink would not be seen
        _goal.Tint = _goal.Tint.WithAlpha(0);
        _goal.FadeTo(1, .5f).After(.5f);
    }

    public void DropWord() => Engine.submitAction("dropWord", Object);

    // Tapped letters gather from the whole board. Whoever drags begins a new word, unless the finger goes on beside the last letter;
    // a drag that ends on no word lets go of it.
    void IGridControlListener.OnGridDown(int x, int y, float ix, float iy)
    {
        var selected = GameState.GetGameState().selected;
        // The touched tile is already last in the selection here. After a drag, letters at (2,3)
        // and (5,3) are 3 apart, so the old word is dropped and the touched tile tapped again to
        // start a new one; diagonal neighbours are 1 apart and carry on.
        if (draggedOver > 0 && selected is [.., var last, var touched] && Math.Max(Math.Abs(last.X - touched.X), Math.Abs(last.Y - touched.Y)) > 1)
        {
            DropWord();
            Engine.submitAction("tapLetter", touched.GetSceneObject()!);
        }
        draggedOver = 0;
    }

    void IGridControlListener.OnGridDragOver(int x, int y, float ix, float iy) => draggedOver++;

    void IGridControlListener.OnGridDragEnd(int x, int y)
    {
        // A plain tap leaves draggedOver at 0 and so keeps an unfinished word.
        if (draggedOver > 0 && !GameState.GetGameState().getValid()) DropWord();
    }

    // ---- Score and stars ----

    protected override void OnShown()
    {
        if (level is not { Stars: [var first, ..] }) return;
        var score = GameState.GetGameState().getCounter(first.Counter);   // points, or whatever else the level's stars are for
        // The step shrinks with the gap: 100 points behind and a delta of .02 gives 6. The floor
        // of 8 keeps the last points from crawling, and Math.Min stops at the score.
        if (shownScore < score) shownScore = Math.Min(score, shownScore + Math.Max(8, score - shownScore) * 3 * Scene.Clock.Delta);
        _progress.FillAmount = Math.Clamp(shownScore / Math.Max(1, level.GetPointsForMaxStars()), 0, 1);
        // Lights stars strictly in order, several in one frame if the score has jumped past them,
        // and each only once because starsShown never goes back.
        for (; starsShown < _stars.Length && shownScore >= level.GetPointsForStarThreshold(starsShown + 1) && _stars[starsShown].Object.IsActive; starsShown++)
        {
            var star = _stars[starsShown];
            star.Tint = Theme.Gold;
            star.Transform.PunchScale(new(.6f), .5f, vibrato: 4, elasticity: .4f);
        }
    }

    public void Shake() => _tray.Parent!.Transform.ShakePosition(.5f, 10);

    public void OpenGameOver(int won, bool bestScore, bool bestStars, LeaderboardId? leaderboardId, int levelIndex) => _end.Show(won >= 1, bestScore);

    public void OnBack() => _end.ShowPause();
}
