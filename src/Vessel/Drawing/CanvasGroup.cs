namespace Vessel.Drawing;

/// <summary>Makes its object and everything below it transparent, and controls whether they receive input.</summary>
public sealed class CanvasGroup : Component
{
    /// <summary>The opacity, from 0 to 1.</summary>
    public float Alpha = 1;

    /// <summary>Whether the controls below it react to input. If not, they look disabled.</summary>
    public bool Interactable = true;

    /// <summary>Whether anything below it can be pressed. If not, the pointer reaches what is behind it.</summary>
    public bool CatchesPointer = true;

    /// <summary>The number of frames from which the group was left out when it first faded in, while its sprites were painted on other threads.</summary>
    internal int FramesUnseen;

    /// <summary>The number of the last frame that showed the group without transparency.</summary>
    internal int LastOpaque;
}
