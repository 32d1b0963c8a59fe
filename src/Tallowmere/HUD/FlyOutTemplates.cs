using Tallowmere.App.Audio;
using Tallowmere.UI;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Pictures;
using Tallowmere.UI.Widgets;
using Tallowmere.Util.Effects;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.HUD;

/// <summary>The template of the flying icons of rewards, and the settings of their movement.</summary>
static class FlyOutTemplates
{
    public const string Icon = "Prefabs/HUD/Reward";

    /// <summary>
    /// The usual movement, which takes three and a half seconds including the flight to the counter. It must not be much shorter: a large amount is only
    /// combined in one icon while the first 25 are still flying. If they had arrived, a thousand coins would fly one by one.
    /// </summary>
    static readonly CollectableItemSettings motion = new()
    {
        FlyOutTime = .7f,
        MaxDistance = 3.6f,
        MaxHeight = 1.5f,
        PickupDuration = 1.8f,
        DistanceCurve = new(new(0, 0), new(1, 1, Ease.OutQuad)),
        BounceCurve = new(new(0, 0), new(.3f, 1, Ease.OutQuad), new(.6f, 0, Ease.InQuad), new(.78f, .28f, Ease.OutQuad), new(1, 0, Ease.InQuad)),
        BounceCurveGroundY = new(new(.4f, 0), new(.5f, .3f, Ease.OutQuad), new(.6f, 0, Ease.InQuad)),
        RotateYCurve = new(new(.4f, 0), new(.6f, 1, Ease.InOutSine)),
        RotationMultiplier = new(0, 360, 0),
        ScaleXCurve = new(new(0, .12f), new(.06f, 0, Ease.OutQuad), new(.9f, 0), new(1, .14f, Ease.OutQuad)),
        ScaleYCurve = new(new(0, -.12f), new(.06f, 0, Ease.OutQuad), new(.9f, 0), new(1, .14f, Ease.OutQuad)),
    };

    /// <summary>Returns a variant in which icons fall to a depth below their starting point, in units of the world, so that they do not cover it.</summary>
    public static CollectableItemSettings Deep(float depth)
    {
        var ground = -depth / motion.MaxHeight;
        return motion with
        {
            BounceCurve = new(new(0, 0), new(.25f, 1, Ease.OutQuad), new(.72f, ground, Ease.InQuad), new(.86f, ground + .28f, Ease.OutQuad), new(1, ground, Ease.InQuad)),
            BounceCurveGroundY = new(new(.4f, ground), new(.5f, ground + .3f, Ease.OutQuad), new(.6f, ground, Ease.InQuad)),
        };
    }

    [Template(Icon)]
    static SceneObject Reward()
    {
        var icon = new SceneObject("Reward");
        icon.Transform.Size = new(100);
        icon.Add<CanvasGroup>();
        icon.SetActive(false);
        var trail = icon.Box("Trail", 0, 0, 40, 40);
        trail.Add<Particles>(static p =>
        {
            p.Sprite = Art.Spark;
            p.Rate = 14;
            p.Duration = .45f;
            p.Life = new(.2f, .35f);
            p.StaysBehind = true;
            p.CatchesPointer = false;
            (p.Speed, p.Gravity, p.StartSize) = (new(10, 60), new(0, -120), new(.5f, 1.1f));
        });
        trail.Add<DisableAfterTime>();
        trail.SetActive(false);
        var picture = icon.Fill("Thing", 8).Show(Sprite.Missing).Get<Picture>()!;
        picture.KeepsAspect = true;
        var amount = icon.Box("Amount", 0, -40, 140, 60).ShowText("", 50, Theme.Cream);
        amount.Edge = Theme.LitBrown;   // keeps the text readable on light backgrounds

        var land = icon.Add<SoundEffect>(static s => (s._soundETID, s._frameDelayBeforeNext, s._playOnEnable) = ("e_sfx_coin_land", 2, false));
        var fly = icon.Add<SoundEffect>(static s => (s._frameDelayBeforeNext, s._playOnEnable) = (2, false));
        icon.Add<CollectibleItem>(c =>
        {
            (c._settings, c._vfx, c._amount) = (motion, trail, amount);
            (c._soundOnSpawn, c._soundOnLanding) = (fly, land);
            c._itemIconLabel = icon.Add<ItemIconLabel>(l => (l._image, l._amount) = (picture, amount));
        });
        return icon;
    }
}
