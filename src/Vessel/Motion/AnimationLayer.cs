namespace Vessel.Motion;

/// <summary>
/// A state machine for animations: one of its states is active at a time, the first one at the beginning. It stores nothing about objects, so all
/// objects that move in the same way share it.
/// </summary>
public sealed record AnimationLayer(params AnimationState[] States)
{
    /// <summary>Transitions that can be taken from all other states.</summary>
    public AnimationExit[] FromAnywhere { get; init; } = [];

    /// <summary>
    /// Called whenever one of the states is entered or left. They are shared like the layer, so they must not store anything about one object.
    /// </summary>
    public AnimationBehaviour[] Behaviours { get; init; } = [];
}

/// <summary>A state of an object, with the animation that it shows.</summary>
public sealed record AnimationState(string Name)
{
    /// <summary>The length of the animation in seconds. By default, the length of the longest curve.</summary>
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

    /// <summary>How many seconds the change from the previous state takes.</summary>
    public float Blend { get; init; } = .1f;

    /// <summary>The properties that the state changes. Those that only other states of the layer change return to their original values.</summary>
    public AnimationTrack[] Tracks { get; init; } = [];

    public AnimationEvent[] Events { get; init; } = [];

    public AnimationExit[] Exits { get; init; } = [];
}

/// <summary>
/// The properties that a curve can change. Its values are added to the original position or angle, and multiply the original scale; the opacity is
/// set to them.
/// </summary>
public enum Animated { X, Y, Angle, ScaleX, ScaleY, Alpha }

/// <summary>A curve that changes one property while a state is active.</summary>
/// <param name="What">The property.</param>
/// <param name="Curve">The values, by the seconds since the state was entered.</param>
/// <param name="Child">The path of a child, as in "Frame/Title"; empty for the object itself.</param>
public sealed record AnimationTrack(Animated What, Curve Curve, string Child = "");

/// <summary>
/// Calls a method of the object's components, a number of seconds after the state was entered. In a state that loops, it is called in every round.
/// </summary>
/// <param name="Seconds">The time in seconds.</param>
/// <param name="Operation">The name of the method.</param>
/// <param name="Value">The argument of the method, if it has a parameter.</param>
public sealed record AnimationEvent(float Seconds, string Operation, object? Value = null);

/// <summary>A transition to another state.</summary>
public sealed record AnimationExit
{
    /// <param name="to">The name of the other state.</param>
    /// <param name="when">Names of booleans and triggers that must all be set or, if they begin with "!", not be set. Without any, the transition is taken at the end of the state.</param>
    public AnimationExit(string to, params string[] when)
    {
        To = to;
        When = [.. when.Select(static name => (Animator.IdOf(name.TrimStart('!')), !name.StartsWith('!')))];
        AtEnd = when.Length == 0;
    }

    public string To { get; }

    /// <summary>Whether the transition is only taken after the end of the current state.</summary>
    public bool AtEnd { get; init; }

    internal (int Id, bool Set)[] When { get; }
}

/// <summary>The state that is passed to listeners.</summary>
public readonly record struct AnimationStateInfo(AnimationState State, float Time, float Speed)
{
    public string Name => State.Name;

    /// <summary>The time in the state, as a multiple of its length. Above 1 when the state lasts longer or loops.</summary>
    public float Share => State.Seconds > 0 ? Time / State.Seconds : 1;

    public bool Is(string name) => State.Name == name;
}

/// <summary>A listener that is called when an animator enters or leaves a state.</summary>
public abstract class AnimationBehaviour
{
    public virtual void OnStateEnter(Animator animator, AnimationStateInfo state, int layer) { }

    public virtual void OnStateExit(Animator animator, AnimationStateInfo state, int layer) { }
}
