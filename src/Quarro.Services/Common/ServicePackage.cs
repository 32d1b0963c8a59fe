using Quarro.Core.ErrorHandling;

namespace Quarro.Qdk.Services.Common;

/// <summary>A part of the kit, ready to be used, and what it needs for itself.</summary>
public abstract class ServicePackage : IDisposable
{
    bool disposed;

    public void Dispose()
    {
        if (disposed) return;
        disposed = true;
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    /// <summary>Ends what belongs to this package alone.</summary>
    protected virtual void Dispose(bool disposing) { }

    /// <summary>A part of the package; after disposal null, and a line in the log.</summary>
    protected T? WhileAlive<T>(T? part, string complaint = "disposed") where T : class => Preconditions.False(disposed, complaint) ? part : null;
}
