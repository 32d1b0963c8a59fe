using Vessel;

namespace Quarro.Core.VesselUtil;

/// <summary>Visits a scene object and all objects below it, parents before their children.</summary>
public static class SceneObjectUtil
{
    public static void RecurseSceneObjects(SceneObject sceneObject, Action<SceneObject> action)
    {
        action(sceneObject);
        foreach (var child in sceneObject.Transform) RecurseSceneObjects(child.Object, action);
    }

    public static void CollectChildComponents<T>(Transform transform, List<T> result) where T : class => transform.Object.GetAllBelow(result);
}
