using static Quarro.Ads.Engine.Desktop.DesktopAdLibrary;

namespace Quarro.Ads.Engine.Desktop;

/// <summary>Hands out the shops' records, for the game to draw.</summary>
sealed class ContentDesk(AdHouse house) : Numbered
{
    string slot = "";
    bool isClosed;

    public void Load(string slotName)
    {
        slot = slotName;
        house.After(slotName, () =>
        {
            if (isClosed) return;
            if (AdHouse.Is(slotName, "_nofill")) house.Answer("OnCustomContentFailedToLoad", FormattableString.Invariant($"{hashCode()}|{slotName}|Nobody has anything to say"));
            else house.Answer("OnCustomContentLoaded", FormattableString.Invariant($"{hashCode()}|{slotName}{house.HandOut(this, slotName)}"));
        });
    }

    /// <summary>Says that a link was opened. It opens nothing: the shops are round the corner.</summary>
    public void HandleClick(string lineItemId, string url) => house.After(slot, () =>
    {
        if (isClosed) return;
        var text = FormattableString.Invariant($"{hashCode()}|{slot}|{lineItemId}|{url}");
        if (AdHouse.Is(slot, "_fails")) house.Answer("OnFailedHandleClick", text + "|The door is stuck");
        else house.Answer("OnHandledClick", text);
    });

    public void Close() => isClosed = true;
}
