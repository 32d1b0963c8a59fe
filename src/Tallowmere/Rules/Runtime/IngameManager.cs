using System.Globalization;
using System.Numerics;
using Quarro.Core.QLogger;
using Quarro.Qdk.Services.Leaderboard;
using Tallowmere.App;
using Tallowmere.App.Events;
using Tallowmere.App.Kit;
using Tallowmere.HUD;
using Tallowmere.Levels;
using Tallowmere.Progress;
using Tallowmere.Progress.Items;
using Tallowmere.Rules.Language;
using Tallowmere.Util;
using Vessel;

namespace Tallowmere.Rules.Runtime;

/// <summary>
/// The rules engine of the level in play. This part is a level's life, from its start to what it is worth; the others are
/// how one rule is evaluated, and what sets rules off.
/// </summary>
public partial class IngameManager : BaseManager, IGridControlListener
{
    Ruleset? currentRules;
    Dictionary<string, WordDictionary> dictionaries = [];
    ILevelBoard? board;
    ILevelScreen? screen;

    /// <summary>The state of the current level. Before the first level it is an empty one, without a level.</summary>
    public GameState GameState => GameState.GetGameState();

    public Ruleset? CurrentRules => currentRules;

    public bool Playing => GameState.IsPlaying;

    public bool IsPlaying() => Playing;

    public bool IsInGame() => GameState.PlayingState is GameState.State.Playing or GameState.State.GameOver;

    /// <summary>The board, which hangs on the engine's own object.</summary>
    public ILevelBoard LevelManager => board ??= Object.Get<ILevelBoard>()!;

    /// <summary>The screen around the board, or null.</summary>
    public ILevelScreen? Screen => screen.OrNull() ?? (screen = Scene.FindByTag("GameScreen")?.Get<ILevelScreen>());

    // ---- The engine's own life ----

    public override void Initialize(AppManager appManager)
    {
        base.Initialize(appManager);
        appManager.InGameManager = this;
        (definitions, preconditions, effects) = (StatementTables.Definitions, StatementTables.Preconditions, StatementTables.Effects);
        ClearDeferredQueue();
        appManager.SystemEventManager.Subscribe(SystemEventType.OnLeaveGameScreen, OnLeaveGameScreen);
        appManager.SystemEventManager.Subscribe(SystemEventType.QuitToLevelMenu, OnQuitToLevelMenu);
    }

    protected override void OnShutdown()
    {
        base.OnShutdown();
        StopEvaluations();
        GameState.OnShutdown();
    }

    public void OnLeaveGameScreen(SystemEvent systemEvent) => LeaveLevel();

    public void OnQuitToLevelMenu(SystemEvent systemEvent) => LeaveLevel();

    void LeaveLevel()
    {
        if (GameState.GetLevel() is not null) GameState.OnLeaveGameScreen();
    }

    public void registerDictionaries(Dictionary<string, WordDictionary> allDictionaries) => dictionaries = allDictionaries;

    public WordDictionary GetDictionary(string name) =>
        dictionaries.GetValueOrDefault(name) ?? throw new ArgumentException($"Reference to unknown dictionary {name}");

    public void fetchRuleset(string? rulesetETID) => currentRules = Ruleset.GetRulesetByETID(rulesetETID);

    /// <summary>Null until the records are loaded. Some ask for it in every frame, so that goes without a warning.</summary>
    public PlayerData? GetPlayerModelData() => ModelDatabase.Find<PlayerData>(PlayerData.ModelKey);

    // ---- The start of a level ----

    /// <summary>Builds a level and, if wanted, lets it begin. Until it stands, the earlier one goes on.</summary>
    public void StartNewGame(string levelETID, bool autoPlay)
    {
        if (Levelset.GetLevelByName(levelETID) is not { } level)
        {
            Log<IngameManager>.Error($"Could not find level: {levelETID}");
            return;
        }
        EngineLog.Warning("Starting level setup");
        var (earlier, earlierRules) = (GameState.GetGameState(), currentRules);
        try { LevelManager.SetupLevel(levelETID, this); }
        catch
        {
            GameState.Reset(earlier);
            currentRules = earlierRules;
            throw;
        }
        StopEvaluations();
        ClearDeferredQueue();
        timer = 0;
        frequency = StepsPerTick(level.tickFrequency);
        if (autoPlay) Play();
        CountLevelLoad(level);
        if (!level.AdsIneligible) _appManager.AdManager.OnLevelAttempted();
    }

    public void Play() => GameState.OnPlay();

    /// <summary>A level that gives no frequency ticks as often as most do.</summary>
    static int StepsPerTick(int tickFrequency) => (int)(1f / (tickFrequency < 1 ? 50 : tickFrequency) / Clock.FixedStep);

    void CountLevelLoad(Level level)
    {
        try
        {
            var powerups = ModelDatabase.GetAllOfType<PowerupItem>()
                .ToDictionary(static item => item.ModelId!, item => _appManager.Context.Player?.Inventory.GetAmount(item) ?? 0);
            AppManager.data.countCall(StatsCommon.Game, "level_load", level.eTID, level.ruleSet,
                _appManager.CurrentGameEvent?.eTID, JsonUtils.SerializeAsString(powerups));
        }
        catch (Exception failure)
        {
            Log<IngameManager>.Error($"Failed to log level_load stat: {failure.Message}");
        }
    }

    // ---- The end of a level ----

    /// <summary>Whether the level that has ended had been won before.</summary>
    internal bool HadWonBefore { get; private set; }

    /// <summary>Ends the level: writes down the player's successes, pays for them and shows the result.</summary>
    public void GameOver()
    {
        if (GameState.PlayingState == GameState.State.GameOver) return;   // a level ends once
        ClearDeferredQueue();
        if (GameState.GetLevel() is not { } level || !IsValid || !_appManager.IsValid)
            throw new InvalidOperationException(
                $"IngameManager::GameOver called during an invalid state: gs? {GameState.GetLevel() is not null}, app? {_appManager.Exists()} valid? {IsValid} appValid? {_appManager.IsValid}");

        Attempt(GameState.OnGameOver);
        var won = GameState.getCounter("level.won");
        var score = GameState.getCounter("level.levelScore");
        var stars = GameState.checkAndSetStarThresholds();
        Attempt(() => CountLevelEnd(level, won, score, stars));

        var player = _appManager.Context.Player
            ?? throw new InvalidOperationException("IngameManager::GameOver called with a null playerState");
        Attempt(StopTutorial);
        _appManager.SystemEventManager.RaiseEvent(SystemEventType.OnLevelCompleted, level.eTID);

        var (bestScore, bestStars) = (false, false);
        HadWonBefore = GameState.getCounter(level.GetSystemScoreKey()) > 0;
        if (won >= 1) Attempt(() => (bestScore, bestStars) = WriteDownBest(level, score, stars));

        // What is marked as paid must be paid, whatever fails on the way.
        var rewards = new ItemArray();
        LeaderboardId? leaderboardId = null;
        if (won >= 1)
        {
            Attempt(() => TakeExperience(level, player, rewards));
            Attempt(() => TakeThresholdRewards(level, rewards));
            Attempt(() => level.CompletionCounters.ForEach(counter => GameState.setCounter(counter.Key, counter.Value)));
        }
        if (level.LeaderboardEnabled) Attempt(() =>
        {
            leaderboardId = GetLeaderboardIdFromLevel(level);
            if (bestScore && leaderboardId is { } id) _appManager.Leaderboards.UploadScore(id, score);
        });
        Attempt(() => Screen?.OpenGameOver(won, bestScore, bestStars, leaderboardId, _appManager.CurrentGameEvent?.GetIndexOfLevel(level.eTID) ?? -1));
        Attempt(() => Scene.FindByTag("GameScreen")?.Broadcast("gameOver", (won, bestScore, bestStars)));
        foreach (var reward in rewards) Attempt(() => player.Inventory.AddItem(reward, "level_complete", level.eTID, stars.ToString(CultureInfo.InvariantCulture)));
        if (rewards.Count > 0) Attempt(() => _appManager.CollectibleManager.PopItems(rewards, Vector3.Zero, 1, CollectableItemRandomStyle.BelowScore));
        ForceSave();
    }

    /// <summary>A script that still runs ends with the level, and so does the story that it tells.</summary>
    void StopTutorial()
    {
        var tutorial = _appManager.ScriptableActionManager;
        if (tutorial.IsScriptActive()) _appManager.UIManager.NarrativeController.OrNull()?.Close();
        tutorial.InterruptAndCleanup();
    }

    void CountLevelEnd(Level level, int won, int score, int stars)
    {
        if (AppManager.IsDataServiceAvailable)
            AppManager.data.countCall(StatsCommon.Game, "game_over", score, level.eTID, won.ToString(CultureInfo.InvariantCulture), stars.ToString(CultureInfo.InvariantCulture), GameState.getAllCountersAsJSON());
    }

    (bool BestScore, bool BestStars) WriteDownBest(Level level, int score, int stars)
    {
        var (scoreKey, starsKey) = (level.GetSystemScoreKey(), level.GetSystemStarsKey());
        var (previousScore, previousStars) = (GameState.getCounter(scoreKey), GameState.getCounter(starsKey));
        if (stars > previousStars)
        {
            GameState.setCounter(starsKey, stars);
            GameState.incrementCounter("system.totalStars", stars - previousStars);
        }
        if (score > previousScore)
        {
            GameState.setCounter(scoreKey, score);
            if (previousScore == 0) WriteDownFirstWin(level);
        }
        return (score > previousScore, stars > previousStars);
    }

    void WriteDownFirstWin(Level level)
    {
        GameState.incrementCounter("system.levels_completed", 1);
        if (_appManager.CurrentGameEvent is not { } current) return;
        if (current.IsLastLevel(level.eTID)) AppManager.data.countCall(StatsCommon.Game, "event_complete", "", "", current.eTID);
        GameState.incrementCounter(current.GetEventLevelCounter(), 1);
    }

    /// <summary>Adds the experience that is due now, and marks it as paid.</summary>
    void TakeExperience(Level level, PlayerState player, ItemArray rewards)
    {
        var experience = level.GetEarnedExperience(GameState);
        if (experience < 1 || player.ExperienceItem is not { } item) return;
        rewards.Add(new(item, experience));
        OnGrantedLevelThresholdExperience(level, GameState);
    }

    /// <summary>The same for the items that thresholds are worth. A record may name items that are gone, or amounts of 0.</summary>
    void TakeThresholdRewards(Level level, ItemArray rewards)
    {
        if (level.GetThresholdRewards(GameState) is not { } due) return;
        foreach (var (id, amount) in due)
            if (amount > 0 && ItemExtensions.TryParse(id, out var reward)) rewards.Add(new(reward, amount));
        OnGrantedLevelThresholdRewards(level, GameState);
    }

    public void OnGrantedLevelThresholdExperience(Level level, ICounterProvider counterProvider)
    {
        foreach (var (counter, threshold) in level.GetEarnedStars(counterProvider))
            counterProvider.setCounter(level.GetSystemStarThresholdKey(counter, threshold), 1);
    }

    public void OnGrantedLevelThresholdRewards(Level level, ICounterProvider counterProvider)
    {
        foreach (var rule in level.RewardThresholds)
            if (rule is { Rewards: not null, MaxOccurrences: >= 1 } && counterProvider.HasReached(rule.Counter, rule.Threshold))
                counterProvider.incrementCounter(level.GetSystemRewardThresholdKey(rule.Counter, rule.Threshold), 1);
    }

    /// <summary>The level's own leaderboard, or the one of its place in its event.</summary>
    public LeaderboardId? GetLeaderboardIdFromLevel(Level level)
    {
        var id = level.LeaderboardId;
        if (string.IsNullOrEmpty(id) && level.GetEvent() is { } home && home.GetIndexOfLevel(level.eTID) is var index and >= 0)
            id = FormattableString.Invariant($"{home.eTID}_{index}_infinite");
        return string.IsNullOrEmpty(id) ? null : new LeaderboardId(id);
    }

    public void ForceSave()
    {
        if (!_appManager.IsValid) return;
        _appManager.Context.ShouldSave = true;
        _appManager.PlayerDataManager.TrySaveRemoteImmediate();
    }

    public void DebugGameOverWin(int stars)
    {
        GameState.setCounter("level.levelScore", GameState.GetLevel()!.GetPointsForStarThreshold(stars));
        GameState.setCounter("level.won", 1);
        GameOver();
    }

    public void DebugGameOverLoss()
    {
        GameState.setCounter("level.levelScore", 0);
        GameState.setCounter("level.won", 0);
        GameOver();
    }

    static void Attempt(Action step)
    {
        try { step(); }
        catch (Exception failure) { Log<IngameManager>.Error<Exception>("A step of the level's end failed: {0}", failure); }
    }
}
