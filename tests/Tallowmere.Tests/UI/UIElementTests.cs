/*
 * Drives UI elements through opening, transitions, closing and destruction, and checks the order
 * in which their hooks, callbacks and system events arrive. The Panel used here writes its hooks
 * into the same log that receives the four open and close events, so a single list shows how both
 * interleave. Make builds a panel under the test's root and Ready also initializes it; time then
 * passes only through Frames, at 60 frames a second. Tests with child elements build the hierarchy
 * first and call Init on the outermost element, which initializes the children too.
 */
using System.Numerics;
using Tallowmere.App.Events;
using Tallowmere.App.Tutorial;
using Tallowmere.UI.Elements;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Tests.UI;

public class UIElementTests : GameTest
{
    /// <summary>
    /// Filled from two sides: by the event subscriptions in the constructor and by the panels,
    /// which get this same list from Make. xUnit creates a new instance of the class for each test,
    /// so entries don't carry over.
    /// </summary>
    readonly List<string> log = [];
    readonly SceneObject root;
    readonly UIManager ui;

    public UIElementTests()
    {
        ui = App.UIManager;
        root = Scene.Create("Root");
        // The handler casts the event's data to UIElement, so these events must carry the element
        // itself. An entry reads, for example, "OnUiElementOpen panel".
        foreach (var type in new[] { SystemEventType.OnUiElementOpen, SystemEventType.OnUiElementOpened, SystemEventType.OnUiElementClose, SystemEventType.OnUiElementClosed })
            App.SystemEventManager.Subscribe(type, e => log.Add($"{type} {((UIElement)e.Data!).Object.Name}"));
    }

    /// <summary>
    /// Logs its hooks together with the name of its object, so that entries of parents and children
    /// can be told apart. OnShown is only counted, because it runs once per frame while the element
    /// is open and would flood the log.
    /// </summary>
    sealed class Panel : FocusElement
    {
        /// <summary>
        /// Must be set before the first hook runs, because Note adds to it without a null check;
        /// Make does so while adding the component.
        /// </summary>
        public List<string> Log = null!;
        /// <summary>
        /// Becomes the result of OnInit. When false, Init fails for this panel and also for a
        /// parent that initializes it.
        /// </summary>
        public bool InitSucceeds = true;
        public int Updates;

        void Note(string what) => Log.Add($"{what} {Object.Name}");

        protected override bool OnInit() => InitSucceeds;
        protected override void OnSubscribe() => Note("subscribe");
        protected override void OnUnsubscribe() => Note("unsubscribe");
        protected override void OnBeforeOpen() => Note("before open");
        protected override void OnAfterOpen() => Note("after open");
        protected override void OnShown() => Updates++;
        protected override void OnPreClose() => Note("pre close");
        protected override void OnBeforeClose() => Note("before close");
        protected override void OnAfterClose() => Note("after close");
    }

    /// <summary>
    /// The position (30, 40) and the box scale of 3 differ from zero and one, so a transition that
    /// ends at default values instead of the element's own look is noticed. The panel is not
    /// initialized yet, which leaves room to add children or remove the CanvasGroup first.
    /// </summary>
    Panel Make(string name = "panel", SceneObject? parent = null)
    {
        var home = new SceneObject(name, parent ?? root);
        (home.Transform.Size, home.Transform.AnchoredPosition) = (new(100, 200), new(30, 40));
        home.Add<CanvasGroup>();
        var box = new SceneObject("Box", home);
        box.Transform.LocalScale = new(3);
        return home.Add<Panel>(p => (p.Log, p.DialogContainer) = (log, box.Transform));
    }

    Panel Ready(string name = "panel")
    {
        var panel = Make(name);
        Assert.True(panel.Init(App));
        return panel;
    }

    /// <summary>
    /// Gathers the three values that transitions may change: alpha by fading, position by sliding
    /// and the scale of the dialog container. It needs both a CanvasGroup and a DialogContainer on
    /// the panel.
    /// </summary>
    static (float Alpha, Vector2 Place, Vector3 BoxScale) LookOf(Panel panel) =>
        (panel.CanvasGroup!.Alpha, panel.Transform.AnchoredPosition, panel.DialogContainer!.LocalScale);

    /// <summary>
    /// Combines each opening transition with three ways of closing. The number is the length of the
    /// closing transition in seconds, from which the test works out its frames.
    /// </summary>
    public static TheoryData<OpenTransition, CloseTransition, float> Transitions
    {
        get
        {
            var transitions = new TheoryData<OpenTransition, CloseTransition, float>();
            foreach (var into in Enum.GetValues<OpenTransition>())
                foreach (var (outOf, seconds) in new[] { (CloseTransition.NONE, 0), (CloseTransition.FADE_OUT, .5f), (CloseTransition.SLIDE_TO_BOTTOM, .75f) })
                    transitions.Add(into, outOf, seconds);
            return transitions;
        }
    }

    [Theory, MemberData(nameof(Transitions))]
    public void An_element_is_open_at_once_and_closed_after_its_closing_transition(OpenTransition into, CloseTransition outOf, float seconds)
    {
        var panel = Ready();
        (panel.OpenType, panel.CloseType, panel.IsAutoPop) = (into, outOf, true);
        var calls = new List<string>();
        // The same panel goes through three rounds: the first lets the opening finish, the second
        // closes it halfway, and the third also cuts the closing short. State left over from one
        // round would show in the next.
        for (var round = 0; round < 3; round++)
        {
            log.Clear();
            Assert.True(panel.Open(onCloseCallback: () => calls.Add("closed"), onOpenCallback: () => calls.Add("opened"), stack: UIStack.Popup));
            // Opening an open element is refused, and the callback passed along is dropped:
            // "refused" must not appear in the calls checked below.
            Assert.False(panel.Open(onCloseCallback: () => calls.Add("refused")));
            Assert.True(panel.IsOpen && panel.Object.IsActive && ui.CheckStack(UIStack.Popup) && ui.OpenAutoPops == 1);
            Assert.Equal(into == OpenTransition.NONE, panel.CurrentElementTweener is null);
            Frames(round == 0 ? 70 : 13);   // from the second round on, the element is closed while it still opens
            if (round == 0) Assert.Equal((1, new Vector2(30, 40), new Vector3(3)), LookOf(panel));

            panel.Close();
            // The repeated call must change nothing; the log compared below has room for one set
            // of closing entries only.
            panel.Close();
            // The place in the stack and the auto-pop count are given up as soon as Close is
            // called, although IsOpen stays true until the transition ends.
            Assert.Equal((false, 0), (ui.CheckStack(UIStack.Popup), ui.OpenAutoPops));
            if (seconds > 0)
            {
                // Stops two frames before the end, and the four frames below go two past it. A
                // fade of .5 seconds takes 30 frames: still open after 28, closed after 32.
                Frames((int)(seconds * 60) - 2);
                Assert.True(panel.IsOpen);
                if (round == 2) panel.CloseImmediate();   // ends the transition early
                else Frames(4);
            }
            Assert.False(panel.IsOpen || panel.Object.IsActive);
            // Waits long enough for a leftover opening or closing transition to end, which would
            // add a second "closed" or more log entries.
            Frames(60);
            Assert.Equal(["opened", "closed"], calls);
            calls.Clear();
            // Opening unsubscribes before it subscribes, so that opening again does not leave two
            // subscriptions. The hooks come before the system events, both when opening and when
            // closing.
            Assert.Equal(["before open panel", "unsubscribe panel", "subscribe panel", "after open panel", "OnUiElementOpen panel", "OnUiElementOpened panel",
                "pre close panel", "unsubscribe panel", "before close panel", "after close panel", "OnUiElementClose panel", "OnUiElementClosed panel"], log);
        }

        // Afterwards the element can still be opened at its place and in its size, and its button looks enabled.
        var face = panel.DialogContainer!.Object.Add<Picture>();
        face.Object.Add<UIButton>();
        panel.OpenType = OpenTransition.NONE;
        panel.Open();
        Assert.Equal(0, face.Paleness);
        Assert.Equal((1, new Vector2(30, 40), new Vector3(3)), LookOf(panel));
    }

    [Fact]
    public void An_element_that_was_moved_while_closed_opens_at_its_new_place()
    {
        var panel = Ready();
        (panel.OpenType, panel.CloseType) = (OpenTransition.SLIDE_FROM_BOTTOM, CloseTransition.SLIDE_TO_BOTTOM);
        panel.Open();
        Frames(60);
        panel.Close();
        Frames(60);
        panel.Transform.AnchoredPosition = new(5, 6);
        panel.Open();
        // The slide starts one element height below the current place: 6 - 200 = -194. The target
        // is therefore taken when the element opens, not remembered from the earlier opening.
        Assert.Equal(new(5, -194), panel.Transform.AnchoredPosition);
        Frames(60);
        Assert.Equal(new(5, 6), panel.Transform.AnchoredPosition);
    }

    [Fact]
    public void Child_elements_open_with_their_parent_and_close_after_it()
    {
        var whole = Make("whole");
        Panel part = Make("part", whole.Object), shy = Make("shy", whole.Object);
        (part.CloseType, shy.ChildAutoOpen, whole.CloseType) = (CloseTransition.FADE_OUT, false, CloseTransition.FADE_OUT);
        // The part is also found as a child of the whole, as the other tests show. Listing it here
        // as well must not open it twice, hence the single log entry below.
        whole.FocusElements.Add(part);
        Assert.True(whole.Init(App));
        whole.Open();
        Assert.Equal((true, false), (part.IsOpen, shy.IsOpen));
        Assert.Single(log, "after open part");

        Frames(5);
        Assert.Equal(5, part.Updates);
        whole.Close();
        // The fade of the whole takes 30 frames, and the part starts its own only afterwards.
        // After 20 frames the part is untouched, after 35 the whole is closed while the part
        // fades, and after 65 both are closed.
        Frames(20);
        Assert.DoesNotContain("pre close part", log);
        Frames(15);
        Assert.Equal((false, true), (whole.IsOpen, part.IsOpen));
        Frames(30);
        Assert.False(part.IsOpen);
    }

    [Fact]
    public void A_child_element_that_is_still_closing_opens_again_with_its_parent()
    {
        var whole = Make("whole");
        Panel part = Make("part", whole.Object), passing = Make("passing", whole.Object);
        (part.CloseType, passing.CloseType, passing.DestroyOnClose) = (CloseTransition.FADE_OUT, CloseTransition.FADE_OUT, true);
        whole.Init(App);
        whole.Open();
        whole.Close();
        // The whole closes at once, so both children have just begun their fades here. Opening
        // must cancel the fade of the part; otherwise it would be closed 30 frames later, well
        // within the 60 that follow.
        whole.Open();
        Frames(60);
        Assert.True(part.IsOpen && part.Object.IsActive && part.CanvasGroup!.Alpha == 1);
        Assert.True(passing.IsDestroyed);   // with DestroyOnClose, it does not open again
    }

    [Fact]
    public void An_element_that_is_destroyed_while_open_no_longer_counts_as_open()
    {
        var panel = Ready();
        panel.IsAutoPop = true;
        panel.Open(stack: UIStack.Popup);
        Assert.Equal((true, 1), (ui.CheckStack(UIStack.Popup), ui.OpenAutoPops));
        panel.Object.Destroy();
        // The destruction takes effect with the next frame. The element then leaves the stack and
        // the count without a call to Close, and unsubscribing is the last thing it logs.
        Frames(1);
        Assert.Equal((false, 0), (ui.CheckStack(UIStack.Popup), ui.OpenAutoPops));
        Assert.Equal("unsubscribe panel", log[^1]);
    }

    [Fact]
    public void When_an_element_closes_and_is_destroyed_its_child_elements_close_first()
    {
        var whole = Make("whole");
        var part = Make("part", whole.Object);
        var smallest = Make("smallest", part.Object);
        (whole.DestroyOnClose, part.CloseType, smallest.CloseType) = (true, CloseTransition.FADE_OUT, CloseTransition.SLIDE_TO_BOTTOM);
        whole.Init(App);
        var stillThere = false;
        // Becomes true only if the callback runs and the object is not yet marked for destruction
        // at that moment, so the check below covers both.
        whole.Open(onCloseCallback: () => stillThere = !whole.Object.IsDoomed);
        part.Close();   // already closing
        whole.Close();
        // Two frames are far less than the children's transitions need (30 and 45 frames), so
        // closing the whole must end them early. Each element still reports its closing exactly
        // once, even the part that was already closing.
        Frames(2);
        Assert.True(stillThere && whole.Object.IsDestroyed);
        foreach (var name in new[] { "whole", "part", "smallest" }) Assert.Single(log, $"OnUiElementClosed {name}");
    }

    [Fact]
    public void An_element_can_be_opened_again_as_soon_as_it_has_closed()
    {
        var panel = Ready();
        var closed = new List<int>();
        panel.Open(onCloseCallback: () =>
        {
            closed.Add(1);
            // Opening from within the close callback works only if the element already counts as
            // closed when the callback runs. The new callback replaces the old one, so the second
            // closing adds 2 and not another 1.
            panel.Open(onCloseCallback: () => closed.Add(2));
        });
        panel.Close();
        Assert.True(panel.IsOpen && panel.Object.IsActive);
        panel.Close();
        Assert.Equal([1, 2], closed);
    }

    /// <summary>
    /// Without a CanvasGroup, Init depends on the object's name: an ordinary screen is rejected,
    /// while one called DefaultDooberRecipient is accepted.
    /// </summary>
    [Theory]
    [InlineData("screen", false)]
    [InlineData("DefaultDooberRecipient", true)]
    public void A_screen_needs_a_canvas_group_and_child_elements_do_not(string name, bool isReady)
    {
        var panel = Make(name);
        panel.Object.Get<CanvasGroup>()!.Destroy();
        Assert.Equal(isReady, panel.Init(App));
        Assert.Equal(isReady, panel.IsInitialized);

        // Child elements work without one, even if their transition is a fade.
        var whole = Make("whole");
        var part = Make("part", whole.Object);
        part.Object.Get<CanvasGroup>()!.Destroy();
        (part.OpenType, part.CloseType) = (OpenTransition.FADE_IN, CloseTransition.FADE_OUT);
        Assert.True(whole.Init(App));
        whole.Open();
        Assert.True(part.IsOpen);
        // With nothing to fade, the element closes at once, so the check needs no frames in
        // between.
        part.Close();
        Assert.False(part.IsOpen);

        // A child whose OnInit fails makes Init of its parent fail too, even though the parent was
        // initialized before.
        part.InitSucceeds = false;
        Assert.False(whole.Init(App));
    }

    [Fact]
    public void A_scrim_fades_in_only_after_it_was_hidden_and_a_click_on_it_closes_its_element()
    {
        var veil = new SceneObject("Scrim", root);
        var scrim = veil.Add<UIScrim>(s => s.CanvasGroup = veil.Add<CanvasGroup>());
        var panel = Make();
        panel.Scrim = scrim;
        panel.Init(App);
        panel.Open();
        scrim.Show();
        Frames(5);
        // A scrim that was not hidden before skips the fade, so its alpha is still 1 after five
        // frames. Once hidden, it fades from nothing up to .7.
        Assert.Equal(1, scrim.CanvasGroup!.Alpha);
        scrim.HideImmediate();
        scrim.Show();
        Frames(65);
        Assert.Equal((.7f, true), (scrim.CanvasGroup.Alpha, veil.IsActive));
        panel.CloseType = CloseTransition.FADE_OUT;
        scrim.OnScrimClicked();
        Frames(70);
        Assert.Equal((false, 0), (panel.IsOpen, scrim.CanvasGroup.Alpha));
        // Opening the element brings its scrim back without a call to Show.
        panel.Open();
        Frames(70);
        Assert.Equal(.7f, scrim.CanvasGroup.Alpha);
    }
}
