using static Quarro.Ads.Engine.NativeInterface;

namespace Quarro.Ads.Engine;

/// <summary>The data about the player that is sent to advertisers with each request. It is stored in the native library only.</summary>
public sealed class TargetingContext
{
    public NativeHandle Handle { get; } = CreateTargetingContext();

    ~TargetingContext() => DestroyTargetingContext(Handle);

    public string? AppNetworkUserId { set => SetAppNetworkUserId(Handle, value); }
    public string? PlayerId { set => SetPlayerId(Handle, value); }
    public string? QLiveId { set => SetQLiveId(Handle, value); }
    public string? QLiveToken { set => SetQLiveToken(Handle, value); }
    public string? FacebookId { set => SetFacebookId(Handle, value); }
    public string? FacebookToken { set => SetFacebookToken(Handle, value); }
    public string? KpvId { set => SetKpvId(Handle, value); }
    public string? KpvToken { set => SetKpvToken(Handle, value); }

    public void UserAuthInfo(string? SnId, string? SnQid, string? SnAuthToken) => SetUserAuthInfo(Handle, SnId, SnQid, SnAuthToken);

    public void AddTargetingParameter(TargetingParameter parameter) => NativeInterface.AddTargetingParameter(Handle, parameter);

    public void RemoveTargetingParameter(string? key) => NativeInterface.RemoveTargetingParameter(Handle, key);

    public void RemoveTargetingParameters() => NativeInterface.RemoveTargetingParameters(Handle);
}

public readonly struct TargetingParameter(string? k, string? v)
{
    public readonly string? key = k;
    public readonly string? value = v;
}
