using Quarro.Core.Util;

namespace Tallowmere.Tests.Progress.Save;

/// <summary>Preferences that cannot be written until there is room for them.</summary>
sealed class FullDisk : InMemoryPreferences
{
    public bool HasRoom { get; set; }

    public override void Save()
    {
        if (HasRoom) base.Save();
    }
}
