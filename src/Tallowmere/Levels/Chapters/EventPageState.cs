namespace Tallowmere.Levels.Chapters;

/// <summary>Whether a chapter can be opened. The names are those of the looks of its page and its button.</summary>
public enum EventPageState
{
    /// <summary>It has not begun yet.</summary>
    Inactive,

    Locked,
    Active,

    /// <summary>It can be played, and its end is known.</summary>
    ActiveCountdown,

    CanAfford,
}
