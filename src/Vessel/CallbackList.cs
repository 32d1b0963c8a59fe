namespace Vessel;

/// <summary>The components that are on, with those that want updates and fixed steps apart, in the order in which they were switched on.</summary>
sealed class CallbackList
{
    static readonly Dictionary<Type, (bool Updates, bool FixedSteps)> wishes = [];
    static int lastEntry;   // of all scenes, since a component can change from one to another

    readonly List<Entry> all = [], updates = [], fixedSteps = [];
    readonly List<Component> unstarted = [];
    bool hasGaps;

    public void Add(Component component)
    {
        var wish = WishesOf(component.GetType());
        var entry = new Entry(component, component.CallbackEntry = ++lastEntry);
        all.Add(entry);
        if (wish.Updates) updates.Add(entry);
        if (wish.FixedSteps) fixedSteps.Add(entry);
        if (!component.IsStarted) unstarted.Add(component);
    }

    /// <summary>Only makes the component's entries void: looking for them would be slow, and the lists may be being walked just now.</summary>
    public void Remove(Component component) => (component.CallbackEntry, hasGaps) = (0, true);

    /// <summary>Starts what is new. What a start adds is started too, after it; what is off by now waits until it is on again.</summary>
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

    /// <summary>Closes the gaps; only between walks.</summary>
    public void Tidy()
    {
        if (!hasGaps) return;
        hasGaps = false;
        all.RemoveAll(static e => e.IsVoid);
        updates.RemoveAll(static e => e.IsVoid);
        fixedSteps.RemoveAll(static e => e.IsVoid);
    }

    static void Walk(List<Entry> list, Action<Component> action)
    {
        // What is added on the way waits for the next frame.
        for (int i = 0, count = list.Count; i < count; i++)
            if (!list[i].IsVoid) action(list[i].Component);
    }

    static (bool Updates, bool FixedSteps) WishesOf(Type type)
    {
        if (wishes.TryGetValue(type, out var known)) return known;
        return wishes[type] = (Overrides("OnUpdate"), Overrides("OnFixedStep"));

        bool Overrides(string callback) =>
            type.GetMethod(callback, System.Reflection.BindingFlags.Instance | System.Reflection.BindingFlags.NonPublic, [])!.DeclaringType != typeof(Component);
    }

    /// <summary>Stands for one time that a component is on. Switched on again, it gets another number, and a place behind the others.</summary>
    readonly record struct Entry(Component Component, int Number)
    {
        public bool IsVoid => Component.CallbackEntry != Number;
    }
}
