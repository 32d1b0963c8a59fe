namespace Tallowmere.Backend;

/// <summary>Selects the requests, and the events on the real-time channel, that fail on purpose.</summary>
public sealed class FaultInjector
{
    readonly Plans<Fault> requests = new();
    readonly Plans<ChannelFault> channel = new();

    /// <summary>Makes the next <paramref name="times"/> requests fail whose path contains <paramref name="path"/>. Earlier plans are applied first.</summary>
    public void Plan(Fault fault, string path = "", int times = 1) => requests.Add(fault, path, times);

    /// <summary>
    /// Makes the next <paramref name="times"/> events on the channel fail: "connect", or the command "session" or "ping"; any of them if
    /// <paramref name="moment"/> is empty.
    /// </summary>
    public void Plan(ChannelFault fault, string moment = "", int times = 1) => channel.Add(fault, moment, times);

    /// <summary>Whether all planned failures have happened.</summary>
    public bool IsOver => requests.AreOver && channel.AreOver;

    /// <summary>Removes all planned failures.</summary>
    public void Clear()
    {
        requests.Clear();
        channel.Clear();
    }

    /// <summary>Returns the failure that is planned for a request, and counts it as done; null for none.</summary>
    internal Fault? Take(string path) => requests.Take(path);

    /// <summary>Returns the failure that is planned for an event on the real-time channel, and counts it as done; null for none.</summary>
    internal ChannelFault? TakeFromChannel(string moment) => channel.Take(moment);

    sealed class Plans<T> where T : class
    {
        readonly List<(string Place, T Fault, int Times)> planned = [];

        public bool AreOver
        {
            get
            {
                lock (planned)
                    return planned.Count == 0;
            }
        }

        public void Add(T fault, string place, int times)
        {
            lock (planned)
                planned.Add((place, fault, times));
        }

        public void Clear()
        {
            lock (planned)
                planned.Clear();
        }

        public T? Take(string place)
        {
            lock (planned)
            {
                var found = planned.FindIndex(plan => place.Contains(plan.Place, StringComparison.Ordinal));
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
}
