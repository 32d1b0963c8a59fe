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
/// The rules engine of the level in play. This file starts and ends levels and grants their rewards; the other files
/// evaluate single rules and decide when rules run.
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

    /// <summary>The board, a component on this scene object.</summary>
    public ILevelBoard LevelManager => board ??= Object.Get<ILevelBoard>()!;

    /// <summary>The screen around the board, or null.</summary>
    public ILevelScreen? Screen => screen.OrNull() ?? (screen = Scene.FindByTag("GameScreen")?.Get<ILevelScreen>());

    // ---- Lifecycle ----

    public override void Initialize(AppManager appManager)
    {
        base.Initialize(appManager);
        appManager.InGameManager = this;
        (definitions, preconditions, effects) = (StatementTables.Definitions, StatementTables.Preconditions, StatementTables.Effects);
        ClearDeferredQueue();
        StartEvaluationLoop();   // a restart has stopped it, and the component stays enabled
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

    /// <summary>
    /// Returns the configuration of the player, or null until the records are loaded. Logs no warning then, because some
    /// callers ask in every frame.
    /// </summary>
    public PlayerData? GetPlayerModelData() => ModelDatabase.Find<PlayerData>(PlayerData.ModelKey);

    // ---- The start of a level ----

    /// <summary>
    /// Builds a level and, if <paramref name="autoPlay"/> is set, starts to play it. If it cannot be built, the earlier
    /// level stays in place and the exception is rethrown.
    /// </summary>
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

    /// <summary>Converts ticks per second into fixed steps per tick. Levels without a frequency get 50 ticks per second.</summary>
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

    /// <summary>Whether the level that has just ended had been won before.</summary>
    internal bool HadWonBefore { get; private set; }

    /// <summary>Ends the level: saves the best score and stars, grants the rewards and shows the result.</summary>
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
        if (won >= 1) Attempt(() => (bestScore, bestStars) = SaveBestResult(level, score, stars));

        // The counters below mark rewards as granted, so they must reach the player even if another step fails.
        var rewards = new ItemArray();
        LeaderboardId? leaderboardId = null;
        if (won >= 1)
        {
            Attempt(() => CollectExperience(level, player, rewards));
            Attempt(() => CollectThresholdRewards(level, rewards));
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

    /// <summary>Stops a running tutorial script and closes the story that it shows.</summary>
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

    (bool BestScore, bool BestStars) SaveBestResult(Level level, int score, int stars)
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
            if (previousScore == 0) CountFirstWin(level);
        }
        return (score > previousScore, stars > previousStars);
    }

    void CountFirstWin(Level level)
    {
        GameState.incrementCounter("system.levels_completed", 1);
        if (_appManager.CurrentGameEvent is not { } current) return;
        if (current.IsLastLevel(level.eTID)) AppManager.data.countCall(StatsCommon.Game, "event_complete", "", "", current.eTID);
        GameState.incrementCounter(current.GetEventLevelCounter(), 1);
    }

    /// <summary>Adds the experience for newly earned stars to the rewards, and marks it as granted.</summary>
    void CollectExperience(Level level, PlayerState player, ItemArray rewards)
    {
        var experience = level.GetEarnedExperience(GameState);
        if (experience < 1 || player.ExperienceItem is not { } item) return;
        rewards.Add(new(item, experience));
        OnGrantedLevelThresholdExperience(level, GameState);
    }

    /// <summary>Adds the items for newly reached thresholds to the rewards, and marks them as granted. Skips unknown items and amounts of 0.</summary>
    void CollectThresholdRewards(Level level, ItemArray rewards)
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

    /// <summary>Returns the id of the level's own leaderboard, or else of the one for the level's position in its event; null without either.</summary>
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
