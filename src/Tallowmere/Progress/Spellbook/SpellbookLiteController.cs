using Tallowmere.UI.Elements;

namespace Tallowmere.Progress.Spellbook;

/// <summary>The spellbook as it can be opened during a level.</summary>
public abstract class SpellbookLiteController : UIElement
{
    /// <summary>Lists the words as they are now.</summary>
    public abstract void Setup();
}
