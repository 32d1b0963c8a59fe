using Vessel.Drawing;
using Vessel.Input;

namespace Vessel.UI;

/// <summary>The colours by which a control's visual is multiplied in each state. A control that is not usable also becomes grey.</summary>
public record struct Looks(Color Normal, Color Highlighted, Color Pressed, Color Disabled)
{
    public static readonly Looks Standard = new(Color.White, new(1.06f, 1.06f, 1.06f), new(.94f, .86f, .82f), new(.6f, .52f, .72f));
}

/// <summary>A part of the user interface that players operate, and whose looks show whether it is usable.</summary>
public abstract class Control : Component, IPointerEnter, IPointerExit
{
    /// <summary>The rate per second at which the looks approach those of a new state.</summary>
    const float QuickChange = 28;

    /// <summary>The opacity of a control that is not usable.</summary>
    const float FadedAlpha = .6f;

    /// <summary>The visual whose colours change with the state; by default that of the control's object.</summary>
    public Visual? Face;

    public Looks Looks = Looks.Standard;

    /// <summary>What becomes transparent while the control is not usable; by default all visuals below its object except the face.</summary>
    public CanvasGroup? Whole;

    [Cloned] bool interactable = true;
    bool isHovered;

    (Color Shade, float Paleness) from;                    // the looks at the start of the last transition
    (Color Shade, float Paleness) to = (Color.White, 0);   // the looks at its end
    float progress = 1;                                    // of the transition, from 0 to 1

    public bool Interactable { get => interactable; set => interactable = value; }

    /// <summary>Whether the control reacts to input: it and all groups above it are interactable.</summary>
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

    /// <summary>Whether the control is pressed now.</summary>
    protected virtual bool IsHeld => false;

    public void OnPointerEnter(PointerEvent e) => isHovered = true;

    public void OnPointerExit(PointerEvent e) => isHovered = false;

    protected override void OnEnabled()
    {
        Face ??= Object.Get<Visual>();
        Shade(1);
    }

    // Shows changes that were made since OnEnabled at once, without a transition.
    protected override void OnStarted() => Shade(1);

    protected override void OnDisabled() => isHovered = false;

    protected override void OnUpdate() => Shade(1 - MathF.Exp(-QuickChange * Scene.Clock.UnscaledDelta));

    /// <summary>Changes the colours towards those of the current state, by a share of the difference.</summary>
    void Shade(float share)
    {
        var usable = IsUsable;
        var look = !usable ? Looks.Disabled : IsHeld ? Looks.Pressed : isHovered ? Looks.Highlighted : Looks.Normal;
        var (goal, before) = ((look, usable ? 0 : 1), At(progress).Paleness);
        if (goal != to) (from, to, progress) = (At(progress), goal, 0);
        else if (share < 1 && progress == 1) return;

        progress = progress > .98f ? 1 : float.Lerp(progress, 1, share);
        var steps = from.Paleness == to.Paleness ? 2 : 4;   // only a few, since a tinted copy of the face's sprite is cached for each
        if (Face.Exists()) (Face.Shade, Face.Paleness) = At(MathF.Round(progress * steps) / steps);
        var paleness = At(progress).Paleness;
        if (paleness != before) Fade(paleness);
    }

    /// <summary>Returns the looks at a progress of the transition.</summary>
    (Color Shade, float Paleness) At(float progress) =>
        progress == 1 ? to : (Color.Lerp(from.Shade, to.Shade, progress), float.Lerp(from.Paleness, to.Paleness, progress));

    void Fade(float paleness)
    {
        var alpha = float.Lerp(1, FadedAlpha, paleness);
        if (Whole.Exists()) { Whole.Alpha = alpha; return; }
        foreach (var visual in Object.GetAllBelow<Visual>())
            if (visual != Face) (visual.Shade, visual.Paleness) = (Color.White.WithAlpha(alpha), paleness);
    }
}
