using Tallowmere.App.Events;
using Tallowmere.Progress.Grants;
using Tallowmere.Util;
using Vessel;

namespace Tallowmere.App;

/// <summary>The one application object: the managers hang on it, and everybody finds them through it.</summary>
public class AppManager : Component
{
    /// <summary>Absent before the application exists and after it is gone.</summary>
    public static AppManager? singleton { get; private set; }

    /// <summary>How the game counts what happens in it.</summary>
    public static DataService? data { get; set; }

    public SystemEventManager? SystemEventManager { get; set; }

    public GrantManager? GrantManager { get; set; }

    protected override void OnCreated() => singleton = this;

    protected override void OnDestroyed()
    {
        if (singleton == this) singleton = null;
    }
}
