namespace Quarro.Qdk.Services.Track;

public abstract class TrackPackageBase : IDisposable
{
    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    public abstract TrackServiceBase Service { get; }

    protected abstract void Dispose(bool disposing);
}

/// <summary>For a game that reports nothing.</summary>
public sealed class TrackPackageNoOp : TrackPackageBase
{
    public override TrackServiceBase Service { get; } = new TrackServiceNoOp();

    protected override void Dispose(bool disposing) { }
}
