
namespace Vessel;

/// <summary>
/// A named thing with a place, children and components. Outside a scene it is a template: it can be read, changed,
/// sent messages and cloned, but runs no callback, is not drawn and is found by no look-up.
/// </summary>
public sealed class SceneObject : IMortal
{
    readonly List<Component> components = [];
    bool active = true;

    /// <summary>Makes an object outside any scene, or below a parent and so in the parent's scene.</summary>
    public SceneObject(string name, SceneObject? parent = null)
    {
        Name = name;
        Transform = new(this);
        if (parent is not null) Transform.SetParent(parent.Transform, keepPlace: false);
    }

    public string Name { get; set; }

    /// <summary>A word by which the scene finds the object; empty for most.</summary>
    public string Tag { get; set; } = "";

    public int Layer { get; set; }

    public Transform Transform { get; }

    /// <summary>The scene it is in; null for a template and for a destroyed object.</summary>
    public Scene? Scene { get; private set; }

    public SceneObject? Parent => Transform.Parent?.Object;

    public bool IsDestroyed { get; private set; }

    /// <summary>Whether it will be destroyed at the end of this frame, by itself or with an ancestor.</summary>
    public bool IsDoomed { get => field || Parent is { IsDoomed: true }; internal set; }

    // ---- Activity ----

    /// <summary>The object's own flag. It is active when this and all its ancestors' are set.</summary>
    public bool IsActiveSelf => active;

    /// <summary>Whether it runs: in a scene, and it and all its ancestors are switched on.</summary>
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

    /// <summary>The first component of a class, base class or interface on this object, or null.</summary>
    public T? Get<T>() where T : class
    {
        foreach (var component in components)
            if (component is T found && !component.IsDestroyed) return found;
        return null;
    }

    public T GetOrAdd<T>() where T : Component, new() => Get<T>() ?? Add<T>();

    /// <summary>The first such component here or on a descendant, inactive ones included, parents before children.</summary>
    public T? GetBelow<T>() where T : class
    {
        if (Get<T>() is { } own) return own;
        foreach (var child in Transform)
            if (child.Object.GetBelow<T>() is { } found) return found;
        return null;
    }

    /// <summary>All such components here and on descendants, inactive ones included, parents before children.</summary>
    public List<T> GetAllBelow<T>(List<T>? into = null) where T : class
    {
        into ??= [];
        foreach (var component in components)
            if (component is T found && !component.IsDestroyed) into.Add(found);
        foreach (var child in Transform) child.Object.GetAllBelow(into);
        return into;
    }

    /// <summary>The first such component here or on an ancestor.</summary>
    public T? GetAbove<T>() where T : class
    {
        for (var at = this; at is not null; at = at.Parent)
            if (at.Get<T>() is { } found) return found;
        return null;
    }

    /// <summary>The first child, or child's child by a path such as "Frame/Title", or null.</summary>
    public SceneObject? Find(string path)
    {
        var (name, rest) = path.IndexOf('/') is var slash and >= 0 ? (path[..slash], path[(slash + 1)..]) : (path, null);
        foreach (var child in Transform)
            if (child.Object.Name == name) return rest is null ? child.Object : child.Object.Find(rest);
        return null;
    }

    // ---- Copies and messages ----

    /// <summary>
    /// A copy of the object with all below it, configured as it is now. It joins the parent's scene, or the current
    /// one at its top; its fields are set before any of its callbacks run.
    /// </summary>
    public SceneObject Clone(SceneObject? parent = null, bool keepPlace = false)
    {
        var clone = CloneDetached();
        if (parent is not null) clone.Transform.SetParent(parent.Transform, keepPlace);
        else Scene.Current.Add(clone);
        return clone;
    }

    /// <summary>A copy outside any scene.</summary>
    public SceneObject CloneDetached() => Cloning.Copy(this);

    /// <summary>Calls the operation of that name on every component that has one.</summary>
    public void Send(string operation, object? value = null) => Messages.Send(this, operation, value);

    /// <summary>The same for this object and everything below it.</summary>
    public void Broadcast(string operation, object? value = null) => Messages.Broadcast(this, operation, value);

    // ---- The end ----

    /// <summary>Destroys the object and all below it at the end of the frame, or after some scaled seconds.</summary>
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
        Transform.Forget();
        scene?.Roots.Remove(this);
        End();
    }

    // ---- For the engine ----

    /// <summary>Whether its end has begun. Whatever its last callbacks want, it is not switched on again, nor hung anywhere.</summary>
    internal bool Ends { get; private set; }

    /// <summary>Takes the object and all below it into a scene, as one of its roots.</summary>
    internal void Join(Scene scene)
    {
        Deactivate();
        Enter(scene);
        UpdateActivity();
    }

    /// <summary>Takes the object and all below it to where its new parent is, and switches it on or off as that says.</summary>
    internal void FollowParent()
    {
        if (Parent is { } parent && parent.Scene != Scene)
        {
            Deactivate();
            if (Parent != parent) return;   // a callback has hung it elsewhere meanwhile, and that counts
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
        for (var i = all.Length - 1; i >= 0 && !IsActive; i--) all[i].SwitchOff();   // until a callback switches the object back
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
            child.Forget();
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
