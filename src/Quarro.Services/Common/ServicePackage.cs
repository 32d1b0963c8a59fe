using Quarro.Core.ErrorHandling;

namespace Quarro.Qdk.Services.Common;

/// <summary>
/// A package of the kit, which builds a service and the parts that it needs. Its parts are null only after disposal, or if an argument of
/// the constructor was missing; both are logged.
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

    /// <summary>Sets the parts that are disposed with the package, in this order.</summary>
    protected void Own(params IDisposable[] parts) => ownParts = parts;

    protected virtual void Dispose(bool disposing)
    {
        foreach (var part in ownParts) part.Dispose();
    }

    /// <summary>Returns the part, or logs the complaint and returns null if the package is disposed.</summary>
    protected T UnlessDisposed<T>(T part, string complaint = "disposed") where T : class => Preconditions.False(disposed, complaint) ? part : null!;
}
