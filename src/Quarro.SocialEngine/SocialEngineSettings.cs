using Quarro.Authentication;
using Quarro.Authentication.Facebook;
using Quarro.Core.ErrorHandling;
using Quarro.Qdk.Services.Parley;

namespace Quarro.SocialEngine.Core;

/// <summary>What the kit is built from. Made by its <see cref="Builder"/>.</summary>
public sealed class SocialEngineSettings
{
    /// <summary>The game's id at the maker's services.</summary>
    public string? AppId { get; private init; }

    public string? AppVersion { get; private init; }
    public CommonSettings? CommonSettings { get; private init; }
    public AuthenticationFlowSettings? AuthenticationFlow { get; private init; }

    /// <summary>Null for a game that sends no log records.</summary>
    public LogSettings? LogSettings { get; private init; }

    /// <summary>Null for a game without that way to sign in.</summary>
    public LoginChannelFacebookSettings? FacebookSettings { get; private init; }

    /// <summary>Null for a game without the real-time channel.</summary>
    public ParleySettings? ParleySettings { get; private init; }

    public sealed class Builder
    {
        public string? AppId, AppVersion;
        public CommonSettings? CommonSettings;
        public AuthenticationFlowSettings? AuthenticationFlow = new AuthenticationFlowSettings.Builder(new AuthenticationFlowCallbacksNoOp()).Build();
        public LogSettings? LogSettings = new LogSettings.Builder().Build();
        public LoginChannelFacebookSettings? FacebookSettings;
        public ParleySettings? ParleySettings = new ParleySettings.Builder().Build();

        public Builder(string AppId, string AppVersion)
        {
            var checks = new MultiPreconditions();
            checks.NotNull(AppId, "socialEngineId");
            checks.NotNull(AppVersion, "socialEngineVersion");
            if (checks.IsSuccessful) (this.AppId, this.AppVersion) = (AppId, AppVersion);
        }

        public SocialEngineSettings Build() => new()
        {
            AppId = AppId,
            AppVersion = AppVersion,
            CommonSettings = CommonSettings,
            AuthenticationFlow = AuthenticationFlow,
            LogSettings = LogSettings,
            FacebookSettings = FacebookSettings,
            ParleySettings = ParleySettings,
        };
    }
}
