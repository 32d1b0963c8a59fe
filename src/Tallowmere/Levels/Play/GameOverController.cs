using System.Collections;
using System.Globalization;
using Quarro.Core.QLogger;
using Quarro.Qdk.Services.Leaderboard;
using Tallowmere.App.Events;
using Tallowmere.Leaderboards;
using Tallowmere.Rules.Language;
using Tallowmere.Rules.Runtime;
using Tallowmere.UI.Elements;
using Tallowmere.Util;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.Levels.Play;

/// <summary>How a level ended: its stars land one by one, and what was left to win can be tried again. The board has a moment for its finale before.</summary>
public sealed class GameOverController : Popup
{
    const float SecondsBeforeVictory = 2.35f, SecondsBeforeFailure = 1.35f;

    /// <summary>What slides in.</summary>
    public SceneObject? Panel;
    public Text? levelText, completeText;

    /// <summary>The places of the stars, and what an earned one looks like.</summary>
    public SceneObject[] stars = [];
    public Sprite? filled;
    public SceneObject? scoreValue, timeValue, bestWordValue, continueButton;
    public Font? failFont, winFont;

    /// <summary>Says that the score is higher than in all earlier wins of this level.</summary>
    public SceneObject? personalBest;

    /// <summary>Candlelight or moonlight, which comes with the panel.</summary>
    [Cloned] internal CanvasGroup _light = null!;
    [Cloned] internal StateSwitch _outcome = null!;

    [Cloned] internal GameModifier? _timeGameModifier, _failureHeaderGameModifier;
    [Cloned] internal LeaderboardShelfController? _leaderboardShelfController;

    /// <summary>Takes presses until the panel comes.</summary>
    [Cloned] internal SceneObject _anywhere = null!;

    Dictionary<string, GameModifierData>? gameModifiers;
    Sequence? waiting;

    protected override bool OnInit() => true;

    /// <param name="winState">The level's counter "won": below 1 it is lost.</param>
    /// <param name="bestScore">Whether the score is the player's best here.</param>
    /// <param name="bestStars">The same for the stars.</param>
    /// <param name="leaderboardId">The level's leaderboard, if it has one.</param>
    /// <param name="levelIndex">Its place in the chapter, from 0.</param>
    public void GameOver(int winState, bool bestScore, bool bestStars, LeaderboardId? leaderboardId, int levelIndex)
    {
        var state = GameState.GetGameState();
        Log<GameOverController>.Info("level.won was {0}", winState);
        var (won, level) = (winState >= 1, state.GetLevel()!);
        ShowResults(state, won, levelIndex);
        if (won) SetupVictory(state, level);
        else SetupFailure(level);
        SetupModifiers(level, won);
        StartRoutine(ShowLeaderboard(leaderboardId));
        UIUtils.SafeSetActive(personalBest, bestScore && _appManager.InGameManager.HadWonBefore);
        Object.Broadcast("gameOver", (winState, bestScore, bestStars));
    }

    // ---- What there is to read ----

    void ShowResults(GameState state, bool won, int levelIndex)
    {
        var font = won ? winFont : failFont;
        _outcome.State = won ? "Won" : "Lost";
        _anywhere.SetActive(won);
        Write(levelText, FormattableString.Invariant($"Level {levelIndex + 1}"), font);
        Write(completeText, completeText?.Content, font);
        Write(continueButton?.GetBelow<Text>(), "OK", font);
        Write(scoreValue?.Get<Text>(), state.getCounter("levelScore").ToString(CultureInfo.InvariantCulture));
        Write(timeValue?.Get<Text>(), won ? state.getCounter("time_remaining").ToString(CultureInfo.InvariantCulture) : "0");
        var best = BestWord(state.getPreviouslySpelledList());
        Write(bestWordValue?.Get<Text>(), best);
        bestWordValue?.Parent?.SetActive(best.Length > 0);
    }

    void SetupModifiers(Level level, bool won)
    {
        gameModifiers = Ruleset.GetRulesetByETID(level.ruleSet)?.GameModifiers?.GameOver;
        if (_timeGameModifier.Exists() && gameModifiers?.GetValueOrDefault("InfoSection1") is { } time)
            _timeGameModifier.Setup(time, won ? GameModifier.GetGameStateCounters(time.CounterValues) : time.CounterValues?.Select(static _ => "0").ToArray());   // who has lost has no time left
        if (_failureHeaderGameModifier.Exists() && gameModifiers?.GetValueOrDefault(won ? "VictoryHeader" : "FailureHeader") is { } header)
            _failureHeaderGameModifier.Setup(header, GameModifier.GetGameStateCounters(header.CounterValues));
    }

    /// <summary>The first of those that were worth most; none when no word was worth anything.</summary>
    static string BestWord(IReadOnlyList<(string word, int score)> words)
    {
        var best = (word: "", score: 0);
        foreach (var entry in words)
            if (entry.score > best.score) best = entry;
        return best.word.ToUpperInvariant();
    }

    static void Write(Text? text, string? content, Font? font = null)
    {
        if (!text.Exists()) return;
        text.Content = content ?? "";
        if (font is not null) text.Font = font;
    }

    // ---- Both outcomes ----

    void SetupVictory(GameState state, Level level)
    {
        var earned = state.checkAndSetStarThresholds();
        Present(SecondsBeforeVictory, "e_sfx_level_won", () =>
        {
            LightStars(earned);
            Raise(SystemEventType.OnLevelVictory, level.eTID);
            Raise(SystemEventType.OnLevelVictoryStars, earned);
        });
        level.TryExecuteEndGrants();
        level.TryExecuteEventEndGrants();
    }

    void SetupFailure(Level level) => Present(SecondsBeforeFailure, "e_sfx_level_lost", () =>
    {
        Raise(SystemEventType.OnLevelFailure, level.eTID);
        Raise(SystemEventType.OnLevelFailureNoData, null);
    });

    /// <summary>Brings the panel after a while, in the place of the board, and what follows when it is there.</summary>
    void Present(float after, string sound, Action then) => waiting = new Sequence(this).AppendInterval(after).AppendCallback(() =>
    {
        _anywhere.SetActive(false);
        Panel!.Get<CanvasGroup>()!.Interactable = true;
        _appManager.AudioManager.PlaySFX(sound);
        var coming = new Sequence(this).Append(Panel.Transform.SlideTo(Panel.Parent!.Transform.Position, 1).Ease(Ease.OutCubic)).Join(_light.FadeTo(1, 1));
        if (UI.GameScreenController.OrNull()?.CanvasGroup is { } board) coming.Join(board.FadeTo(0, 1));
        coming.AppendCallback(then);
    });

    /// <summary>Ends the board's last moment, and brings the panel of a won level at once.</summary>
    public void Hurry()
    {
        UI.GameScreenController.OrNull()?.LandMoments();
        waiting?.Complete();
    }

    void LightStars(int earned)
    {
        var landing = new Sequence(this);
        foreach (var (place, star) in stars.Take(earned).Index())
            landing.Append(star.Transform.PunchScale(new(.5f), .5f, vibrato: 1).OnStart(() =>
            {
                _appManager.AudioManager.PlayStar("e_sfx_star", place);
                star.Get<Picture>()!.Sprite = filled;
                Content.Template("Prefabs/Effects/Blast")?.Clone(star);
            }));
    }

    void Raise(SystemEventType what, object? data) => _appManager.SystemEventManager.RaiseEvent(what, data);

    // ---- The best players ----

    IEnumerator ShowLeaderboard(LeaderboardId? leaderboardId)
    {
        _leaderboardShelfController.OrNull()?.ClearLeaderboard();
        if (leaderboardId is not { } id) yield break;
        if (_appManager.Leaderboards.TryGetCachedResult(id, out var known) && known.UploadTask is { } upload) yield return new WaitForTask(upload, 0);
        if (Object.IsActive) _leaderboardShelfController.OrNull()?.Setup(id);
    }
}
