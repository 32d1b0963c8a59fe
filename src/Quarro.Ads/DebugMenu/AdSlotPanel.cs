using Quarro.Ads.Engine.Integration;
using Vessel;
using Vessel.Drawing;
using Vessel.UI;

namespace Quarro.Ads.Engine.DebugMenu;

/// <summary>
/// Tries out one slot: its buttons make, load, show and end the ad, and whatever the library says of it is shown and logged. The buttons
/// follow what was pressed, not what came of it.
/// </summary>
public abstract class AdSlotPanel : Component, IAdSlotPanel
{
    /// <summary>Whether the ad is made as soon as the slot is known.</summary>
    public bool autoCreate = true;

    public Text? slotNameLabel;
    public Button? createButton, showButton, disposeButton;

    string? slotName;
    QADEManager? heard;

    public string? SlotName
    {
        get => slotName;
        set
        {
            slotName = value;
            if (slotNameLabel is not null) slotNameLabel.Content = value ?? "";
            if (autoCreate) Create();
        }
    }

    protected static QADEManager? Ads => QADEManager.Instance;

    /// <summary>The slot, while the ad engine has an ad for it.</summary>
    protected abstract bool Exists { get; }

    protected abstract void Subscribe(QADEManager ads);
    protected abstract void Unsubscribe(QADEManager ads);

    public abstract void Create();
    public virtual void Precache() { }
    public abstract void Show();
    public virtual void Hide() { }
    public abstract void Dispose();

    protected override void OnEnabled()
    {
        SetButtons(createButton);
        heard = Ads;
        if (heard is not null) Subscribe(heard);
    }

    protected override void OnDisabled()
    {
        if (heard.Exists()) Unsubscribe(heard);
        heard = null;
        Dispose();
    }

    /// <summary>The panel's buttons, in the order in which they are used.</summary>
    protected abstract Button?[] Buttons { get; }

    /// <summary>Lets these be pressed, and no others.</summary>
    protected void SetButtons(params ReadOnlySpan<Button?> usable)
    {
        foreach (var button in Buttons) button?.Interactable = usable.Contains(button);
    }

    /// <summary>Gives back at once what an ad has taken.</summary>
    internal static void ReclaimMemory()
    {
        GC.Collect();
        GC.WaitForPendingFinalizers();
    }

    // ---- What the library says ----

    protected bool DoesSlotNameMatch(object? sender) => slotName is not null && sender is SlotAd ad && ad.SlotName == slotName;

    protected void HandleEvent(object? sender, string eventName, string message)
    {
        if (!Object.IsActive || !DoesSlotNameMatch(sender)) return;
        EngineLog.Info($"{GetType().Name}: {eventName} {message}");
        UIToastManager.Instance?.Toast(message);
    }
}
