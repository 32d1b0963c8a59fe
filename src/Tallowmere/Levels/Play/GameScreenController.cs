using Tallowmere.UI.Elements;

namespace Tallowmere.Levels.Play;

/// <summary>The screen around a board.</summary>
public abstract class GameScreenController : Dialog;
