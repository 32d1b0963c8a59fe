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

    /// <summary>The value has not been read yet.</summary>
    NoValue,
}

public enum FormFactor
{
    Unknown,
    Tablet,
    Phone,
    Desktop,

    /// <summary>The value has not been read yet.</summary>
    NoValue,
}

public enum TriState { False, True, Unknown }

/// <summary>The number that identifies the type of client to the services.</summary>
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

    /// <summary>The value has not been read yet.</summary>
    NoValue = 464,
}
