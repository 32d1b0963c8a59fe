using Quarro.Qdk.Services.Parley;

namespace Quarro.Services.Tests.Parley;

/// <summary>A line on which the test is the service.</summary>
sealed class FakeLine : TransportBase
{
    State state;

    public override event EventHandler<StateChangeEventArgs>? StateChanged;
    public override event EventHandler<MessageEventArgs>? MessageReceived;

    public override State State => state;
    public List<string> Sent { get; } = [];

    /// <summary>Connects and disconnects, beside the texts that were sent.</summary>
    public int Calls { get; private set; }

    public void Enter(State next)
    {
        state = next;
        Tell(next);
    }

    /// <summary>Tells of a state, which may be past by now.</summary>
    public void Tell(State told) => StateChanged?.Invoke(this, new(told));

    public void Say(string text) => MessageReceived?.Invoke(this, new(text));

    public override bool Connect()
    {
        Calls++;
        Enter(State.Connecting);
        return true;
    }

    public override bool Reconnect() => Connect();

    public override void Disconnect() => Enter(State.Disconnected);

    public override void Send(string msg) => Sent.Add(msg);

    protected override void Dispose(bool disposing) { }
}
