using Quarro.Ads.Engine.Integration;
using Vessel;
using Vessel.Drawing;
using Vessel.UI;

namespace Quarro.Ads.Engine.DebugMenu;

/// <summary>
/// Tries out what a slot has: its buttons make, load, show and end it, and whatever the library says of it is shown and logged. The buttons
/// follow what was pressed, not what came of it. A panel has as many of the operations as make sense for its kind.
/// </summary>
public abstract class AdSlotPanel : Component
{
    /// <summary>Whether the ad is made as soon as the slot is known.</summary>
    public bool autoCreate = true;

    public Text? slotNameLabel;
    public Button? createButton, showButton, disposeButton;

    QADEManager? heard;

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

    /// <summary>The ad engine, without which these panels are not shown.</summary>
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

    /// <summary>Says of each button whether it can be pressed.</summary>
    public void SetButtonInteractable(params ReadOnlySpan<bool> usable)
    {
        for (var i = 0; i < usable.Length; i++) Buttons[i]?.Interactable = usable[i];
    }

    /// <summary>Lets these be pressed, and no others.</summary>
    protected void SetButtons(params ReadOnlySpan<Button?> usable)
    {
        foreach (var button in Buttons) button?.Interactable = usable.Contains(button);
    }

    /// <summary>Gives back at once what an ad has taken.</summary>
    protected static void ReclaimMemory()
    {
        GC.Collect();
        GC.WaitForPendingFinalizers();
    }

    // ---- What the library says ----

    protected virtual bool DoesSlotNameMatch(object? sender) => SlotName is not null && sender is SlotAd ad && ad.SlotName == SlotName;

    protected void HandleEvent(object? sender, string eventName, string message)
    {
        if (Object.IsActive && DoesSlotNameMatch(sender)) Tell($"{GetType().Name}: {eventName} {message}", message);
    }

    protected static void Tell(string logged, string shown)
    {
        EngineLog.Info(logged);
        UIToastManager.Instance?.Toast(shown);
    }
}
