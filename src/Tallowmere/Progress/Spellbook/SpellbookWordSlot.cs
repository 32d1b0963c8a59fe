/*
 * Shows one word of the spellbook as a row, with its colour, check mark and effect for a new find.
 * Either Setup must run before the other methods, since it supplies the app manager they use.
 * Whether a word is found or still unseen is kept in the counters of WordCollectionManager, not
 * here.
 */
using Tallowmere.App;
using Tallowmere.UI.Elements;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.Progress.Spellbook;

/// <summary>A word in the spellbook, found or not.</summary>
public sealed class SpellbookWordSlot : Component
{
    const float SecondsUntilEffect = .6f;

    public Text? Text;
    public SceneObject? Checkmark, WordCompletePFX;

    /// <summary>The button that marks the word as found, for developers.</summary>
    public SceneObject? DebugCompleteWordBtn;

    /// <summary>
    /// The page stays empty in the pocket edition, whose Setup gets none.
    /// </summary>
    string word = "", page = "";
    AppManager appManager = null!;

    public void Setup(AppManager appManager, SpellbookController controller, string page, string word, bool complete)
    {
        (this.appManager, this.page) = (appManager, page);
        Show(word, complete, complete ? controller.FoundColor : controller.NotFoundColor);
        UIUtils.SafeSetActive(DebugCompleteWordBtn, !complete && !appManager.UIManager.DebugUIDisabled);
    }

    public void Setup(AppManager appManager, SpellbookLiteController controller, string word, bool complete)
    {
        this.appManager = appManager;
        Show(word, complete, complete ? controller.FoundColor : controller.NotFoundColor);
        // Stays hidden here because DebugCompleteWord needs a page id.
        UIUtils.SafeSetActive(DebugCompleteWordBtn, false);
    }

    /// <summary>
    /// The colour is passed in because each controller has its own pair.
    /// </summary>
    void Show(string word, bool complete, Color color)
    {
        this.word = word;
        UIUtils.SafeSetText(Text, word.ToUpperInvariant());
        if (Text.Exists()) Text.Tint = color;
        UIUtils.SafeSetActive(Checkmark, complete);
    }

    /// <summary>
    /// Returns the word as it was given, not in the capitals on display.
    /// </summary>
    public string GetWord() => word;

    /// <summary>Plays the effect for a new word, if the word was found since the player last saw it.</summary>
    public void TryAnimateWord(string id, string word)
    {
        if (!WordCompletePFX.Exists() || appManager.WordCollectionManager.GetWordUnseen(id, word) != 1) return;
        Tweens.Later(this, SecondsUntilEffect, () => WordCompletePFX.SetActive(true));
        // Cleared at once rather than after the delay, so a second call within those .6 seconds
        // does not start the effect again.
        appManager.WordCollectionManager.SetWordUnseen(id, word, 0);
    }

    public void DebugCompleteWord()
    {
        // The context has no level, so the word is marked but nothing is reported to analytics.
        appManager.WordCollectionManager.TryMarkWordComplete(page, new() { Word = word });
        appManager.UIManager.SpellbookController.OrNull()?.RenderPage(null);
    }
}
