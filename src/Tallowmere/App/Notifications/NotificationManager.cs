using System.Collections;

namespace Tallowmere.App.Notifications;

/// <summary>Reminds players who are away, and reacts to the messages that brought them back.</summary>
public abstract class NotificationManager : BaseManager
{
    /// <summary>The routine with which it gets ready while the game loads.</summary>
    public abstract IEnumerator SetupNotifs();

    public abstract void ScheduleNotification(KairoNotification notification);
}
