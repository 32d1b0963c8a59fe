namespace Tallowmere.Levels.Play.Moments;

/// <summary>Points that the rules gave for something that was not needed.</summary>
/// <param name="Points">How many.</param>
/// <param name="IsWord">Whether they were given for one word; else for the time that was left, or for the orb.</param>
readonly record struct Saving(int Points, bool IsWord);

/// <summary>
/// Notices when the score rises by itself, as it does at the end of a level for words and seconds that are left. Such points are held off the
/// header, so that the level's last moment can let them fly there.
/// </summary>
/// <param name="score">The score in the header.</param>
/// <param name="left">The words or the time that are left, beside it.</param>
sealed class Savings(LandingCounter score, CounterTextController left)
{
    /// <summary>If the level goes on for so many frames, the points are shown at once.</summary>
    const int Patience = 15;

    readonly List<Saving> held = [];
    int expectedScore, expectedWords, quietFrames;

    bool CountsWords => left.counterName == "level.wordsLeft";

    /// <summary>Begins anew, with what the rules have counted by now.</summary>
    public void Reset()
    {
        held.Clear();
        (expectedScore, expectedWords) = (score.Counted, left.Counted);
    }

    /// <summary>Announces points that have another reason, and the words that were spent for them.</summary>
    public void Expect(int points, int words)
    {
        expectedScore += points;
        expectedWords -= words;
    }

    /// <summary>Looks for new ones. Call it in every frame before the header is updated.</summary>
    public void Look()
    {
        var (points, words) = (score.Counted - expectedScore, CountsWords ? expectedWords - left.Counted : 0);
        (expectedScore, expectedWords) = (score.Counted, left.Counted);
        if (points <= 0)
        {
            if (held.Count > 0 && ++quietFrames > Patience) Release();
            return;
        }
        quietFrames = 0;
        for (var i = 0; i < Math.Max(1, words); i++) held.Add(new(points / Math.Max(1, words), words > 0));
        score.Hold(points);
        left.Withheld -= Math.Max(0, words);
    }

    /// <summary>Hands them over. Whoever takes them lands all of them.</summary>
    public Saving[] Take()
    {
        // The orb's own points are counted in the same frame as the first word.
        if (held is [{ IsWord: true } first, { IsWord: true } second, ..] && first.Points > second.Points)
        {
            held[0] = second;
            held.Insert(0, new(first.Points - second.Points, IsWord: false));
        }
        Saving[] taken = [.. held];
        held.Clear();
        return taken;
    }

    /// <summary>Shows them without more ado.</summary>
    public void Release()
    {
        foreach (var saving in Take())
        {
            Leave(saving);
            score.Land(saving.Points);
        }
    }

    /// <summary>Takes a word off the panel from which its points fly.</summary>
    public void Leave(Saving saving)
    {
        if (saving.IsWord) left.Withheld++;
    }
}
