using Vessel;

namespace Tallowmere.UI.Elements;

/// <summary>
/// A list whose items are clones of one template and are reused. To fill it, call <see cref="ClearList"/>, then get, activate and fill
/// one item after the other.
/// </summary>
public sealed class PrefabListController : Component
{
    [Cloned] internal SceneObject? _prefab;
    [Cloned] internal Transform? _container;
    readonly List<SceneObject> list = [];

    public void ClearList()
    {
        foreach (var item in list) item.SetActive(false);
    }

    public T GetOrMake<T>(int index) where T : class => index >= 0 && index < list.Count ? list[index].Get<T>()! : NewListItem<T>();

    public T NewListItem<T>() where T : class
    {
        if (_prefab?.Get<T>() is null) throw new ArgumentException($"Type {typeof(T).Name} not available as a monobehavior on {_prefab?.Name}");
        var item = _prefab.CloneDetached();
        item.SetActive(false);   // until it is filled
        item.Transform.SetParent(_container ?? Transform, keepPlace: false);
        list.Add(item);
        return item.Get<T>()!;
    }

    public void ForEach(Action<SceneObject> action)
    {
        foreach (var item in list)
            if (item.IsActiveSelf) action(item);
    }

    public void ForEach<T>(Action<T> action) where T : class => ForEach(item => action(item.Get<T>()!));

    public T? FindActive<T>(Predicate<T> fits) where T : class
    {
        foreach (var item in list)
            if (item.IsActiveSelf && item.Get<T>() is { } found && fits(found)) return found;
        return null;
    }

    protected override void OnCreated()
    {
        if (_prefab is null) EngineLog.Error($"Missing prefab reference on PrefabListController {Object.Name}");
        else if (_prefab.Parent is not null) _prefab.SetActive(false);
    }
}
