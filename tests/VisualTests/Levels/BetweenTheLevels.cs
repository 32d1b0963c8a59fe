using Tallowmere.HUD;
using Tallowmere.Levels;
using Tallowmere.Rules.Runtime;
using Tallowmere.Util;
using Vessel;

namespace VisualTests.Levels;

/// <summary>What a player does on the map who has won the first levels: collects the day's reward and a quest, and spends it. All of it with the pointer.</summary>
public sealed class BetweenTheLevels() : MapScene("e_event_tallowmere")
{
    Finger finger = null!;

    protected override void Build()
    {
        finger = Finger.In(Scene);
        var counters = GameState.GetGameState();
        foreach (var id in Chapter.levelList!.Take(3))
            foreach (var (counter, value) in Levelset.GetLevelByName(id)!.CompletionCounters) counters.setCounter(counter, value);
        var player = App.Context.Player!;
        foreach (var item in new[] { "coin", "hint" }) player.SetCounter($"unlock_e_item_{item}", 1);
        foreach (var shelf in player.Shop.Shelves) shelf.RefreshAt = TimeStamp.Zero;
        player.Shop.Update();
        Open(won: 3);

        Step("the map", () => { }, 4);
        Step("the day's reward", () => Tap<LoginRewardHUDIcon>(), 1.5);
        Step("is collected", () => Tap("Collect"), .9);
        Step("and flies home", () => { }, 5.5);
        Step("back", () => Tap("Close"), 1);
        Step("a quest is done", () =>
        {
            var target = player.Quests.Quests[0].Target;
            counters.setCounter(target.Subject!, target.Amount);
        }, .5);
        Step("the quests", () => Tap<QuestHUDIcon>(), 1.5);
        Step("all collected", () => Tap("All"), .9);
        Step("back again", () => Tap("Close"), 6);
        Step("the purse leads to the shop", () => Tap(App.UIManager.Hud!.Object.GetAllBelow<HudCounter>().First(static counter => counter._plus is not null).Object), 1.5);
        Step("something is bought", () => Tap("Buy"), .7);
        Step("home", () => Tap("Back"), 1.5);
        Step("the shop's own button", () => Tap<ShopHUDIcon>(), 1.5);
    }

    void Tap<T>() where T : HudElement => Tap(Scene.Find<T>()!.Object);

    /// <summary>Taps a button of the popup that is open, the first that is seen.</summary>
    void Tap(string button) => Tap(App.UIManager.ModalViewport!.Object.FindButton(button).Object);

    void Tap(SceneObject item) => finger.Tap(item);
}
