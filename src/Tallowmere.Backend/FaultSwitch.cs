namespace Tallowmere.Backend;

/// <summary>Says which of the coming requests go wrong, and how.</summary>
public sealed class FaultSwitch
{
    readonly List<(string Path, Fault Fault, int Times)> planned = [];

    /// <summary>Spoils the next <paramref name="times"/> requests whose path holds <paramref name="path"/>. What was planned first comes first.</summary>
    public void Plan(Fault fault, string path = "", int times = 1)
    {
        lock (planned)
            planned.Add((path, fault, times));
    }

    /// <summary>Lets everything go well again.</summary>
    public void Clear()
    {
        lock (planned)
            planned.Clear();
    }

    internal Fault? Take(string path)
    {
        lock (planned)
        {
            var found = planned.FindIndex(plan => path.Contains(plan.Path, StringComparison.Ordinal));
            if (found < 0)
                return null;

            var (part, fault, times) = planned[found];
            if (times > 1)
                planned[found] = (part, fault, times - 1);
            else
                planned.RemoveAt(found);

            return fault;
        }
    }
}
