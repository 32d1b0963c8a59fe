using Vessel.Drawing;
using Vessel.Input;

namespace Vessel.UI;

/// <summary>The shades of something that can be used, by what is done to it. What cannot be used is pale as well.</summary>
public record struct Looks(Color Normal, Color Highlighted, Color Pressed, Color Disabled)
{
    public static readonly Looks Standard = new(Color.White, new(1.06f, 1.06f, 1.06f), new(.94f, .86f, .82f), new(.6f, .52f, .72f));
}

/// <summary>Something that a player uses, and that says by its looks whether it can be used.</summary>
public abstract class Control : Component, IPointerEnter, IPointerExit
{
    const float QuickChange = 28, FadedAlpha = .6f;

    /// <summary>What takes the looks; the object's own visual if none is set.</summary>
    public Visual? Face;

    public Looks Looks = Looks.Standard;

    /// <summary>What fades while the control cannot be used; if none is set, all that lies on the face.</summary>
    public CanvasGroup? Whole;

    [Cloned] bool interactable = true;
    bool isHovered;
    Color shade = Color.White;
    float paleness;

    public bool Interactable { get => interactable; set => interactable = value; }

    /// <summary>Whether it can be used: it and all groups above it allow it.</summary>
    public bool IsUsable
    {
        get
        {
            if (!interactable) return false;
            for (var at = Object; at is not null; at = at.Parent)
                if (at.Get<CanvasGroup>() is { Interactable: false }) return false;
            return true;
        }
    }

    /// <summary>Whether it is being pressed.</summary>
    protected virtual bool IsHeld => false;

    public void OnPointerEnter(PointerEvent e) => isHovered = true;

    public void OnPointerExit(PointerEvent e) => isHovered = false;

    protected override void OnEnabled()
    {
        Face ??= Object.Get<Visual>();
        Shade(1);
    }

    // What was set up while the object came to life shows at once.
    protected override void OnStarted() => Shade(1);

    protected override void OnDisabled() => isHovered = false;

    protected override void OnUpdate() => Shade(1 - MathF.Exp(-QuickChange * Scene.Clock.UnscaledDelta));

    /// <summary>Brings the face nearer to the look that fits what is done to it.</summary>
    void Shade(float share)
    {
        var usable = IsUsable;
        var look = !usable ? Looks.Disabled : IsHeld ? Looks.Pressed : isHovered ? Looks.Highlighted : Looks.Normal;
        var pale = usable ? 0 : 1;
        if (share < 1 && look == shade && pale == paleness) return;

        if (Color.Near(shade, look) && Math.Abs(pale - paleness) < .02f) share = 1;
        var before = paleness;
        (shade, paleness) = (Color.Lerp(shade, look, share), float.Lerp(paleness, pale, share));
        if (Face.Exists()) (Face.Shade, Face.Paleness) = share < 1 ? (InSteps(shade), InSteps(paleness)) : (shade, paleness);
        if (paleness != before) Fade(float.Lerp(1, FadedAlpha, paleness));
    }

    // Few different looks on the way: each is drawn from a copy that is kept.
    static Color InSteps(Color color) => new(InSteps(color.R), InSteps(color.G), InSteps(color.B), color.A);

    static float InSteps(float value) => MathF.Round(value * 4) / 4;

    void Fade(float alpha)
    {
        if (Whole.Exists()) { Whole.Alpha = alpha; return; }
        foreach (var visual in Object.GetAllBelow<Visual>())
            if (visual != Face) (visual.Shade, visual.Paleness) = (Color.White.WithAlpha(alpha), paleness);
    }
}
