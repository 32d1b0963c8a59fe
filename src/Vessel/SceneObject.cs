namespace Vessel;

/// <summary>
/// A named object with a position, children and components. Outside a scene it is a template: it can be read, changed and cloned, and its methods can
/// be called by name, but it gets no callbacks, is not drawn and is not found by searches.
/// </summary>
public sealed class SceneObject : IDestroyable
{
    readonly List<Component> components = [];
    bool active = true;

    /// <summary>Creates an object outside any scene or, with a parent, in the parent's scene.</summary>
    public SceneObject(string name, SceneObject? parent = null)
    {
        Name = name;
        Transform = new(this);
        if (parent is not null) Transform.SetParent(parent.Transform, keepPlace: false);
    }

    public string Name { get; set; }

    /// <summary>A tag by which the scene can find the object; empty for most objects.</summary>
    public string Tag { get; set; } = "";

    /// <summary>A number by which the game can group objects. The engine does not use it.</summary>
    public int Layer { get; set; }

    public Transform Transform { get; }

    /// <summary>The scene that contains the object; null for a template and for a destroyed object.</summary>
    public Scene? Scene { get; private set; }

    public SceneObject? Parent => Transform.Parent?.Object;

    public bool IsDestroyed { get; private set; }

    /// <summary>Whether the object or one of its ancestors will be destroyed at the end of this frame.</summary>
    public bool IsDoomed { get => field || Parent is { IsDoomed: true }; internal set; }

    // ---- Activity ----

    /// <summary>Whether the object itself is switched on. It is active only if all its ancestors are switched on, too.</summary>
    public bool IsActiveSelf => active;

    /// <summary>Whether the object is in a scene, and the object and all its ancestors are switched on.</summary>
    public bool IsActive { get; private set; }

    public void SetActive(bool value)
    {
        if (active == value || Ends) return;
        active = value;
        UpdateActivity();
    }

    // ---- Components ----

    public IReadOnlyList<Component> Components => components;

    public T Add<T>() where T : Component, new() => (T)Attach(new T());

    /// <summary>Adds a component and sets it up before its first callback runs.</summary>
    public T Add<T>(Action<T> setUp) where T : Component, new()
    {
        var component = new T { Object = this };
        setUp(component);
        return (T)Attach(component);
    }

    public Component Add(Type type) => Attach((Component)Activator.CreateInstance(type, nonPublic: true)!);

    /// <summary>Returns the first component of a class, base class or interface on this object, or null.</summary>
    public T? Get<T>() where T : class
    {
        foreach (var component in components)
            if (component is T found && !component.IsDestroyed) return found;
        return null;
    }

    public T GetOrAdd<T>() where T : Component, new() => Get<T>() ?? Add<T>();

    /// <summary>Returns the first component of a type on this object or a descendant, or null. Includes inactive objects; parents come before children.</summary>
    public T? GetBelow<T>() where T : class
    {
        if (Get<T>() is { } own) return own;
        foreach (var child in Transform)
            if (child.Object.GetBelow<T>() is { } found) return found;
        return null;
    }

    /// <summary>Returns all components of a type on this object and its descendants. Includes inactive objects; parents come before children.</summary>
    public List<T> GetAllBelow<T>(List<T>? into = null) where T : class
    {
        into ??= [];
        foreach (var component in components)
            if (component is T found && !component.IsDestroyed) into.Add(found);
        foreach (var child in Transform) child.Object.GetAllBelow(into);
        return into;
    }

    /// <summary>Returns the first component of a type on this object or, if it has none, on its nearest ancestor that has one; null if there is none.</summary>
    public T? GetAbove<T>() where T : class
    {
        for (var at = this; at is not null; at = at.Parent)
            if (at.Get<T>() is { } found) return found;
        return null;
    }

    /// <summary>Returns the first child with a name, or a descendant by its path, as in "Frame/Title"; null if there is none.</summary>
    public SceneObject? Find(string path)
    {
        var (name, rest) = path.IndexOf('/') is var slash and >= 0 ? (path[..slash], path[(slash + 1)..]) : (path, null);
        foreach (var child in Transform)
            if (child.Object.Name == name) return rest is null ? child.Object : child.Object.Find(rest);
        return null;
    }

    // ---- Clones, and calls by name ----

    /// <summary>
    /// Copies the object and its descendants in their current state. The copy is added to the parent or, without one, to the current scene. All its
    /// fields are set before its first callback runs.
    /// </summary>
    public SceneObject Clone(SceneObject? parent = null, bool keepPlace = false)
    {
        var clone = CloneDetached();
        if (parent is not null) clone.Transform.SetParent(parent.Transform, keepPlace);
        else Scene.Current.Add(clone);
        return clone;
    }

    /// <summary>Copies the object and its descendants without adding the copy to a scene.</summary>
    public SceneObject CloneDetached() => Cloning.Copy(this);

    /// <summary>Calls a method by its name on every component of this object that has such a method.</summary>
    public void Send(string method, object? value = null) => Messages.Send(this, method, value);

    /// <summary>Calls a method by its name on every component of this object and its descendants that has such a method.</summary>
    public void Broadcast(string method, object? value = null) => Messages.Broadcast(this, method, value);

    // ---- Destruction ----

    /// <summary>Destroys the object and its descendants at the end of the frame, or after some scaled seconds.</summary>
    public void Destroy(float afterSeconds = 0)
    {
        if (Ends) return;
        if (Scene is null) DestroyNow();
        else Scene.Doom(this, afterSeconds);
    }

    public void DestroyNow()
    {
        if (Ends) return;
        var scene = Scene;
        Transform.RemoveFromParent();
        scene?.Roots.Remove(this);
        End();
    }

    // ---- For the engine ----

    /// <summary>
    /// Whether the destruction of the object has begun. From then on, not even its last callbacks can switch it on or give it another parent.
    /// </summary>
    internal bool Ends { get; private set; }

    /// <summary>Adds the object and its descendants to a scene, as one of its roots.</summary>
    internal void Join(Scene scene)
    {
        Deactivate();
        Enter(scene);
        UpdateActivity();
    }

    /// <summary>Moves the object and its descendants to the scene of its new parent, and switches them on or off to match it.</summary>
    internal void FollowParent()
    {
        if (Parent is { } parent && parent.Scene != Scene)
        {
            Deactivate();
            if (Parent != parent) return;   // a callback has given it another parent meanwhile, and that call has done the rest
            Enter(parent.Scene);
        }
        UpdateActivity();
    }

    internal void CopyActivityFrom(SceneObject other) => active = other.active;

    internal Component Attach(Component component)
    {
        ObjectDisposedException.ThrowIf(IsDestroyed, this);
        component.Object = this;
        components.Add(component);
        if (IsActive) component.SwitchOn();
        return component;
    }

    internal void Detach(Component component) => components.Remove(component);

    void Enter(Scene? scene)
    {
        Scene = scene;
        for (var i = 0; i < Transform.ChildCount; i++) Transform.Child(i).Object.Enter(scene);
    }

    void UpdateActivity()
    {
        var now = active && Scene is not null && (Parent?.IsActive ?? true);
        if (now == IsActive) return;
        if (!now) { Deactivate(); return; }

        IsActive = true;
        // Copies, since a callback may add, remove or move any of them, or switch this object back.
        foreach (var component in components.ToArray()) component.SwitchOn();
        UpdateActivityBelow();
    }

    void Deactivate()
    {
        if (!IsActive) return;
        IsActive = false;
        SwitchOff();
        UpdateActivityBelow();
    }

    void UpdateActivityBelow()
    {
        foreach (var child in Transform.CopyChildren()) child.Object.UpdateActivity();
    }

    void SwitchOff()
    {
        var all = components.ToArray();
        foreach (var component in all) component.StopAllRoutines();
        for (var i = all.Length - 1; i >= 0 && !IsActive; i--) all[i].SwitchOff();   // stops if a callback switches the object on again
    }

    void End()
    {
        if (Ends) return;
        Ends = true;
        active = IsActive = false;
        SwitchOff();
        while (Transform.ChildCount > 0)
        {
            var child = Transform.Child(Transform.ChildCount - 1);
            child.RemoveFromParent();
            child.Object.End();
        }
        while (components.Count > 0)
        {
            var component = components[^1];
            components.RemoveAt(components.Count - 1);
            component.End();
        }
        IsDestroyed = true;
        Scene = null;
    }

    public override string ToString() => Name;
}
