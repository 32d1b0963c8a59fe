/*
 * Presents a won level, a lost level or a pause in one popup. Show and ShowPause fill in the texts
 * and stars and set goesOn and isPause, and then Appear reopens the popup. OnSubscribe reads
 * isPause to switch the InGameManager off or on, and OnGoOn reads both flags to choose between
 * resuming, replaying and moving on, so they must be set before Appear.
 */
using System.Globalization;
using Tallowmere.Rules.Runtime;
using Tallowmere.UI;
using Tallowmere.UI.Elements;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.Levels.Play;

/// <summary>How a level ended, and the way on.</summary>
public sealed class EndPopup : Popup
{
    [Cloned] internal Text _title = null!, _line = null!, _score = null!, _onWord = null!;
    [Cloned] internal Picture[] _stars = [];
    [Cloned] internal SceneObject _back = null!;

    bool goesOn, isPause;

    protected override bool OnInit() => true;

    public void Show(bool won, bool isBest)
    {
        var state = GameState.GetGameState();
        (goesOn, isPause) = (won, false);
        _title.Content = won ? "Well spelled!" : "The candles burn low";
        _line.Content = !won ? "One more try, and they will shine again." : isBest ? "Your best so far" : Praise(state);
        _score.Content = state.getCounter("levelScore").ToString("N0", CultureInfo.InvariantCulture);
        _onWord.Content = won ? "Next" : "Try again";
        _back.SetActive(false);
        _appManager!.AudioManager?.PlaySFX(won ? "e_sfx_level_won" : "e_sfx_level_lost");
        Appear();
        // Stars light up one after the other: with two earned, the first at 0.35 s, the second at
        // 0.65 s, and any further one stays dim.
        for (var i = 0; i < _stars.Length; i++) Light(_stars[i], i < state.getStars(), .35f + i * .3f);
    }

    public void ShowPause()
    {
        (goesOn, isPause) = (false, true);
        (_title.Content, _line.Content, _onWord.Content) = ("A short rest", "The letters wait for you.", "Go on");
        _score.Content = GameState.GetGameState().getCounter("levelScore").ToString("N0", CultureInfo.InvariantCulture);
        _back.SetActive(true);
        Appear();
        // Dims stars that an earlier result may have left gold.
        foreach (var star in _stars) star.Tint = Theme.ParchmentEdge.WithAlpha(.3f);
    }

    /// <summary>The rules, and with them the level's clock, rest as long as the player does.</summary>
    protected override void OnSubscribe() => _appManager!.InGameManager!.Enabled = !isPause;

    protected override void OnUnsubscribe() => _appManager!.InGameManager!.Enabled = true;

    void Appear()
    {
        CloseImmediate();   // it may still be on its way out from a pause
        Open();
    }

    /// <summary>The next level, the same again, or back to the game.</summary>
    public void OnGoOn()
    {
        var next = goesOn;
        // Closing is enough to resume, because OnUnsubscribe enables the InGameManager again.
        if (isPause) { Close(); return; }
        Then(() => UI!.LevelMenuController!.Continue(next));
    }

    /// <summary>
    /// Replays the current level whatever goesOn says, so it also works after a win or from a
    /// pause.
    /// </summary>
    public void OnAgain() => Then(() => UI!.LevelMenuController!.Continue(toNext: false));

    void Then(Action action)
    {
        CloseImmediate();
        action();
    }

    static void Light(Picture star, bool isWon, float after)
    {
        // The pictures are reused between showings, so each starts dim, even one that is about to
        // light up.
        star.Tint = Theme.ParchmentEdge.WithAlpha(.3f);
        if (!isWon) return;
        Tweens.Later(star, after, () =>
        {
            star.Tint = Theme.Gold;
            star.Transform.PunchScale(new(.35f), .6f, vibrato: 4, elasticity: .4f);
        });
    }

    static string Praise(GameState state)
    {
        var words = state.getPreviouslySpelledList();
        if (words.Count == 0) return "";   // gems can be won without one

        // MaxBy would throw on an empty list of tuples, hence the check above. Of equal scores,
        // the first word wins.
        var (word, score) = words.MaxBy(static entry => entry.score);
        return string.Create(CultureInfo.InvariantCulture, $"{word.ToUpperInvariant()} alone was worth {score}");
    }
}
