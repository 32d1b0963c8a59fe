using System.Diagnostics;
using Quarro.Core.QLogger;
using Tallowmere.App;
using Tallowmere.App.Kit;
using Tallowmere.Util;

namespace Tallowmere.Rules.Runtime;

/// <summary>The hints: words that can be spelled from the letters in the visible rows.</summary>
public partial class GameState
{
    internal const int LongestHint = 5;

    const int HintRows = 6, MostHints = 10;

    bool hintsDirty = true;
    List<string>? hintsforCurrentWindow;
    readonly List<string> shownHints = [];

    /// <summary>
    /// The hints for the current letters, or null without letters or word list. Searches again if the letters have
    /// changed, because rules read the hints before the next frame, and end a level that has no words left.
    /// </summary>
    List<string>? CurrentHints
    {
        get
        {
            FrameUpdate();
            return hintsforCurrentWindow;
        }
    }

    /// <summary>Whether the hints were searched since the letters or the visible rows last changed.</summary>
    public bool AreHintsCurrent => !hintsDirty;

    public void RebuildHintsForCurrentWindow()
    {
        hintsDirty = false;
        var begin = Stopwatch.GetTimestamp();
        var top = getCounter("level.windowMin");
        if (dictionary is null) { hintsforCurrentWindow = null; return; }

        var result = dictionary.FindInGrid(tileGrid, top, top + HintRows, randomDictionaryLookup: true, LongestHint, MostHints, noHints);
        var took = Stopwatch.GetElapsedTime(begin);
        hintsforCurrentWindow = result.Words;
        Log<GameState>.Info(FormattableString.Invariant(
            $"RebuildHintsForCurrentWindow took {took.TotalSeconds} seconds to find {result.WordsFound} words (maxW: {MostHints}, maxL: {LongestHint}) for window: {top}:{top + HintRows}"));
        if (GetGameState().GetLevel() is { } level)
            AppManager.data.countCall(StatsCommon.Game, "hint_generated", (int)took.TotalMilliseconds, "", level.eTID);
    }

    /// <summary>Returns the hints that were not spelled in this level yet.</summary>
    public List<string> GetAvailableHintsInCurrentWindow() => CurrentHints?.FindAll(word => !wasPreviouslySpelled(word)) ?? [];

    public bool GetHasHintsForCurrentWindow()
    {
        if (CurrentHints is not { } hints) return false;
        foreach (var word in hints)
            if (!wasPreviouslySpelled(word)) return true;
        return false;
    }

    /// <summary>Returns a random hint that was not shown yet; if all were, the one that was shown longest ago; null without hints.</summary>
    public string? GetRandomHintForCurrentWindow()
    {
        var hints = GetAvailableHintsInCurrentWindow();
        return hints.FindAll(word => !shownHints.Contains(word)).Random(new QRandom((long)TimeStamp.Now.TotalSeconds)) ?? hints.MinBy(shownHints.LastIndexOf);
    }

    /// <summary>Records that a hint was shown, so that others are shown before it.</summary>
    public void RecordShownHint(string word) => shownHints.Add(word);
}
