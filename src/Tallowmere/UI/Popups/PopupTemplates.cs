using Tallowmere.UI.Elements;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.UI.Popups;

/// <summary>How the popups look that every screen may need.</summary>
static class PopupTemplates
{
    public const string Message = "Prefabs/UICommon/Dialogs/SimpleMessageModal", Confirmation = "Prefabs/UICommon/Dialogs/ConfirmationModal",
        Alert = "Prefabs/UICommon/Dialogs/AlertPopup", Overlay = "Prefabs/UICommon/LoadingOverlay";

    [Template(Message)]
    static SceneObject SimpleMessage()
    {
        var popup = Frame<SimpleMessageModalController>("SimpleMessageModal", 530, out var sheet);
        (popup._title, popup._mainText) = Texts(sheet);
        popup.bottomPane = sheet.Box("Bottom", 0, -165, 800, 140);
        var button = popup.bottomPane.BigButton("Button", "OK", 0, 0, 460, 140);
        popup._btnText = button.GetBelow<Text>()!;
        button.Press(popup, nameof(popup.OnBtn));
        return popup.Object;
    }

    [Template(Confirmation)]
    static SceneObject ConfirmationModal()
    {
        var popup = Frame<ConfirmationModalController>("ConfirmationModal", 560, out var sheet);
        (popup._title, popup._mainText) = Texts(sheet);
        var confirm = sheet.BigButton("Confirm", "", -230, -170, 340, 132, Art.VioletButton);
        var cancel = sheet.BigButton("Cancel", "", 182, -170, 436, 146);
        (popup._confirmText, popup._cancelText) = (confirm.GetBelow<Text>()!, cancel.GetBelow<Text>()!);
        confirm.Press(popup, nameof(popup.OnConfirm));
        cancel.Press(popup, nameof(popup.OnCancel));
        return popup.Object;
    }

    [Template(Alert)]
    static SceneObject AlertPopup()
    {
        var popup = Frame<AlertController>("AlertPopup", 360, out var sheet);
        (popup.HeaderLabel, popup.BodyLabel) = Texts(sheet);
        return popup.Object;
    }

    [Template(Overlay)]
    static SceneObject LoadingOverlay() => Frame<LoadingOverlayController>("LoadingOverlay", 300, out _).Object;

    static (Text, Text) Texts(SceneObject sheet) => (
        sheet.Box("Title", 0, -140, 800, 90).At(.5f, 1).Say("", 74, Theme.InkBrown, Theme.Serif),
        sheet.Box("Text", 0, -250, 760, 130).At(.5f, 1).Say("", 44, Theme.FaintBrown, weight: 700));

    static T Frame<T>(string name, float height, out SceneObject sheet) where T : Popup, new()
    {
        var popup = new SceneObject(name);
        popup.Transform.Stretch();
        popup.Add<CanvasGroup>();
        var night = popup.Fill("Night");
        night.Add<Picture>(p => p.Tint = Theme.Ink.WithAlpha(.6f));
        night.Add<FillsView>();
        var paper = sheet = popup.Box("Sheet", 0, 0, 900, height).Show(Art.Sheet, catches: true);
        return popup.Add<T>(p => (p.OpenType, p.CloseType, p.DialogContainer, p.DestroyOnClose) = (OpenTransition.POP_IN, CloseTransition.FADE_OUT, paper.Transform, true));
    }
}
