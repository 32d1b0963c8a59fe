using Quarro.Ads.Engine.Integration;
using Vessel;
using Vessel.Drawing;
using Vessel.UI;

namespace Quarro.Ads.Engine.DebugMenu;

/// <summary>
/// A panel of the debug menu that tests the ads of one slot. It has buttons to create, load, show and dispose an ad, and displays and logs the ad's
/// events. Which buttons are enabled depends on the last button pressed, not on the result. Subclasses override the operations that their kind of ad has.
/// </summary>
public abstract class AdSlotPanel : Component
{
    /// <summary>Whether an ad is created as soon as <see cref="SlotName"/> is set.</summary>
    public bool autoCreate = true;

    public Text? slotNameLabel;
    public Button? createButton;
    public Button? showButton;
    public Button? disposeButton;

    QADEManager? subscribed;

    public virtual string? SlotName
    {
        get;
        set
        {
            field = value;
            slotNameLabel?.Content = value ?? "";
            if (autoCreate) Create();
        }
    }

    /// <summary>The ad engine. The panels are only shown when there is one.</summary>
    protected static QADEManager Ads => QADEManager.Instance!;

    public virtual void Create() { }
    public virtual void Precache() { }
    public virtual void Show() { }
    public virtual void Hide() { }
    public virtual void Dispose() { }

    protected abstract void Subscribe(QADEManager ads);
    protected abstract void Unsubscribe(QADEManager ads);

    protected override void OnEnabled()
    {
        SetButtons(createButton);
        subscribed = Ads;
        if (subscribed is not null) Subscribe(subscribed);
    }

    protected override void OnDisabled()
    {
        if (subscribed.Exists()) Unsubscribe(subscribed);
        subscribed = null;
        Dispose();
    }

    /// <summary>The panel's buttons, in the order in which they are used.</summary>
    protected abstract Button?[] Buttons { get; }

    /// <summary>Enables or disables each of the <see cref="Buttons"/>, in their order.</summary>
    public void SetButtonInteractable(params ReadOnlySpan<bool> usable)
    {
        for (var i = 0; i < usable.Length; i++) Buttons[i]?.Interactable = usable[i];
    }

    /// <summary>Enables only the given buttons.</summary>
    protected void SetButtons(params ReadOnlySpan<Button?> usable)
    {
        foreach (var button in Buttons) button?.Interactable = usable.Contains(button);
    }

    /// <summary>Collects garbage now, to free the memory of a disposed ad.</summary>
    protected static void ReclaimMemory()
    {
        GC.Collect();
        GC.WaitForPendingFinalizers();
    }

    // ---- Events of the ad library ----

    protected virtual bool DoesSlotNameMatch(object? sender) => SlotName is not null && sender is SlotAd ad && ad.SlotName == SlotName;

    protected void HandleEvent(object? sender, string eventName, string message)
    {
        if (Object.IsActive && DoesSlotNameMatch(sender)) Report($"{GetType().Name}: {eventName} {message}", message);
    }

    protected static void Report(string logged, string shown)
    {
        EngineLog.Info(logged);
        UIToastManager.Instance?.Toast(shown);
    }
}
