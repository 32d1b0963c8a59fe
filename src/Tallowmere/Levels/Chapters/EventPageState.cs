namespace Tallowmere.Levels.Chapters;

/// <summary>Whether a chapter can be opened. The names are also those of the <see cref="UI.Elements.StateSwitch"/> states of its page and its button.</summary>
public enum EventPageState
{
    /// <summary>The chapter has not begun yet, or is over.</summary>
    Inactive,

    Locked,
    Active,

    /// <summary>The chapter can be played until a known date.</summary>
    ActiveCountdown,

    CanAfford,
}
