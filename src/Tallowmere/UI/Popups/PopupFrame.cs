using Tallowmere.UI.Elements;
using Tallowmere.UI.Motion;
using Tallowmere.UI.Pictures;
using Tallowmere.UI.Widgets;
using Vessel;
using Vessel.Drawing;
using Vessel.UI;

namespace Tallowmere.UI.Popups;

/// <summary>
/// Creates the common parts of popups: the scrim behind them, a sheet of paper, and the decorations on its edge. A template creates the
/// popup here, and adds its own content to the sheet.
/// </summary>
public static class PopupFrame
{
    const float EdgeOfSheet = 60;

    /// <summary>Creates a popup with an empty sheet in the middle, which is its <see cref="UIElement.DialogContainer"/>.</summary>
    public static T Popup<T>(string name, float width, float height, out SceneObject sheet) where T : Popup, new()
    {
        var popup = new SceneObject(name);
        popup.Transform.Stretch();
        popup.Add<CanvasGroup>();
        var scrim = popup.Scrim();
        var paper = sheet = popup.Box("Sheet", 0, 0, width, height).Show(Art.Sheet, catches: true);
        paper.Add<CanvasGroup>();
        paper.Add<PopIn>();
        return popup.Add<T>(p =>
        {
            (p.Scrim, p.DialogContainer, p.DestroyOnClose) = (scrim, paper.Transform, true);
            (p.CloseType, p.HudVisibility) = (CloseTransition.FADE_OUT, 0);
        });
    }

    /// <summary>
    /// Creates a popup without a sheet that fills the whole screen. The upper part of the head-up display stays visible, so that rewards can fly there.
    /// </summary>
    public static T Place<T>(string name) where T : Popup, new()
    {
        var popup = new SceneObject(name);
        popup.Transform.Stretch();
        popup.Add<CanvasGroup>();
        return popup.Add<T>(static p => (p.DestroyOnClose, p.OpenType, p.CloseType, p.HudVisibility) = (true, OpenTransition.FADE_IN, CloseTransition.FADE_OUT, HudVisibilityOptions.Top));
    }

    /// <summary>Adds a round button that closes a full-screen popup, as does the back key.</summary>
    public static UIButton Exit(this Popup popup, float x, float y)
    {
        var cross = popup.Object.Box("Close", x, y, 100, 104).Show(Art.Round(Theme.EmberTop, Theme.EmberDeep), catches: true);
        cross.Fill("Cross").Show(Art.Cross);
        cross.Add<AndroidBackButton>();
        return cross.Press(popup, nameof(popup.OnCloseClicked));
    }

    /// <summary>Adds the scrim: a layer that darkens the whole window and receives the presses beside the popup.</summary>
    public static UIScrim Scrim(this SceneObject popup)
    {
        var night = popup.Fill("Night");
        night.Add<Picture>(static p => p.Tint = Theme.Shadow.WithAlpha(.87f));
        night.Add<FillsView>();
        return night.Add<UIScrim>(s => (s.CanvasGroup, s.ClosesOnClick, s._hidden) = (night.Add<CanvasGroup>(g => g.Alpha = 0), false, true));
    }

    /// <summary>Lets the player close the popup with a cross at its corner, a press beside it, or the back key.</summary>
    public static UIButton CloseButton(this Popup popup)
    {
        popup.Scrim!.ClosesOnClick = true;
        var cross = popup.DialogContainer!.Object.Box("Close", -26, -26, 96, 100).At(1, 1).Show(Art.Round(Theme.EmberTop, Theme.EmberDeep), catches: true).IgnoreLayout();
        cross.Fill("Cross").Show(Art.Cross);
        cross.Add<AndroidBackButton>();
        return cross.Press(popup, nameof(popup.OnCloseClicked));
    }

    /// <summary>Adds a round medal on the upper edge of the sheet, whose icon shows what the popup is about.</summary>
    public static SceneObject Medal(this SceneObject sheet, string icon, Color top, Color low)
    {
        var seat = sheet.Box("Medal", 0, -8, 192, 192).At(.5f, 1).Show(Art.MedalSeat).IgnoreLayout();
        var glass = seat.Box("Glass", 0, 5, 168, 174).Show(Art.Round(top, low));
        glass.Icon(icon, 0, -1, 97, Theme.Shadow.WithAlpha(.35f));
        glass.Icon(icon, 0, 3, 97, Theme.Cream);
        return seat;
    }

    /// <summary>Adds a title on a ribbon across the upper edge of the sheet.</summary>
    public static Text Ribbon(this SceneObject sheet, string title, float width = 620)
    {
        var text = sheet.Box("Ribbon", 0, 0, width, 104).At(.5f, 1).Show(Art.Banner).IgnoreLayout().Box("Title", 0, 2, width - 60, 96).ShowText(title, Theme.Heading, Theme.Cream, Theme.Serif);
        text.Relief = Theme.Shadow.WithAlpha(.4f);
        return text;
    }

    /// <summary>Arranges the sheet's children in a column below the medal, and makes the sheet as high as they need.</summary>
    public static SceneObject Stack(this SceneObject sheet)
    {
        sheet.Add<VerticalLayout>(l => (l.Padding, l.Spacing, l.FitsHeight, l.SizesChildren) = (new(EdgeOfSheet, EdgeOfSheet, 112, 50), new(0, 10), true, true));
        return sheet;
    }

    /// <summary>Adds a text to a sheet that has a <see cref="Stack"/>. A long text wraps.</summary>
    public static Text Line(this SceneObject sheet, string name, float size, Color color, Font? font = null, int weight = 800)
    {
        var text = sheet.Box(name, 0, 0, 0, 0).ShowText("", size, color, font, weight);
        text.SmallestSize = 0;
        text.Object.Add<LayoutElement>(e => e.Width = sheet.Transform.Size.X - 2 * EdgeOfSheet);
        return text;
    }

    /// <summary>Adds an area of a fixed size to a sheet that has a <see cref="Stack"/>.</summary>
    public static SceneObject Room(this SceneObject sheet, string name, float width, float height)
    {
        var room = sheet.Box(name, 0, 0, width, height);
        room.Add<LayoutElement>(e => (e.Width, e.Height) = (width, height));
        return room;
    }

    static SceneObject IgnoreLayout(this SceneObject item)
    {
        item.Add<LayoutElement>(static e => e.IgnoresLayout = true);
        return item;
    }
}
