/*
 * Builds a settings page with tabs, switches and tick boxes, and a group of buttons below it, then
 * works them with a simulated finger. Buttons and switches report to one Listener, bound by method
 * name, which writes the latest event into a single line of text. The steps follow one another
 * like a player's touches and end with everything disabled.
 */
using Tallowmere.UI;
using Tallowmere.UI.Pictures;
using Tallowmere.UI.Widgets;
using Vessel;
using Vessel.Drawing;
using Vessel.UI;

namespace VisualTests.Engine;

/// <summary>Buttons, switches, check boxes and tabs, as on a page of settings.</summary>
public sealed class Buttons : VisualScene
{
    protected override Sprite? Backdrop => Town.Low;

    /// <summary>Shows the number of presses, or the last position of a switch.</summary>
    public sealed class Listener : Component
    {
        /// <summary>
        /// Must be set before the first press or switch, since both handlers write to it without a
        /// check.
        /// </summary>
        public Text? Says;
        int presses;

        /// <summary>
        /// One count for all buttons: the first press gives "Pressed once", the second "Pressed 2
        /// times", whichever button it was.
        /// </summary>
        public void OnPress() => Says!.Content = ++presses == 1 ? "Pressed once" : $"Pressed {presses} times";
        public void OnSwitch(bool on) => Says!.Content = on ? "Switched on" : "Switched off";
    }

    protected override void Build()
    {
        var finger = Finger.In(Scene);
        var listener = Screen.Add<Listener>();

        var page = Screen.Box("Page", 0, 290, 940, 1040).Show(Art.Sheet, catches: true);
        page.Box("Title", 0, 430, 800, 90).ShowText("Settings", Theme.Heading, Theme.InkBrown, Theme.Serif);
        page.Tabs("Tabs", 0, 320, 800, "Sound", "Play", "Account");
        // Adds one line of the page: icon, label and the control that `make` creates at x. Rows
        // are 126 apart, so the groove 62 below a row's middle lies about halfway to the next. The
        // limit of -400 lets all five rows have one, the lowest at -386.
        Toggle Row(string icon, string text, float y, Func<SceneObject, string, float, float, Toggle> make, float x)
        {
            page.Icon(icon, -360, y, 60, Theme.FaintBrown);
            page.Box("Label", -30, y, 560, 70).ShowText(text, Theme.Body, Theme.InkBrown).Alignment = Alignment.Left;
            if (y > -400) page.Box("Line", 0, y - 62, 800, 3).Show(Art.BarGroove);
            var toggle = make(page, text, x, y);
            // Bound by name; OnSwitch receives the new position as its argument.
            toggle.Changed.Bind(listener, nameof(Listener.OnSwitch));
            return toggle;
        }
        var music = Row("music", "Music", 180, Controls.Switch, 330);
        var sounds = Row("sound-on", "Sounds", 54, Controls.Switch, 330);
        var bell = Row("bell", "Ring when lamps are lit", -72, Controls.Switch, 330);
        var owl = Row("owl", "The owl may comment", -198, Controls.TickBox, 360);
        var cat = Row("cat", "The cat may not", -324, Controls.TickBox, 360);
        // Set quietly, so that OnSwitch is not called: the listener has no text to write to until
        // a few lines below.
        music.SetQuietly(true);
        owl.SetQuietly(true);
        bell.Interactable = false;
        listener.Says = page.Box("Says", 0, -440, 800, 60).ShowText("Nothing pressed yet", Theme.Label, Theme.FaintBrown, weight: 700);

        var buttons = Screen.Box("Buttons", 0, 0, 0, 0);
        var play = buttons.BigButton("Play", "Play", 0, -360, 480, 150);
        play.Press(listener, nameof(Listener.OnPress));
        foreach (var (word, x, face) in new[] { ("Collect", -310f, Art.SageButton), ("Map", 0, Art.VioletButton), ("Leave", 310, Art.EmberButton) })
            buttons.BigButton(word, word, x, -540, 290, 124, face, Theme.Cream).Press(listener, nameof(Listener.OnPress));
        var locked = buttons.BigButton("Locked", "Locked", 0, -710, 480, 124);
        // Bound like the other buttons, so a press that came through would show in the listener's
        // text.
        locked.Press(listener, nameof(Listener.OnPress)).Interactable = false;

        Step("point at a button", () => finger.Point(play), .3);
        // Pointing, holding and letting go are a single press spread over three steps, so that
        // each look of the button can be seen.
        Step("hold it", () => finger.Hold(play), .3);
        Step("let go", finger.Lift, .5);
        // The short wait catches the shake while it is still going on.
        Step("a disabled button shakes", () => finger.Tap(locked), .03);
        // The sounds start switched off, unlike the music, so this tap turns them on and the text
        // becomes "Switched on".
        Step("switch the sounds on", () => finger.Tap(sounds.Object), .25);
        Step("tick a box", () => finger.Tap(cat.Object), .6);
        Step("another tab", () => finger.Tap(page.Find("Tabs/Account")!), .6);
        // A group on the screen's root object covers the page and the buttons alike, without
        // touching each control's own setting.
        Step("everything is disabled", () => Screen.Add<CanvasGroup>(g => g.Interactable = false), .4);
    }
}
