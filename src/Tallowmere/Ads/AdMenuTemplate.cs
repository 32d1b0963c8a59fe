/*
 * Builds the object tree of the menu in code and connects it to the ad engine's own debug
 * components, which hold the behaviour. Make creates the sheet and its QADEUIManager first, since
 * the Add methods then store the controls they create in the panels that this manager already
 * holds. Buttons, toggles and dropdowns are bound to methods by name, so they do nothing of their
 * own. The panels share one page and start inactive, apart from the list of slots. Make closes the
 * finished layout and version panel before it returns the manager.
 */
using Quarro.Ads.Engine.DebugMenu;
using Tallowmere.UI;
using Tallowmere.UI.Pictures;
using Tallowmere.UI.Widgets;
using Vessel;
using Vessel.Drawing;
using Vessel.Input;
using Vessel.UI;

namespace Tallowmere.Ads;

/// <summary>Builds the menu in which developers test the ad engine: a sheet of paper that covers the game.</summary>
static class AdMenuTemplate
{
    /// <summary>
    /// Rows get their size divided by this and are then enlarged by it, so a view 920 wide is laid
    /// out at about 613 and still covers 920.
    /// </summary>
    const float RowScale = 1.5f;
    /// <summary>
    /// The width of the page and of the navigation bar. The list takes 80 less, which is the inset
    /// of 40 on both sides.
    /// </summary>
    const float PageWidth = 1000;
    const float PageHeight = 1440;

    /// <summary>Creates the menu, which is closed and not yet in a scene.</summary>
    public static QADEUIManager Make()
    {
        var sheet = Canvas.Make("Ad menu").Object;
        var menu = sheet.Add<QADEUIManager>(static m => m.configJSONFile = Content.Text("Debug/ad_slots"));
        var layout = menu.layoutPanel = sheet.Fill("Layout");
        // The cover's Escaped action calls the same method as the back button in the navigation
        // bar, so both ways of going back behave alike.
        layout.Add<InputCover>(cover => (cover.Order, cover.Escaped) = (InputCover.Menu, menu.OnBackButtonPressed));
        var ground = layout.Fill("Ground");
        ground.Add<Picture>(static p => p.Tint = Theme.Night);
        ground.Add<FillsView>();

        // With its centre at 15 and a height of 1440, the page reaches from -705 to 735. That
        // leaves room for the navigation bar, which begins at 785, and for the toast strip, which
        // ends at -720.
        var page = layout.Box("Page", 0, 15, PageWidth, PageHeight).Show(Art.Sheet);
        AddList(page, menu);
        AddRewarded(page, menu);
        AddSeveralRewarded(page, menu);
        AddInterstitial(page, menu);
        AddPrestitial(page, menu);
        AddBanner(page, menu);
        AddCustomContent(page, menu);
        AddForm(page, menu);
        AddSettings(page, menu);
        AddNavigation(layout, menu);

        // A child of the sheet and not of the layout, so it can be shown or hidden independently
        // of the rest of the menu.
        menu.versionPanel = sheet.Fill("Version");
        var version = menu.versionPanel.Box("Label", 0, -900, 1000, 44);
        version.ShowText("", Theme.Small, Theme.FaintCream);
        version.Add<QADEUIVersionLabel>();
        AddToasts(sheet);
        // The layout and the version panel are siblings, so each must be closed by itself. The
        // toasts are left out and stay active while the menu is closed.
        foreach (var part in new[] { layout, menu.versionPanel }) part.SetActive(false);
        return menu;
    }

    static void AddNavigation(SceneObject layout, QADEUIManager menu)
    {
        var top = menu.navigationPanel;
        // Positions in the bar count from its centre. The back button covers -482 to -378 and the
        // pause button starts at 258, so the title, from -350 to 230, keeps 28 free on both sides.
        var bar = layout.Box("Navigation", 0, 850, PageWidth, 130);
        top.backgroundImage = bar.Show(Art.Plaque).Get<Picture>();
        top.backButton = Round("Back", "return", -430, nameof(menu.OnBackButtonPressed), out _);
        // Only this button's picture is kept, because the panel needs it together with the pause
        // and play sprites. The button starts with the play icon.
        top.managerControlButton = Round("Pause", "play", 310, nameof(menu.OnPauseButtonPressed), out var pause);
        top.settingsButton = Round("Settings", "gear", 430, nameof(menu.OnSettingsButtonPressed), out _);
        (top.managerControlImage, top.pauseSprite, top.playSprite) = (pause, Sprite.At("Icons/pause"), Sprite.At("Icons/play"));
        top.titleLabel = bar.Box("Title", -60, 0, 580, 90).ShowText("", Theme.Body, Theme.Cream, Theme.Serif);

        // Returns the button already bound to a method of the menu, and hands out its icon
        // separately. The callers pass nameof, so renaming a method of the menu cannot silently
        // break the binding.
        Button Round(string name, string icon, float x, string operation, out Picture face)
        {
            var button = bar.Box(name, x, 0, 104, 108).Show(Art.DuskRound, catches: true);
            face = button.Icon(icon, 0, 3, 54, Theme.Cream).Get<Picture>()!;
            return button.Press(menu, operation);
        }
    }

    // ---- Lists ----

    static void AddList(SceneObject page, QADEUIManager menu)
    {
        var list = menu.selectionsPanel;
        // The order of the values below matters. They are evaluated from left to right, and Rows
        // assigns the row template before it is read as the third value.
        var holder = page.Fill("Slots", 40);
        (list.rectTransform, list.scrollRect, list.branchCell) = (holder.Transform, Rows(holder, PageWidth - 80, PageHeight - 80, out var row), row);
    }

    /// <summary>Creates a scroll view and the template of its rows. Rows are laid out for a smaller sheet, so the view is scaled up.</summary>
    static ScrollView Rows(SceneObject parent, float width, float height, out SceneObject row)
    {
        // For the list, 920 by 1360 becomes about 613 by 907 here, and the scale on the next line
        // brings it back to full size.
        var window = parent.Box("Window", 0, 0, width / RowScale, height / RowScale);
        window.Transform.LocalScale = new(RowScale);
        window.Add<Picture>(static p => p.Tint = Color.Clear);
        window.Add<Mask>();
        // The anchors span the upper edge and the pivot lies on it, so the content keeps the
        // window's width and grows downwards from the top.
        var content = window.Fill("Content").Transform;
        (content.AnchorMin, content.AnchorMax, content.Pivot) = (new(0, 1), new(1, 1), new(.5f, 1));
        content.Size = new(width / RowScale, height / RowScale);

        // The row gets no parent here, as it is a template and not an entry. The caller stores it
        // as the cell of its list.
        row = new SceneObject("Row").Show(Art.Strip, catches: true);
        (row.Transform.AnchorMin, row.Transform.AnchorMax, row.Transform.Pivot) = (new(0, 1), new(1, 1), new(0, 1));
        var label = row.Fill("Label");
        (label.Transform.OffsetMin, label.Transform.OffsetMax) = (new(24, 6), new(-24, -6));
        // The size is enlarged with the window, so 28 appears as 42 on the page.
        var text = label.ShowText("", 28, Color.Black, weight: 700);
        text.Alignment = Alignment.Left;
        // The cell is created after the text, which it needs as its label, and before the press,
        // which is bound to the cell itself.
        var cell = row.Add<QADECell>(c => c.primaryLabel = text);
        row.Press(cell, nameof(cell.OnCellSelectionButtonPushed)).Dip = .98f;
        return window.Add<ScrollView>(v => v.Content = content);
    }

    // ---- Panels ----

    /// <summary>Creates the parent object of a panel. It covers the page, and is inactive until the panel is needed.</summary>
    static SceneObject Holder(SceneObject page, AdPanel panel, string name)
    {
        // The inset of 40 leaves 920 by 1360 of the page, so content placed from the centre should
        // stay within 460 to the sides and 680 up and down.
        var holder = page.Fill(name, 40);
        panel.rectTransform = holder.Transform;
        holder.SetActive(false);
        return holder;
    }

    static Text SlotName(SceneObject holder) => holder.Box("Slot", 0, 600, 880, 90).ShowText("", 54, Theme.InkBrown, Theme.Serif);

    /// <summary>Creates a button for each operation, from top to bottom.</summary>
    static Button[] Actions(SceneObject holder, Component panel, params ReadOnlySpan<string> operations)
    {
        // Each string is the object's name, the caption and the name of the method on the panel at
        // once. A caption can therefore not be changed alone, and the compiler does not check that
        // the method exists.
        var buttons = new Button[operations.Length];
        // Buttons are 140 high and 165 apart, which leaves gaps of 25. Four of them lie at -60,
        // -225, -390 and -555, and the last ends at -625. A fifth would leave the holder, whose
        // lower edge is at -680.
        for (var i = 0; i < operations.Length; i++)
            buttons[i] = holder.BigButton(operations[i], operations[i], 0, -60 - 165 * i, 640, 140, operations[i] == "Dispose" ? Art.EmberButton : Art.VioletButton).Press(panel, operations[i]);
        return buttons;
    }

    static void AddRewarded(SceneObject page, QADEUIManager menu)
    {
        // Two objects are involved: the panel in the menu receives the holder's transform, while
        // the component added to the holder receives the controls and the presses.
        var holder = Holder(page, menu.rewardedAdPanel, "Rewarded ad");
        var panel = holder.Add<QADEUIRewardedManager>();
        AddOffer(holder, panel);
        // Fits between the offer, which ends at 130, and the first button, which begins at 10. The
        // label covers 45 to 105.
        panel.rewardLabel = holder.Box("Reward", 0, 75, 880, 60).ShowText("", Theme.Body, Theme.InkBrown);
    }

    static void AddInterstitial(SceneObject page, QADEUIManager menu)
    {
        var holder = Holder(page, menu.interstitialAdPanel, "Interstitial ad");
        AddOffer(holder, holder.Add<QADEUIInterstitialManager>());
    }

    /// <summary>
    /// Shared by the rewarded and the interstitial panel, which is why it takes their common type
    /// OfferPanel and leaves the reward label to AddRewarded.
    /// </summary>
    static void AddOffer(SceneObject holder, OfferPanel panel)
    {
        panel.slotNameLabel = SlotName(holder);
        (panel.brandedHud, panel.dismissHudButton) = Offer(holder, 0, 330, 640, 400, panel, nameof(panel.DismissBrandedHUD));
        // The pattern matches only an array of exactly four buttons, and assigns them by position.
        // Change the words, the variables and the fields together, because with another count the
        // body is skipped and the fields stay unset.
        if (Actions(holder, panel, "Create", "Precache", "Show", "Dispose") is [var create, var precache, var show, var dispose])
            (panel.createButton, panel.precacheButton, panel.showButton, panel.disposeButton) = (create, precache, show, dispose);
    }

    /// <summary>Creates the frame for the picture with which an ad is offered, and a button that dismisses it.</summary>
    static (Picture, Button) Offer(SceneObject parent, float x, float y, float width, float height, Component panel, string operation, object? argument = null)
    {
        // The width chooses between two designs: 640 gives the large frame with a hint, and 150
        // gives the small one of the rows without it.
        var (frame, isSmall) = (parent.Box("Offer", x, y, width, height).Show(Art.Hollow), width < 400);
        if (!isSmall) frame.Fill("Hint", 20).ShowText("Some ads bring a picture with which the game offers them", Theme.Label, Theme.FaintBrown);
        var picture = frame.Fill("Picture", 8).ForPicture();
        // On a large frame the cross sits on the upper right corner. On a small one it moves 52
        // past the right edge at half height, so that it stands beside the little picture and does
        // not cover it.
        var cross = frame.Box("Dismiss", isSmall ? 52 : 0, 0, 76, 80).At(1, isSmall ? .5f : 1).Show(Art.Round(Theme.EmberTop, Theme.EmberDeep), catches: true);
        cross.Fill("Cross").Show(Art.Cross);
        var button = cross.Press(panel, operation);
        if (argument is not null)
        {
            // Press has already bound the operation without an argument. The new event drops that
            // binding, so a click calls the method once, with the argument.
            button.Clicked = new();
            button.Clicked.Bind(panel, operation, argument);
        }
        return (picture, button);
    }

    /// <summary>
    /// Has no offer picture, as only the panels of type OfferPanel and the rows of several rewarded
    /// ads take one.
    /// </summary>
    static void AddPrestitial(SceneObject page, QADEUIManager menu)
    {
        var holder = Holder(page, menu.prestitialAdPanel, "Prestitial ad");
        var panel = holder.Add<QADEUIPrestitialManager>();
        panel.slotNameLabel = SlotName(holder);
        if (Actions(holder, panel, "Create", "Precache", "Show", "Dispose") is [var create, var precache, var show, var dispose])
            (panel.createButton, panel.precacheButton, panel.showButton, panel.disposeButton) = (create, precache, show, dispose);
    }

    static void AddBanner(SceneObject page, QADEUIManager menu)
    {
        var holder = Holder(page, menu.bannerAdPanel, "Banner ad");
        var panel = holder.Add<QADEUIBannerManager>();
        panel.slotNameLabel = SlotName(holder);
        // A banner can be hidden and shown again without being disposed, so Hide takes a place
        // here and there is no Precache.
        if (Actions(holder, panel, "Create", "Show", "Hide", "Dispose") is [var create, var show, var hide, var dispose])
            (panel.createButton, panel.showButton, panel.hideButton, panel.disposeButton) = (create, show, hide, dispose);
    }

    static void AddSeveralRewarded(SceneObject page, QADEUIManager menu)
    {
        // Three rows of 400 with gaps of 25 lie at 390, -35 and -460. They reach from 590 down to
        // -660, which fills the space below the reward label, so a fourth needs a new layout.
        const int rows = 3;
        var holder = Holder(page, menu.rewardedAdMultiplePanel, "Several rewarded ads");
        var panel = holder.Add<QADEUIRewardedMultipleAdSlotManager>();
        // One label serves the three slots, so it stands above the rows and not inside them.
        panel.rewardLabel = holder.Box("Reward", 0, 635, 880, 60).ShowText("", Theme.Body, Theme.InkBrown);
        for (var i = 0; i < rows; i++)
        {
            var row = holder.Box("Row", 0, 390 - 425 * i, 900, 400).Show(Art.Strip);
            var name = row.Box("Slot", -130, 142, 560, 70).ShowText("", Theme.Label, Theme.InkBrown, Theme.Serif);
            name.Alignment = Alignment.Left;
            var slot = new AdSlotUI { adSlotLabel = name };
            (slot.brandedHud, slot.dismissHudButton) = Offer(row, 255, 142, 150, 88, panel, nameof(panel.DismissOffer), i);
            (slot.createButton, _) = Act("Create", -215, 28, nameof(panel.CreateRewardAd), i);
            (slot.precacheButton, slot.precacheLabel) = Act("Precache", 215, 28, nameof(panel.PrecacheRewardAd), i);
            (slot.showButton, slot.showLabel) = Act("Show", -215, -112, nameof(panel.ShowRewardedAd), i);
            (slot.disposeButton, _) = Act("Dispose", 215, -112, nameof(panel.DisposeRewardedAd), i);
            // Slots are added in the order of i, the same number that the buttons of the row pass
            // to the panel. Both must stay in step, or a button would act on another row's slot.
            panel.adSlots.Add(slot);

            (Button, Text) Act(string word, float x, float y, string operation, int index)
            {
                // The index arrives as a parameter, so the callback has its own copy. The variable
                // of a for loop is shared by its passes, and a callback that ran later would see
                // its final value.
                var button = row.BigButton(word, word, x, y, 410, 124, word == "Dispose" ? Art.EmberButton : Art.VioletButton);
                return (button.Add<UI.Elements.UIButton>(b => b.Clicked.Bind(panel, operation, index)), button.GetBelow<Text>()!);
            }
        }
    }

    /// <summary>
    /// Builds three layers in one holder: the buttons of the slot, a sheet with the line items, and
    /// a sheet with the payload of an item. The component on the holder handles the presses of all
    /// three, including both back buttons.
    /// </summary>
    static void AddCustomContent(SceneObject page, QADEUIManager menu)
    {
        var holder = Holder(page, menu.customContentPanel, "Custom content");
        var panel = holder.Add<QADEUICustomContentManager>();
        panel.slotNameLabel = SlotName(holder);
        if (Actions(holder, panel, "Create", "Load", "Dispose") is [var create, var load, var dispose]) (panel.createButton, panel.loadButton, panel.disposeButton) = (create, load, dispose);

        var items = panel.slotsItemPanel;
        var list = Leaf("Line items", out var listBack, nameof(panel.SlotsItemPanelBackButtonPushed));
        items.rectTransform = list.Transform;
        items.backButton = listBack;
        items.backLabel = listBack.Object.GetBelow<Text>();
        // The list reaches from 535 down to -665 and so begins 15 below the back button, which
        // ends at 550.
        items.scrollRect = Rows(list.Box("Rows", 0, -65, 900, 1200), 900, 1200, out var row);
        items.lineItemCell = row;

        var shown = panel.linteItemJSONPanel;
        var payload = Leaf("Payload", out var back, nameof(panel.LineItemJSONPanelBackButtonPushed));
        (shown.rectTransform, shown.backButton, shown.backLabel) = (payload.Transform, back, back.Object.GetBelow<Text>());
        // Covers 530 to -330, between the back button and the address field with its two buttons.
        shown.scrollRect = payload.ScrollTray("Text", 0, 100, 900, 860);
        // The column has to size its children, because the text box below is created with a height
        // of 0 and would otherwise have no room for its text.
        var column = shown.scrollRect.Content!.Object.Get<VerticalLayout>()!;
        (column.SizesChildren, column.FillsAcross) = (true, true);
        // Tags are switched off for this label, so that angle brackets within the payload appear
        // as text and are not taken for markup.
        shown.jsonLabel = column.Object.Box("JSON", 0, 0, 860, 0).ShowText("", Theme.Small, Theme.InkBrown, weight: 600);
        (shown.jsonLabel.ReadsTags, shown.jsonLabel.SmallestSize, shown.jsonLabel.Alignment) = (false, 0, Alignment.TopLeft);
        // The field stands on the payload sheet but is stored in the panel of the line items, so
        // look for it there when following the Handle and Track buttons.
        items.urlInputField = payload.Field("Address", "What was pressed", 0, -410, 900);
        payload.BigButton("Handle", "Handle", -230, -560, 430, 130, Art.VioletButton).Press(panel, nameof(panel.URLHandleButtonPushed));
        payload.BigButton("Track", "Track", 230, -560, 430, 130, Art.VioletButton).Press(panel, nameof(panel.URLTrackButtonPushed));

        // The inset of -10 lets the sheet reach 10 beyond the holder on each side, 940 wide in
        // place of 920. The back button starts without a caption, and the callers pass its text
        // object to the panel as backLabel.
        SceneObject Leaf(string name, out Button back, string operation)
        {
            var leaf = holder.Fill(name, -10).Show(Art.Leaf, catches: true);
            back = leaf.BigButton("Back", "", -140, 605, 620, 110, Art.PaperButton).Press(panel, operation);
            return leaf;
        }
    }

    static void AddForm(SceneObject page, QADEUIManager menu)
    {
        // The two fields and the Add button belong to the menu itself, so this holder gets no
        // component of its own.
        var holder = Holder(page, menu.customAdSlotsPanel, "New slot");
        holder.Fill("Paper", -10).Show(Art.Leaf, catches: true);
        holder.Box("Title", 0, 560, 880, 90).ShowText("A slot of your own", 54, Theme.InkBrown, Theme.Serif);
        Label("Its kind: RWD, I12, PRE, BAN or CC", 440);
        menu.customAdSlotType = holder.Field("Kind", "RWD", 0, 350, 800);
        Label("Its name", 210);
        menu.customAdSlotName = holder.Field("Name", "tallowmere_something", 0, 120, 800);
        holder.BigButton("Add", "Add", 0, -80, 480, 150).Press(menu, nameof(menu.OnCustomAdSlotAddButtonPressed));

        // Callers place a label 90 above the centre of its field, such as 440 over 350 and 210
        // over 120.
        void Label(string text, float y) => holder.Box("Label", 0, y, 800, 50).ShowText(text, Theme.Label, Theme.FaintBrown).Alignment = Alignment.Left;
    }

    // ---- Settings ----

    static void AddSettings(SceneObject page, QADEUIManager menu)
    {
        var holder = Holder(page, menu.settingsPanel, "Settings");
        holder.Fill("Paper", -10).Show(Art.Leaf, catches: true);
        var settings = menu.settingsManager = holder.Add<QADEUISettingsManager>();
        settings.scrollRect = holder.Fill("Window", 10).Scroll();
        // Lines are created at position 0 and depend on this column to stack them, so the order of
        // the calls below is the order on the sheet.
        var column = settings.scrollRect.Content!.Object;

        // Starts without options. The dropdown is kept in the settings component, through which
        // they can be added later.
        settings.qapEnvironmentDropdown = Choose("Environment", [], nameof(settings.OnSettingsEnvironmentSelected));
        // The names come from the enum, so a new position appears without a change here. The
        // dropdown is not stored, because its handler receives it as an argument.
        Choose("Banners lie at the", Enum.GetNames<BannerPosition>(), nameof(settings.OnSettingsBannerLocationSelected));
        settings.mediatorDropdown = Choose("Mediator", ["mopub"], nameof(settings.OnMediatorSelected));
        // Each switch is needed twice: the field lets the component reach the toggle, and the
        // method name tells the toggle whom to call on a change.
        settings.developmentModeToggle = Switch("Development mode", nameof(settings.OnDevelopmentModeToggle));
        settings.mopubDebugLogEnabledToggle = Switch("Mediator's debug log", nameof(settings.OnMoPubDebugLogEnabledToggle));
        settings.adaptiveBannerRotateToggle = Switch("Banners turn with the screen", nameof(settings.OnAdaptiveBannerRotateToggle));
        settings.bannerHiddenLoadToggle = Switch("Hidden banners load", nameof(settings.OnBannerHiddenLoadToggle));
        settings.continueLoadingI12Toggle = Switch("Interstitials keep loading", nameof(settings.OnContinueLoadingI12Toggle));
        settings.mopubTracingToggle = Switch("Mediator's tracing", nameof(settings.OnMopubTracingToggle));
        settings.moatEnabledToggle = Switch("Moat", nameof(settings.OnMoatEnabledToggle));
        settings.amazonPrebidEnabledToggle = Switch("Amazon bids first", nameof(settings.OnAmazonPrebidEnabledToggle));
        settings.surfaceNameEnabledToggle = Switch("Tell from where ads are shown", nameof(settings.OnSurfaceNameEnabledToggle));
        settings.automatedInAppPurchaseTrackingEnabledToggle = Switch("Track purchases", nameof(settings.OnAutomatedInAppPurchaseTrackingEnabledToggle));

        // Gives switches and dropdowns the same left-aligned label, from -430 to 70, and leaves
        // the right side of the line to the control that the caller adds.
        SceneObject Line(string label, float height)
        {
            var line = column.Box(label, 0, 0, 880, height);
            var text = line.Box("Label", -180, 0, 500, 80).ShowText(label, Theme.Label, Theme.InkBrown);
            text.Alignment = Alignment.Left;
            return line;
        }

        Toggle Switch(string label, string operation)
        {
            var toggle = Line(label, 97).Switch("Switch", 350, 0);
            toggle.Changed.Bind(settings, operation);
            return toggle;
        }

        Dropdown Choose(string label, IEnumerable<string> options, string operation)
        {
            var choice = Line(label, 116).Choice("Choice", 240, 0, 380, options);
            // The dropdown passes itself along, so the handler can read the choice from it even
            // where no field holds it, as with the banner's position.
            choice.Changed.Bind(settings, operation, choice);
            return choice;
        }
    }

    static void AddToasts(SceneObject sheet)
    {
        // Placed directly on the sheet, so closing the layout does not hide a message. The strip
        // covers -720 to -824, just below the page.
        var toasts = sheet.Fill("Toasts");
        var strip = toasts.Box("Toast", 0, -772, 940, 104).Show(Art.Plaque);
        var text = strip.Fill("Text", 10).ShowText("", Theme.Label, Theme.Cream);
        toasts.Add<UIToastManager>(t => (t.panel, t.messageLabel) = (strip.Transform, text));
    }
}
