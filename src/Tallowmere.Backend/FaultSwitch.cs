namespace Tallowmere.Backend;

/// <summary>Says which of the coming requests go wrong, and how; and the same for the real-time channel.</summary>
public sealed class FaultSwitch
{
    readonly Plans<Fault> requests = new();
    readonly Plans<ChannelFault> channel = new();

    /// <summary>Spoils the next <paramref name="times"/> requests whose path holds <paramref name="path"/>. What was planned first comes first.</summary>
    public void Plan(Fault fault, string path = "", int times = 1) => requests.Add(fault, path, times);

    /// <summary>
    /// Spoils the next <paramref name="times"/> moments of the channel: "connect", or the command "session" or "ping"; each of them if
    /// <paramref name="moment"/> is empty.
    /// </summary>
    public void Plan(ChannelFault fault, string moment = "", int times = 1) => channel.Add(fault, moment, times);

    /// <summary>Whether all that was planned has happened.</summary>
    public bool IsOver => requests.AreOver && channel.AreOver;

    /// <summary>Lets everything go well again.</summary>
    public void Clear()
    {
        requests.Clear();
        channel.Clear();
    }

    internal Fault? Take(string path) => requests.Take(path);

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
