using Vessel;
using Vessel.Motion;

namespace Tallowmere.Util.Effects;

/// <summary>The objects and sequences of one animation, to be ended together.</summary>
public sealed class TempCustomVFXContainer
{
    List<SceneObject> SceneObjects = [];
    List<Sequence> Sequences = [];

    public SceneObject Add(SceneObject go)
    {
        SceneObjects.AddUnique(go);
        return go;
    }

    public Sequence Add(Sequence seq)
    {
        Sequences.AddUnique(seq);
        return seq;
    }

    /// <summary>Ends everything. What was to follow the sequences does not happen.</summary>
    public void Kill()
    {
        foreach (var go in SceneObjects) go.Destroy();
        foreach (var sequence in Sequences) sequence.Kill();
        (SceneObjects, Sequences) = ([], []);
    }
}
