/*
 * Builds the object trees of the message, confirmation, alert and loading popups, each under the
 * path in its Template attribute. The first three share one route: Sheet makes the frame, the
 * column and the medal, then Title and Words add the texts. Order matters there, because the
 * column places its children in the order in which they are added. The controllers get references
 * to these parts here and fill in the texts on opening.
 */
using Tallowmere.UI.Elements;
using Tallowmere.UI.Motion;
using Tallowmere.UI.Pictures;
using Tallowmere.UI.Widgets;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.UI.Popups;

/// <summary>The templates of the popups that all screens share.</summary>
static class PopupTemplates
{
    public const string Message = "Prefabs/UICommon/Dialogs/SimpleMessageModal";
    public const string Confirmation = "Prefabs/UICommon/Dialogs/ConfirmationModal";
    public const string Alert = "Prefabs/UICommon/Dialogs/AlertPopup";
    public const string Overlay = "Prefabs/UICommon/LoadingOverlay";

    [Template(Message)]
    static SceneObject SimpleMessage()
    {
        var popup = Sheet<SimpleMessageModalController>("SimpleMessageModal", "owl", Theme.Lagoon, Theme.LagoonLow, out var sheet);
        (popup._title, popup._mainText, popup.IsAutoPop) = (Title(sheet), Words(sheet), true);
        popup.bottomPane = sheet.Room("Bottom", 780, 164);
        var button = popup.bottomPane.BigButton("Button", "OK", 0, -12, 460, 140);
        // Open writes the button's text through this controller, so its labels must contain the
        // one that BigButton made; "OK" only stands there until then.
        popup._btnText = button.Add<MultiTextController>(m => m.labels = [button.GetBelow<Text>()!]);
        button.Press(popup, nameof(popup.OnBtn)).Object.Add<AndroidBackButton>();
        button.Add<EnterButton>();
        return popup.Object;
    }

    [Template(Confirmation)]
    static SceneObject ConfirmationModal()
    {
        var popup = Sheet<ConfirmationModalController>("ConfirmationModal", "house", Theme.EmberTop, Theme.EmberDeep, out var sheet);
        (popup._title, popup._mainText) = (Title(sheet), Words(sheet));
        var answers = sheet.Room("Answers", 800, 176);
        var confirm = answers.BigButton("Confirm", "Yes", -230, -15, 340, 132, Art.PaperButton);
        // The two buttons fill the 800 of the room: Confirm reaches from -400 to -60 (-230 ± 170),
        // Cancel from -36 to 400 (182 ± 218).
        var cancel = answers.BigButton("Cancel", "No", 182, -15, 436, 146);
        (popup._confirmText, popup._cancelText) = (confirm.GetBelow<Text>()!, cancel.GetBelow<Text>()!);
        confirm.Press(popup, nameof(popup.OnConfirm));
        // The back key answers no. Enter is attached to neither button, so it cannot confirm by
        // accident.
        cancel.Press(popup, nameof(popup.OnCancel)).Object.Add<AndroidBackButton>();
        return popup.Object;
    }

    [Template(Alert)]
    static SceneObject AlertPopup()
    {
        // No button or key is attached and the scrim's ClosesOnClick stays false, so the player
        // cannot dismiss this popup.
        var popup = Sheet<AlertController>("AlertPopup", "moon", Color.Hex("#8f9ae8"), Color.Hex("#3f3f9a"), out var sheet);
        (popup.HeaderLabel, popup.BodyLabel) = (Title(sheet), Words(sheet));
        return popup.Object;
    }

    /// <summary>A candle and fireflies on a dark background. They fade in slowly, so that they are hardly visible during a short wait.</summary>
    [Template(Overlay)]
    static SceneObject LoadingOverlay()
    {
        var overlay = new SceneObject("LoadingOverlay");
        overlay.Transform.Stretch();
        overlay.Add<CanvasGroup>();
        var night = overlay.Scrim();
        var light = overlay.Box("Light", 0, 0, 0, 0);
        light.Candle(0, -90, 86, 130, isLit: true);
        for (var i = 0; i < 5; i++)
        {
            // Declared inside the loop, so each lambda captures its own phase; i is one variable
            // shared by all rounds. The sizes run from 50 to 86, the phases from 0 to 2.44.
            var (size, phase) = (50 + i * 9, i * .61f);
            light.Box("Firefly", 0, 60, size, size).Show(Art.Spark).Add<Sway>(s => (s.Reach, s.Seconds, s.Phase) = (new(150, 95), 3.4f, phase));
        }
        return overlay.Add<LoadingOverlayController>(o => (o.Scrim, o.OpenType, o.CloseType, o.IgnoreHudVisibility) = (night, OpenTransition.FADE_IN, CloseTransition.FADE_OUT, true)).Object;
    }

    static T Sheet<T>(string name, string icon, Color top, Color low, out SceneObject sheet) where T : Popup, new()
    {
        // The height of 0 is only a start value, since Stack fits the sheet to its children. The
        // medal ignores that layout, so the title still comes first.
        var popup = PopupFrame.Popup<T>(name, 900, 0, out sheet);
        sheet.Stack().Medal(icon, top, low);
        return popup;
    }

    static Text Title(SceneObject sheet) => sheet.Line("Title", 74, Theme.InkBrown, Theme.Serif);

    static Text Words(SceneObject sheet) => sheet.Line("Text", 44, Theme.FaintBrown, weight: 700);
}
