/*
 * Prepares three spellbook pages with different shares of found words, then leafs through the book
 * and opens its small version in a level. The words are marked before the first step, because the
 * book is opened on that state. Later steps close the book, change the state or the window, and
 * open it again.
 */
using Tallowmere.Levels;
using Tallowmere.Progress;
using Tallowmere.Progress.Spellbook;
using Tallowmere.Rules.Runtime;
using VisualTests.Levels;
using VisualTests.Shell;

namespace VisualTests.Progress;

/// <summary>The spellbook: a page with a new word, a page that was just completed, and the small spellbook in a level.</summary>
public sealed class SpellbookPages : ShellScene
{
    /// <summary>
    /// Found is the share of a page's words that are marked as found, from 0 for none to 1 for all.
    /// </summary>
    static readonly (string Id, double Found)[] pages = [("e_page_lights", .6), ("e_page_woods", 0), ("e_page_kitchen", 1)];

    SpellbookController Book => UI.SpellbookController!;

    protected override void Build()
    {
        var manager = App.WordCollectionManager;
        GameState.GetGameState().setCounter("system.e_hud_spellbook_lite_hud_element_unlocked", 1);
        foreach (var (id, found) in pages)
        {
            var words = WordsOf(id);
            manager.SetPageCollected(id, 1);
            // The cast drops the fraction: of 7 words at .6, 4.2 becomes 4.
            foreach (var word in words.Take((int)(words.Count * found))) manager.TryMarkWordComplete(id, new() { Word = word });
            // Clears the unseen mark of each word after the marking, so that only the word set
            // below the loop is new.
            foreach (var word in words) manager.SetWordUnseen(id, word, 0);
        }
        manager.SetWordUnseen("e_page_lights", WordsOf("e_page_lights")[1], 1);

        Step("open", () => UI.OpenSpellbookPopup(), .5);
        Step("a new word", () => { }, 1.5);
        Step("the new word is no longer highlighted", () => { }, 3);
        Step("next page", () => Book.OnRightArrow(), .3);
        Step("a completed page", () =>
        {
            Book.CloseImmediate();
            manager.SetWordUnseen("e_page_kitchen", WordsOf("e_page_kitchen")[0], 1);
            UI.OpenSpellbookPopup();
        }, 2.2);
        Step("the last page", () => { Book.OnRightArrow(); Book.OnRightArrow(); }, .3);
        Step("in a wide window", () => Scene.ScreenSize = new(1920, 1080), .3);
        Step("in a level", () =>
        {
            // Returns to the high format, since the step before left the window wide.
            Scene.ScreenSize = new(1080, 1920);
            Book.CloseImmediate();
            var chapter = GameEventManager.GetEventByETID("e_event_tallowmere")!;
            App.SetupEvent(chapter);
            App.TryStartLevel(Levelset.GetLevelByName(chapter.levelList![1])!);
        }, 1.5);
        Step("the small spellbook", () => new LevelTouches(Scene).Press("e_hud_spellbook_lite"), .8);
        Step("closed again", () => UI.SpellbookLiteController!.Close(), .3);
    }

    /// <summary>
    /// A missing page throws here, with its name, instead of failing later on an empty list.
    /// </summary>
    static List<string> WordsOf(string page) => ModelDatabase.TryGetModel<WordCollectionPageData>(page, out var known) ? known!.Words! : throw new InvalidOperationException($"There is no {page}.");
}
