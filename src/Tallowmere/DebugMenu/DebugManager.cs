using Tallowmere.App;

namespace Tallowmere.DebugMenu;

/// <summary>The developers' menu over the running game.</summary>
public abstract class DebugManager : BaseManager;
