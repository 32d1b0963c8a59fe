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

/// <summary>The popup at the end of a level, which shows the result, the stars and the leaderboard. It waits for the final animation of the board.</summary>
public sealed class GameOverController : Popup
{
    const float SecondsBeforeVictory = 2.35f, SecondsBeforeFailure = 1.35f;

    /// <summary>The part of the popup that slides in.</summary>
    public SceneObject? Panel;

    public Text? levelText, completeText;

    /// <summary>The objects that show the stars.</summary>
    public SceneObject[] stars = [];
    /// <summary>The picture of an earned star.</summary>
    public Sprite? filled;

    public SceneObject? scoreValue, timeValue, bestWordValue, continueButton;
    public Font? failFont, winFont;

    /// <summary>Shown when the score is higher than in all earlier wins of this level.</summary>
    public SceneObject? personalBest;

    /// <summary>The background, which fades in together with the panel: candlelight after a win, moonlight after a loss.</summary>
    [Cloned] internal CanvasGroup _light = null!;

    [Cloned] internal StateSwitch _outcome = null!;

    [Cloned] internal GameModifier? _timeGameModifier, _failureHeaderGameModifier;
    [Cloned] internal LeaderboardShelfController? _leaderboardShelfController;

    /// <summary>Receives presses anywhere on the screen until the panel slides in.</summary>
    [Cloned] internal SceneObject _skipArea = null!;

    Dictionary<string, GameModifierData>? gameModifiers;
    Sequence? waiting;

    protected override bool OnInit() => true;

    /// <summary>Fills the popup in, gives the player what they have won, and starts its animation.</summary>
    /// <param name="winState">The value of the level's counter "won": the level is lost if it is below 1.</param>
    /// <param name="bestScore">Whether the score is the player's best in this level.</param>
    /// <param name="bestStars">Whether the number of stars is the player's best in this level.</param>
    /// <param name="leaderboardId">The level's leaderboard; null if it has none.</param>
    /// <param name="levelIndex">The index of the level in its chapter, from 0.</param>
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

    // ---- Texts ----

    void ShowResults(GameState state, bool won, int levelIndex)
    {
        var font = won ? winFont : failFont;
        _outcome.State = won ? "Won" : "Lost";
        _skipArea.SetActive(won);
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
            _timeGameModifier.Setup(time, won ? GameModifier.GetGameStateCounters(time.CounterValues) : time.CounterValues?.Select(static _ => "0").ToArray());   // after a loss, no time is left
        if (_failureHeaderGameModifier.Exists() && gameModifiers?.GetValueOrDefault(won ? "VictoryHeader" : "FailureHeader") is { } header)
            _failureHeaderGameModifier.Setup(header, GameModifier.GetGameStateCounters(header.CounterValues));
    }

    /// <summary>Returns the word with the highest score, or an empty text if no word has scored.</summary>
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

    /// <summary>After a delay, slides the panel in while the board fades out, and then calls <paramref name="then"/>.</summary>
    void Present(float after, string sound, Action then) => waiting = new Sequence(this).AppendInterval(after).AppendCallback(() =>
    {
        _skipArea.SetActive(false);
        Panel!.Get<CanvasGroup>()!.Interactable = true;
        _appManager.AudioManager.PlaySFX(sound);
        var coming = new Sequence(this).Append(Panel.Transform.SlideTo(Panel.Parent!.Transform.Position, 1).Ease(Ease.OutCubic)).Join(_light.FadeTo(1, 1));
        if (UI.GameScreenController.OrNull()?.CanvasGroup is { } board) coming.Join(board.FadeTo(0, 1));
        coming.AppendCallback(then);
    });

    /// <summary>Skips the final animation of the board, and shows the panel at once.</summary>
    public void SkipAnimation()
    {
        UI.GameScreenController.OrNull()?.CompleteMoments();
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

    // ---- Leaderboard ----

    IEnumerator ShowLeaderboard(LeaderboardId? leaderboardId)
    {
        _leaderboardShelfController.OrNull()?.ClearLeaderboard();
        if (leaderboardId is not { } id) yield break;
        if (_appManager.Leaderboards.TryGetCachedResult(id, out var known) && known.UploadTask is { } upload) yield return new WaitForTask(upload, 0);
        if (Object.IsActive) _leaderboardShelfController.OrNull()?.Setup(id);
    }
}
