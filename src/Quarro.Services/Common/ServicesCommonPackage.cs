/*
 * Builds one service client from the net package's web client and the settings, and disposes that
 * client when the package itself is disposed.
 */
using Quarro.Core.Net;

namespace Quarro.Qdk.Services.Common;

/// <inheritdoc/>
public sealed class ServicesCommonPackage(NetPackageBase net, ServicesSettings settings) : ServicesCommonPackageBase
{
    readonly ServiceClient client = new(net.WebClient, settings);

    public override ServicesSettings Settings => UnlessDisposed(settings);

    public override ServiceClientBase Client => UnlessDisposed(client);

    protected override void Dispose(bool disposing) => client.Dispose();
}
