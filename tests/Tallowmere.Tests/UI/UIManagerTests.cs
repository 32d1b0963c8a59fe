/*
 * Runs the UIManager on the layers from UILayers.Make, with the templates of the app's assembly,
 * and checks what players would notice: which screens and popups are open, where they stand, what
 * the head-up display shows and which button a key presses. The constructor places two screens in
 * the screen viewport before it initializes the manager; popups are made by the tests as they need
 * them. Slides, queues and destruction advance only with Frames, so frame counts decide whether a
 * check falls before or after the end of a transition.
 */
using System.Numerics;
using Tallowmere.App;
using Tallowmere.App.Events;
using Tallowmere.HUD;
using Tallowmere.Progress.Items;
using Tallowmere.Progress.Shop;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Popups;
using Tallowmere.Util;
using Vessel;
using Vessel.Drawing;
using Vessel.Input;
using static Tallowmere.UI.Elements.UIManager;

namespace Tallowmere.Tests.UI;

/// <summary>Tests the UIManager with the game's layers and popups, and two screens of its own.</summary>
public class UIManagerTests : GameTest
{
    /// <summary>
    /// The same object as App.UIManager, which the constructor replaces, so elements that reach the
    /// manager through App meet this one.
    /// </summary>
    readonly UIManager ui;
    readonly Screen first, second;

    /// <summary>
    /// The order matters: the templates are added before the layers are made, and the two screens
    /// are in place before Initialize, after which the tests open them without calling Init.
    /// UniqueTask keeps its state in the type rather than in an instance, so it is reset to keep a
    /// transition from an earlier test from blocking those in this one.
    /// </summary>
    public UIManagerTests()
    {
        Templates.AddFrom(typeof(AppManager).Assembly);
        UniqueTask.Reset();
        Scene.Create("Camera").Add<Camera>();
        App.UIManager = ui = App.RegisterManager(UILayers.Make());
        Scene.Add(ui.Object);
        (first, second) = (Make<Screen>("first", ui.ScreenViewport), Make<Screen>("second", ui.ScreenViewport));
        ui.Initialize(App);
    }

    sealed class Screen : Dialog
    {
        protected override bool OnInit() => true;
    }

    sealed class Note : Popup
    {
        protected override bool OnInit() => true;
    }

    /// <summary>
    /// Keeps the options that the manager last handed to the head-up display, so that a test can
    /// read the outcome.
    /// </summary>
    sealed class Display : Hud
    {
        public HudVisibilityOptions Shown;

        protected override bool OnInit() => true;
        public override void SetHudVisibility(HudVisibilityOptions options) => Shown = options;
    }

    /// <summary>
    /// Adds the CanvasGroup before the element, because Init of a screen fails without one. Without
    /// a parent the object stands outside the manager's layers, which is enough for a template.
    /// </summary>
    static T Make<T>(string name, Transform? parent = null) where T : UIElement, new()
    {
        var item = new SceneObject(name, parent?.Object);
        item.Add<CanvasGroup>();
        return item.Add<T>();
    }

    /// <summary>
    /// Gives OpenPopupPrefab something to create popups from. It is not opened itself; tests work
    /// with the popup that the call returns.
    /// </summary>
    static SceneObject Template() => Make<Note>("note").Object;

    // ---- Opening ----

    [Fact]
    public void OpenPopupPrefab_creates_a_popup_and_opens_it()
    {
        var log = new List<string>();
        // The callback logs IsOpen to prove that it runs when the popup already counts as open.
        // The popup was not initialized by the test, so the call has to do that as well.
        var note = ui.OpenPopupPrefab<Note>(Template(), onCloseCallback: () => log.Add("closed"), onOpenCallback: popup => log.Add($"open {popup.IsOpen}"))!;
        note.DestroyOnClose = true;
        Assert.True(note.IsInitialized && ui.PopupsOpen && note.Transform.Parent == ui.ModalViewport);
        ui.Close(note);
        // The popup closes at once, but its object is destroyed only with the next frame.
        Frames(1);
        Assert.Equal((false, true), (ui.PopupsOpen, note.IsDestroyed));
        Assert.Equal(["open True", "closed"], log);

        // The cast names the overload that takes an object. A missing prefab gives no popup, and
        // closing null is ignored.
        Assert.Null(ui.OpenPopupPrefab<Note>((SceneObject?)null));
        ui.Close(null);
    }

    [Fact]
    public void A_popup_blocks_the_board_however_it_is_opened()
    {
        var note = Make<Note>("note", ui.ModalViewport);
        note.Init(App);
        // Opened directly, without the manager and without naming a stack; the popup has to enter
        // the Popup stack by itself.
        note.Open();
        Assert.True(ui.CheckStack(UIStack.Popup));
    }

    [Fact]
    public void A_screen_that_is_opened_while_it_slides_away_returns_to_the_middle()
    {
        // Collects the counts that the app sends, so the test can also check what is reported.
        // Opening the screen again during its slide is reported as an opening of its own, which
        // makes three entries.
        var sent = new SentCounts();
        AppManager.data = sent.Data;
        ui.OpenDialog(first, new() { PreferredZ = -100 });
        ui.Slide(first, AnchorPositions.LEFT);
        // A slide takes 45 frames, so the screen is on its way here. The 60 frames after the
        // second opening go past the point where the slide would have closed it.
        Frames(20);
        var openCallbacks = 0;
        ui.OpenDialog(first, onOpenCallback: _ => openCallbacks++);   // so it must not close at the end of the slide
        Frames(60);
        Assert.Equal((true, Vector3.UnitZ * -1, 1), (first.IsOpen, first.Transform.Position, openCallbacks));
        Assert.Equal(["journey 1 open_dialog,first", "journey 1 slide_close,first", "journey 1 open_dialog,first"], sent.Sent);
    }

    [Fact]
    public void Screens_and_popups_that_are_opened_while_they_close_stay_open()
    {
        var note = Make<Note>("note", ui.ModalViewport);
        note.Init(App);
        first.CloseType = note.CloseType = CloseTransition.FADE_OUT;
        ui.OpenDialog(first);
        ui.OpenPopup(note);
        Frames(10);
        first.Close();
        note.Close();
        // Both fades last 30 frames, so screen and popup are still closing when they are opened
        // again. The 60 frames below would reveal a fade that was not cancelled.
        Frames(10);
        ui.OpenDialog(first);
        ui.OpenPopup(note);
        Frames(60);
        Assert.Equal((true, true, true), (first.IsOpen, note.IsOpen, ui.PopupsOpen));

        note.DestroyOnClose = true;
        note.Close();
        Assert.Null(ui.OpenPopup(note));   // it is destroyed after closing
    }

    [Fact]
    public void An_error_popup_hides_the_loading_overlay_which_stays_hidden()
    {
        ui.ToggleLoadingOverlay(true);
        Frames(5);
        Assert.True(ui.IsLoadingOverlayOpen);
        ui.ShowErrorPopup("Oops", "The candle went out", "RESTART", null);
        Assert.False(ui.IsLoadingOverlayOpen);
        // Once the error popup is shown, a request for the loading overlay has no effect, so code
        // that is still loading can't cover the message.
        ui.ToggleLoadingOverlay(true);
        Assert.False(ui.IsLoadingOverlayOpen);
    }

    // ---- Transitions between screens ----

    [Theory]
    [InlineData(AnchorPositions.LEFT, -1, 0), InlineData(AnchorPositions.RIGHT, 1, 0), InlineData(AnchorPositions.TOP, 0, 1), InlineData(AnchorPositions.BOTTOM, 0, -1)]
    public void A_screen_slides_completely_out_of_windows_of_any_size(AnchorPositions side, int x, int y)
    {
        // Covers an upright, a wide and a very narrow window, because the distance to slide
        // depends on the window and not on a fixed size.
        foreach (var (width, height) in new[] { (1080, 1920), (2400, 1000), (600, 1900) })
        {
            Scene.ScreenSize = new(width, height);
            Frames(1);
            ui.OpenDialog(first);
            ui.Slide(first, side);
            // The slide takes .75 seconds, or 45 frames: the screen is still open after 44 and
            // closed after 46.
            Frames(44);
            Assert.True(first.IsOpen);
            Frames(2);
            Assert.False(first.IsOpen);
            // The offset from the middle of the window. A screen is entirely outside once it has
            // moved by a full width or height: for LEFT in 1080 × 1920 about (-1080, 0), give or
            // take one pixel.
            var way = first.Object.PlaceOnScreen() - Scene.ScreenSize / 2;
            Assert.True(Vector2.Distance(way, new(x * width, y * height)) < 1, $"{side} in {width} × {height}: {way}");
        }
    }

    [Fact]
    public void A_transition_between_screens_is_ignored_while_another_one_runs()
    {
        ui.OpenDialog(first);
        Frames(1);
        ui.TransitionBothScreens(second, AnchorPositions.LEFT);
        ui.TransitionScreens(first, second);   // ignored, because the first transition still runs
        // The incoming screen starts on the side that was named, so its x is still negative after
        // the call. UniqueTask is what marks a transition as running and makes the second request
        // fail.
        Assert.True(second.Object.PlaceOnScreen().X < 0 && UniqueTask.IsTaskInProgress);
        Frames(48);
        Assert.Equal((false, true, false), (first.IsOpen, second.IsOpen, UniqueTask.IsTaskInProgress));
        Assert.Equal((second, first), (ui.GetCurrentBaseScreen(), ui.GetPreviousBaseScreen()));

        // With nothing to slide out, the task must not remain in progress, or later transitions
        // would be ignored.
        ui.TransitionScreens(null, second);   // there is no screen to leave, and buttons keep working
        Assert.False(UniqueTask.IsTaskInProgress);
    }

    [Fact]
    public void An_anchor_has_an_opposite()
    {
        // The expected anchors follow the order of the enum's values. The four sides swap in
        // pairs, and CENTER is its own opposite.
        Assert.Equal([AnchorPositions.BOTTOM, AnchorPositions.TOP, AnchorPositions.RIGHT, AnchorPositions.LEFT, AnchorPositions.CENTER],
            Enum.GetValues<AnchorPositions>().Select(ui.GetOpositeAnchor));
    }

    // ---- Open screens ----

    [Fact]
    public void The_head_up_display_shows_only_what_all_open_screens_allow()
    {
        // The three lowest bits together, which is what the display gets when nothing is open.
        const HudVisibilityOptions all = (HudVisibilityOptions)7;
        var hud = Make<Display>("hud", ui.RootCanvasRectTransform);
        ui.Hud = hud;
        var note = Make<Note>("note", ui.ModalViewport);
        note.Init(App);
        (first.HudVisibility, note.HudVisibility) = (HudVisibilityOptions.Top | HudVisibilityOptions.Left, HudVisibilityOptions.Top | HudVisibilityOptions.Bottom);

        Assert.Equal(HudVisibilityOptions.Top | HudVisibilityOptions.Left, After(() => ui.OpenDialog(first)));
        // Only what both allow remains: Top and Left combined with Top and Bottom leaves Top.
        Assert.Equal(HudVisibilityOptions.Top, After(() => ui.OpenPopup(note)));
        // The popup stays open but no longer has a say. With the screen closed too, nothing is
        // allowed, and the full set returns only after the popup has closed as well.
        note.IgnoreHudVisibility = true;
        Assert.Equal((HudVisibilityOptions)0, After(first.Close));
        Assert.Equal(all, After(note.Close));

        // Waits a frame after the action, since the options need not reach the display before
        // then, and returns the last ones it received.
        HudVisibilityOptions After(Action action)
        {
            action();
            Frames(1);
            return hud.Shown;
        }
    }

    [Fact]
    public void CloseAllToBase_closes_all_screens_except_the_first_one()
    {
        ui.OpenDialog(first);
        ui.OpenDialog(second);
        Frames(1);
        // The screen that was opened first is the base and stays; the one above it closes.
        ui.CloseAllToBase();
        Assert.Equal((true, false), (first.IsOpen, second.IsOpen));
    }

    // ---- Celebrations ----

    [Fact]
    public void Unlocked_items_are_celebrated_latest_first_and_those_without_a_popup_are_skipped()
    {
        // The items must be in the database, because the event carries only an id and the popup
        // has to look up the rest. The currency is also put into the inventory, since owning it is
        // what suppresses its popup.
        foreach (var id in new[] { "e_a", "e_b" }) Tallowmere.Progress.ModelDatabase.AddModel(new Item { ModelId = id });
        var money = new CurrencyItem { ModelId = "e_coin" };
        Tallowmere.Progress.ModelDatabase.AddModel(money);
        Player.Inventory.AddItem(money, 1);

        App.SystemEventManager.RaiseEvent(SystemEventType.OnCounterSet, Unlock("e_a"));
        App.SystemEventManager.RaiseEvent(SystemEventType.OnCounterSet, Unlock("e_b"));
        App.SystemEventManager.RaiseEvent(SystemEventType.OnCounterSet, Unlock("e_coin"));   // no popup for a currency that the player already has
        Frames(1);
        Assert.Null(Scene.Find<UnlockItemController>());   // the popups wait in the queue until the player returns to the map

        // Starts the waiting popups one at a time: the next one appears only after the current one
        // has closed and a frame has passed. That is why the loop closes each popup before it
        // looks for the other.
        ui.RunActionQueue();
        foreach (var id in new[] { "e_b", "e_a" })
        {
            var popup = Scene.Find<UnlockItemController>()!;
            Assert.Equal(("Item Unlocked!", id + "_friendly_name"), (popup._title.Content, popup._itemName.Content));
            popup.CloseImmediate();
            Frames(1);
        }
        Assert.Null(Scene.Find<UnlockItemController>());

        // Imitates the counter change that unlocks an item: a key made of "system" and "unlock_"
        // plus the id, with the values 0 and 1.
        static Tallowmere.Rules.Runtime.CounterChangedEvent Unlock(string id) => new(new(["system", "unlock_" + id]), 0, 1);
    }

    // ---- Fly-outs ----

    [Fact]
    public void Only_the_latest_flyout_text_of_a_group_is_shown()
    {
        // The first text belongs to no group and must survive. The second shares the group Unique
        // with the one that follows and is replaced by it.
        var (free, early) = (ui.ShowFlyoutText("+5", Vector3.Zero)!, ui.ShowFlyoutText("no", Vector3.Zero, FlyoutGroup.Unique)!);
        var late = ui.ShowFlyoutText("still no", Vector3.Zero, FlyoutGroup.Unique)!;
        Frames(1);
        Assert.Equal((false, true, false), (free.IsDestroyed, early.IsDestroyed, late.IsDestroyed));
        // After 180 more frames, or three seconds, the remaining texts have removed themselves.
        Frames(180);
        Assert.True(free.IsDestroyed && late.IsDestroyed);
    }

    /// <summary>
    /// Pairs a result with the text it should produce. A price of 30 appears as "-30" and a
    /// purchase without a price shows nothing. Two errors have texts of their own, and a failure
    /// described only by a message gets the general apology instead of that message.
    /// </summary>
    public static TheoryData<PlayerShopSystem.PurchaseResult, string?> Purchases => new()
    {
        { new(default(ItemAmount), new ItemAmount(new() { ModelId = "e_item_coin" }, 30)), "-30" },
        { new(default(ItemAmount), null), null },
        { new(new Quarro.Core.Util.ErrorInfo<PlayerShopSystem.PurchaseError>(PlayerShopSystem.PurchaseError.NotEnoughCurrency)), "You can't afford that." },
        { new(new Quarro.Core.Util.ErrorInfo<PlayerShopSystem.PurchaseError>(PlayerShopSystem.PurchaseError.InventoryFull)), "Inventory is full!" },
        { new("why"), "Sorry, something went wrong." },
    };

    [Theory, MemberData(nameof(Purchases))]
    public void The_result_of_a_purchase_is_shown_as_a_text(PlayerShopSystem.PurchaseResult result, string? text)
    {
        ui.OnPurchaseResponse(result, first.Object);
        // When no text was created, GetBelow returns null and the comparison is null with null,
        // which is what the row without a price expects.
        Assert.Equal(text, ui.OverlayViewport!.Object.GetBelow<Text>()?.Content);
    }

    // ---- Restart ----

    [Fact]
    public void After_a_restart_only_the_scenes_own_screens_exist_and_they_can_be_opened()
    {
        // Taken right after the constructor's Initialize. Each restart must lead back to exactly
        // this number, so popups, overlays or texts that stay behind are noticed, and three rounds
        // show whether something piles up.
        var objects = Count();
        for (var round = 0; round < 3; round++)
        {
            ui.OpenDialog(first);
            ui.OpenDialog(second);
            ui.OpenPopupPrefab<Note>(Template());
            ui.ShowBlockingPopup("Oops", "");
            ui.ToggleLoadingOverlay(true);
            ui.ShowFlyoutText("up", Vector3.Zero);
            Frames(10);
            ui.Slide(first, AnchorPositions.LEFT);   // the end of this slide must not close the screen after the restart
            Frames(10);
            // Leaves input switched off in two ways, through the flag and through the raycasters
            // of the canvases. The restart has to undo both.
            ui.InputBlocked = true;
            ui.ToggleUiInput(false);

            // A restart consists of these three calls in this order. Only the screen opened after
            // them may be open at the end.
            ui.Shutdown();
            App.SystemEventManager.CleanUp();
            ui.Initialize(App);
            ui.OpenDialog(first);
            // Longer than the rest of the 45-frame slide that had run for 10 frames before the
            // restart.
            Frames(60);
            Assert.True(first.IsOpen && !second.IsOpen && !ui.PopupsOpen && !ui.CheckStack(UIStack.PriorityPopup));
            Assert.Equal(first, ui.GetCurrentBaseScreen());
            Assert.True(ui is { InputBlocked: false, DialogCanvasContainer.GraphicRaycaster: true, ModalCanvasContainer.GraphicRaycaster: true });
            Assert.Equal(objects, Count());
        }

        // Counts the components in the whole tree below the manager, not just its direct children.
        int Count() => ui.Object.GetAllBelow<Component>().Count;
    }

    // ---- Keys that press buttons ----

    [Theory]
    [InlineData(Key.Escape), InlineData(Key.Enter)]
    public void A_key_presses_only_the_button_of_the_topmost_element(Key pressed)
    {
        var (below, above) = (WithKey(first), Template());
        ui.OpenDialog(first);
        Assert.Equal(1, Press(below));
        var note = ui.OpenPopupPrefab<Note>(above)!;
        var own = WithKey(note);
        Frames(1);
        // Each call to Press taps the key once. The first tap must miss the button of the covered
        // screen, the second must reach the one in the popup.
        Assert.Equal((0, 1), (Press(below), Press(own)));
        note.Close();
        Assert.Equal(1, Press(below));

        // Adds a button to the element, tied to the key under test: Enter through EnterButton,
        // Escape through AndroidBackButton. The returned list grows by one entry with each press.
        List<int> WithKey(UIElement element)
        {
            var (presses, button) = (new List<int>(), new SceneObject("Key", element.Object));
            button.Add<UIButton>().Clicked.Raised += () => presses.Add(1);
            if (pressed is Key.Enter) button.Add<EnterButton>();
            else button.Add<AndroidBackButton>();
            return presses;
        }

        // Lets two frames pass so that an element opened or closed just before has settled, then
        // clears the list. The result therefore counts this tap only, not earlier ones.
        int Press(List<int> presses)
        {
            Frames(2);
            presses.Clear();
            Scene.Input.TapKey(pressed);
            Frames(1);
            return presses.Count;
        }
    }
}
