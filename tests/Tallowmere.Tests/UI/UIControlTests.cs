/*
 * Tests the small building blocks of screens: lists, grids, icon labels, state switches, fitted
 * images, links, flyout texts and rotating icons. The constructor sets up a camera and a canvas,
 * the sheet. Each test adds the component in question to the sheet or to a box on it, sets its
 * fields in the callback of Add, and then calls it or lets frames pass. Places on the sheet are in
 * canvas units, 100 to one world unit.
 */
using System.Numerics;
using Tallowmere.Progress.Items;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Widgets;
using Tallowmere.Util.Scenes;
using Vessel;
using Vessel.Drawing;
using Vessel.UI;

namespace Tallowmere.Tests.UI;

public class UIControlTests : GameTest
{
    readonly SceneObject sheet;

    public UIControlTests()
    {
        Scene.Create("Camera").Add<Camera>();
        sheet = Canvas.Make("Sheet").Object;
        Scene.Add(sheet);
    }

    Text Label(string name = "Label") => sheet.Box(name, 0, 0, 400, 100).ShowText("", 40, Color.White);

    // ---- Lists and grids ----

    [Fact]
    public void A_list_creates_only_as_many_items_as_are_shown_at_once()
    {
        var template = new SceneObject("Item");
        template.Add<Picture>();
        var list = sheet.Add<PrefabListController>(l => l._prefab = template);
        // GetOrMake hands out items inactive, and the caller shows each one after filling it.
        // ClearList keeps the old items for the next round, so a fill of 3 and then 2 leaves three
        // children, the last one hidden.
        void Fill(int count)
        {
            list.ClearList();
            for (var i = 0; i < count; i++)
            {
                var item = list.GetOrMake<Picture>(i);
                Assert.False(item.Object.IsActive);
                item.FillAmount = i;
                item.Object.SetActive(true);
            }
        }
        Fill(3);
        Fill(2);
        Assert.Equal(3, sheet.Transform.ChildCount);
        var seen = new List<float>();
        // ForEach passes over the hidden third item, so only the two of the latest fill are seen.
        list.ForEach<Picture>(item => seen.Add(item.FillAmount));
        Assert.Equal([0, 1], seen);
        Assert.Equal(1, list.FindActive<Picture>(item => item.FillAmount > 0)!.FillAmount);
        Assert.Null(list.FindActive<Picture>(item => item.FillAmount > 1));
        // An index of -1 matches no existing item and adds a new one.
        list.GetOrMake<Picture>(-1);
        Assert.Equal(4, sheet.Transform.ChildCount);
        // The template has no Text, and the exception names the template so that the wrong one can
        // be found.
        Assert.Contains("Item", Assert.Throws<ArgumentException>(() => list.GetOrMake<Text>(9)).Message);
    }

    /// <summary>
    /// Each column counts with one spacing. Four columns of 220 need 880: they fit into 1000 but
    /// not into 660. There each gets 660 / 4 = 165, split in the old ratio into 150 and 15. Three
    /// columns take exactly 660 and stay as they are, as do the cells of a grid without width.
    /// Heights and vertical spacing never change here.
    /// </summary>
    [Theory]
    [InlineData(1000, 4, 0, 200, 20)]    // there is room
    [InlineData(660, 4, 0, 150, 15)]
    [InlineData(660, 9, 3, 200, 20)]     // the grid's own number of columns counts
    [InlineData(660, 0, 3, 200, 20)]
    [InlineData(0, 4, 0, 200, 20)]
    public void A_grid_narrows_its_cells_until_its_columns_fit(float width, int preferred, int columns, float cell, float spacing)
    {
        var grid = sheet.Box("Grid", 0, 0, width, 500).Add<GridLayout>(g => (g.CellSize, g.Spacing, g.Columns) = (new(200, 90), new(20, 7), columns));
        sheet.Add<GridAdjuster>(a => (a.Grid, a.PreferredColumns) = (grid, preferred));
        Frames(2);
        Assert.Equal((new Vector2(cell, 90), new Vector2(spacing, 7)), (grid.CellSize, grid.Spacing));
    }

    [Fact]
    public void A_grid_adjusts_its_cells_again_only_when_the_window_is_resized()
    {
        var grid = sheet.Box("Grid", 0, 0, 440, 500).Add<GridLayout>(g => (g.CellSize, g.Spacing) = (new(200, 90), new(20, 7)));
        sheet.Add<GridAdjuster>(a => (a.Grid, a.PreferredColumns) = (grid, 4));
        Frames(2);
        Assert.Equal(100, grid.CellSize.X);
        // A new width of the grid alone changes nothing. It takes effect with the new window size
        // below: 1100 / 4 = 275, split into 250 and 25, which is more than the 200 at the start.
        grid.Transform.SetWidth(1100);
        Frames(2);
        Assert.Equal(100, grid.CellSize.X);
        Scene.ScreenSize = new(1234, 567);
        Frames(1);
        Assert.Equal((250, 25), (grid.CellSize.X, grid.Spacing.X));   // the cells fill the whole width
    }

    // ---- Pictures and texts ----

    [Fact]
    public void An_amount_without_an_icon_is_centred()
    {
        var (glass, amount) = (sheet.Box("Glass", 0, 0, 50, 50), Label());
        amount.Alignment = Alignment.Left;
        var icon = glass.Add<Picture>();
        var label = sheet.Add<ItemIconLabel>(l => (l._image, l._amount, l._optionalImageContainer) = (icon, amount, glass));
        var coin = new Item { ModelId = "coin", Icon = "Icons/coins", DefaultColor = "#ff0000" };

        label.Setup(new ItemAmount(coin, 1250));
        Assert.Equal(("1250", new Color(1, 0, 0), true, Alignment.Left), (amount.Content, icon.Tint, glass.IsActive, amount.Alignment));
        // Without an icon the amount is centred. The next call with an icon must bring back the
        // alignment it had at first, Left.
        label.Setup("", "free");
        Assert.Equal(("free", false, Alignment.Center), (amount.Content, glass.IsActive, amount.Alignment));
        // An icon given by name brings no colour, so the red of the coin must give way to white.
        label.Setup(coin.Icon, 3);
        Assert.Equal(("3", Color.White, true, Alignment.Left), (amount.Content, icon.Tint, glass.IsActive, amount.Alignment));
        // An item without an amount hides the number, and the empty amount below hides the icon's
        // container.
        label.Setup(coin);
        Assert.False(amount.Object.IsActive);
        label.Setup(ItemAmount.Empty);
        Assert.False(glass.IsActive);
    }

    [Fact]
    public void Only_the_objects_of_the_current_state_are_active()
    {
        SceneObject Part(string name) => sheet.Box(name, 0, 0, 1, 1);
        var (open, shut, both) = (Part("open"), Part("shut"), Part("both"));
        // One object belongs to both states, so a switch must not leave it hidden after turning
        // off the objects of the old state.
        var door = sheet.Add<StateSwitch>(s => s._states = [new("Open", open, both), new("Shut", both, shut)]);
        void Check(string state, bool isOpen, bool isShut, bool isBoth)
        {
            UIUtils.SafeSetState(door, state);
            Assert.Equal((isOpen, isShut, isBoth), (open.IsActive, shut.IsActive, both.IsActive));
        }
        Check("Open", true, false, true);
        Check("Shut", false, true, true);
        Assert.Equal([both, shut], door.CurrentState);
        shut.SetActive(false);
        Check("Shut", false, false, true);   // no new state, so nothing changes
        // Names are compared with their case, so this is an unknown state: it hides the objects of
        // all states and has no current list.
        Check("shut", false, false, false);
        Assert.Null(door.CurrentState);

        Check("Open", true, false, true);
        // The copy must switch its own objects. If it still held those of the original, "open"
        // would go dark there.
        var copy = sheet.Clone();
        copy.Get<StateSwitch>()!.State = "Shut";
        Assert.Equal((true, false, true), (open.IsActive, copy.Find("open")!.IsActive, copy.Find("shut")!.IsActive));
        UIUtils.SafeSetState(null, "Open");
    }

    [Theory]
    [InlineData(400, 100, 400, 200)]
    [InlineData(100, 400, 800, 400)]
    public void An_image_covers_its_rectangle_without_distortion(float width, float height, float coversWidth, float coversHeight)
    {
        // The sprite is twice as wide as high, and the larger scale wins. For 400 by 100 the
        // scales are 20 and 10, which gives 400 by 200 and lets the image stick out above and
        // below.
        var image = sheet.Box("Image", 0, 0, width, height).Show(new Sprite(20, 10, static (_, _) => { }));
        image.Add<ImageFit>();
        Frames(1);
        Assert.Equal(new(coversWidth, coversHeight), image.Transform.Size);
    }

    [Theory]
    [InlineData("https://tallowmere.example/a?b=c", true)]
    [InlineData("http://tallowmere.example", true)]
    [InlineData("mailto:a@tallowmere.example", false)]
    [InlineData("file:///etc/hosts", false)]
    [InlineData("terms", false)]
    public void A_link_in_a_text_opens_only_web_pages(string link, bool opens)
    {
        var text = Label();
        (text.Content, text.CatchesPointer, text.Alignment) = ($"<link={link}>here</link>", true, Alignment.Center);
        text.Object.Add<OpenHyperlink>(l => l._text = text);
        using var opened = new OpenedAddresses();
        // 190 is still inside the label, which reaches to 200, but beside the short centred text.
        // Only a hit on the linked words may open anything.
        Click(190);
        Assert.Empty(opened);
        Click(0);
        Assert.Equal(opens ? 1 : 0, opened.Count);

        void Click(float x)
        {
            Scene.Input.Tap(text.Object.PlaceOnScreen(new(x, 0)));
            Frames(1);
        }
    }

    [Fact]
    public void A_flyout_text_stays_in_the_window_and_calls_back_once_at_its_end()
    {
        Templates.AddFrom(typeof(UIManager).Assembly);
        var flyout = Templates.Find(FlyoutTemplate.Path)!.Clone(sheet).Get<BasicFlyoutTextController>()!;
        flyout.Transform.Position = new(5.4f, 0, 0);
        var ends = 0;
        flyout.Setup("at the very edge", _ => ends++, FlyoutGroup.Unique);
        Frames(1);
        // Half the drawn width plus a margin of 20 on each side, in world units. The flyout starts
        // with its centre at 5.4 and must move left by this much.
        var half = (flyout._text!.DrawnSize.X + 40) / 200;
        Assert.Equal(5.4f - half, flyout.Transform.Position.X, .01f);
        // After 61 frames the flyout has not ended yet. After 121 it has, and the callback must
        // have run only once.
        Frames(60);
        Assert.Equal(0, ends);
        Frames(60);
        Assert.Equal(1, ends);
    }

    [Fact]
    public void An_icon_rotates_by_one_step_per_interval()
    {
        sheet.Add<RotateIconInterval>(r => (r.IntervalDegrees, r.SecondsInterval) = (30, 1));
        // The times add up to 1.2, 1.8 and 2.1 seconds. The second step is due at 2, so the .2
        // left over from the first must be carried on; a timer restarted at 1.2 would have reached
        // only .9.
        Frames(3, .4);
        Assert.Equal(30, sheet.Transform.LocalAngle, .01f);
        Frames(2, .3);
        Assert.Equal(30, sheet.Transform.LocalAngle, .01f);
        Frames(1, .3);
        Assert.Equal(60, sheet.Transform.LocalAngle, .01f);
    }
}
