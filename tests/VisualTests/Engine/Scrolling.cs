/*
 * Builds a friends page with a sideways shelf of icons and a list of 24 rows, then scrolls both by
 * finger, wheel, scroll bar and code. Add makes one row and links its button to a Friend component
 * on that row, which changes the button's caption when it is pressed. Gestures that don't lift
 * leave the finger down for the next step, which must call Lift before another gesture begins. A
 * position of 1 is the top of the list and 0 the bottom.
 */
using Tallowmere.UI;
using Tallowmere.UI.Pictures;
using Tallowmere.UI.Widgets;
using Vessel;
using Vessel.Drawing;
using Vessel.UI;

namespace VisualTests.Engine;

/// <summary>Scroll views: a long list with buttons on it, and a shelf that scrolls sideways.</summary>
public sealed class Scrolling : VisualScene
{
    /// <summary>
    /// Add picks from this array and the icons by place % 12, so both need at least twelve entries;
    /// rows 1 and 13 show the same friend.
    /// </summary>
    static readonly string[] names = ["Ottoline", "Barnaby Wick", "Mirabel", "Old Tam", "Żaneta", "Quill", "Fenwick Moth", "Rosalind", "The Baker", "Pip", "Aunt Hester", "Corvin"];
    static readonly string[] icons = ["owl", "candle", "witch", "lantern", "cat", "quill", "moon", "crystal-ball", "cauldron", "star", "broom", "feather"];

    static readonly Sprite violet = Art.Round(Theme.Violet, Theme.VioletLow), lagoon = Art.Round(Theme.Lagoon, Theme.LagoonLow);

    protected override Sprite? Backdrop => Town.Low;

    public sealed class Friend : Component
    {
        /// <summary>
        /// Each row has its own Friend, so a press changes the caption of that row alone. Add sets
        /// this once the button exists.
        /// </summary>
        public Text? Says;
        public void OnGift() => Says!.Content = "Sent";
    }

    protected override void Build()
    {
        var finger = Finger.In(Scene);
        var page = Screen.Box("Page", 0, 30, 940, 1560).Show(Art.Sheet, catches: true);
        page.Box("Title", 0, 680, 800, 90).ShowText("Friends", Theme.Heading, Theme.InkBrown, Theme.Serif);

        // Twelve boxes of 150, eleven gaps of 24 and two margins of 28 make 2120 units, far more
        // than the 896 in view.
        var shelf = page.Box("Shelf", 0, 500, 896, 220).Shelf(spacing: 24, margin: 28);
        for (var i = 0; i < icons.Length; i++)
            shelf.Content!.Object.Box(icons[i], 0, 0, 150, 156).Show(i % 2 == 0 ? violet : lagoon).Icon(icons[i], 0, 4, 90, Theme.Cream);

        var list = page.ScrollTray("List", -18, -170, 804, 1060);
        var bar = list.Bar();
        for (var i = 0; i < 24; i++) Add(list.Content!.Object, i);

        // Looked up after the rows exist; it is the button of the second row, used by the drag and
        // again by the tap.
        var gift = list.Content!.Child(1).Object.Find("Gift")!;
        // The drag starts on a button. If it counted as a press, the caption would change to
        // “Sent” long before the tap step.
        Step("drag on a button", () => finger.Drag(gift, default, new(0, 420), .5f, lifts: false), .6);
        Step("let go; the list scrolls on", finger.Lift, .2);
        Step("the list stops", () => { }, 2);
        Step("the wheel", () => { finger.Point(list.Object); Scene.Input.Scroll(new(0, -3)); }, .6);
        // The list goes to its top first, so pulling down by 500 has nowhere to scroll and
        // stretches past the end. That also brings the second row back for the tap.
        Step("drag beyond the end", () => { list.Position = 1; finger.Drag(list.Object, new(0, 300), new(0, -500), .5f, lifts: false); }, .6);
        Step("let go; the list springs back", finger.Lift, .8);
        Step("tap a button", () => finger.Tap(gift), .4);
        Step("drag the shelf", () => finger.Drag(shelf.Object, new(200, 0), new(-420, 10), .3f), 1.5);
        Step("drag the scroll bar", () => finger.Drag(bar.Handle!.Object, default, new(0, -500)), .6);
        Step("to the bottom", () => list.Position = 0);
        Step("a short list needs no bar", () =>
        {
            // Removes from the end, so the indices still to come stay valid. Rows 0 to 3 remain, 4
            // × 128 = 512 high in a tray of 1060.
            for (var i = list.Content!.ChildCount - 1; i > 3; i--) list.Content.Child(i).Object.Destroy();
        }, .6);
    }

    static void Add(SceneObject column, int place)
    {
        var row = column.Box(names[place % 12], 0, 0, 768, 128).Show(Art.Strip);
        row.Box("Place", -346, 0, 80, 60).ShowText($"{place + 1}", Theme.Body, Theme.FaintBrown, Theme.Serif);
        row.Box("Face", -262, 0, 92, 96).Show(violet).Icon(icons[place % 12], 0, 3, 56, Theme.Cream);
        row.Box("Name", -40, 22, 320, 54).ShowText(names[place % 12], Theme.Label, Theme.InkBrown).Alignment = Alignment.Left;
        // Points fall by 1310 per row, from 31,440 in the first to 1,310 in the last.
        row.Box("Score", -40, -24, 320, 44).ShowText($"{(24 - place) * 1310:N0} points", Theme.Small, Theme.FaintBrown, weight: 700).Alignment = Alignment.Left;
        var friend = row.Add<Friend>();
        var gift = row.BigButton("Gift", "Send", 276, 4, 190, 88, Art.SageButton, Theme.Cream);
        // Searches below the button, not the row, whose first text would be the place number.
        friend.Says = gift.GetBelow<Text>();
        gift.Press(friend, nameof(Friend.OnGift));
    }
}
