namespace Quarro.Core.Platform;

public enum Platform
{
    iOS,
    Android,
    Amazon,
    Windows,
    Web,
    Editor,
    Unknown,

    /// <summary>Not asked for yet.</summary>
    NoValue,
}

public enum FormFactor
{
    Unknown,
    Tablet,
    Phone,
    Desktop,

    /// <summary>Not asked for yet.</summary>
    NoValue,
}

public enum TriState { False, True, Unknown }

/// <summary>The number by which services know the kind of client.</summary>
public enum ClientId
{
    Unknown = -1,
    Web = 1,
    iPhone = 2,
    AndroidPhone = 3,
    AndroidTablet = 13,
    Kindle = 24,
    iPad = 25,
    WP8 = 26,
    Metro = 27,
    PC = 273,
    MAC = 274,
    DotNetCore = 348,
    WebGLFacebook = 438,

    /// <summary>Not asked for yet.</summary>
    NoValue = 464,
}
