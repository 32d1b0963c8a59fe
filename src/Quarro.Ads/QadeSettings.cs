namespace Quarro.Ads.Engine;

/// <summary>How the game is known to those who advertise in it.</summary>
public sealed class QadeSettings(string? appId, AdsRunner.QAPEnvironment environment, string? mediator)
{
    public string? Mediator => mediator;
    public AdsRunner.QAPEnvironment Environment => environment;
    public string? AppId => appId;
}

/// <summary>The running ad library.</summary>
public abstract class AdsRunner
{
    /// <summary>The libraries that can be behind it.</summary>
    public enum SDK { qade, mopub }

    public enum QAPEnvironment { staging, production }
}
