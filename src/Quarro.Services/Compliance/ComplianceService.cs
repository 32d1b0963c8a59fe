using Quarro.Core.Net;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Compliance;

public abstract class ComplianceServiceBase
{
    /// <summary>Requests a PIN that signs a player in to the privacy portal.</summary>
    /// <param name="appAuthPlayerId">The player, if the application itself makes the request; null for the signed-in player.</param>
    public abstract Task<Result<PlayerGeneratePinResponse, ComplianceErrorData>> PlayerGeneratePin(Pid? appAuthPlayerId = null);
}

/// <inheritdoc/>
public sealed class ComplianceService(ServiceClientBase serviceClient) : ComplianceServiceBase
{
    public override Task<Result<PlayerGeneratePinResponse, ComplianceErrorData>> PlayerGeneratePin(Pid? appAuthPlayerId)
    {
        if (ComplianceServiceUtils.CheckAuth(serviceClient, appAuthPlayerId) is { } refusal)
            return Task.FromResult(Result<PlayerGeneratePinResponse, ComplianceErrorData>.Error(refusal));

        var player = appAuthPlayerId ?? serviceClient.Session?.PlayerId;
        return ComplianceServiceUtils.ParseComplianceResponse(
            serviceClient.RequestString($"compliance/v1/apps/{serviceClient.Settings?.QuarroAppId}/players/{player}/pin", WebMethod.Post, "{}"),
            static data => PlayerGeneratePinResponse.Parse(data) is { Pin.Length: > 0 } response ? response : null);
    }
}
