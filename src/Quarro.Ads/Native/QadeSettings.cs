using Quarro.Core.QLogger;

namespace Quarro.Ads.Engine;

/// <summary>How the game is known to those who advertise in it.</summary>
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

        /// <summary>Always gives settings, whatever is missing in them.</summary>
        public QadeSettings Build()
        {
            Log<Builder>.Trace("Building the QadeSettings");
            return new(AppId, Environment, Mediator);
        }
    }
}
