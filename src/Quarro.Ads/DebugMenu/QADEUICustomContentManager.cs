/*
 * Tests ads that the game draws itself: it loads content for one slot, lists it, shows the JSON
 * text of a selected item and passes clicks on it to the library. Load only starts the work; the
 * result arrives in HandleContentLoaded, which replaces the previous content and builds the list.
 * Selecting a row sets the active item, on which the two URL buttons act. The panel owns the
 * loaded content and disposes it when new content arrives and when the panel itself is disposed.
 */
using System.Globalization;
using Quarro.Ads.Engine.Integration;
using Vessel;
using Vessel.Drawing;
using Vessel.UI;

namespace Quarro.Ads.Engine.DebugMenu;

/// <summary>The list of content that was loaded for a slot.</summary>
public sealed class SlotItemsPanel
{
    public Transform? rectTransform;
    public ScrollView scrollRect = null!;

    /// <summary>The template for the rows, with a <see cref="QADECell"/>.</summary>
    public SceneObject? lineItemCell;

    public Button? backButton;
    public Text? backLabel;

    /// <summary>The link for which clicks are reported.</summary>
    public InputField? urlInputField;

    public readonly List<QADECell> lineItemCells = [];
}

/// <summary>Displays the JSON text of one item in that list.</summary>
public sealed class LineItemJSONPanel
{
    public Transform? rectTransform;
    public ScrollView scrollRect = null!;
    public Button? backButton;
    public Text? backLabel;
    public Text jsonLabel = null!;
}

/// <summary>The panel that tests ads that the game draws itself. It loads them, displays their JSON text and reports clicks.</summary>
public sealed class QADEUICustomContentManager : AdSlotPanel
{
    public Button? loadButton;
    public SlotItemsPanel slotsItemPanel = new();
    public LineItemJSONPanel linteItemJSONPanel = new();

    /// <summary>
    /// Never null. A row's id is the index of its item in this list, so the two must be replaced
    /// together.
    /// </summary>
    IReadOnlyList<CustomContent> customContents = [];
    /// <summary>
    /// One of customContents, or null while no item is selected. The URL buttons do nothing when it
    /// is null.
    /// </summary>
    CustomContent? activeItem;

    protected override Button?[] Buttons => [createButton, loadButton, disposeButton];

    // ---- The loader ----

    public override void Create()
    {
        Ads.CreateCustomContentLoader(SlotName);
        SetButtons(loadButton, disposeButton);
    }

    public void Load() => Ads.LoadCustomContentLoader(SlotName);

    public override void Precache() => Load();

    public override void Dispose()
    {
        ClearContents();
        Ads.DestroyCustomContentLoader(SlotName);
        ReclaimMemory();
        SetButtons(loadButton);
    }

    void ClearContents()
    {
        // The panels are reset first, so that neither activeItem nor a row refers to an item that
        // is being disposed. The empty list at the end keeps a second call from disposing the same
        // items again.
        ResetAndHideLineItemJSONPanel();
        ResetAndHideSlotsItemPanel();
        foreach (var content in customContents) content.Dispose();
        customContents = [];
    }

    protected override void OnEnabled()
    {
        base.OnEnabled();
        slotsItemPanel.rectTransform?.Object.SetActive(false);
        linteItemJSONPanel.rectTransform?.Object.SetActive(false);
        // The base method has enabled createButton alone; this replaces its choice.
        SetButtons(loadButton);
    }

    // ---- Loaded content ----

    void HandleContentLoaded(object? sender, CustomContentLoader.ContentLoadedEventArgs e)
    {
        // Content for another slot is left alone, because this panel does not own it.
        if (!Object.IsActive || e.adSlotName != SlotName) return;
        ClearContents();   // content may have been loaded before
        // A result without a list counts as empty: the panel still opens, with no rows and
        // "(Unknown)" in its back label.
        customContents = e.customContents ?? [];
        BuildUpAndShowSlotsItemPanel();
    }

    void BuildUpAndShowSlotsItemPanel()
    {
        var panel = slotsItemPanel;
        panel.rectTransform!.Object.SetActive(true);
        panel.backLabel!.Content = "< " + (customContents is [var first, ..] ? first.slotName : "(Unknown)");
        // Each call of Add moves y down to the next row. The index becomes the row's id as
        // invariant text, which BuildUpAndShowLineItemJSONPanel parses back: the third row has the
        // id "2" and opens customContents[2].
        var y = QADECell.Top;
        for (var i = 0; i < customContents.Count; i++)
            panel.lineItemCells.Add(QADECell.Add(panel.lineItemCell!, panel.scrollRect.Content!, ref y, i.ToString(CultureInfo.InvariantCulture), "Line item: " + customContents[i].lineItemId, OnLineItemCellSelected));
    }

    public void OnLineItemCellSelected(QADECell cell) => BuildUpAndShowLineItemJSONPanel(cell.id);

    void BuildUpAndShowLineItemJSONPanel(string cellId)
    {
        var panel = linteItemJSONPanel;
        activeItem = customContents[int.Parse(cellId, CultureInfo.InvariantCulture)];
        panel.rectTransform!.Object.SetActive(true);
        panel.backLabel!.Content = "< " + activeItem.slotName;
        panel.jsonLabel.Content = activeItem.JSONPayloadString;
    }

    /// <summary>
    /// Closes the list only; the content stays loaded until new content arrives or the panel is
    /// disposed.
    /// </summary>
    public void SlotsItemPanelBackButtonPushed() => ResetAndHideSlotsItemPanel();

    public void LineItemJSONPanelBackButtonPushed() => ResetAndHideLineItemJSONPanel();

    void ResetAndHideSlotsItemPanel()
    {
        // Also runs from OnDisabled by way of Dispose, so the rows and the panel are tested before
        // use.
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

    // ---- Clicks ----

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

    /// <summary>
    /// Read at each press, so the user can change the link between two clicks on the same item.
    /// </summary>
    string Url => slotsItemPanel.urlInputField!.Value;

    // ---- Events of the ad library ----

    protected override void Subscribe(QADEManager ads)
    {
        ads.OnCustomContentFailedHandleClick += HandleFailedClickHandle;
        ads.OnCustomContentFailedToLoad += HandleContentFailedToLoad;
        ads.OnCustomContentHandledClick += HandleSucceededClickHandle;
        ads.OnCustomContentLoaded += HandleContentLoaded;
    }

    protected override void Unsubscribe(QADEManager ads)
    {
        ads.OnCustomContentFailedHandleClick -= HandleFailedClickHandle;
        ads.OnCustomContentFailedToLoad -= HandleContentFailedToLoad;
        ads.OnCustomContentHandledClick -= HandleSucceededClickHandle;
        ads.OnCustomContentLoaded -= HandleContentLoaded;
    }

    /// <summary>
    /// Serves the events that carry the slot name in their arguments, and ignores the sender; the
    /// base version accepts only a sender of type SlotAd. The null test keeps an event without a
    /// slot name from matching a panel without one.
    /// </summary>
    void HandleEvent(object? sender, string? slotName, string eventName, string message)
    {
        if (Object.IsActive && SlotName is not null && slotName == SlotName) Report($"QADEUICustomContentManager: {eventName} {message}", message);
    }

    void HandleContentFailedToLoad(object? sender, CustomContentLoader.ContentLoadedEventArgs e) => HandleEvent(sender, e.adSlotName, "HandleContentFailedToLoad", $"Error message: {e.errorMessage}");
    void HandleFailedClickHandle(object? sender, CustomContentLoader.ClickEventArgs e) => HandleEvent(sender, e.adSlotName, "HandleFailedClickHandle", $"Failed to handle click: {e.urlString}");
    void HandleSucceededClickHandle(object? sender, CustomContentLoader.ClickEventArgs e) => HandleEvent(sender, e.adSlotName, "HandleSucceededClickHandle", $"Successfully handled click: {e.urlString}");
}
