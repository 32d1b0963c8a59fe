using Tallowmere.Progress.Config;
using Tallowmere.Progress.Items;
using Tallowmere.UI.Elements;

namespace Tallowmere.Progress;

/// <summary>Celebrates a new level of experience.</summary>
public abstract class LevelUpController : Popup
{
    public abstract void Open(ItemArray rewards, ExperienceLevelData newLevel);
}
