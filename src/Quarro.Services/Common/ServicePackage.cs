using Quarro.Core.ErrorHandling;

namespace Quarro.Qdk.Services.Common;

/// <summary>
/// A package of the kit: a service, ready to be used, and what it needs for itself. Its parts are not null while it is in use. They can be null
/// only after disposal, or if an argument of the constructor was missing, and both are logged.
/// </summary>
public abstract class ServicePackage : IDisposable
{
    IDisposable[] ownParts = [];
    bool disposed;

    public void Dispose()
    {
        if (disposed) return;
        disposed = true;
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    /// <summary>Names the parts that are disposed with the package, in this order.</summary>
    protected void Own(params IDisposable[] parts) => ownParts = parts;

    protected virtual void Dispose(bool disposing)
    {
        foreach (var part in ownParts) part.Dispose();
    }

    /// <summary>Returns the part, or logs the complaint and returns null if the package is disposed.</summary>
    protected T WhileAlive<T>(T part, string complaint = "disposed") where T : class => Preconditions.False(disposed, complaint) ? part : null!;
}
