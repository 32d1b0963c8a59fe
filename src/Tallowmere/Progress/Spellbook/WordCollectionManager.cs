using Tallowmere.App;

namespace Tallowmere.Progress.Spellbook;

/// <summary>Writes the words that the player has spelled into their spellbook.</summary>
public abstract class WordCollectionManager : BaseManager
{
    public abstract void RegisterWord(WordContext context);
}
