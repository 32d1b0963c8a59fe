using Quarro.Qdk.Services.Parley;

namespace Quarro.Services.Tests.Parley;

/// <summary>A transport without a network: the test plays the service.</summary>
sealed class FakeTransport : TransportBase
{
    State state;

    public override event EventHandler<StateChangeEventArgs>? StateChanged;
    public override event EventHandler<MessageEventArgs>? MessageReceived;

    public override State State => state;
    public List<string> Sent { get; } = [];

    /// <summary>How often the client has connected or reconnected.</summary>
    public int Calls { get; private set; }

    /// <summary>Changes the state and raises the event for it.</summary>
    public void ChangeState(State next)
    {
        state = next;
        RaiseStateChanged(next);
    }

    /// <summary>Raises the event for a state, which need not be the current one.</summary>
    public void RaiseStateChanged(State changed) => StateChanged?.Invoke(this, new(changed));

    /// <summary>Lets the client receive a text from the service.</summary>
    public void Receive(string text) => MessageReceived?.Invoke(this, new(text));

    public override bool Connect()
    {
        Calls++;
        ChangeState(State.Connecting);
        return true;
    }

    public override bool Reconnect() => Connect();

    public override void Disconnect() => ChangeState(State.Disconnected);

    public override void Send(string msg) => Sent.Add(msg);

    protected override void Dispose(bool disposing) { }
}
