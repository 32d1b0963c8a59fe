namespace Quarro.Core.Util;

/// <summary>Beats steadily, for as long as it is not disposed.</summary>
public interface IHeartBeat : IDisposable
{
    event Action? HeartBeat;
}
