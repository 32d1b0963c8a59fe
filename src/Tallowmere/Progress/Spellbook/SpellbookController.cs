using Tallowmere.UI.Elements;

namespace Tallowmere.Progress.Spellbook;

/// <summary>The spellbook, to turn its pages.</summary>
public abstract class SpellbookController : Popup
{
    /// <summary>Celebrates what was completed since the page was last seen.</summary>
    public abstract void TryPlayPFX();
}
