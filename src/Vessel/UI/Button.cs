using Vessel.Drawing;
using Vessel.Input;
using Vessel.Motion;

namespace Vessel.UI;

/// <summary>The tints of something that can be used, by what is done to it.</summary>
public record struct Looks(Color Normal, Color Highlighted, Color Pressed, Color Disabled)
{
    public static readonly Looks Standard = new(Color.White, new(1.06f, 1.06f, 1.06f), new(.86f, .86f, .86f), new(.62f, .58f, .68f, .75f));
}

/// <summary>
/// Calls operations of components by name. Unlike code that is passed on, a binding follows its component into a clone.
/// </summary>
[Cloned]
public sealed class Binding(Component target, string operation, object? argument = null)
{
    public Component Target => target;

    public void Call()
    {
        if (target.Exists()) Messages.Call(target, operation, argument);
    }
}

/// <summary>What happens on a click.</summary>
[Cloned]
public sealed class ClickEvent
{
    readonly List<Binding> bindings = [];

    /// <summary>For code that is not part of a template: a clone does not take it over.</summary>
    public event Action? Raised;

    public void Bind(Component target, string operation, object? argument = null) => bindings.Add(new(target, operation, argument));

    public void Raise()
    {
        for (var i = 0; i < bindings.Count; i++) bindings[i].Call();
        Raised?.Invoke();
    }
}

/// <summary>Something to press. It dips under the finger, and says by its looks whether it can be used.</summary>
public class Button : Component, IPointerDown, IPointerUp, IPointerClick, IPointerEnter, IPointerExit
{
    /// <summary>What takes the looks; the object's own picture if none is set.</summary>
    public Visual? Face;

    public Looks Looks = Looks.Standard;

    /// <summary>How much of its size is left while it is held.</summary>
    public float Dip = .95f;

    public ClickEvent Clicked = new();

    [Cloned] bool interactable = true;
    bool isHeld, isHovered, wasUsable = true;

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

    public virtual void OnPointerDown(PointerEvent e)
    {
        if (!IsUsable) return;
        isHeld = true;
        Transform.ScaleTo(new(Dip), .06f);
        Show();
    }

    public virtual void OnPointerUp(PointerEvent e)
    {
        if (!isHeld) return;
        isHeld = false;
        Transform.ScaleTo(new(1), .22f).Ease(Ease.OutBack);
        Show();
    }

    public void OnPointerClick(PointerEvent e) => Click();

    public void OnPointerEnter(PointerEvent e) { isHovered = true; Show(); }

    public void OnPointerExit(PointerEvent e) { isHovered = false; Show(); }

    /// <summary>Does what a click does, if it can be used.</summary>
    public virtual void Click()
    {
        if (IsUsable) Clicked.Raise();
    }

    protected override void OnEnabled()
    {
        Face ??= Object.Get<Visual>();
        Show();
    }

    protected override void OnDisabled()
    {
        if (isHeld) Transform.LocalScale = new(1);
        isHeld = isHovered = false;
    }

    protected override void OnUpdate()
    {
        if (IsUsable != wasUsable) Show();
    }

    /// <summary>Takes the look that fits what is done to it.</summary>
    protected void Show()
    {
        wasUsable = IsUsable;
        if (Face.Exists()) Face.Tint = !wasUsable ? Looks.Disabled : isHeld ? Looks.Pressed : isHovered ? Looks.Highlighted : Looks.Normal;
    }
}
