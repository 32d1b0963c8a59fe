using Quarro.Core.ErrorHandling;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Conversation;

public abstract class ConversationPackageBase : ServicePackage
{
    public abstract ConversationServiceBase Service { get; }
    public abstract ConversationNotifierBase Notifier { get; }
}

/// <summary>The conversation service and its notifier. Disposes the notifier together with itself.</summary>
public sealed class ConversationPackage : ConversationPackageBase
{
    readonly ConversationServiceBase service = null!;
    readonly ConversationNotifierBase notifier = null!;

    public ConversationPackage(ServicesCommonPackageBase servicesCommon, ConversationNotifierBase notifier)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(servicesCommon, "servicesCommon");
        checks.NotNull(notifier, "notifier");
        if (!checks.IsSuccessful) return;

        (service, this.notifier) = (new ConversationService(servicesCommon.Client), notifier);
        Own(notifier);
    }

    public override ConversationServiceBase Service => service;

    public override ConversationNotifierBase Notifier => notifier;
}
