/*
 * Runs the debug menu: it walks a tree of slots read from JSON, shows the current level as rows
 * and opens the panel of the slot that is reached. The path of selected keys is in depth;
 * selecting a row appends a key, Back removes the last one, and the list is built again from the
 * path. Slots that users add are kept in customConfig and the preferences. ShowMenu has to come
 * first, because it reads the preferences and starts the path; an empty path means that the menu
 * is closed.
 */
using Quarro.Ads.Engine.Integration;
using Quarro.Core.JsonUtil;
using Vessel;
using Vessel.UI;

namespace Quarro.Ads.Engine.DebugMenu;

/// <summary>
/// The debug menu of the ad engine. It lists the slots of a JSON document as a tree, and opens the panel for the kind of the selected slot. Users can add
/// slots, which are saved in the preferences.
/// </summary>
public sealed class QADEUIManager : Component
{
    // The kinds of slots.
    const string BANNER_KEY = "BAN";
    const string PRESTITIAL_KEY = "PRE";
    const string INTERSTITIAL_KEY = "I12";
    const string REWARDED_KEY = "RWD";
    const string REWARDED_MULTIPLE_KEY = "RMD";
    const string CUSTOM_CONTENT_KEY = "CC";

    /// <summary>
    /// The group that holds the added slots. The JSON document must have a key of this name,
    /// because the added slots are listed only below it.
    /// </summary>
    const string CUSTOM_KEY = "Custom";
    const string CUSTOM_ADD_SLOT_KEY = "Add new custom Ad slot";
    const string RootKey = "ad_slots";
    /// <summary>
    /// A level that has this key is a slot and not a group.
    /// </summary>
    const string NameKey = "ad_slot_name";
    const string TypeKey = "type";

    /// <summary>Separates the names of slots in the preferences, so no name can contain it.</summary>
    const char Separator = ':';

    /// <summary>Separates the fields of the library's messages about custom content, so names of such slots cannot contain it.</summary>
    const char ContentSeparator = '|';

    /// <summary>
    /// The kinds that users can add. Each is also the preferences key under which the names of its
    /// slots are saved.
    /// </summary>
    static readonly string[] customTypes = [BANNER_KEY, PRESTITIAL_KEY, INTERSTITIAL_KEY, REWARDED_KEY, CUSTOM_CONTENT_KEY];
    static readonly Color blue = new(.1f, .28f, .75f);

    // ---- Set by the template ----

    public SceneObject? versionPanel;
    public SceneObject? layoutPanel;

    /// <summary>The text of the JSON document that lists the slots.</summary>
    public string? configJSONFile;

    public readonly NavigationPanel navigationPanel = new();
    public readonly SettingsPanel settingsPanel = new();
    public QADEUISettingsManager? settingsManager;
    public readonly SelectionsPanel selectionsPanel = new();
    public readonly RewardedAdPanel rewardedAdPanel = new();
    public readonly RewardedAdMultiplePanel rewardedAdMultiplePanel = new();
    public readonly BannerAdPanel bannerAdPanel = new();
    public readonly PrestitialAdPanel prestitialAdPanel = new();
    public readonly InterstitialAdPanel interstitialAdPanel = new();
    public readonly CustomContentPanel customContentPanel = new();
    public readonly CustomAdSlotsPanel customAdSlotsPanel = new();
    public InputField? customAdSlotType;
    public InputField? customAdSlotName;

    Dictionary<string, object?> config = [];
    readonly List<string> depth = [];
    /// <summary>
    /// Maps a slot's name to its kind, so a name can have only one kind at a time.
    /// </summary>
    readonly OrderedDictionary<string, string> customConfig = [];
    /// <summary>
    /// True while the path ends at a slot of the JSON document; HidePanels clears it.
    /// </summary>
    bool atLeaf;

    // ---- Opening and closing ----

    protected override void OnCreated()
    {
        config = Json.Deserialize(configJSONFile) as Dictionary<string, object?> ?? [];
        selectionsPanel.rectTransform.Object.SetActive(false);
        // The events are static and would keep the menu reachable after its end, so OnDestroyed
        // removes both handlers.
        AdsRunner.SessionStartSuccess += OnSessionStartReceived;
        AdsRunner.SessionStartFailure += OnSessionStartFailed;
    }

    protected override void OnDestroyed()
    {
        AdsRunner.SessionStartSuccess -= OnSessionStartReceived;
        AdsRunner.SessionStartFailure -= OnSessionStartFailed;
    }

    /// <summary>Reloads the added slots from the preferences, which may have been reset since the menu was last open.</summary>
    void fetchCustomConfigData()
    {
        customConfig.Clear();
        // Saved names each follow a separator, as in ":a:b", which splits into "", "a" and "b";
        // Skip(1) drops the first part. An empty text gives no names.
        foreach (var type in customTypes)
            foreach (var name in Preferences.Current.GetString(type).Split(Separator).Skip(1)) customConfig[name] = type;
    }

    public void ShowMenu()
    {
        Object.SetActive(true);
        fetchCustomConfigData();
        ShowWhetherPaused(QADEManager.Instance is { adsRunner.Paused: true });
        PresentSelectionsPanel();
    }

    /// <summary>Closes the menu from any page, and ends the current test.</summary>
    public void HideMenu()
    {
        if (depth.Count == 0) return;
        // HidePanels does not cover the settings panel, so it is closed here.
        settingsPanel.SetActive(false);
        HidePanels();
        DismissSelectionsPanel();
    }

    void PresentSelectionsPanel()
    {
        EngineLog.Info("setting PresentSelectionsPanel");
        HidePanels();
        SetShown(true);
        navigationPanel.titleLabel.Content = "";
        depth.Clear();
        depth.Add(RootKey);
        PresentSubSelectionsPanelItems();
    }

    void DismissSelectionsPanel()
    {
        SetShown(false);
        ClearSelectionsPanelItems();
        depth.Clear();
    }

    void SetShown(bool isShown)
    {
        versionPanel?.SetActive(isShown);
        layoutPanel?.SetActive(isShown);
        var top = navigationPanel;
        foreach (var button in (ReadOnlySpan<Button?>)[top.backButton, top.managerControlButton, top.settingsButton]) button?.Object.SetActive(isShown);
        top.backgroundImage?.Enabled = isShown;
        top.titleLabel.Enabled = isShown;
        selectionsPanel.rectTransform.Object.SetActive(isShown);
    }

    // ---- The list ----

    /// <summary>
    /// Returns the tree level at the current path; null when the path ends at a value. Keys of the path that a level does not have are skipped.
    /// </summary>
    Dictionary<string, object?>? GetDataForDepth()
    {
        var level = config;
        // A missing key leaves the level as it is. The path "ad_slots", "Custom", "Add new custom
        // Ad slot" therefore gives the "Custom" level, if the document has no entry for the last
        // key. Once a key leads to a value that is no object, the result stays null.
        foreach (var key in depth)
            if (level?.TryGetValue(key, out var next) == true) level = next as Dictionary<string, object?>;
        return level;
    }

    /// <summary>
    /// RootKey is left out: the path "ad_slots", "Custom", "test" gives "Custom/test".
    /// </summary>
    string GenerateTitleLabel() => string.Join('/', depth.Skip(1));

    void PresentSubSelectionsPanelItems()
    {
        ClearSelectionsPanelItems();
        ConstructSelectionPanelCells();
    }

    void ClearSelectionsPanelItems()
    {
        foreach (var row in selectionsPanel.scrollRect.Content!) row.Object.Destroy();
    }

    void ConstructSelectionPanelCells()
    {
        var level = GetDataForDepth() ?? [];
        atLeaf |= level.ContainsKey(NameKey);
        if (atLeaf)
        {
            displayAdd(level.GetValueOrDefault(TypeKey) as string, level.GetValueOrDefault(NameKey) as string);
            return;
        }
        selectionsPanel.rectTransform.Object.SetActive(true);
        List<string> entries = [.. level.Keys];
        // Added slots come from customConfig and not from the tree, so they are appended here, and
        // the row that opens the form goes first.
        if (depth.Skip(1).Contains(CUSTOM_KEY))
        {
            entries.Insert(0, CUSTOM_ADD_SLOT_KEY);
            entries.AddRange(customConfig.Keys);
        }

        var (list, y) = (selectionsPanel.scrollRect, QADECell.Top);
        foreach (var entry in entries)
        {
            if (entry.Contains("ios", StringComparison.OrdinalIgnoreCase)) continue;
            var row = QADECell.Add(selectionsPanel.branchCell!, list.Content!, ref y, entry, entry, HandleOnCellSelected);
            row.primaryLabel.Tint = entry is CUSTOM_KEY or CUSTOM_ADD_SLOT_KEY ? blue : Color.Black;
        }
        list.Position = 1;
        // y is negative and already points below the last row. With two rows 64 high it goes from
        // -4 to -72 and -140, so the content becomes 140 high and keeps a gap of 4 at the end.
        list.Content!.Size = list.Content.Size with { Y = -y };
    }

    public void HandleOnCellSelected(QADECell cell)
    {
        EngineLog.Info("HandleOnCellSelected: " + cell.Object.Name);
        // The form's key also joins the path below, so that Back has a key to remove and returns
        // to the same list.
        if (cell.id == CUSTOM_ADD_SLOT_KEY) customAdSlotsPanel.SetActive(true);
        var isCustom = customConfig.TryGetValue(cell.id, out var type);
        // While a slot of the document is open, another selection would lengthen the path beyond
        // it.
        if (!isCustom && atLeaf) return;
        depth.Add(cell.id);
        navigationPanel.titleLabel.Content = GenerateTitleLabel();
        if (isCustom) displayAdd(type, cell.id);
        else PresentSubSelectionsPanelItems();
    }

    /// <summary>Hides the list and opens the panel for a slot. An unknown kind of slot has no panel.</summary>
    void displayAdd(string? type, string? slotName)
    {
        selectionsPanel.rectTransform.Object.SetActive(false);
        AdPanel? holder = type switch
        {
            REWARDED_KEY => rewardedAdPanel,
            REWARDED_MULTIPLE_KEY => rewardedAdMultiplePanel,
            BANNER_KEY => bannerAdPanel,
            PRESTITIAL_KEY => prestitialAdPanel,
            INTERSTITIAL_KEY => interstitialAdPanel,
            CUSTOM_CONTENT_KEY => customContentPanel,
            _ => null,
        };
        // Activation comes first: OnEnabled subscribes to the events and resets the buttons. The
        // setter of SlotName may then create the ad, which enables the buttons for the next step;
        // in the reverse order the reset would undo that.
        holder?.SetActive(true);
        holder?.rectTransform.Object.GetBelow<AdSlotPanel>()!.SlotName = slotName;
    }

    // ---- Buttons ----

    public void OnBackButtonPressed()
    {
        // Back closes the settings first and leaves the path and a running test untouched.
        if (settingsPanel.rectTransform.Object.IsActiveSelf)
        {
            settingsPanel.SetActive(false);
            return;
        }
        // Clears atLeaf before the list is built; if it were still set,
        // ConstructSelectionPanelCells would try to open a slot instead of adding rows.
        HidePanels();
        // At the top level this removes RootKey, and the empty path closes the menu.
        if (depth.Count > 0) depth.RemoveAt(depth.Count - 1);
        if (depth.Count == 0)
        {
            DismissSelectionsPanel();
            return;
        }
        navigationPanel.titleLabel.Content = GenerateTitleLabel();
        PresentSubSelectionsPanelItems();
    }

    /// <summary>Closes all panels, which ends the current test.</summary>
    void HidePanels()
    {
        atLeaf = false;
        foreach (var holder in (ReadOnlySpan<AdPanel>)[rewardedAdPanel, rewardedAdMultiplePanel, bannerAdPanel, prestitialAdPanel, interstitialAdPanel, customContentPanel, customAdSlotsPanel]) holder.SetActive(false);
    }

    public void OnPauseButtonPressed()
    {
        var runner = QADEManager.Instance?.adsRunner;
        // Without a runner this counts as paused, so only the icon changes, to running. Pause is
        // reached only when Paused was false, hence with a runner that exists.
        var isPaused = runner?.Paused ?? true;
        ShowWhetherPaused(!isPaused);
        if (isPaused) runner?.Resume();
        else runner!.Pause();
    }

    void ShowWhetherPaused(bool isPaused) => navigationPanel.managerControlImage?.Sprite = isPaused ? navigationPanel.pauseSprite : navigationPanel.playSprite;

    public void OnSettingsButtonPressed() => settingsPanel.SetActive(!settingsPanel.rectTransform.Object.IsActiveSelf);

    public void OnCustomAdSlotAddButtonPressed()
    {
        var (type, name) = (customAdSlotType!.Value, customAdSlotName!.Value);
        if (name.Contains(Separator)) Refuse(Separator);
        else if (type == CUSTOM_CONTENT_KEY && name.Contains(ContentSeparator)) Refuse(ContentSeparator);
        else if (customTypes.Contains(type))
        {
            customConfig[name] = type;
            // Adding "b" to ":a" gives ":a:b", the form that fetchCustomConfigData reads.
            Preferences.Current.SetString(type, Preferences.Current.GetString(type) + Separator + name);
            customAdSlotType.Value = customAdSlotName.Value = "";
        }
        // Also runs after a refusal or an unknown kind. It closes the form, removes its key from
        // the path and builds the list again, now with the new slot if there is one. The input
        // fields are emptied only on success.
        OnBackButtonPressed();

        static void Refuse(char sign) => UIToastManager.Instance?.Toast($"A slot's name has no '{sign}'.");
    }

    // ---- Events of the ad library ----

    public void OnSessionStartReceived(AdsRunner.SDK sdk, string message) => EngineLog.Info($"{sdk} started successfully!");

    public void OnSessionStartFailed(AdsRunner.SDK sdk, string message) => EngineLog.Error($"{sdk} failed to start. Error: {message}");
}
