using Quarro.Core.ErrorHandling;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Conversation;

public abstract class ConversationPackageBase : ServicePackage
{
    /// <summary>Null when the package could not be built.</summary>
    public abstract ConversationServiceBase? Service { get; }

    /// <inheritdoc cref="Service"/>
    public abstract ConversationNotifierBase? Notifier { get; }
}

/// <summary>All that players need to write to each other. Owns the notifier.</summary>
public sealed class ConversationPackage : ConversationPackageBase
{
    readonly ConversationServiceBase? service;
    readonly ConversationNotifierBase? notifier;

    public ConversationPackage(ServicesCommonPackageBase servicesCommon, ConversationNotifierBase notifier)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(servicesCommon, "servicesCommon");
        checks.NotNull(notifier, "notifier");
        if (checks.IsSuccessful) (service, this.notifier) = (new ConversationService(servicesCommon.Client!), notifier);
    }

    public override ConversationServiceBase? Service => service;

    public override ConversationNotifierBase? Notifier => notifier;

    protected override void Dispose(bool disposing) => notifier?.Dispose();
}
