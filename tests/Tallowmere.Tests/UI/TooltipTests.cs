/*
 * Tests how the tooltip manager opens, places, closes and reuses tooltips. The constructor
 * registers the templates, gives the UIManager its container and only then initialises the
 * manager; keep that order. Tests open tooltips through Open, which makes a new anchor box for
 * each call. A closed tooltip goes back to a pool and comes out again later, so several tests
 * close one and check what the next user of the same object gets.
 */
using System.Numerics;
using Tallowmere.App.Events;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Tooltips;
using Tallowmere.UI.Widgets;
using Tallowmere.Util.Scenes;
using Vessel;
using Vessel.Input;
using Vessel.Drawing;

namespace Tallowmere.Tests.UI;

public class TooltipTests : GameTest
{
    readonly SceneObject container;
    readonly TooltipManager tooltips;
    /// <summary>
    /// Counts the close events, so a test can tell one real close from repeated calls.
    /// </summary>
    int closed;

    public TooltipTests()
    {
        Templates.AddFrom(typeof(TooltipManager).Assembly);
        container = Canvas.Make("Room").Object;
        Scene.Add(container);
        App.UIManager = App.Object.Add<UIManager>(ui => ui.TooltipContainer = container);
        tooltips = App.Object.Add<TooltipManager>(t => TooltipTemplates.SetUp(t, container));
        tooltips.Initialize(App);
        App.SystemEventManager.Subscribe(SystemEventType.OnTooltipClosed, _ => closed++);
    }

    SceneObject At(float x) => container.Box("Thing", x, 0, 100, 100);

    /// <summary>
    /// The null-forgiving mark only quiets the compiler. If the manager opens nothing, the test
    /// gets null.
    /// </summary>
    BaseTooltipController Open(TooltipType type = TooltipType.ItemTooltip, float x = 0, string? title = null, string? text = "text", bool withCaret = true, bool alone = false) =>
        tooltips.OpenTooltip(type, new() { Anchor = At(x), HeaderText = title, BodyText = text, ShowCaret = withCaret, CloseOnOtherTooltipOpened = alone })!;

    [Fact]
    public void Open_tooltips_are_different_objects_also_after_one_was_closed_twice()
    {
        var first = Open();
        var second = Open();
        var third = Open();
        Assert.Equal(3, new HashSet<object> { first, second, third }.Count);
        tooltips.Close(first);
        // Neither the second close nor the null may raise an event, so the count stays at 1. If
        // the second close put the tooltip into the pool again, both Open calls at the end would
        // return the same object.
        tooltips.Close(first);
        tooltips.Close(null);
        Frames(1);
        Assert.Equal((1, false, true), (closed, first.Object.IsActive, second.Object.IsActive));
        Assert.Same(first, Open());
        Assert.NotSame(first, Open());
    }

    [Fact]
    public void A_tooltip_closes_the_previous_one_only_if_its_settings_say_so()
    {
        var first = Open();
        var second = Open(TooltipType.DooberTooltip);
        // The settings of the new tooltip decide, not those of the old ones. Only the one opened
        // just before is closed: the second goes, the first stays.
        var third = Open(alone: true);
        Assert.Equal((true, false, true), (first.Object.IsActive, second.Object.IsActive, third.Object.IsActive));
        // No tooltip comes of this request, yet the default settings still close the previous one.
        Assert.Null(tooltips.OpenTooltip(TooltipType.MasterTooltip, new()));
        Assert.False(third.Object.IsActive);
    }

    [Fact]
    public void A_reused_tooltip_is_closed_only_for_its_latest_settings()
    {
        TooltipSettings early = new(), late = new();
        var tooltip = tooltips.OpenTooltip(TooltipType.ItemTooltip, early)!;
        Open(alone: true);   // closes the first tooltip, so that it can be reused
        Assert.Same(tooltip, tooltips.OpenTooltip(TooltipType.ItemTooltip, late));
        // The tooltip now belongs to the late settings, so a caller that still holds the early
        // ones must not close it for the new user.
        tooltips.CloseFor(early);
        Assert.True(tooltip.Object.IsActive);
        tooltips.CloseFor(late);
        Assert.False(tooltip.Object.IsActive);
    }

    [Fact]
    public void Settings_refer_to_their_tooltip_until_they_are_reset()
    {
        var settings = new ItemTooltipSettings { HeaderText = "title", BodyText = "text", CloseCallback = () => { } };
        Assert.Same(tooltips.OpenTooltip(TooltipType.ItemTooltip, settings), settings.Tooltip);
        Assert.Equal(TooltipType.ItemTooltip, settings.TooltipType);
        settings.ResetRuntimeSettings();
        Assert.Equal((null, TooltipType.Invalid, null, null, null), (settings.Tooltip, settings.TooltipType, settings.HeaderText, settings.BodyText, settings.CloseCallback));
        Assert.Equal((true, false), (settings.KeepOnTapOutside, settings.ShowCaret));
    }

    /// <summary>All positions reuse the same two tooltips.</summary>
    [Fact]
    public void The_tooltip_stays_in_its_container_and_its_caret_points_at_the_anchor()
    {
        foreach (var x in new[] { -500f, 0, 500, -300, 0 })
        {
            var tooltip = Open(x: x);
            // Thirty frames let the tooltip settle before its rectangle is measured.
            Frames(30);
            var (around, box) = (container.Transform.GetWorldRect(), tooltip._mainContainer!.GetWorldRect());
            Assert.True(box.X >= around.X - .001f && box.MaxX <= around.MaxX + .001f);
            // One world unit is 100 canvas units, so an anchor at 500 puts the caret at 5, even
            // where the container's edge pushes the box aside.
            Assert.Equal(x / 100, tooltip._arrow!.Position.X, .001f);
            // Zero also comes right after -300, which shows that no shift is left over from the
            // previous place.
            if (x == 0) Assert.Equal(0, box.Center.X, .001f);
            tooltips.Close(tooltip);
        }

        var wide = Open();
        tooltips.Close(wide);
        wide._mainContainer!.SetWidth(1500);
        // The pool hands out the tooltip that has been free the longest. This call takes the other
        // one, so that the next gets the widened one back.
        Open();
        wide = Open();
        Frames(30);
        // Even at a width of 1500 the box must start at the left edge of the container.
        Assert.Equal(container.Transform.GetWorldRect().X, wide._mainContainer!.GetWorldRect().X, .001f);
    }

    [Fact]
    public void A_reused_tooltip_shows_nothing_of_its_earlier_content()
    {
        var tooltip = Open(title: "title", text: "a text that is so long that it needs another line, or perhaps even two of them", withCaret: false);
        var height = tooltip._mainContainer!.Size.Y;
        Assert.Equal((true, false), (tooltip._title!.Object.IsActive, tooltip._arrow!.Object.IsActive));
        tooltips.Close(tooltip);
        Open();
        Assert.Same(tooltip, Open(title: "", text: "short"));
        Assert.Equal((false, true, "short"), (tooltip._title.Object.IsActive, tooltip._arrow.Object.IsActive, tooltip._description!.Content));
        // The box must shrink again for a short text, not only grow for a long one.
        Assert.True(tooltip._mainContainer.Size.Y < height / 2);
    }

    [Fact]
    public void The_next_press_closes_an_item_tooltip_but_the_release_of_the_press_that_opened_it_does_not()
    {
        for (var round = 0; round < 5; round++)
        {
            // The pointer is still down while the tooltips open, so the release further down
            // belongs to the press that opened them.
            Scene.Input.PressPointer(Vector2.Zero);
            Frames(1);
            var tooltip = Open();
            var stays = Open(TooltipType.ScriptableTooltip);
            Frames(3);
            Scene.Input.ReleasePointer(Vector2.Zero);
            Frames(3);
            Assert.True(tooltip.Object.IsActive);
            // Rounds 0 and 3 press the pointer, 1 and 4 press Escape, and round 2 leaves the
            // closing to the test. The later rounds prove that Open gives no destroyed tooltip
            // after a press has destroyed one.
            if (round % 3 < 2)
            {
                if (round % 3 == 0) Scene.Input.PressPointer(Vector2.Zero);
                else Scene.Input.PressKey(Key.Escape);
                // Both are released whichever was pressed, so the next round starts with nothing
                // held down.
                Scene.Input.ReleasePointer(Vector2.Zero);
                Scene.Input.ReleaseKey(Key.Escape);
                Frames(1);
                Assert.True(tooltip.IsDestroyed && stays.Object.IsActive);
            }
            tooltips.Close(tooltip);
            tooltips.Close(stays);
        }
    }

    [Fact]
    public void A_restart_closes_all_tooltips_and_creates_no_additional_ones()
    {
        // Counts the pooled tooltips too. The number stays the same only if Initialize after
        // Shutdown does not fill the pool a second time.
        var before = container.GetAllBelow<BaseTooltipController>().Count;
        for (var run = 0; run < 3; run++)
        {
            var (one, two) = (Open(), Open());
            tooltips.Shutdown();
            Assert.False(one.Object.IsActive || two.Object.IsActive);
            tooltips.Initialize(App);
        }
        Assert.Equal(before, container.GetAllBelow<BaseTooltipController>().Count);
    }

    [Theory]
    [InlineData("missing")]
    [InlineData("no tooltip")]
    [InlineData("twice")]
    public void Tooltips_before_an_invalid_template_work_and_later_ones_do_not(string fault)
    {
        var good = Templates.Find("Prefabs/UICommon/Tooltips/ItemTooltip");
        var other = App.Object.Add<TooltipManager>();
        // The configurations are read in order and the first invalid one ends the reading. That is
        // why the late entry gives no tooltip although its template is the good one. The fault is
        // a null template, an object without a tooltip controller, or a type that is already
        // taken.
        other.PrefabConfigs =
        [
            new("good", TooltipType.ItemTooltip, good),
            fault switch
            {
                "missing" => new(fault, TooltipType.DooberTooltip, null),
                "twice" => new(fault, TooltipType.ItemTooltip, good),
                _ => new(fault, TooltipType.DooberTooltip, new SceneObject("empty")),
            },
            new("late", TooltipType.ScriptableTooltip, good),
        ];
        other.Initialize(App);
        Assert.NotNull(other.OpenTooltip(TooltipType.ItemTooltip, new()));
        Assert.Null(other.OpenTooltip(TooltipType.DooberTooltip, new()));
        Assert.Null(other.OpenTooltip(TooltipType.ScriptableTooltip, new()));
        Assert.Null(other.GetFtueAnchor(TooltipLocation.Center));
    }
}
