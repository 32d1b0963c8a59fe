namespace Tallowmere.Levels.Play.Moments;

/// <summary>Points that the rules have given without a spelled word, for something that was left at the end of the level.</summary>
/// <param name="Points">The number of points.</param>
/// <param name="IsWord">Whether the points are for one of the words that were left; else they are for the time that was left, or for the orb.</param>
readonly record struct Bonus(int Points, bool IsWord);

/// <summary>
/// Detects points that the rules give without a spelled word, as they do at the end of a level for the words and seconds that are left. The header does
/// not show them until the level's final animation moves them there.
/// </summary>
/// <param name="score">The score in the header.</param>
/// <param name="left">The number of words or seconds that are left, in the header.</param>
sealed class BonusPoints(LandingCounter score, CounterTextController left)
{
    /// <summary>If the level has not ended this many frames after the points were given, the header shows them at once.</summary>
    const int FramesBeforeRelease = 15;

    readonly List<Bonus> held = [];
    int expectedScore, expectedWords, quietFrames;

    bool CountsWords => left.counterName == "level.wordsLeft";

    /// <summary>Discards the held points, and starts with the present values of the counters.</summary>
    public void Reset()
    {
        held.Clear();
        (expectedScore, expectedWords) = (score.Counted, left.Counted);
    }

    /// <summary>
    /// Announces points with another cause, such as a spelled word, and the number of words used for them, so that <see cref="Look"/> ignores them.
    /// </summary>
    public void Expect(int points, int words)
    {
        expectedScore += points;
        expectedWords -= words;
    }

    /// <summary>
    /// Checks for new points without a spelled word, and holds them: the header does not show them yet. Call it in every frame, before the header is
    /// updated.
    /// </summary>
    public void Look()
    {
        var (points, words) = (score.Counted - expectedScore, CountsWords ? expectedWords - left.Counted : 0);
        (expectedScore, expectedWords) = (score.Counted, left.Counted);
        if (points <= 0)
        {
            if (held.Count > 0 && ++quietFrames > FramesBeforeRelease) Release();
            return;
        }
        quietFrames = 0;
        for (var i = 0; i < Math.Max(1, words); i++) held.Add(new(points / Math.Max(1, words), words > 0));
        score.Hold(points);
        left.Withheld -= Math.Max(0, words);
    }

    /// <summary>Returns the held points and removes them from this object. The caller must release all of them to the score in the header.</summary>
    public Bonus[] Take()
    {
        // The orb's own points are counted in the same frame as the first word.
        if (held is [{ IsWord: true } first, { IsWord: true } second, ..] && first.Points > second.Points)
        {
            held[0] = second;
            held.Insert(0, new(first.Points - second.Points, IsWord: false));
        }
        Bonus[] taken = [.. held];
        held.Clear();
        return taken;
    }

    /// <summary>Shows the points that are held in the header at once.</summary>
    public void Release()
    {
        foreach (var bonus in Take())
        {
            UpdateWordsLeft(bonus);
            score.Release(bonus.Points);
        }
    }

    /// <summary>Lowers the displayed number of words that are left when the points for one of them fly off.</summary>
    public void UpdateWordsLeft(Bonus bonus)
    {
        if (bonus.IsWord) left.Withheld++;
    }
}
