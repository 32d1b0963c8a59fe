using Vessel;
using Vessel.Motion;

namespace Tallowmere.Util.Effects;

/// <summary>The objects and sequences of one animation, to be ended together.</summary>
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

    /// <summary>Ends everything. What was to follow the sequences does not happen.</summary>
    public void Kill()
    {
        foreach (var go in sceneObjects) go.Destroy();
        foreach (var sequence in sequences) sequence.Kill();
        (sceneObjects, sequences) = ([], []);
    }
}
