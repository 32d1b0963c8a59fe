using static Quarro.Ads.Engine.Desktop.DesktopAdLibrary;

namespace Quarro.Ads.Engine.Desktop;

/// <summary>The simulated loader of content that the game draws itself. The content consists of the shops' ads.</summary>
sealed class SimulatedContentLoader(SimulatedAdNetwork network) : Numbered
{
    string slot = "";
    bool isClosed;

    public void Load(string slotName)
    {
        slot = slotName;
        network.After(slotName, () =>
        {
            if (isClosed) return;
            if (SimulatedAdNetwork.Simulates(slotName, "_nofill")) network.QueueMessage("OnCustomContentFailedToLoad", FormattableString.Invariant($"{hashCode()}|{slotName}|Nobody has anything to say"));
            else network.QueueMessage("OnCustomContentLoaded", FormattableString.Invariant($"{hashCode()}|{slotName}{network.MakeItems(this, slotName)}"));
        });
    }

    /// <summary>Reports that a link was opened, but opens nothing.</summary>
    public void HandleClick(string lineItemId, string url) => network.After(slot, () =>
    {
        if (isClosed) return;
        var text = FormattableString.Invariant($"{hashCode()}|{slot}|{lineItemId}|{url}");
        if (SimulatedAdNetwork.Simulates(slot, "_fails")) network.QueueMessage("OnFailedHandleClick", text + "|The door is stuck");
        else network.QueueMessage("OnHandledClick", text);
    });

    public void Close() => isClosed = true;
}
