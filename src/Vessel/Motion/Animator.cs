using System.Collections.Concurrent;
using Vessel.Drawing;

namespace Vessel.Motion;

/// <summary>
/// Animates its object: each layer is in one of its states, and plays the animation of that. Other code sets booleans and triggers, on which the
/// transitions between states depend. When the object becomes inactive, all of this is reset.
/// </summary>
public sealed class Animator : Component
{
    static readonly ConcurrentDictionary<string, int> ids = [];
    static int lastId;

    public AnimationLayer[] Layers = [];

    public float Speed = 1;

    readonly HashSet<int> set = [];        // the ids of all booleans and triggers that are set
    readonly HashSet<int> triggers = [];   // the ids of the triggers among them
    RunningLayer[]? running;

    RunningLayer[] Running => running ??= [.. Layers.Select((layer, index) => new RunningLayer(this, layer, index))];

    /// <summary>Returns the id of a name, which is never 0. Code that uses a name often can store the id instead.</summary>
    public static int IdOf(string name) => ids.GetOrAdd(name, static _ => Interlocked.Increment(ref lastId));

    // ---- Booleans and triggers ----

    public bool GetBool(string name) => set.Contains(IdOf(name));

    public void SetBool(string name, bool value) => SetBool(IdOf(name), value);

    public void SetBool(int id, bool value)
    {
        triggers.Remove(id);
        if (value) set.Add(id);
        else set.Remove(id);
    }

    /// <summary>Sets a trigger: a boolean that is reset as soon as a transition has used it.</summary>
    public void SetTrigger(string name) => SetTrigger(IdOf(name));

    public void SetTrigger(int id)
    {
        set.Add(id);
        triggers.Add(id);
    }

    // ---- States ----

    /// <summary>Returns the current state of a layer; null before the first frame.</summary>
    public AnimationStateInfo? StateOf(int layer = 0) => Running[layer].State is { } state ? new(state, Running[layer].Time, Speed) : null;

    /// <summary>Enters a state at once, without a transition.</summary>
    /// <param name="state">The name of the state.</param>
    /// <param name="layer">The index of its layer.</param>
    /// <param name="share">Where the animation starts, from 0 to 1.</param>
    public void Play(string state, int layer = 0, float share = 0) => Play(IdOf(state), layer, share);

    /// <summary>Enters a state by the id of its name, from <see cref="IdOf"/>. 0 starts the current state again.</summary>
    public void Play(int state, int layer = 0, float share = 0)
    {
        if (layer < Layers.Length && Running[layer].Play(state, share)) return;
        EngineLog.Warning($"The animator of '{Object.Name}' has no such state in layer {layer}.");
    }

    protected override void OnEnabled()
    {
        foreach (var layer in Running) layer.Show();   // otherwise the object would be shown without its animation for a frame
    }

    protected override void OnUpdate()
    {
        foreach (var layer in Running)
            if (IsOn) layer.Advance(Scene.Clock.Delta * Speed);
    }

    protected override void OnDisabled()
    {
        if (!Enabled) return;   // only the animator is switched off: it will continue from here
        set.Clear();
        triggers.Clear();
        foreach (var layer in Running) layer.Forget();
    }

    /// <summary>Whether a transition can be taken now. If so, resets the triggers that it has used.</summary>
    bool CanTake(AnimationExit exit, bool isOver)
    {
        if (exit.AtEnd && !isOver) return false;
        foreach (var (id, wanted) in exit.When)
            if (set.Contains(id) != wanted) return false;
        foreach (var (id, _) in exit.When)
            if (triggers.Remove(id)) set.Remove(id);
        return true;
    }

    /// <summary>The current state of a layer for one object.</summary>
    sealed class RunningLayer
    {
        const int MostStepsInAFrame = 8;   // transitions that lead back to each other at once would never end

        readonly Animator animator;
        readonly AnimationLayer layer;
        readonly int index;
        readonly List<AnimatedPart> parts = [];
        bool isAtRest;
        float eventsSentUntil;

        public RunningLayer(Animator animator, AnimationLayer layer, int index)
        {
            (this.animator, this.layer, this.index) = (animator, layer, index);
            foreach (var state in layer.States)
                foreach (var track in state.Tracks)
                    if (!parts.Exists(m => m.Shows(track)))
                        parts.Add(new(track, (track.Child.Length == 0 ? animator.Object : animator.Object.Find(track.Child))?.Transform));
        }

        public AnimationState? State { get; private set; }

        public float Time { get; private set; }

        bool IsOver => State is { Loops: false } && Time >= State.Seconds;

        public void Forget() => State = null;

        public bool Play(int id, float share)
        {
            var state = id == 0 ? State ?? layer.States.FirstOrDefault() : layer.States.FirstOrDefault(s => IdOf(s.Name) == id);
            if (state is null) return false;
            Enter(state);
            if (share > 0) Time = eventsSentUntil = share * state.Seconds;
            return true;
        }

        /// <summary>Shows the beginning of the first state, before the layer has entered it.</summary>
        public void Show()
        {
            if (State is not null || layer.States.Length == 0) return;
            foreach (var part in parts) part.Begin(layer.States[0], blends: false);
            Pose(0);
        }

        public void Advance(float seconds)
        {
            if (State is null)
            {
                if (layer.States.Length == 0) return;
                Enter(layer.States[0]);
            }
            Time += seconds;
            SendEvents();
            for (var steps = 0; steps < MostStepsInAFrame && NextState() is { } next; steps++) Enter(next);
            if (!isAtRest && State is not null) Pose(Time);
        }

        AnimationState? NextState()
        {
            if (State is null) return null;   // a behaviour has switched the object off
            foreach (var exit in State.Exits)
                if (animator.CanTake(exit, IsOver)) return Find(exit.To);
            foreach (var exit in layer.FromAnywhere)
                if (exit.To != State.Name && animator.CanTake(exit, IsOver)) return Find(exit.To);
            return null;
        }

        AnimationState? Find(string name)
        {
            foreach (var state in layer.States)
                if (state.Name == name) return state;
            EngineLog.Error($"An animation of '{animator.Object.Name}' leads to the state '{name}', which does not exist.");
            return null;
        }

        void Enter(AnimationState state)
        {
            var left = State;
            var leftAt = Time;
            foreach (var part in parts) part.Begin(state, blends: left is not null);
            (State, Time, eventsSentUntil, isAtRest) = (state, 0, -1e-6f, false);
            foreach (var behaviour in layer.Behaviours)
                if (left is not null) Notify(behaviour, left, leftAt, entered: false);
            foreach (var behaviour in layer.Behaviours) Notify(behaviour, state, 0, entered: true);
        }

        void Notify(AnimationBehaviour behaviour, AnimationState state, float time, bool entered)
        {
            var call = (behaviour, animator, state: new AnimationStateInfo(state, time, animator.Speed), index);
            if (entered) Guard.Run(call, static t => t.behaviour.OnStateEnter(t.animator, t.state, t.index));
            else Guard.Run(call, static t => t.behaviour.OnStateExit(t.animator, t.state, t.index));
        }

        void SendEvents()
        {
            if (State is not { } state) return;
            var (after, until) = (eventsSentUntil, Time);
            eventsSentUntil = until;
            for (var i = 0; i < state.Events.Length && State == state; i++)
            {
                var at = state.Events[i].Seconds;
                var isDue = state is { Loops: true, Seconds: > 0 }
                    ? MathF.Floor((until - at) / state.Seconds) > MathF.Floor((after - at) / state.Seconds)
                    : at > after && at <= until;
                if (isDue) animator.Object.Send(state.Events[i].Operation, state.Events[i].Value);
            }
        }

        /// <summary>Sets all properties to their values at a time. After the end of a state, other code may change them.</summary>
        void Pose(float time)
        {
            var state = State ?? layer.States[0];
            var at = state is { Loops: true, Seconds: > 0 } ? time % state.Seconds : time;
            var blend = state.Blend > 0 ? Ease.InOutSine.At(time / state.Blend) : 1;
            foreach (var part in parts) part.Pose(at, blend);
            isAtRest = IsOver && time >= state.Blend;
        }
    }

    /// <summary>One property of an object that the states of a layer change.</summary>
    sealed class AnimatedPart(AnimationTrack first, Transform? target)
    {
        readonly CanvasGroup? group = target?.Object.Get<CanvasGroup>();
        readonly Visual? visual = target?.Object.Get<Visual>();
        /// <summary>The original value.</summary>
        readonly float original = target is null ? 0 : Read(first.What, target, target.Object.Get<CanvasGroup>(), target.Object.Get<Visual>());
        Curve? curve;
        float from;
        bool blends;

        public bool Shows(AnimationTrack track) => track.What == first.What && track.Child == first.Child;

        public void Begin(AnimationState state, bool blends)
        {
            this.blends = blends;
            from = target is not null ? Read(first.What, target, group, visual) : 0;
            curve = null;
            foreach (var track in state.Tracks)
                if (Shows(track)) curve = track.Curve;
        }

        public void Pose(float time, float blend)
        {
            if (target is null || target.Object.IsDestroyed) return;
            var value = curve is null ? original : first.What switch
            {
                Animated.ScaleX or Animated.ScaleY => original * curve.At(time),
                Animated.Alpha => curve.At(time),
                _ => original + curve.At(time),
            };
            Write(target, blends ? float.Lerp(from, value, blend) : value);
        }

        static float Read(Animated what, Transform target, CanvasGroup? group, Visual? visual) => what switch
        {
            Animated.X => target.AnchoredPosition.X,
            Animated.Y => target.AnchoredPosition.Y,
            Animated.Angle => target.LocalAngle,
            Animated.ScaleX => target.LocalScale.X,
            Animated.ScaleY => target.LocalScale.Y,
            _ => group?.Alpha ?? visual?.Tint.A ?? 1,
        };

        void Write(Transform to, float value)
        {
            switch (first.What)
            {
                case Animated.X: to.AnchoredPosition = to.AnchoredPosition with { X = value }; break;
                case Animated.Y: to.AnchoredPosition = to.AnchoredPosition with { Y = value }; break;
                case Animated.Angle: to.LocalAngle = value; break;
                case Animated.ScaleX: to.LocalScale = to.LocalScale with { X = value }; break;
                case Animated.ScaleY: to.LocalScale = to.LocalScale with { Y = value }; break;
                default:
                    if (group is not null) group.Alpha = value;
                    else if (visual is not null) visual.Tint = visual.Tint.WithAlpha(value);
                    break;
            }
        }
    }
}
