using Vessel;
using Vessel.Motion;

namespace Tallowmere.Util.Effects;

/// <summary>Collects the objects and sequences of one animation, to end them together.</summary>
public sealed class TempCustomVFXContainer
{
    List<SceneObject> sceneObjects = [];
    List<Sequence> sequences = [];

    public SceneObject Add(SceneObject go)
    {
        sceneObjects.AddUnique(go);
        return go;
    }

    public Sequence Add(Sequence seq)
    {
        sequences.AddUnique(seq);
        return seq;
    }

    /// <summary>Destroys all objects and stops all sequences without calling their completion callbacks.</summary>
    public void Kill()
    {
        foreach (var go in sceneObjects) go.Destroy();
        foreach (var sequence in sequences) sequence.Kill();
        (sceneObjects, sequences) = ([], []);
    }
}
