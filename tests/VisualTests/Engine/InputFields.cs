/*
 * Fills in a letter form with simulated touches and keys: a short field with a length limit, a
 * field of several lines and a drop-down list. Build lays out the page and connects the short
 * field to a SubmitListener, which reports the submitted text at the bottom. The steps depend on
 * each other: focus, selection and clipboard carry over from one to the next, so they can't be
 * reordered freely. Finger gestures run over several frames, and the waits leave time for them.
 */
using Tallowmere.UI;
using Tallowmere.UI.Pictures;
using Tallowmere.UI.Widgets;
using Vessel;
using Vessel.Drawing;
using Vessel.Input;
using Vessel.UI;

namespace VisualTests.Engine;

/// <summary>Input fields and a drop-down list.</summary>
public sealed class InputFields : VisualScene
{
    const string Letter = "Dear owl,\nseven letters have gone missing from the market square since Tuesday. The baker blames the cat.";

    protected override Sprite? Backdrop => Town.Low;

    /// <summary>Shows the text that was submitted.</summary>
    public sealed class SubmitListener : Component
    {
        /// <summary>
        /// Must be set before a text is submitted; Build does so after binding the listener but
        /// before the first step.
        /// </summary>
        public Text? Says;
        public void OnSubmitted(string text) => Says!.Content = $"Sent to {text}";
    }

    protected override void Build()
    {
        var finger = Finger.In(Scene);
        var post = Screen.Add<SubmitListener>();
        var page = Screen.Box("Page", 0, 60, 940, 1340).Show(Art.Sheet, catches: true);
        page.Box("Title", 0, 560, 800, 90).ShowText("A letter", Theme.Heading, Theme.InkBrown, Theme.Serif);
        void Label(string text, float y) => page.Box("Label", 0, y, 780, 50).ShowText(text, Theme.Label, Theme.FaintBrown).Alignment = Alignment.Left;

        Label("To", 460);
        var to = page.Field("To", "Who shall read it?", 0, 380, 800);
        to.MostCharacters = 40;
        // The method is bound by its name, so it must stay public and nameof keeps the two in
        // step.
        to.Submitted.Bind(post, nameof(SubmitListener.OnSubmitted));
        Label("Carried by", 270);
        var by = page.Choice("By", 0, 190, 800, ["Owl post", "Night coach", "Broomstick", "A friendly cat", "Bottle", "Town crier", "Raven", "Echo"], mostRows: 5);
        Label("What has happened", 80);
        var letter = page.Field("Letter", "Once upon an evening …", 0, -140, 800, 380);
        post.Says = page.Box("Says", 0, -400, 800, 60).ShowText("", Theme.Label, Theme.FaintBrown, weight: 700);
        page.BigButton("Send", "Send", 0, -530, 420, 140);

        var input = Scene.Input;
        Step("press a field", () => finger.Tap(to.Object), .5);
        Step("write", () => input.EnterText("Ottoline, Żółta"), .1);
        // The field holds 15 characters and these are 43 more, 18 beyond the limit of 40.
        Step("text beyond the maximum length", () => input.EnterText(" Street, third owl from the left, top shelf"), .1);
        Step("back to the start", () => input.PressKey(Key.Home), .1);
        // The field is 800 wide, so -340 lies near its left end, on the first word.
        Step("select a word with two taps", () => finger.TapTwice(to.Object, -340), .5);
        // The copied word stays on the clipboard until the paste step below, in the other field.
        Step("copy it, and send with Enter", () => { input.PressKey(Key.C, withControl: true); input.PressKey(Key.Enter); }, .5);
        // The tap takes .12 seconds and returns before it is done. Typing at once could reach the
        // field that had the focus before, so the text waits .3 seconds.
        Step("several lines", () => { finger.Tap(letter.Object); Later(.3f, () => input.EnterText(Letter)); }, .6);
        Step("select by dragging", () => finger.Drag(letter.Object, new(-200, 90), new(250, -110)), .8);
        Step("paste over it", () => input.PressKey(Key.V, withControl: true), .1);
        // Enter sends the short field, but here it adds a line, and five of them push the text
        // beyond the field's height.
        Step("text higher than the field", () => { for (var i = 0; i < 5; i++) input.PressKey(Key.Enter); input.EnterText("Yours, the mayor"); }, .1);
        Step("open the list", () => finger.Tap(by.Object), .7);
        // The list shows five of eight rows; dragging it up brings Raven, the seventh, into view
        // for the next step.
        Step("scroll the list", () => finger.Drag(by.Object, new(0, -400), new(0, 250)), 1.2);
        Step("select an entry", () => finger.Tap(Scene.FindByName("Raven")!), .6);
    }

    void Later(float seconds, Action action) => Vessel.Motion.Tweens.Later(Screen, seconds, action);
}
