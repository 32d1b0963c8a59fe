using Quarro.Core.ErrorHandling;
using Quarro.Core.Net;

namespace Quarro.Qdk.Services.Common;

/// <inheritdoc/>
public sealed class ServicesCommonPackage(NetPackageBase net, ServicesSettings settings) : ServicesCommonPackageBase
{
    readonly ServiceClient client = new(net.WebClient, settings);
    bool disposed;

    public override ServicesSettings? Settings => Preconditions.False(disposed, "disposed") ? settings : null;

    public override ServiceClientBase? Client => Preconditions.False(disposed, "disposed") ? client : null;

    protected override void Dispose(bool disposing)
    {
        if (disposed) return;
        disposed = true;
        if (disposing) client.Dispose();
    }
}
