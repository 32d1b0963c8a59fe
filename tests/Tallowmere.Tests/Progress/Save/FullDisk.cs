using Quarro.Core.Util;

namespace Tallowmere.Tests.Progress.Save;

/// <summary>Preferences whose file is not written until <see cref="HasRoom"/> is set.</summary>
sealed class FullDisk : InMemoryPreferences
{
    public bool HasRoom { get; set; }

    public override void Save()
    {
        if (HasRoom) base.Save();
    }
}
