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
/// The screen around a board: what the level's rules count, the word being spelled and what it is worth, and the power-ups. It is made
/// anew for each level, and holds the template of the popup that ends it.
/// </summary>
public sealed partial class GameScreenController : Dialog, ILevelScreen
{
    /// <summary>What lies below the board. It makes way for the end of the level.</summary>
    [Cloned] internal CanvasGroup? _bottomCanvasGroup;

    /// <summary>What can be won on the board flies to these.</summary>
    [Cloned] internal HudCounters? _hudCounters;

    /// <summary>Where extra time flies to.</summary>
    [Cloned] internal Transform? _hudTimerFlyTarget;

    /// <summary>The chosen letters, and what they are worth.</summary>
    [Cloned] internal Text? _selectedTray, _pointAmount;

    [Cloned] internal WordRibbon _ribbon = null!;
    [Cloned] internal WayToStars _stars = null!;
    [Cloned] internal BoardFrame _board = null!;
    [Cloned] internal DragHabits _habits = null!;
    [Cloned] internal UIButton _spell = null!;
    [Cloned] internal LevelMoments _moments = null!;

    /// <summary>Templates of the popups that end a level, and that let a developer end it.</summary>
    public SceneObject? GameOverController, DebugGameOverPopup;
    public SceneObject? DebugSkipLevelButton;
    public GameModifier? TimerGameModifier, DepthGameModifier, ScoreGameModifier;
    [Cloned] internal GameModifier? _endingGameModifier;

    readonly string[] pointLocArgs = new string[1];
    readonly List<string> shown = [];
    (int Worth, bool IsValid) shownAs = (-1, false);
    Dictionary<string, GameModifierData>? gameModifiers;
    Tween? fade;
    Level? level;

    /// <summary>Whether the level has ended.</summary>
    public bool GameOver { get; private set; }

    IngameManager Engine => _appManager.InGameManager;

    // ---- Life ----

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
        _moments.FollowRules();
    }

    bool IsBoardCovered => UI.IsLevelCovered || UI.CheckStack(UIStack.Narrative) || UI.SpellbookLiteController is { Object.IsActive: true };

    /// <summary>When the level has ended, all of it comes to see what was won.</summary>
    public override HudVisibilityOptions GetHudVisibilityOptions() =>
        GameState.GetGameState().PlayingState == GameState.State.GameOver && !_moments.KeepsHeader ? WholeHud : base.GetHudVisibilityOptions();

    // ---- A level begins ----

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
        _board.Grid.AddGridControlListener(_habits);
        _habits.Setup(Engine);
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
        // Asked for whenever rules have run, several times a second, but seldom is there anything new.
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
        _moments.Take(state.selected);
        _moments.Expect();
        Engine.submitAction("spellWord", _spell.Object);
        if (state.selected.Count == 0) _moments.Accept();
        else _moments.Withdraw();
    }

    public void DropWord() => _habits.LetGo();

    public void Shake()
    {
        _board.Shake();
        _moments.LookForFalls();
    }

    internal LevelMoments Moments => _moments;

    /// <summary>Lands everything that still flies.</summary>
    public void LandMoments() => _moments.Layer.LandAll();

    /// <inheritdoc cref="LevelMoments.TakeUp"/>
    internal (IItemFlyOutStyle Style, float After) TakeUp(TileController treasure) => _moments.TakeUp(treasure);

    /// <summary>Where an item flies to that was won on the board; null when nothing here counts it.</summary>
    public Transform? GetFlyTarget(Item item) => item.Name == "e_item_extra_time" ? _hudTimerFlyTarget : _hudCounters?.GetCounter(item.Name)?.FlyTarget;

    // ---- The level ends ----

    public void OpenGameOver(int won, bool bestScore, bool bestStars, LeaderboardId? leaderboardId, int levelIndex) =>
        UI.OpenPopupPrefab<GameOverController>(GameOverController, onOpenCallback: popup => popup.GameOver(won, bestScore, bestStars, leaderboardId, levelIndex));

    /// <summary>The rules engine tells its screen and all that is on it.</summary>
    public void gameOver((int Won, bool BestScore, bool BestStars) result)
    {
        fade?.Kill();
        fade = _bottomCanvasGroup?.FadeTo(0, .5f);
        GameOver = true;
    }

    public void OnDebugSkipLevelClicked() => UI.OpenPopupPrefab<DebugGameOverPopup>(DebugGameOverPopup);
}
