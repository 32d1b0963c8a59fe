using Vessel;

namespace Tallowmere.UI.Elements;

/// <summary>An empty controller, for parts of a screen that need one but no behaviour.</summary>
public class UIController : Component;
