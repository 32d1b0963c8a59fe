using System.Globalization;
using Quarro.Qdk.Services.Leaderboard;
using Tallowmere.App.Events;
using Tallowmere.Board;
using Tallowmere.HUD;
using Tallowmere.Levels.Map;
using Tallowmere.Levels.Play.Moments;
using Tallowmere.Progress.Items;
using Tallowmere.Rules.Language;
using Tallowmere.Rules.Runtime;
using Tallowmere.UI.Elements;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.Levels.Play;

/// <summary>
/// The screen of a level: the counters of its rules, the board, the selected word with its points, and the power-ups. It is created for each level, and
/// opens the popup at the level's end.
/// </summary>
public sealed partial class GameScreenController : Dialog, ILevelScreen
{
    /// <summary>The part below the board, which fades out at the end of the level.</summary>
    [Cloned] internal CanvasGroup? _bottomCanvasGroup;

    /// <summary>The counters to which items from the board fly.</summary>
    [Cloned] internal HudCounters? _hudCounters;

    /// <summary>The object to which extra time flies.</summary>
    [Cloned] internal Transform? _hudTimerFlyTarget;

    /// <summary>Shows the selected letters.</summary>
    [Cloned] internal Text? _selectedTray;
    /// <summary>Shows the points for the selected letters.</summary>
    [Cloned] internal Text? _pointAmount;

    [Cloned] internal WordRibbon _ribbon = null!;
    [Cloned] internal StarProgressBar _stars = null!;
    [Cloned] internal BoardFrame _board = null!;
    [Cloned] internal DragSelection _dragSelection = null!;
    [Cloned] internal UIButton _spell = null!;
    [Cloned] internal LevelMoments _moments = null!;

    /// <summary>The template of the popup at the end of a level.</summary>
    public SceneObject? GameOverController;
    /// <summary>The template of the popup with which a developer can end a level.</summary>
    public SceneObject? DebugGameOverPopup;

    public SceneObject? DebugSkipLevelButton;
    public GameModifier? TimerGameModifier, DepthGameModifier, ScoreGameModifier;
    [Cloned] internal GameModifier? _endingGameModifier;

    readonly string[] pointLocArgs = new string[1];

    /// <summary>The letters that are shown in the ribbon.</summary>
    readonly List<string> shown = [];

    (int Worth, bool IsValid) shownAs = (-1, false);
    Dictionary<string, GameModifierData>? gameModifiers;
    Tween? fade;
    Level? level;

    /// <summary>Whether the level has ended.</summary>
    public bool GameOver { get; private set; }

    IngameManager Engine => _appManager.InGameManager;

    // ---- Lifecycle ----

    protected override bool OnInit()
    {
        UI.GameScreenController = this;
        UIUtils.SafeSetActive(DebugSkipLevelButton, !UI.DebugUIDisabled);
        return true;
    }

    protected override void OnSubscribe()
    {
        if (_appManager.IsValid) _appManager.SystemEventManager.Subscribe(SystemEventType.OnEnterGameMode, OnEnterGameMode);
        ListenToInventory(true);
    }

    protected override void OnUnsubscribe()
    {
        _appManager.SystemEventManager.Unsubscribe(SystemEventType.OnEnterGameMode, OnEnterGameMode);
        ListenToInventory(false);
        if (Engine.Exists()) Engine.Enabled = true;
    }

    protected override void OnBeforeClose() => _appManager.SystemEventManager.RaiseEvent(SystemEventType.OnLeaveGameScreen);

    /// <summary>Pauses the rules, and with them the level's clock, while the board is covered or the player uses another program.</summary>
    protected override void OnShown()
    {
        Engine.Enabled = !Engine.Playing || Scene.HasFocus && !IsBoardCovered;
        _moments.DetectBonusPoints();
    }

    bool IsBoardCovered => UI.IsLevelCovered || UI.CheckStack(UIStack.Narrative) || UI.SpellbookLiteController is { Object.IsActive: true };

    /// <summary>Returns the parts of the head-up display that are visible: all of them when the level has ended, so that the player sees what was won.</summary>
    public override HudVisibilityOptions GetHudVisibilityOptions() =>
        GameState.GetGameState().PlayingState == GameState.State.GameOver && !_moments.KeepsHeader ? WholeHud : base.GetHudVisibilityOptions();

    // ---- Set-up ----

    public void Setup(Level level, GameState gameState)
    {
        this.level = level;
        _hudCounters?.Init(_appManager);
        gameModifiers = Ruleset.GetRulesetByETID(level.ruleSet)?.GameModifiers?.GameScreen;
        SetupModifier(TimerGameModifier, "Right");
        SetupModifier(_endingGameModifier, "Ending");
        SetupModifier(DepthGameModifier, "Center");
        SetupModifier(ScoreGameModifier, "Left");
        UIUtils.SafeSetActive(_pointAmount, false);
        _board.Setup(gameState);
        _board.Grid.AddGridControlListener(_dragSelection);
        _dragSelection.Setup(Engine);
        _stars.Setup(level);
        _moments.Setup(gameState);
        _ribbon.Setup(level);
        SetupPowerups(level, gameState);
        RefreshForGameMode(gameState.CurrentGameMode);
        if (GameOverController is not null) Picture.PaintAhead(GameOverController, near: Object);
        UI.LevelMenuController?.Object.GetBelow<NodeMapGenerator>()?.PaintAhead(Object);
    }

    void SetupModifier(GameModifier? panel, string position)
    {
        if (panel.Exists() && gameModifiers?.GetValueOrDefault(position) is { } data) panel.Setup(data, GameModifier.GetGameStateCounters(data.CounterValues));
    }

    // ---- The word ----

    public void RenderSelectedTileTray(List<TileObject> selected)
    {
        var (state, worth, isSame) = (GameState.GetGameState(), 0, shown.Count == selected.Count);
        for (var i = 0; i < selected.Count; i++)
        {
            worth += selected[i].GetCalculatedScore();
            isSame = isSame && shown[i] == selected[i].GetCharacter();
        }
        // This is called whenever rules have run, several times a second, but the word has rarely changed.
        var canSpell = CanSpell(state);
        if (isSame && (worth, canSpell) == shownAs) return;

        shown.Clear();
        foreach (var tile in selected) shown.Add(tile.GetCharacter());
        shownAs = (worth, canSpell);
        var word = string.Concat(shown);
        UIUtils.SafeSetText(_selectedTray, word);
        UIUtils.SafeSetActive(_pointAmount, selected.Count > 0);
        if (selected.Count > 0)
        {
            pointLocArgs[0] = worth.ToString(CultureInfo.InvariantCulture);
            UIUtils.SafeSetText(_pointAmount, _appManager.LocalizationManager.Localize("point_tray", pointLocArgs));
        }
        _ribbon.Show(shownAs.IsValid, word.Length > 2 && state.wasPreviouslySpelled(word.ToLowerInvariant()));
        _spell.Interactable = shownAs.IsValid;
        if (shownAs.IsValid) _moments.Prepare(word, worth);
    }

    /// <summary>Whether the chosen letters are a word that counts. After the last word, only bombs do.</summary>
    static bool CanSpell(GameState state) => state.getValid() && state.getCounter("level.ending") == 0;

    /// <summary>Submits the word.</summary>
    public void SpellWord()
    {
        var state = GameState.GetGameState();
        if (!CanSpell(state)) return;
        _moments.Submit(state.selected, () =>
        {
            Engine.submitAction("spellWord", _spell.Object);
            return state.selected.Count == 0;
        });
    }

    public void DropWord() => _dragSelection.ClearSelection();

    public void Shake()
    {
        _board.Shake();
        _moments.StartFalls();
    }

    internal LevelMoments Moments => _moments;

    /// <summary>Completes all running animations at once.</summary>
    public void CompleteMoments() => _moments.Layer.CompleteAll();

    /// <inheritdoc cref="LevelMoments.PrepareRemoval"/>
    internal (IItemFlyOutStyle Style, float After) PrepareRemoval(TileController treasure) => _moments.PrepareRemoval(treasure);

    /// <summary>Returns the object to which an item from the board flies; null if this screen has no counter for it.</summary>
    public Transform? GetFlyTarget(Item item) => item.Name == "e_item_extra_time" ? _hudTimerFlyTarget : _hudCounters?.GetCounter(item.Name)?.FlyTarget;

    // ---- End of the level ----

    public void OpenGameOver(int won, bool bestScore, bool bestStars, LeaderboardId? leaderboardId, int levelIndex) =>
        UI.OpenPopupPrefab<GameOverController>(GameOverController, onOpenCallback: popup => popup.GameOver(won, bestScore, bestStars, leaderboardId, levelIndex));

    /// <summary>Called by the rules engine, on the screen and all objects on it, when the level has ended.</summary>
    public void gameOver((int Won, bool BestScore, bool BestStars) result)
    {
        fade?.Kill();
        fade = _bottomCanvasGroup?.FadeTo(0, .5f);
        GameOver = true;
    }

    public void OnDebugSkipLevelClicked() => UI.OpenPopupPrefab<DebugGameOverPopup>(DebugGameOverPopup);
}
