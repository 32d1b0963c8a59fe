using Tallowmere.UI;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Pictures;
using Tallowmere.UI.Popups;
using Tallowmere.UI.Widgets;
using Vessel;
using Vessel.Drawing;
using Vessel.UI;

namespace Tallowmere.Account.Settings;

/// <summary>Builds the settings. What is changed often is large, the account stands out, and the reset is separated from the other buttons.</summary>
static class SettingsTemplate
{
    public const string Path = "Prefabs/Account/Settings";

    const float Wide = 888;

    [Template(Path)]
    static SceneObject Settings()
    {
        var popup = PopupFrame.Popup<SettingsController>("Settings", 980, 1640, out var sheet);
        sheet.Transform.AnchoredPosition = new(0, -50);
        sheet.Ribbon("Settings");
        popup.CloseButton();

        var switches = sheet.Box("Switches", 0, 514, Wide, 352);
        switches.Add<HorizontalLayout>(static l => l.Spacing = new(18, 0));
        popup.SoundStateSwitch = Switch("Sounds", "sound-on", nameof(popup.OnSoundToggleClicked));
        popup.MusicStateSwitch = Switch("Music", "music", nameof(popup.OnMusicToggleClicked));
        popup.NotifsStateSwitch = Switch("Reminders", "bell", nameof(popup.OnNotifsToggleClicked));
        Account(sheet).Press(popup, nameof(popup.OnManageAccountClicked));

        var papers = Row("Papers", -1);
        popup.SupportButton = Paper(papers, "Write to us", "envelope", nameof(popup.OnSupportClicked));
        Paper(papers, "Your data", "scroll", nameof(popup.OnPersonalDataClicked));
        papers = Row("More papers", -171);
        Paper(papers, "Terms of use", "quill", nameof(popup.OnTermsOfServiceClicked));
        Paper(papers, "Privacy", "padlock", nameof(popup.OnPrivacyPolicyClicked));
        var (stop, share) = (Button(sheet, "DoNotShare", "Do not share my data", -341, Wide), Button(sheet, "Share", "Share my data", -341, Wide));
        stop.Press(popup, nameof(popup.OnCCPADoNotSellClicked));
        share.Press(popup, nameof(popup.OnCCPAEnableDataSharingClicked));
        popup.CCPAButtonSwitch = sheet.Add<StateSwitch>(s => s._states = [new("DoNotShare", stop), new("EnableDataSharing", share), new("Hidden")]);

        sheet.Box("Line", 0, -470, Wide, 3).Add<Picture>(static p => p.Tint = Color.Hex("#c79a5b").WithAlpha(.5f));
        Words("Hint", "Begin again, with nothing", -175, -580, 540, 40, Alignment.Left);
        sheet.BigButton("Reset", "Reset", 284, -580, 320, 128, Art.EmberButton).Press(popup, nameof(popup.OnResetClicked));
        popup.PlayerIdLabel = Words("Player", "", -200, -752, 490, 34, Alignment.Left);
        popup.BuildNumberLabel = Words("Build", "", 245, -752, 400, 34, Alignment.Right);
        return popup.Object;

        StateSwitch Switch(string name, string icon, string operation)
        {
            var card = switches.Box(name, 0, 0, 284, 352).Show(Cards.Plain, catches: true);
            card.Press(popup, operation);
            card.Add<LayoutElement>(static e => e.Stretch = 1);   // fills the row if another card is hidden
            card.Box("Word", 0, -42, 260, 60).ShowText(name, Theme.Body, Theme.InkBrown);
            return card.Add<StateSwitch>(s => s._states = [new("On", Face(card, icon, isOn: true)), new("Off", Face(card, icon, isOn: false))]);
        }

        SceneObject Row(string name, float y)
        {
            var row = sheet.Box(name, 0, y, Wide, 146);
            row.Add<HorizontalLayout>(static l => l.Spacing = new(16, 0));
            return row;
        }

        SceneObject Paper(SceneObject row, string word, string icon, string operation)
        {
            var button = Button(row, word, word, 0, 436).WithIcon(icon);
            button.Press(popup, operation);
            button.Add<LayoutElement>(static e => e.Stretch = 1);   // fills the row if the other button is hidden
            return button;
        }

        static SceneObject Button(SceneObject parent, string name, string word, float y, float width)
        {
            var button = parent.BigButton(name, word, 0, y, width, 146, Art.PaperButton);
            button.GetBelow<Text>()!.Size = 48;
            return button;
        }

        Text Words(string name, string text, float x, float y, float width, float size, Alignment alignment)
        {
            var words = sheet.Box(name, x, y, width, 60).ShowText(text, size, Theme.FaintBrown, weight: 700);
            words.Alignment = alignment;
            return words;
        }
    }

    /// <summary>Creates what a switch's card shows in one of its two states.</summary>
    static SceneObject Face(SceneObject card, string icon, bool isOn)
    {
        var face = card.Fill(isOn ? "On" : "Off");
        if (isOn) face.Box("Light", 0, 80, 280, 280).Show(Art.Glow, Theme.Candle.WithAlpha(.5f));
        var button = face.Box("Button", 0, 80, 144, 150).Show(isOn ? Art.Round(Theme.GoldTop, Theme.GoldLow) : Art.Round(Color.Hex("#9a86b4"), Color.Hex("#6a5784")));
        button.Icon(icon, 0, 3, 84, isOn ? Theme.LitBrown : Color.Hex("#efe4fa"));

        var groove = face.Box("Groove", 0, -118, 136, 76).Show(Art.SwitchGroove);
        if (isOn) groove.Fill("Light").Show(Art.SwitchLight);
        var knob = groove.Box("Knob", isOn ? 30 : -30, 1, 62, 62).Show(Art.Knob);
        if (isOn) knob.Icon("flame", 0, 0, 36, Theme.GoldLow);
        return face;
    }

    static SceneObject Account(SceneObject sheet)
    {
        var card = sheet.Box("Account", 0, 210, Wide, 176).Show(Cards.Lit, catches: true);
        card.Box("Lantern", -350, 4, 120, 126).Show(Art.Round(Theme.Violet, Theme.VioletLow)).Icon("lantern", 0, 3, 70, Theme.Cream);
        Line("Title", "Your account", 32, 56, Theme.LitBrown, Theme.Serif);
        Line("Text", "Signing in keeps your game safe", -30, 34, Color.Hex("#8a4512"));
        card.Box("Arrow", 392, 4, 56, 56).Show(Art.Back, Theme.LitBrown).Transform.LocalAngle = 180;
        return card;

        void Line(string name, string words, float y, float size, Color ink, Font? font = null) =>
            card.Box(name, 50, y, 620, 70).ShowText(words, size, ink, font).Alignment = Alignment.Left;
    }
}
