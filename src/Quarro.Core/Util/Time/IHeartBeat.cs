namespace Quarro.Core.Util;

/// <summary>Raises an event at regular intervals until it is disposed.</summary>
public interface IHeartBeat : IDisposable
{
    event Action? HeartBeat;
}
