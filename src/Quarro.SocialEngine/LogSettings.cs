using Vessel;

namespace Quarro.SocialEngine.Core;

/// <summary>How log records go to the maker. Made by its <see cref="Builder"/>.</summary>
public sealed class LogSettings
{
    /// <summary>The folder in which they wait.</summary>
    public string? StoragePath { get; private init; }

    public sealed class Builder
    {
        public string? StoragePath = Device.DataPath;

        public LogSettings Build() => new() { StoragePath = StoragePath };
    }
}
