/*
 * Plays a visit to the map as a chain of steps, each an action and the seconds it lasts. Build
 * writes progress, unlocks and shop state straight into the counters, and only then opens the map.
 * The Tap overloads then find a HUD element or a popup button and pass its object to one finger.
 * Each step starts from the screen that the one before left, so their order matters.
 */
using Tallowmere.HUD;
using Tallowmere.Levels;
using Tallowmere.Rules.Runtime;
using Tallowmere.Util;
using Vessel;

namespace VisualTests.Levels;

/// <summary>A player on the map collects the daily reward and those of quests, and buys something in the shop, all by simulated touches.</summary>
public sealed class RewardsAndShop() : MapScene("e_event_tallowmere")
{
    Finger finger = null!;

    protected override void Build()
    {
        finger = Finger.In(Scene);
        var counters = GameState.GetGameState();
        // Gives the first three levels the counters they have once completed, to match the three
        // wins passed to Open.
        foreach (var id in Chapter.levelList!.Take(3))
            foreach (var (counter, value) in Levelset.GetLevelByName(id)!.CompletionCounters) counters.setCounter(counter, value);
        var player = App.Context.Player!;
        foreach (var item in new[] { "coin", "hint" }) player.SetCounter($"unlock_e_item_{item}", 1);
        foreach (var shelf in player.Shop.Shelves) shelf.RefreshAt = TimeStamp.Zero;
        player.Shop.Update();
        Open(won: 3);

        Step("the map", () => { }, 4);
        Step("the daily reward", () => Tap<LoginRewardHUDIcon>(), 1.5);
        Step("daily reward collected", () => Tap("Collect"), .9);
        Step("the reward has arrived", () => { }, 5.5);
        Step("back on the map", () => Tap("Close"), 1);
        Step("a quest is done", () =>
        {
            // Sets the counter that the first quest watches to its full target, instead of playing
            // for it.
            var target = player.Quests.Quests[0].Target;
            counters.setCounter(target.Subject!, target.Amount);
        }, .5);
        Step("the quests", () => Tap<QuestHUDIcon>(), 1.5);
        Step("all quests collected", () => Tap("All"), .9);
        Step("quests closed", () => Tap("Close"), 6);
        // Only a counter with a plus will do. First throws if there is none, so the step can't tap
        // the wrong thing unnoticed.
        Step("the shop, opened by a counter", () => Tap(App.UIManager.Hud!.Object.GetAllBelow<HudCounter>().First(static counter => counter._plus is not null).Object), 1.5);
        Step("something is bought", () => Tap("Buy"), .7);
        Step("shop closed", () => Tap("Back"), 1.5);
        Step("the shop, opened by its button", () => Tap<ShopHUDIcon>(), 1.5);
    }

    void Tap<T>() where T : HudElement => Tap(Scene.Find<T>()!.Object);

    /// <summary>Taps the first visible button with this name in the open popup.</summary>
    void Tap(string button) => Tap(App.UIManager.ModalViewport!.Object.FindButton(button).Object);

    void Tap(SceneObject item) => finger.Tap(item);
}
