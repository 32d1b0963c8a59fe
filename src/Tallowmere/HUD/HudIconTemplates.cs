/*
 * Builds the round buttons of the head-up display as scene objects, one method for each template
 * path. Each method first calls Button, which creates the root, the face and the icon component
 * and wires the press to a method of that component. The method then decorates icon.Object with
 * helpers such as Engrave, Book and News, and hands the component its screen template or badge
 * where it has one. The face sprites and the badge animation are static, so the buttons share
 * them.
 */
using SkiaSharp;
using Tallowmere.App.Tutorial;
using Tallowmere.UI;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Motion;
using Tallowmere.UI.Pictures;
using Tallowmere.UI.Widgets;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.HUD;

/// <summary>
/// The templates of the head-up display's buttons. The constants are the paths of the templates that the buttons open; a button can be listed
/// in "e_hud" once such a template exists.
/// </summary>
static class HudIconTemplates
{
    /// <summary>
    /// HudTemplates uses this path for the coin counter too, and Profile for the portrait.
    /// </summary>
    public const string Shop = "Prefabs/UICommon/Dialogs/ShopDialog";
    public const string Quests = "Prefabs/UICommon/Dialogs/QuestDialog";
    public const string Profile = "Prefabs/UICommon/Dialogs/ProfileDialog";
    public const string LoginReward = "Prefabs/UICommon/Dialogs/LoginRewardDialog";
    public const string Spellbook = "Prefabs/UICommon/Dialogs/SpellbookDialog";

    /// <summary>
    /// Also fixes the size of signs and the place of badges, even on a button that passes another
    /// radius to Button.
    /// </summary>
    const float Radius = 64;
    const float Side = 92;   // the distance of the buttons' centres from the window's left or right edge

    // The heights at which buttons are placed, relative to the middle of the window.
    const float Lower = -610;
    /// <summary>
    /// Neighbouring heights differ by 180; buttons are 128 high, which leaves a gap of 52.
    /// </summary>
    const float Middle = -430;
    const float Upper = -250;

    /// <summary>The animation of badges: a short pulse every four seconds.</summary>
    static readonly UINotifIconBehaviorSettings pulse = new()
    {
        Bounce = true,
        BounceFrequencySeconds = 4,
        BounceDurationSeconds = .6f,
        MaxBounceScale = .18f,
        BounceCurve = new(new(0, 0), new(.3f, 1, Ease.OutQuad), new(.6f, -.2f, Ease.InOutSine), new(1, 0, Ease.InOutSine)),
    };

    static readonly Sprite violet = Art.Round(Color.Hex("#a07be4"), Theme.VioletLow);
    static readonly Sprite gold = Art.Round(Theme.GoldTop, Color.Hex("#e08a2c"));
    static readonly Sprite ember = Art.Round(Color.Hex("#e88a6a"), Color.Hex("#a83f48"));
    static readonly Sprite lagoon = Art.Round(Color.Hex("#5fc4b4"), Theme.LagoonLow);
    static readonly Sprite blue = Art.Round(Color.Hex("#8f9ae8"), Color.Hex("#3f3f9a"));
    static readonly Sprite dusk = Art.DuskRound;

    /// <summary>The golden glow around a button when a reward can be collected.</summary>
    static readonly Sprite glow = new(2 * Radius, 2 * Radius, static (canvas, size) =>
    {
        var all = SKRect.Create(size);
        foreach (var softness in (ReadOnlySpan<float>)[34, 18, 8]) canvas.Halo(all, Radius, Theme.GoldTop, softness);
        // The rectangle and the corner radius shrink by the same 2, so the rim stays a circle: 124
        // wide with a radius of 62.
        canvas.Rim(SKRect.Inflate(all, -2, -2), Radius - 2, Theme.GoldTop, 6);
    }, overhang: 110);

    [Template("Prefabs/HUD/ChapterSelect")]
    static SceneObject ChapterSelect()
    {
        // A positive Side lies to the right of the anchor, so this suits an anchor at the left
        // edge; buttons for the right edge pass -Side.
        var root = Button<ChapterSelectHUDIcon>(ChapterSelectHUDIcon.Id, Side, Middle, violet, nameof(ChapterSelectHUDIcon.OnTap), out var icon);
        icon.Object.Sign(Signs.TownMap);
        icon._notif = icon.Object.News();
        return root;
    }

    [Template("Prefabs/HUD/LoginReward")]
    static SceneObject LoginRewards()
    {
        var root = Button<LoginRewardHUDIcon>("e_hud_login_reward", Side, Lower, gold, nameof(LoginRewardHUDIcon.OnTap), out var icon);
        icon.Object.Icon("calendar", 0, 3, Radius * 1.15f, Theme.LitBrown);
        // The centre is just below the button's lower edge at -64, so the chip reaches from -42 to
        // -88 and overlaps the rim.
        var time = icon.Object.Box("Time", 0, -65, 132, 46);
        var left = time.Chip("Left", "", 0, 0, 132, height: 46);
        var light = icon.Object.Fill("Light").Show(glow);
        light.Add<Pulsation>();
        icon._dialogPrefab = Templates.Find(LoginReward);
        icon._timeNotif = time.Add<UITimeNotifIcon>(t =>
        {
            // The state holds the parent of the text, so that switching affects the whole chip and
            // not just its digits.
            t._switch = time.Add<StateSwitch>(s => s._states = [new("Timer", left.Object.Parent!), new("Checkmark", light)]);
            t._countdownTimer = left.Object.Add<CountdownTimerController>(c => c._timerText = left);
        });
        return root;
    }

    [Template("Prefabs/HUD/Shop")]
    static SceneObject ShopIcon()
    {
        // HudCounter checks the unlock counter of this same id before it shows the plus sign or
        // opens the shop.
        var root = Button<ShopHUDIcon>(ShopHUDIcon.Id, -Side, Upper, ember, nameof(ShopHUDIcon.OnTap), out var icon);
        icon.Object.Engrave("shop", Radius);
        icon._dialogPrefab = Templates.Find(Shop);
        return root;
    }

    [Template("Prefabs/HUD/Quests")]
    static SceneObject QuestIcon()
    {
        var root = Button<QuestHUDIcon>("e_hud_quests", -Side, Middle, lagoon, nameof(QuestHUDIcon.OnTap), out var icon);
        icon.Object.Engrave("scroll", Radius);
        (icon._dialogPrefab, icon._notif) = (Templates.Find(Quests), icon.Object.News());
        return root;
    }

    [Template("Prefabs/HUD/Spellbook")]
    static SceneObject SpellbookIcon()
    {
        var root = Button<SpellbookHUDIcon>("e_hud_spellbook", -Side, Lower, blue, nameof(SpellbookHUDIcon.OnTap), out var icon);
        icon.Object.Book();
        (icon._dialogPrefab, icon._notif) = (Templates.Find(Spellbook), icon.Object.News());
        return root;
    }

    /// <summary>The button of the compact spellbook. It is part of a level's screen, below the back button.</summary>
    [Template("Prefabs/HUD/SpellbookLite")]
    public static SceneObject SpellbookLiteIcon()
    {
        // Only the face follows the radius of 58. The book keeps its usual width of about 72, on a
        // button 116 wide.
        var root = Button<SpellbookLiteHUDIcon>(SpellbookLiteHUDIcon.Id, -448, -160, blue, nameof(SpellbookLiteHUDIcon.OnTap), out var icon, 58);
        icon.Object.Book();
        icon._notif = icon.Object.News();
        return root;
    }

    [Template("Prefabs/HUD/Settings")]
    static SceneObject SettingsIcon()
    {
        const float r = 50;
        var root = Button<SettingsHUDIcon>("e_hud_settings", -98, -104, dusk, nameof(SettingsHUDIcon.OnTap), out var icon, r);
        icon.Object.Engrave("gear", r);
        // Relies on the group that Button adds to the root; the one on the inner button stays
        // separate.
        root.Add<HiddenByPopups>(w => w._group = root.Get<CanvasGroup>()!);
        return root;
    }

    [Template("Prefabs/HUD/Profile")]
    static SceneObject ProfileIcon()
    {
        // The portrait is the face itself, so no icon is engraved. The Portrait counter has the
        // same offset, and the two would overlap at one anchor.
        var root = Button<ProfileHUDIcon>("e_hud_profile", 98, -104, Townsfolk.Portrait("witch"), nameof(ProfileHUDIcon.OnTap), out var icon);
        (icon._dialogPrefab, icon._notif) = (Templates.Find(Profile), icon.Object.News());
        return root;
    }

    // ---- Parts of buttons ----

    /// <summary>Creates a button below a root object that tutorials can point at. The button opens and closes together with its root.</summary>
    static SceneObject Button<T>(string id, float x, float y, Sprite face, string onTap, out T icon, float r = Radius) where T : UIElement, new()
    {
        // The root carries the id, position and size, while the face, the component and the press
        // belong to the child "Icon". Callers must decorate icon.Object but return the root.
        var root = new SceneObject(id);
        (root.Transform.Size, root.Transform.AnchoredPosition) = (new(2 * r), new(x, y));
        root.Add<CanvasGroup>();
        root.Add<FocusElement>(f => f.ElementId = id);
        var button = root.Fill("Icon").Show(face, catches: true);
        button.Add<CanvasGroup>();
        icon = button.Add<T>();
        // The handler is passed as a name, so the compiler does not check that it belongs to T.
        button.Press(icon, onTap);
        return root;
    }

    static void Engrave(this SceneObject button, string icon, float r)
    {
        // The shadow comes first so that the light icon covers it, and sits 5% of the radius
        // lower: 3.2 for a radius of 64.
        button.Icon(icon, 0, -r * .05f, r * 1.15f, Theme.Shadow.WithAlpha(.35f));
        button.Icon(icon, 0, 0, r * 1.15f, Color.Hex("#fff4dc"));
    }

    static void Sign(this SceneObject button, Sprite sign) => button.Box("Sign", 0, 0, Radius * 1.12f, Radius * 1.12f).Show(sign);

    static void Book(this SceneObject button)
    {
        button.Sign(Signs.OpenBook);
        button.Box("Star", 0, 22, 32, 32).Show(Things.Star);
    }

    static UINotifIcon News(this SceneObject button)
    {
        // The offsets, 44.8 and 43.5, put the badge about 62 from the centre, on the upper right
        // rim of a button of radius 64.
        var text = button.Badge("News", Radius * .7f, Radius * .68f);
        var badge = text.Object.Parent!;
        // The badge starts hidden, together with its text, which is its child.
        badge.SetActive(false);
        return badge.Add<UINotifIcon>(n => (n._text, n._behavior) = (text, pulse));
    }
}
