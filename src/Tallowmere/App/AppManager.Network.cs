using Quarro.Core.QLogger;
using Tallowmere.Progress.Config;
using Tallowmere.UI.Elements;
using Tallowmere.Util;

namespace Tallowmere.App;

/// <summary>Tells the player that there is no network, and asks for consent to tracking.</summary>
public partial class AppManager
{
    /// <summary>Tells the player that there is no network, and offers to start the game again.</summary>
    public void SetOffline()
    {
        Log<AppManager>.Warn("SetOffline Called");
        if (IsLoading) CancelLoading();
        var (title, body) = Texts is { } texts ? (texts.Localize("offline_header"), texts.Localize("offline_body"))
            : ("No Connection", "You appear to be offline. Please check your network connectivity and restart the game.");
        UIManager.ShowErrorPopup(title, body, "RESTART", Restart);
    }

    /// <summary>Asks for consent to tracking, if the publisher's settings want that at this location. Returns whether the dialog was opened.</summary>
    public bool TryPopATTDialog(ATTPopupLocation fromLocation)
    {
        if (quarro is not { ATTCapable: true } || TuningData?.QuarroIncData is not { } publisher) return false;
        if (publisher.ATTPopupLocation is ATTPopupLocation.Never || publisher.ATTPopupLocation != fromLocation) return false;
        if (!IsValid || !Context.IsValid || Context.Player is not { DidShowNativeATTDialog: false } player) return false;

        var lastTime = player.LastTimeShownATTPreface;
        var delay = publisher.ATTPopupDeclineDelaySeconds;
        if (lastTime > TimeStamp.Zero && (delay < 1 || (TimeStamp.Now - lastTime).TotalSeconds < delay)) return false;
        return UIManager.IsInitialized && UIManager.OpenPopupPrefab<Popup>(UIManager.ATTDialogController, onCloseCallback: UIManager.RunActionQueue) is not null;
    }
}
