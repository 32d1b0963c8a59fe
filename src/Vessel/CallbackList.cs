namespace Vessel;

/// <summary>The active components of a scene, in the order in which they were switched on. Calls their callbacks.</summary>
sealed class CallbackList
{
    /// <summary>Whether each type of component overrides OnUpdate and OnFixedStep. If not, its components are left out of those lists.</summary>
    static readonly Dictionary<Type, (bool Updates, bool FixedSteps)> overridden = [];
    static int lastEntry;   // shared by all scenes, since a component can move to another one

    readonly List<Entry> all = [], updates = [], fixedSteps = [];
    readonly List<Component> unstarted = [];
    bool hasVoid;

    public void Add(Component component)
    {
        var callbacks = OverriddenBy(component.GetType());
        var entry = new Entry(component, component.CallbackEntry = ++lastEntry);
        all.Add(entry);
        if (callbacks.Updates) updates.Add(entry);
        if (callbacks.FixedSteps) fixedSteps.Add(entry);
        if (!component.IsStarted) unstarted.Add(component);
    }

    /// <summary>Marks the component's entries as void, so that RemoveVoid removes them later: code may be looping over the lists at the moment.</summary>
    public void Remove(Component component) => (component.CallbackEntry, hasVoid) = (0, true);

    /// <summary>
    /// Starts all new components, also those that are added meanwhile. A component that was switched off meanwhile is started after it is switched on again.
    /// </summary>
    public void Start()
    {
        for (var i = 0; i < unstarted.Count; i++) unstarted[i].Start();
        unstarted.Clear();
    }

    public void Update() => Walk(updates, static c => c.Update());

    public void FixedStep() => Walk(fixedSteps, static c => c.FixedStep());

    public void Pause(bool paused)
    {
        if (paused) Walk(all, static c => c.Pause(true));
        else Walk(all, static c => c.Pause(false));
    }

    public void Quit() => Walk(all, static c => c.Quit());

    /// <summary>Removes the entries of components that were switched off. Must not be called inside a loop over the lists.</summary>
    public void RemoveVoid()
    {
        if (!hasVoid) return;
        hasVoid = false;
        all.RemoveAll(static e => e.IsVoid);
        updates.RemoveAll(static e => e.IsVoid);
        fixedSteps.RemoveAll(static e => e.IsVoid);
    }

    static void Walk(List<Entry> list, Action<Component> action)
    {
        // Components that are added meanwhile wait for the next frame.
        for (int i = 0, count = list.Count; i < count; i++)
            if (!list[i].IsVoid) action(list[i].Component);
    }

    static (bool Updates, bool FixedSteps) OverriddenBy(Type type)
    {
        if (overridden.TryGetValue(type, out var known)) return known;
        return overridden[type] = (Overrides("OnUpdate"), Overrides("OnFixedStep"));

        bool Overrides(string callback) =>
            type.GetMethod(callback, System.Reflection.BindingFlags.Instance | System.Reflection.BindingFlags.NonPublic, [])!.DeclaringType != typeof(Component);
    }

    /// <summary>
    /// The entry of a component for the time until it is switched off. When it is switched on again, it gets a new one at the end of the list.
    /// </summary>
    readonly record struct Entry(Component Component, int Number)
    {
        public bool IsVoid => Component.CallbackEntry != Number;
    }
}
