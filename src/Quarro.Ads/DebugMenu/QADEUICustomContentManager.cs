using System.Globalization;
using Quarro.Ads.Engine.Integration;
using Vessel;
using Vessel.Drawing;
using Vessel.UI;

namespace Quarro.Ads.Engine.DebugMenu;

/// <summary>The list of what a slot has to show.</summary>
public sealed class SlotItemsPanel
{
    public Transform? rectTransform;
    public ScrollView? scrollRect;

    /// <summary>A row, with a <see cref="QADECell"/>.</summary>
    public SceneObject? lineItemCell;

    public Button? backButton;
    public Text? backLabel;

    /// <summary>Where it is said what a player would have pressed.</summary>
    public InputField? urlInputField;

    public readonly List<QADECell> lineItemCells = [];
}

/// <summary>One thing of that list, as it came.</summary>
public sealed class LineItemJSONPanel
{
    public Transform? rectTransform;
    public ScrollView? scrollRect;
    public Button? backButton;
    public Text? backLabel, jsonLabel;
}

/// <summary>Tries out what the game draws itself: loads it, shows it as it came, and reports presses on it.</summary>
public sealed class QADEUICustomContentManager : Component, IAdSlotPanel
{
    public bool autoCreate = true;
    public Text? slotNameLabel;
    public Button? createButton, loadButton, disposeButton;
    public SlotItemsPanel slotsItemPanel = new();
    public LineItemJSONPanel linteItemJSONPanel = new();

    string? slotName;
    IReadOnlyList<CustomContent> customContents = [];
    CustomContent? activeItem;
    QADEManager? heard;

    static QADEManager? Ads => QADEManager.Instance;

    public string? SlotName
    {
        get => slotName;
        set
        {
            slotName = value;
            slotNameLabel?.Content = value ?? "";
            if (autoCreate) Create();
        }
    }

    // ---- The loader ----

    public void Create()
    {
        Ads?.CreateCustomContentLoader(slotName);
        SetButtons(create: false, load: true, dispose: true);
    }

    public void Load() => Ads?.LoadCustomContentLoader(slotName);

    public void Precache() => Load();

    public void Dispose()
    {
        ResetAndHideLineItemJSONPanel();
        ResetAndHideSlotsItemPanel();
        foreach (var content in customContents) content.Dispose();
        customContents = [];
        Ads?.DestroyCustomContentLoader(slotName);
        AdSlotPanel.ReclaimMemory();
        SetButtons(create: false, load: true, dispose: false);
    }

    void SetButtons(bool create, bool load, bool dispose)
    {
        createButton?.Interactable = create;
        loadButton?.Interactable = load;
        disposeButton?.Interactable = dispose;
    }

    protected override void OnEnabled()
    {
        slotsItemPanel.rectTransform?.Object.SetActive(false);
        linteItemJSONPanel.rectTransform?.Object.SetActive(false);
        SetButtons(create: false, load: true, dispose: false);
        if ((heard = Ads) is not { } ads) return;
        ads.OnCustomContentFailedHandleClick += HandleFailedClickHandle;
        ads.OnCustomContentFailedToLoad += HandleContentFailedToLoad;
        ads.OnCustomContentHandledClick += HandleSucceededClickHandle;
        ads.OnCustomContentLoaded += HandleContentLoaded;
    }

    protected override void OnDisabled()
    {
        if (heard is { } ads)
        {
            ads.OnCustomContentFailedHandleClick -= HandleFailedClickHandle;
            ads.OnCustomContentFailedToLoad -= HandleContentFailedToLoad;
            ads.OnCustomContentHandledClick -= HandleSucceededClickHandle;
            ads.OnCustomContentLoaded -= HandleContentLoaded;
        }
        heard = null;
        Dispose();
    }

    // ---- What came ----

    void HandleContentLoaded(object? sender, CustomContentLoader.ContentLoadedEventArgs e)
    {
        if (!Object.IsActive || e.adSlotName != slotName) return;
        ResetAndHideSlotsItemPanel();
        customContents = e.customContents ?? [];
        BuildUpAndShowSlotsItemPanel();
    }

    void BuildUpAndShowSlotsItemPanel()
    {
        var panel = slotsItemPanel;
        panel.rectTransform!.Object.SetActive(true);
        panel.backLabel!.Content = "< " + (customContents is [var first, ..] ? first.slotName : "(Unknown)");
        var y = QADECell.Top;
        for (var i = 0; i < customContents.Count; i++)
            panel.lineItemCells.Add(QADECell.Add(panel.lineItemCell!, panel.scrollRect!.Content!, ref y, i.ToString(CultureInfo.InvariantCulture), "Line item: " + customContents[i].lineItemId, OnLineItemCellSelected));
    }

    public void OnLineItemCellSelected(QADECell cell) => BuildUpAndShowLineItemJSONPanel(cell.id);

    void BuildUpAndShowLineItemJSONPanel(string cellId)
    {
        var panel = linteItemJSONPanel;
        activeItem = customContents[int.Parse(cellId, CultureInfo.InvariantCulture)];
        panel.rectTransform!.Object.SetActive(true);
        panel.backLabel!.Content = "< " + activeItem.slotName;
        panel.jsonLabel!.Content = activeItem.JSONPayloadString;
    }

    public void SlotsItemPanelBackButtonPushed() => ResetAndHideSlotsItemPanel();

    public void LineItemJSONPanelBackButtonPushed() => ResetAndHideLineItemJSONPanel();

    void ResetAndHideSlotsItemPanel()
    {
        foreach (var cell in slotsItemPanel.lineItemCells)
            if (cell.Exists()) cell.Object.Destroy();
        slotsItemPanel.lineItemCells.Clear();
        slotsItemPanel.rectTransform.OrNull()?.Object.SetActive(false);
    }

    void ResetAndHideLineItemJSONPanel()
    {
        activeItem = null;
        linteItemJSONPanel.jsonLabel.OrNull()?.Content = "";
        linteItemJSONPanel.rectTransform.OrNull()?.Object.SetActive(false);
    }

    // ---- Presses on it ----

    public void URLHandleButtonPushed()
    {
        if (activeItem is null) return;
        EngineLog.Info("handling: " + Url);
        activeItem.TrackAndHandleClicked(Url);
    }

    public void URLTrackButtonPushed()
    {
        if (activeItem is null) return;
        EngineLog.Info("tracking: " + Url);
        activeItem.TrackClicked(Url);
    }

    string Url => slotsItemPanel.urlInputField!.Value;

    void HandleEvent(object? sender, string? slotName, string eventName, string message)
    {
        if (!Object.IsActive || this.slotName is null || slotName != this.slotName) return;
        EngineLog.Info($"QADEUICustomContentManager: {eventName} {message}");
        UIToastManager.Instance?.Toast(message);
    }

    void HandleContentFailedToLoad(object? sender, CustomContentLoader.ContentLoadedEventArgs e) => HandleEvent(sender, e.adSlotName, "HandleContentFailedToLoad", $"Error message: {e.errorMessage}");
    void HandleFailedClickHandle(object? sender, CustomContentLoader.ClickEventArgs e) => HandleEvent(sender, e.adSlotName, "HandleFailedClickHandle", $"Failed to handle click: {e.urlString}");
    void HandleSucceededClickHandle(object? sender, CustomContentLoader.ClickEventArgs e) => HandleEvent(sender, e.adSlotName, "HandleSucceededClickHandle", $"Successfully handled click: {e.urlString}");
}
