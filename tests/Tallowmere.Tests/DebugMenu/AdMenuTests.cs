/*
 * Drives the ad debug menu as a person would: it presses rows and buttons found in the scene, lets
 * frames run, then checks titles, labels, toasts, log lines and the state of the ad manager. Start
 * has to come first, since it initializes the ad library and opens the menu; Choose then walks
 * down the entries and Click presses a button on the panel reached. Only the test of the demo
 * scene goes without Start, because the demo does the initializing itself. Saved preferences, the
 * screen's density and the banner position are static state, so tests set them before the step
 * that reads them.
 */
using Quarro.Ads.Engine;
using Quarro.Ads.Engine.DebugMenu;
using Quarro.Ads.Engine.Integration;
using Tallowmere.Util.TestScenes;
using Vessel;
using Vessel.Drawing;
using Vessel.UI;

namespace Tallowmere.Tests.DebugMenu;

public sealed class AdMenuTests : MenuTest
{
    /// <summary>
    /// Looked up again at each use, so no reference to a menu is held across App.Restart.
    /// </summary>
    QADEUIManager AdMenu => App.QADEUIManager!;

    static QADEManager Ads => QADEManager.Instance!;

    /// <summary>
    /// The chosen ids joined by slashes, as in "Rewarded/Pays", and empty at the top level.
    /// </summary>
    string Title => AdMenu.navigationPanel.titleLabel.Content;

    List<string> Entries => [.. Rows.Select(static row => row.id)];

    /// <summary>
    /// Rows that are switched off stay in the scene, so without the IsOn filter entries that are
    /// not on display would be found too.
    /// </summary>
    List<QADECell> Rows => AdMenu.selectionsPanel.scrollRect.Content!.Object.GetAllBelow<QADECell>().FindAll(static row => row.IsOn);

    void Start()
    {
        Ads.InitializeSDK(3, "tallowmere");
        Frames(30);
        AdMenu.ShowMenu();
        Frames();
    }

    /// <summary>
    /// Rows are searched anew for each id, because pressing one entry changes which rows are on. An
    /// id that is not on display makes Find return null, and the test ends there with an exception.
    /// </summary>
    void Choose(params ReadOnlySpan<string> way)
    {
        foreach (var entry in way)
        {
            Rows.Find(row => row.id == entry)!.OnCellSelectionButtonPushed();
            Frames();
        }
    }

    void Click(string name)
    {
        Scene.FindByName(name)!.Get<Button>()!.Click();
        Frames(90);   // until the library has answered
    }

    /// <summary>
    /// Choosing a manner such as "Pays" creates its ad, and going back disposes of it. The way up
    /// is one level at a time: "Rewarded/Pays", "Rewarded", the top, closed.
    /// </summary>
    [Fact]
    public void The_menu_opens_its_entries_and_leads_back_up_until_it_closes()
    {
        Start();
        Assert.Equal(("", true), (Title, Scene.Input.IsCovered));
        Choose("Rewarded", "Pays");
        Assert.Equal("Rewarded/Pays", Title);
        Assert.True(Ads.IsRewardedAdExists("menu_rewarded"));

        AdMenu.OnBackButtonPressed();
        Frames();
        Assert.Equal("Rewarded", Title);
        Assert.False(Ads.IsRewardedAdExists("menu_rewarded"));
        Assert.Contains("Never answers", Entries);

        // Escape has to act like the back button: it leads from "Rewarded" to the top level, where
        // "Banner" is listed, and does not close the menu.
        Scene.Input.PressKey(Vessel.Input.Key.Escape);
        Frames();
        Assert.Contains("Banner", Entries);
        AdMenu.OnBackButtonPressed();
        Frames();
        Assert.False(Scene.Input.IsCovered);
    }

    [Fact]
    public void A_restart_closes_the_menu_which_works_again_afterwards()
    {
        Start();
        Choose("Rewarded", "Pays");
        // The settings are opened over a live ad, so the restart has to clear both layers as well
        // as the ad.
        AdMenu.OnSettingsButtonPressed();
        App.Restart();
        Load();
        Assert.False(Scene.Input.IsCovered);
        Assert.False(Ads.IsRewardedAdExists("menu_rewarded"));

        Start();
        // An empty title shows that the path chosen before the restart was forgotten.
        Assert.Equal("", Title);
        Choose("Rewarded", "Pays");
        Click("Precache");
        Assert.Equal("Ad loaded.", UIToastManager.Instance!.messageLabel!.Content);
    }

    [Fact]
    public void Custom_ad_slots_are_saved_if_their_type_and_name_are_valid()
    {
        // Names are saved under the key of their type, each with a colon before it. Of the two
        // saved here only "first" is listed below, so "KIOSK" is left out on reading.
        Preferences.Current.SetString("RWD", ":first:KIOSK");
        Start();
        Add("BAN", "second");
        Add("ban", "third");
        Add("I12", "fo:urth");
        Add("CC", "fi|fth");   // the messages of the library could not contain this name
        // The exact match also proves that "third" was refused: the type "ban" does not count as
        // "BAN". "fo:urth" fails because a colon separates the saved names.
        Assert.Equal(":second", Preferences.Current.GetString("BAN"));
        Assert.False(Preferences.Current.HasKey("I12"));
        Assert.False(Preferences.Current.HasKey("CC"));

        Choose("Custom");
        Assert.Equal(["Add new custom Ad slot", "first", "second"], Entries);
        Choose("second");
        // The type is kept with the name: "second" was added under "BAN" and so opens as a banner.
        Assert.True(Ads.IsBannerAdExists("second"));

        Preferences.Current.DeleteAll();   // as when the player is reset
        AdMenu.HideMenu();
        AdMenu.ShowMenu();
        Frames();
        Choose("Custom");
        Assert.Equal(["Add new custom Ad slot"], Entries);

        // Relies on one press of back leading to a list that holds "Custom", whether the slot was
        // accepted or refused, as the next call starts from there.
        void Add(string type, string name)
        {
            Choose("Custom", "Add new custom Ad slot");
            (AdMenu.customAdSlotType!.Value, AdMenu.customAdSlotName!.Value) = (type, name);
            AdMenu.OnCustomAdSlotAddButtonPressed();
            AdMenu.OnBackButtonPressed();
            Frames();
        }
    }

    /// <summary>
    /// Each step reads "pressed: buttons usable afterwards". With "Precache: Show Dispose",
    /// Precache is clicked and then exactly Show and Dispose must be usable. Steps build on each
    /// other, so their order matters: Create can be pressed only after Dispose.
    /// </summary>
    [Theory]
    [InlineData("Rewarded", "Pays", "Precache Show Dispose", "Precache: Show Dispose", "Show: Dispose", "Dispose: Create", "Create: Precache Show Dispose")]
    [InlineData("Interstitial", "Shows", "Precache Show Dispose", "Precache: Show Dispose", "Show: Dispose", "Dispose: Create", "Create: Precache Show Dispose")]
    [InlineData("Prestitial", "Shows", "Precache Show Dispose", "Precache: Show Dispose", "Show: Dispose", "Dispose: Create", "Create: Precache Show Dispose")]
    [InlineData("Banner", "Shows", "Show", "Show: Hide Dispose", "Hide: Show Dispose", "Dispose: Create", "Create: Show")]
    [InlineData("Custom content", "Loads", "Load Dispose", "Load: Load Dispose", "Dispose: Load")]
    public void A_panel_enables_only_the_buttons_that_can_be_used_next(string kind, string manner, string atFirst, params string[] steps)
    {
        Start();
        Choose(kind, manner);
        var panel = Scene.Find<AdSlotPanel>()!;
        Assert.Equal(atFirst, Usable());
        foreach (var step in steps)
        {
            var pressed = step[..step.IndexOf(':')];
            Click(pressed);
            Assert.Equal(step, $"{pressed}: {Usable()}");
        }

        // Takes only buttons whose direct parent carries the panel, which leaves out those nested
        // deeper. The names are joined in the order of the search, so the expected strings depend
        // on that order too.
        string Usable() => string.Join(' ', panel.Object.GetAllBelow<Button>().Where(static b => b.IsUsable && b.Object.Parent!.Get<AdSlotPanel>() is not null).Select(static b => b.Object.Name));
    }

    [Theory]
    [InlineData("Rewarded", "Pays", "Ad loaded.")]
    [InlineData("Rewarded", "Has nothing to show", "Ad failed to load.")]
    [InlineData("Interstitial", "Shows", "Ad loaded.")]
    [InlineData("Interstitial", "Has nothing to show", "Ad failed to load.")]
    [InlineData("Prestitial", "Shows", "Ad loaded.")]
    [InlineData("Prestitial", "Has nothing to show", "Ad failed to load.")]
    public void The_result_of_loading_an_ad_is_shown(string kind, string manner, string said)
    {
        Start();
        Choose(kind, manner);
        Click("Precache");
        Assert.Equal(said, UIToastManager.Instance!.messageLabel!.Content);
        // Holds after a failed load as well: Show becomes usable and Precache does not, so only
        // the toast tells the two results apart.
        Assert.Equal((false, true), (IsUsable("Precache"), IsUsable("Show")));

        bool IsUsable(string name) => Scene.FindByName(name)!.Get<Button>()!.IsUsable;
    }

    [Fact]
    public void The_reward_is_shown_after_an_ad_was_watched_to_the_end()
    {
        Start();
        Choose("Rewarded", "Pays");
        Click("Show");
        // These 960 frames come on top of the 90 in Click and let the ad run to its end.
        Frames(16 * 60);
        Assert.StartsWith("Reward: ", Scene.FindByName("Reward")!.Get<Text>()!.Content);
        // "Reward: None" would pass the check of the prefix, so it is ruled out separately.
        Assert.NotEqual("Reward: None", Scene.FindByName("Reward")!.Get<Text>()!.Content);
    }

    [Fact]
    public void Several_rewarded_slots_are_loaded_independently()
    {
        Start();
        Choose("Several rewarded");
        var panel = Scene.Find<QADEUIRewardedMultipleAdSlotManager>()!;
        Assert.Equal(["menu_first", "menu_second_slow", "menu_third_nofill"], panel.adSlots.Select(static row => row.adSlotLabel.Content));
        // Three slots have the indices 0 to 2, so 3 matches none and the call must pass without an
        // exception.
        panel.CreateRewardAd(3);
        foreach (var row in (ReadOnlySpan<int>)[0, 2])
        {
            panel.CreateRewardAd(row);
            panel.PrecacheRewardAd(row);
        }
        Frames(90);
        // Row 1 was never created and keeps its plain labels. Row 2 has no ad to load, which is
        // marked on its Precache label, while its Show label stays plain.
        Assert.Equal(["Show (Loaded)", "Show", "Show"], panel.adSlots.Select(static row => row.showLabel!.Content));
        Assert.Equal(["Precache", "Precache", "Precache (Failed)"], panel.adSlots.Select(static row => row.precacheLabel!.Content));
        panel.DisposeRewardedAd(0);
        Assert.False(Ads.IsRewardedAdExists("menu_first"));
        Assert.True(Ads.IsRewardedAdExists("menu_third_nofill"));
    }

    [Fact]
    public void The_data_of_custom_content_is_shown_and_its_link_can_be_opened()
    {
        Start();
        Choose("Custom content", "Loads");
        Click("Load");
        var panel = Scene.Find<QADEUICustomContentManager>()!;
        Assert.Equal("< menu_content", panel.slotsItemPanel.backLabel!.Content);
        panel.slotsItemPanel.lineItemCells[1].OnCellSelectionButtonPushed();
        Assert.Contains("Glimmer", panel.linteItemJSONPanel.jsonLabel.Content);
        // The typed address takes the place of the one from the content, and the toast has to name
        // it.
        panel.slotsItemPanel.urlInputField!.Value = "town://lanterns";
        panel.URLHandleButtonPushed();
        Frames(200);
        Assert.Contains("town://lanterns", UIToastManager.Instance!.messageLabel!.Content);
    }

    /// <summary>
    /// Sizes scale with dpi / 160. At 480 dpi the factor is 3, so 320 x 50 becomes 960 x 150, with
    /// x = (1080 - 960) / 2 = 60 and y = 1920 - 150 = 1770 at the bottom. A density of 0 gives the
    /// factor 0.75: 728 x 90 becomes 546 x 67, the height of 67.5 being cut off.
    /// </summary>
    [Theory]
    [InlineData(1080, 1920, 480, BannerPosition.Bottom, 60, 1770, 960, 150)]
    [InlineData(1080, 1920, 480, BannerPosition.Middle, 60, 885, 960, 150)]
    [InlineData(1080, 1920, 160, BannerPosition.Bottom, 176, 1830, 728, 90)]
    [InlineData(1200, 1920, 240, BannerPosition.Top, 54, 0, 1092, 135)]
    [InlineData(720, 1280, 0, BannerPosition.Top, 87, 0, 546, 67)]
    public void A_banner_is_placed_and_sized_for_the_screen(int screenWidth, int screenHeight, float dpi, BannerPosition position, int x, int y, int width, int height)
    {
        (Scene.ScreenSize, Device.ScreenDpi, QADEUIBannerManager.bannerPosition) = (new(screenWidth, screenHeight), dpi, position);
        // The density and the position are static and outlast the scene, so they are put back even
        // if an assertion fails; otherwise later banners would be placed by them.
        try
        {
            Start();
            Choose("Banner", "Shows");
            Assert.Contains(Logged, entry => entry.Text == $"QADEUIBannerManager: banner frame: (x = {x}, y = {y}, w = {width}, h = {height})");
        }
        finally { (Device.ScreenDpi, QADEUIBannerManager.bannerPosition) = (0, default); }
    }

    /// <summary>
    /// Each placement writes one "banner frame" line, so counting these lines counts the
    /// placements. After Dispose a new screen size must add none.
    /// </summary>
    [Fact]
    public void A_banner_is_placed_again_when_the_window_changes_until_it_is_disposed()
    {
        Start();
        Choose("Banner", "Shows");
        Click("Show");
        Assert.Equal(1, Placed());
        Scene.ScreenSize = new(1600, 900);
        Frames(10);
        Assert.Equal(2, Placed());
        Click("Dispose");
        Scene.ScreenSize = new(1080, 1920);
        Frames(10);
        Assert.Equal(2, Placed());

        int Placed() => Logged.Count(static entry => entry.Text.Contains("banner frame", StringComparison.Ordinal));
    }

    [Fact]
    public void Settings_are_saved_and_passed_to_the_ad_engine()
    {
        Start();
        QADEUISettingsManager.SetSettingsFromPrefs();   // nothing is saved yet
        // Loading without saved values must leave the environment at production.
        Assert.Equal(AdsRunner.QAPEnvironment.production, Ads.Environment);
        AdMenu.OnSettingsButtonPressed();
        Frames();
        var settings = Scene.Find<QADEUISettingsManager>()!;
        Assert.Equal((true, false, true), (settings.bannerHiddenLoadToggle!.Value, settings.moatEnabledToggle!.Value, settings.surfaceNameEnabledToggle!.Value));

        settings.qapEnvironmentDropdown!.Choose(0);
        Assert.Equal((AdsRunner.QAPEnvironment.staging, "staging"), (Ads.Environment, Preferences.Current.GetString("QADE.EnvironmentDropDownValue")));
        settings.moatEnabledToggle.Value = true;
        settings.surfaceNameEnabledToggle.Value = false;
        // Turning on the moat toggle only saves the value; the engine takes it over in
        // SetSettingsFromPrefs below. The environment and the surface name apply at once.
        Assert.Equal((false, false), (Ads.MoatEnabled, QADEUISettingsManager.SurfaceNameEnabled));
        QADEUISettingsManager.SetSettingsFromPrefs();
        Assert.True(Ads.MoatEnabled);
    }
    /// <summary>
    /// An unknown environment must stop the start: no initialized message appears and an error is
    /// logged. With "staging" it is the other way round.
    /// </summary>
    [Theory]
    [InlineData("staging", true)]
    [InlineData("nowhere", false)]
    public void The_demo_starts_the_ad_engine_in_the_saved_environment(string environment, bool starts)
    {
        Preferences.Current.SetString("QADE.EnvironmentDropDownValue", environment);
        Ads.AppID = "tallowmere";
        Scene.Create("Demo").Add<TestDemo>();
        Frames(5);
        Assert.Equal(starts, Ads.Environment == AdsRunner.QAPEnvironment.staging);
        Assert.Equal(starts, Logged.Any(static entry => entry.Text == "mopub Initialized. Message: The shops are open and IsInitialized: True"));
        Assert.Equal(starts, !Logged.Any(static entry => entry.Kind == LogKind.Error));
    }
}
