using Vessel.Drawing;
using Vessel.Input;

namespace Vessel.UI;

/// <summary>The tints of something that can be used, by what is done to it.</summary>
public record struct Looks(Color Normal, Color Highlighted, Color Pressed, Color Disabled)
{
    public static readonly Looks Standard = new(Color.White, new(1.06f, 1.06f, 1.06f), new(.86f, .86f, .86f), new(.62f, .58f, .68f, .75f));
}

/// <summary>Something that a player uses, and that says by its looks whether it can be used.</summary>
public abstract class Control : Component, IPointerEnter, IPointerExit
{
    /// <summary>What takes the looks; the object's own visual if none is set.</summary>
    public Visual? Face;

    public Looks Looks = Looks.Standard;

    [Cloned] bool interactable = true;
    bool isHovered, wasUsable;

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

    public void OnPointerEnter(PointerEvent e) { isHovered = true; Show(); }

    public void OnPointerExit(PointerEvent e) { isHovered = false; Show(); }

    protected override void OnEnabled()
    {
        Face ??= Object.Get<Visual>();
        Show();
    }

    protected override void OnDisabled() => isHovered = false;

    protected override void OnUpdate()
    {
        if (IsUsable != wasUsable) Show();
    }

    /// <summary>Takes the look that fits what is done to it.</summary>
    protected void Show()
    {
        wasUsable = IsUsable;
        if (Face.Exists()) Face.Tint = !wasUsable ? Looks.Disabled : IsHeld ? Looks.Pressed : isHovered ? Looks.Highlighted : Looks.Normal;
    }
}
