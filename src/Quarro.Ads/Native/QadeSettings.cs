using Quarro.Core.QLogger;

namespace Quarro.Ads.Engine;

/// <summary>The settings with which the game uses the ad engine.</summary>
public sealed class QadeSettings(string? appId, AdsRunner.QAPEnvironment environment, string? mediator)
{
    public string? Mediator => mediator;
    public AdsRunner.QAPEnvironment Environment => environment;
    public string? AppId => appId;

    public sealed class Builder(string? appId, AdsRunner.QAPEnvironment environment, string? mediator)
    {
        public string? Mediator = mediator;
        public AdsRunner.QAPEnvironment Environment = environment;
        public string? AppId = appId;

        /// <summary>Creates the settings without validating them.</summary>
        public QadeSettings Build()
        {
            Log<Builder>.Trace("Building the QadeSettings");
            return new(AppId, Environment, Mediator);
        }
    }
}
