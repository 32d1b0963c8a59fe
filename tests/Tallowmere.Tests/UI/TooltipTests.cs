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
    readonly SceneObject room;
    readonly TooltipManager tooltips;
    int closed;

    public TooltipTests()
    {
        Templates.AddFrom(typeof(TooltipManager).Assembly);
        room = Canvas.Make("Room").Object;
        Scene.Add(room);
        App.UIManager = App.Object.Add<UIManager>(ui => ui.TooltipContainer = room);
        tooltips = App.Object.Add<TooltipManager>(t => TooltipTemplates.Furnish(t, room));
        tooltips.Initialize(App);
        App.SystemEventManager.Subscribe(SystemEventType.OnTooltipClosed, _ => closed++);
    }

    SceneObject At(float x) => room.Box("Thing", x, 0, 100, 100);

    BaseTooltipController Open(TooltipType type = TooltipType.ItemTooltip, float x = 0, string? title = null, string? text = "text", bool withCaret = true, bool alone = false) =>
        tooltips.OpenTooltip(type, new() { Anchor = At(x), HeaderText = title, BodyText = text, ShowCaret = withCaret, CloseOnOtherTooltipOpened = alone })!;

    [Fact]
    public void Each_owner_has_a_tooltip_of_their_own_however_often_one_is_closed()
    {
        var first = Open();
        var second = Open();
        var third = Open();
        Assert.Equal(3, new HashSet<object> { first, second, third }.Count);
        tooltips.Close(first);
        tooltips.Close(first);
        tooltips.Close(null);
        Frames(1);
        Assert.Equal((1, false, true), (closed, first.Object.IsActive, second.Object.IsActive));
        Assert.Same(first, Open());
        Assert.NotSame(first, Open());
    }

    [Fact]
    public void Only_a_tooltip_that_wants_to_be_alone_closes_the_last_one()
    {
        var first = Open();
        var second = Open(TooltipType.DooberTooltip);
        var third = Open(alone: true);
        Assert.Equal((true, false, true), (first.Object.IsActive, second.Object.IsActive, third.Object.IsActive));
        Assert.Null(tooltips.OpenTooltip(TooltipType.MasterTooltip, new()));
        Assert.False(third.Object.IsActive);
    }

    [Fact]
    public void Only_the_owner_of_today_closes_a_tooltip()
    {
        TooltipSettings early = new(), late = new();
        var tooltip = tooltips.OpenTooltip(TooltipType.ItemTooltip, early)!;
        Open(alone: true);   // takes it away
        Assert.Same(tooltip, tooltips.OpenTooltip(TooltipType.ItemTooltip, late));
        tooltips.CloseFor(early);
        Assert.True(tooltip.Object.IsActive);
        tooltips.CloseFor(late);
        Assert.False(tooltip.Object.IsActive);
    }

    [Fact]
    public void Settings_know_their_tooltip_until_they_are_reset()
    {
        var settings = new ItemTooltipSettings { HeaderText = "title", BodyText = "text", CloseCallback = () => { } };
        Assert.Same(tooltips.OpenTooltip(TooltipType.ItemTooltip, settings), settings.Tooltip);
        Assert.Equal(TooltipType.ItemTooltip, settings.TooltipType);
        settings.ResetRuntimeSettings();
        Assert.Equal((null, TooltipType.Invalid, null, null, null), (settings.Tooltip, settings.TooltipType, settings.HeaderText, settings.BodyText, settings.CloseCallback));
        Assert.Equal((true, false), (settings.KeepOnTapOutside, settings.ShowCaret));
    }

    /// <summary>The same two tooltips serve all of these.</summary>
    [Fact]
    public void The_box_stays_in_the_room_and_the_caret_at_the_thing()
    {
        foreach (var x in new[] { -500f, 0, 500, -300, 0 })
        {
            var tooltip = Open(x: x);
            Frames(30);
            var (around, box) = (room.Transform.GetWorldRect(), tooltip._mainContainer!.GetWorldRect());
            Assert.True(box.X >= around.X - .001f && box.MaxX <= around.MaxX + .001f);
            Assert.Equal(x / 100, tooltip._arrow!.Position.X, .001f);
            if (x == 0) Assert.Equal(0, box.Center.X, .001f);
            tooltips.Close(tooltip);
        }

        var wide = Open();
        tooltips.Close(wide);
        wide._mainContainer!.SetWidth(1500);
        Open();
        wide = Open();
        Frames(30);
        Assert.Equal(room.Transform.GetWorldRect().X, wide._mainContainer!.GetWorldRect().X, .001f);
    }

    [Fact]
    public void Nothing_of_what_a_tooltip_showed_is_left_when_it_is_used_again()
    {
        var tooltip = Open(title: "title", text: "a text that is so long that it needs another line, or perhaps even two of them", withCaret: false);
        var height = tooltip._mainContainer!.Size.Y;
        Assert.Equal((true, false), (tooltip._title!.Object.IsActive, tooltip._arrow!.Object.IsActive));
        tooltips.Close(tooltip);
        Open();
        Assert.Same(tooltip, Open(title: "", text: "short"));
        Assert.Equal((false, true, "short"), (tooltip._title.Object.IsActive, tooltip._arrow.Object.IsActive, tooltip._description!.Content));
        Assert.True(tooltip._mainContainer.Size.Y < height / 2);
    }

    [Fact]
    public void The_next_press_ends_an_item_tooltip_but_not_the_one_that_opened_it()
    {
        for (var round = 0; round < 5; round++)
        {
            Scene.Input.PressPointer(Vector2.Zero);
            Frames(1);
            var tooltip = Open();
            var stays = Open(TooltipType.ScriptableTooltip);
            Frames(3);
            Scene.Input.ReleasePointer(Vector2.Zero);
            Frames(3);
            Assert.True(tooltip.Object.IsActive);
            if (round % 3 < 2)
            {
                if (round % 3 == 0) Scene.Input.PressPointer(Vector2.Zero);
                else Scene.Input.PressKey(Key.Escape);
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
    public void A_restart_leaves_no_tooltip_open_and_makes_no_more_of_them()
    {
        var before = room.GetAllBelow<BaseTooltipController>().Count;
        for (var run = 0; run < 3; run++)
        {
            var (one, two) = (Open(), Open());
            tooltips.Shutdown();
            Assert.False(one.Object.IsActive || two.Object.IsActive);
            tooltips.Initialize(App);
        }
        Assert.Equal(before, room.GetAllBelow<BaseTooltipController>().Count);
    }

    [Theory]
    [InlineData("missing")]
    [InlineData("no tooltip")]
    [InlineData("twice")]
    public void What_comes_before_a_broken_template_can_be_used(string fault)
    {
        var good = Templates.Find("Prefabs/UICommon/Tooltips/ItemTooltip");
        var other = App.Object.Add<TooltipManager>();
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
