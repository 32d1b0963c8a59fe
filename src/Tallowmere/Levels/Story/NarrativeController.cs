using Tallowmere.UI.Elements;

namespace Tallowmere.Levels.Story;

/// <summary>People of the town who talk to one another, and to the player.</summary>
public abstract class NarrativeController : UIElement;
