using Vessel;

namespace Tallowmere.UI.Elements;

/// <summary>Shows the objects of the current state, and hides those of all other states.</summary>
public sealed class StateSwitch : Component
{
    /// <summary>A state, and the objects that are visible in it.</summary>
    [Cloned]
    public sealed record StateContainer(string Name, params SceneObject[] Objects);

    [Cloned] internal StateContainer[] _states = [];
    [Cloned] string state = "";
    [Cloned] bool initialized;

    public string State
    {
        get => state;
        set
        {
            if (initialized && state == value) return;
            (state, initialized) = (value, true);
            // Hide before showing: an object may belong to several states.
            foreach (var state in _states)
                if (state.Name != value) UIUtils.SafeSetActive(state.Objects, false);
            foreach (var state in _states)
                if (state.Name == value) UIUtils.SafeSetActive(state.Objects, true);
        }
    }

    public SceneObject[]? CurrentState => GetState(state);

    public SceneObject[]? GetState(string state) => Array.Find(_states, container => container.Name == state)?.Objects;
}
