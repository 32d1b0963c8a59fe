using System.Text;

namespace Quarro.Core.CustomCoroutines;

/// <summary>The coroutines that were waiting for each other when one of them ended, the innermost first.</summary>
public class CoroutineStack
{
    readonly CustomCoroutine coroutine;

    public CoroutineStack(CustomCoroutine coroutine)
    {
        this.coroutine = coroutine;
        var deepest = coroutine;
        while (deepest.Child is { } child) deepest = child;
        for (var frame = deepest; frame is not null; frame = frame.Parent) Frames.Add(frame);
    }

    public List<CustomCoroutine> Frames { get; } = [];

    /// <summary>Lists the coroutines, one per line, and marks the one that ended with "**".</summary>
    public override string ToString()
    {
        var text = new StringBuilder("Coroutine stack trace:\n");
        foreach (var frame in Frames) text.Append(frame == coroutine ? " **" : "").Append('\t').Append(frame).Append('\n');
        return text.ToString();
    }
}
