/*
 * Walks through a level, its win, the map and the popups in one tall window. Furnish sets the
 * window size, items and unlock counters, and Build then shows one screen per step. The steps
 * share one running app, so most popup steps first call Close to clear what the step before left
 * open. The map steps need the win before them, and the last step leaves the map again.
 */
using Tallowmere.App;
using Tallowmere.HUD;
using Tallowmere.Levels.Map;
using Tallowmere.Levels.Play;
using Tallowmere.Progress.LoginReward;
using Tallowmere.Progress.Quests;
using Tallowmere.Progress.Shop;
using Tallowmere.UI.Elements;

namespace VisualTests.Levels;

/// <summary>The main screens in a window of 9:20: the area above the board grows, and only popups are in the middle.</summary>
public sealed class TallWindowScreens() : MomentScene("e_level_102", Words)
{
    static AppManager App => AppManager.singleton;

    static UIManager UI => App.UIManager;

    protected override void Furnish()
    {
        // The size is set before the base class furnishes the level, so the level is laid out for
        // 1080 by 2400 from the start.
        Scene.ScreenSize = new(1080, 2400);
        base.Furnish();
        BeginWith("e_item_hint", "e_item_tile_score_multiplier");
        foreach (var id in new[] { "shop", "quests", "chapter_select", "spellbook", "settings", "login_reward", "spellbook_lite" }) State.setCounter($"system.e_hud_{id}_hud_element_unlocked", 1);
        foreach (var id in new[] { "e_item_hint", "e_item_coin", "e_item_chest_parcel", "e_item_chest_lantern", "e_item_chest_trunk" }) State.setCounter($"system.unlock_{id}", 1);
        App.Context.Player!.Quests.UpdateQuests(false);
    }

    protected override void Build()
    {
        Step("level", () => UI.Hud!.Refresh(), 1.2);
        Step("word selected", () => Drag(lifts: true, Find("FLAMES")), 1);
        // 300 ms are 18 frames. Less one for the action and 2.5 for the step itself, that leaves
        // 14.5 frames, about 0.24 s of waiting.
        Begin("a word above the board", 300, () => Press("Spell"));
        Step("a short text above the board", () => PressHelper(3), .9);
        Step("won", () => Engine.DebugGameOverWin(3), 6);
        Step("back on the map", () =>
        {
            // The win popup and the level screen are closed by hand before the game starts again
            // without a level.
            Scene.Find<GameOverController>()!.CloseImmediate();
            UI.GameScreenController!.CloseImmediate();
            App.StartGame(App.CurrentGameEvent!, null);
        }, 4);
        Step("map", () =>
        {
            // Closing one popup can bring up the next, so the loop runs a frame after each round
            // and looks again.
            while (UI.PopupsOpen)   // one celebration after the other
            {
                Close();
                Frame();
            }
        }, 4);
        Step("popup about a level", () => UI.LevelMenuController!.Object.GetBelow<NodeMapGenerator>()!.FindNode(1)!.Button!.OnClick(), 1.2);
        Popup<ShopController>("shop", HudIconTemplates.Shop);
        Step("quests", () =>
        {
            Close();
            UI.OpenPopupPrefab<QuestController>(HudIconTemplates.Quests)!.Open();
        }, 1.5);
        Step("daily reward", () =>
        {
            Close();
            UI.OpenPopupPrefab<LoginRewardController>(HudIconTemplates.LoginReward)!.Open();
        }, 1.5);
        Step("spellbook", () => { Close(); App.WordCollectionManager.SetPageCollected("e_page_lights", 1); UI.OpenSpellbookPopup(); }, 1.5);
        Step("settings", () => { Close(); UI.OpenSettingsModal(); }, 1.2);
        Step("story", () => { Close(); UI.OpenNarrativeDialog("e_story_tallowmere_start", ""); }, 3);
        Step("chapters", () =>
        {
            // Story and map are closed through their own controllers, as Close only reaches popups
            // below the modal viewport.
            UI.NarrativeController!.CloseImmediate();
            UI.LevelMenuController!.CloseImmediate();
            UI.OpenDialog(UI.EventCoordinationController)!.CreateEventPages();
        }, 1.5);
    }

    void Popup<T>(string name, string template) where T : Popup => Step(name, () =>
    {
        Close();
        UI.OpenPopupPrefab<T>(template)!.Open();
    }, 1.5);

    void Close()
    {
        // ToArray takes a copy first, because closing a popup can change the tree that is being
        // searched.
        foreach (var popup in UI.ModalViewport!.Object.GetAllBelow<Popup>().ToArray()) popup.CloseImmediate();
    }
}
