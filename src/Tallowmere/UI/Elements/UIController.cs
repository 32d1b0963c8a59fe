using Vessel;

namespace Tallowmere.UI.Elements;

/// <summary>For parts of a screen that need a controller and have nothing to control.</summary>
public class UIController : Component;
