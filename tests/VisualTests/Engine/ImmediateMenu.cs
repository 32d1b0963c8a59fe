/*
 * Draws a shop menu in immediate mode and operates it with simulated pointer and keyboard input.
 * Build sets the screen size and hands DrawMenu to a GuiView; DrawMenu then builds the controls
 * anew from the fields of this class and writes the results back into them. The steps locate
 * controls by their visible text, so a changed caption in DrawMenu must be changed there too. A
 * subclass replaces the size to show the same menu in another format.
 */
using System.Numerics;
using Tallowmere.UI.Pictures;
using Tallowmere.UI.Widgets;
using Vessel;
using Vessel.Drawing;
using Vessel.Immediate;
using Vessel.Input;

namespace VisualTests.Engine;

/// <summary>A menu of the immediate-mode GUI: the stock of a shop.</summary>
public class ImmediateMenu : VisualScene
{
    readonly List<(string Name, int Count)> stock = [("Tallow candles", 12), ("Beeswax candles", 4), ("Wicks", 250), ("Owl feathers", 7), ("Snuffers", 3), ("Matches", 90), ("Lanterns", 2), ("Ink", 31)];
    string filter = "", note = "A note to the night shift:\nthe wicks lie on the upper shelf, beside the owl.";
    bool isOpen = true, sellsAll;
    Vector2 scrolled;

    protected override Sprite? Backdrop => Town.Low;

    protected virtual Vector2 Size => new(1080, 1920);

    protected override void Build()
    {
        Scene.ScreenSize = Size;
        var sheet = Screen.Fill("Menu");
        sheet.Add<FillsView>();
        var view = sheet.Add<GuiView>(v => v.Code = DrawMenu);
        var input = Scene.Input;

        Step("as it opens", () => { }, .1);
        // Press and release are separate steps so that the pressed look can be seen in between.
        // The forced Value throws if no control with this text is found.
        Step("press a button", () => input.PressPointer(view.Find("Sell one")!.Value), .1);
        Step("let go", () => input.ReleasePointer(view.Find("Sell one")!.Value), .1);
        Step("tick a box", () => Tap("Everything must go"), .1);
        // The lambda reads the note when the step runs, so it searches for the text the field
        // holds at that moment.
        Step("press a field", () => Tap(note), .1);
        // The escape is a lone high surrogate, half of a pair, which the text drawing has to cope
        // with.
        Step("write", () => { input.PressKey(Key.End, withControl: true); input.EnterText(" Half an emoji: \ud83e."); }, .1);
        Step("select", () => { input.PressKey(Key.Left, withControl: true, withShift: true); input.PressKey(Key.Up, withShift: true); }, .1);
        // The pointer moves over the list first, so that the wheel acts there. The text contains
        // the count, so it is found only while the stock of wicks is still 250.
        Step("scroll", () => { input.MovePointer(view.Find("Wicks: 250")!.Value); input.Scroll(new(0, -4)); }, .1);

        void Tap(string text) => input.Tap(view.Find(text)!.Value);
    }

    void DrawMenu()
    {
        var screen = Scene.ScreenSize;
        // The smaller ratio decides, so the menu fits both ways. At 1080 × 1920 the scale is 4 and
        // the window measures 270 × 480 units.
        var scale = 4 * MathF.Min(screen.X / 1080, screen.Y / 1920);
        Gui.Place(Vector2.Zero, scale);
        using (Gui.Window("The chandler's stock", new(0, 0, screen.X / scale, screen.Y / scale)))
        {
            using (Gui.Horizontal())
            {
                // The toggle returns the new state; without storing it, a click would have no
                // lasting effect.
                isOpen = Gui.Toggle(isOpen, "Open");
                sellsAll = Gui.Toggle(sellsAll, "Everything must go");
            }
            using (Gui.Horizontal())
            {
                Gui.Label("Filter:");
                filter = Gui.TextArea(filter);
                if (Gui.Button("Clear")) filter = "";
            }
            using (Gui.ScrollView(ref scrolled, showsBar: true))
            {
                for (var i = 0; i < stock.Count; i++)
                {
                    // Both scopes close at the end of each pass, the row before the box, so each
                    // entry gets its own box.
                    using var box = Gui.Vertical(Gui.Skin.Box);
                    Gui.Label($"{stock[i].Name}: {stock[i].Count}");
                    using var row = Gui.Horizontal();
                    // The entries are value tuples, so the changed copy must be written back by
                    // index.
                    if (Gui.Button("Sell one")) stock[i] = stock[i] with { Count = stock[i].Count - 1 };
                    Gui.Button("Buy ten");
                    Gui.BackgroundColor = new(.3f, .75f, .4f);
                    Gui.Button("Praise");
                    // The colour applies to the controls drawn after it is set; without this reset
                    // the following rows would turn green as well.
                    Gui.BackgroundColor = Color.White;
                }
            }
            note = Gui.TextArea(note);
            // The with expression copies the style, so the skin's own label keeps its look.
            Gui.Label("What nobody has bought since spring", Gui.Skin.Label with { IsItalic = true, FontSize = 9 });
        }
    }
}

/// <summary>The menu in a window that is wider than high.</summary>
public sealed class WideImmediateMenu : ImmediateMenu
{
    /// <summary>
    /// Here the height decides: 900 / 1920 × 4 gives a scale of 1.875 and a window of about 853 ×
    /// 480 units.
    /// </summary>
    protected override Vector2 Size => new(1600, 900);
}
