using System.Runtime.InteropServices;
using Microsoft.Win32;

namespace Vessel.Desktop;

/// <summary>
/// Receives the system's requests to end the program: signals, a terminal or console that was closed, and the end of the user's Windows session (they
/// log off or shut down). The program then has time to save; after this object is disposed, such a request ends it at once.
/// </summary>
sealed class EndRequests : IDisposable
{
    static readonly PosixSignal[] signals = [PosixSignal.SIGINT, PosixSignal.SIGTERM, PosixSignal.SIGHUP];

    readonly ManualResetEventSlim disposed = new();
    readonly PosixSignalRegistration[] registrations;
    volatile bool isRaised;

    public EndRequests()
    {
        registrations = Array.ConvertAll(signals, signal => PosixSignalRegistration.Create(signal, Handle));
        if (OperatingSystem.IsWindows()) SystemEvents.SessionEnded += EndWithSession;   // programs with a window receive no signal then
    }

    /// <summary>Whether the system has requested the end of the program.</summary>
    public bool IsRaised => isRaised;

    public void Dispose()
    {
        disposed.Set();   // first, because Windows' registrations wait for a handler that is running
        if (OperatingSystem.IsWindows()) SystemEvents.SessionEnded -= EndWithSession;
        foreach (var registration in registrations) registration.Dispose();
    }

    void Handle(PosixSignalContext signal)
    {
        signal.Cancel = isRaised = true;
        if (OperatingSystem.IsWindows() && signal.Signal is not PosixSignal.SIGINT) disposed.Wait();   // Windows ends the process when this method returns
    }

    /// <summary>Called on a thread of its own. Windows ends the process when this method returns, or after some seconds.</summary>
    void EndWithSession(object sender, SessionEndedEventArgs ended)
    {
        isRaised = true;
        disposed.Wait();
    }
}
