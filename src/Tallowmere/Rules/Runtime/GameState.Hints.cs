using System.Diagnostics;
using Quarro.Core.QLogger;
using Tallowmere.App;
using Tallowmere.App.Kit;
using Tallowmere.Util;

namespace Tallowmere.Rules.Runtime;

/// <summary>The hints: words that the letters of the rows in view can spell.</summary>
public partial class GameState
{
    internal const int LongestHint = 5;

    const int HintRows = 6, MostHints = 10;

    bool hintsDirty = true;
    List<string>? hintsforCurrentWindow;
    readonly List<string> shownHints = [];

    /// <summary>
    /// The hints for the letters as they lie now. Rules may ask between a change and the next frame, and end a level that
    /// has no words left.
    /// </summary>
    List<string>? CurrentHints
    {
        get
        {
            FrameUpdate();
            return hintsforCurrentWindow;
        }
    }

    /// <summary>Whether the hints have been looked for since the level or its letters changed.</summary>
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

    /// <summary>The hints that were not spelled yet.</summary>
    public List<string> GetAvailableHintsInCurrentWindow() => CurrentHints?.FindAll(word => !wasPreviouslySpelled(word)) ?? [];

    public bool GetHasHintsForCurrentWindow()
    {
        if (CurrentHints is not { } hints) return false;
        foreach (var word in hints)
            if (!wasPreviouslySpelled(word)) return true;
        return false;
    }

    /// <summary>One that was not shown yet; if there is none, the one that was shown longest ago.</summary>
    public string? GetRandomHintForCurrentWindow()
    {
        var hints = GetAvailableHintsInCurrentWindow();
        return hints.FindAll(word => !shownHints.Contains(word)).Random(new QRandom((long)TimeStamp.Now.TotalSeconds)) ?? hints.MinBy(shownHints.LastIndexOf);
    }

    /// <summary>Remembers that the player was shown a hint.</summary>
    public void NoteShownHint(string word) => shownHints.Add(word);
}
