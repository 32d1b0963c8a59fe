namespace Vessel;

/// <summary>The components that are on, with those that want updates and fixed steps apart, in the order in which they were switched on.</summary>
sealed class CallbackList
{
    static readonly Dictionary<Type, (bool Updates, bool FixedSteps)> wishes = [];

    readonly List<Component?> all = [], updates = [], fixedSteps = [];
    readonly List<Component> unstarted = [];
    bool hasGaps;

    public void Add(Component component)
    {
        var wish = WishesOf(component.GetType());
        all.Add(component);
        if (wish.Updates) updates.Add(component);
        if (wish.FixedSteps) fixedSteps.Add(component);
        if (!component.IsStarted) unstarted.Add(component);
    }

    public void Remove(Component component)
    {
        Clear(all); Clear(updates); Clear(fixedSteps);

        // Leaves a gap, since the list may be being walked just now.
        void Clear(List<Component?> list)
        {
            if (list.IndexOf(component) is var at and >= 0) (list[at], hasGaps) = (null, true);
        }
    }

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
        all.RemoveAll(static c => c is null);
        updates.RemoveAll(static c => c is null);
        fixedSteps.RemoveAll(static c => c is null);
    }

    static void Walk(List<Component?> list, Action<Component> action)
    {
        // What is added on the way waits for the next frame.
        for (int i = 0, count = list.Count; i < count; i++)
            if (list[i] is { } component) action(component);
    }

    static (bool Updates, bool FixedSteps) WishesOf(Type type)
    {
        if (wishes.TryGetValue(type, out var known)) return known;
        return wishes[type] = (Overrides("OnUpdate"), Overrides("OnFixedStep"));

        bool Overrides(string callback) =>
            type.GetMethod(callback, System.Reflection.BindingFlags.Instance | System.Reflection.BindingFlags.NonPublic, [])!.DeclaringType != typeof(Component);
    }
}
