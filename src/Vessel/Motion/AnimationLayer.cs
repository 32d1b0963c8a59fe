namespace Vessel.Motion;

/// <summary>What an object can be doing, one thing at a time; it begins with the first. Written once, and shared by all that move that way.</summary>
public sealed record AnimationLayer(params AnimationState[] States)
{
    /// <summary>Ways into a state from every other.</summary>
    public AnimationExit[] FromAnywhere { get; init; } = [];

    /// <summary>Told whenever one of the states is entered or left. They are shared too, so they keep nothing about one object.</summary>
    public AnimationBehaviour[] Behaviours { get; init; } = [];
}

/// <summary>Something that an object does for a while, and how it looks meanwhile.</summary>
public sealed record AnimationState(string Name)
{
    /// <summary>How long it takes once; as long as the longest curve unless it is said.</summary>
    public float Seconds
    {
        get
        {
            var longest = field;
            if (longest == 0)
                foreach (var track in Tracks) longest = Math.Max(longest, track.Curve.Seconds);
            return longest;
        }
        init;
    }

    public bool Loops { get; init; }

    /// <summary>How long it takes to pass over from whatever was before.</summary>
    public float Blend { get; init; } = .1f;

    /// <summary>What moves. What other states of the layer move, and this one does not, goes back to its place.</summary>
    public AnimationTrack[] Tracks { get; init; } = [];

    public AnimationEvent[] Events { get; init; } = [];

    public AnimationExit[] Exits { get; init; } = [];
}

/// <summary>What a curve can change. Places and angles are added to those that the object was built with, and sizes are multiplied; opacity is what the curve says.</summary>
public enum Animated { X, Y, Angle, ScaleX, ScaleY, Alpha }

/// <param name="What">What the curve changes.</param>
/// <param name="Curve">How, by the seconds in the state.</param>
/// <param name="Child">The path of a child, as in "Frame/Title"; empty for the object itself.</param>
public sealed record AnimationTrack(Animated What, Curve Curve, string Child = "");

/// <summary>Sends a message to the object when its state has lasted so many seconds.</summary>
public sealed record AnimationEvent(float Seconds, string Operation, object? Value = null);

/// <summary>A way into another state.</summary>
public sealed record AnimationExit
{
    /// <param name="to">The name of the state.</param>
    /// <param name="when">Truth values and triggers that must all be set, or with a "!" before them not be set. Without any the way opens when the state is over.</param>
    public AnimationExit(string to, params string[] when)
    {
        To = to;
        When = [.. when.Select(static name => (Animator.IdOf(name.TrimStart('!')), !name.StartsWith('!')))];
        AtEnd = when.Length == 0;
    }

    public string To { get; }

    /// <summary>Whether the state must have come to its end, too.</summary>
    public bool AtEnd { get; init; }

    internal (int Id, bool Set)[] When { get; }
}

/// <summary>A state as those see it who are told of it.</summary>
public readonly record struct AnimationStateInfo(AnimationState State, float Time, float Speed)
{
    public string Name => State.Name;

    /// <summary>How much of it has passed; above 1 when it goes on after its end or has begun again.</summary>
    public float Share => State.Seconds > 0 ? Time / State.Seconds : 1;

    public bool Is(string name) => State.Name == name;
}

/// <summary>Is told when an animator enters or leaves a state.</summary>
public abstract class AnimationBehaviour
{
    public virtual void OnStateEnter(Animator animator, AnimationStateInfo state, int layer) { }

    public virtual void OnStateExit(Animator animator, AnimationStateInfo state, int layer) { }
}
