namespace Vessel.Drawing;

/// <summary>Fades its object and everything below it, and says whether they take part in input.</summary>
public sealed class CanvasGroup : Component
{
    public float Alpha = 1;

    /// <summary>Whether buttons and the like below it can be used. Where not, they look it.</summary>
    public bool Interactable = true;

    /// <summary>Whether anything below it catches the pointer; if not, presses fall through to what lies behind.</summary>
    public bool CatchesPointer = true;

    /// <summary>For how many pictures it has been left out while it began to fade in.</summary>
    internal int PicturesUnseen;
}
