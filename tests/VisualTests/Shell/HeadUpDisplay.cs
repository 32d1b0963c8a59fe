/*
 * Fills the head-up display with buttons and counters, then shows it sliding, with badges, and
 * with rewards flying to it. Furnish creates the player's items and the buttons before Build lists
 * the steps. Own adds items quietly, while Win also shows them on the screen. Several steps do
 * nothing but let a movement go on, so their times depend on the steps before them.
 */
using Tallowmere.App;
using Tallowmere.HUD;
using Tallowmere.Progress;
using Tallowmere.Progress.Items;
using Tallowmere.UI.Elements;
using Vessel;

namespace VisualTests.Shell;

/// <summary>The head-up display, and rewards that fly to its counters.</summary>
public sealed class HeadUpDisplay : ShellScene
{
    static readonly (string Name, HudPosition Position)[] buttons =
    [
        ("ChapterSelect", HudPosition.LeftMiddle), ("LoginReward", HudPosition.LeftMiddle), ("Shop", HudPosition.RightMiddle), ("Quests", HudPosition.RightMiddle),
        ("Spellbook", HudPosition.RightMiddle), ("Settings", HudPosition.TopRight),
    ];

    protected override void Furnish()
    {
        // The base method starts the game. Own and UI need it, so it has to run first.
        base.Furnish();
        Own("e_item_coin", 1240);
        Own("e_item_gem", 38);
        Own("e_item_experience", 12);   // not enough for a new experience level

        // The buttons' popups are not opened here, so an empty object stands in for each template
        // that is not already known.
        foreach (var path in new[] { HudIconTemplates.Shop, HudIconTemplates.Quests, HudIconTemplates.LoginReward, HudIconTemplates.Spellbook })
            if (Templates.Find(path) is null) Templates.Add(path, static () => new("Dialog"));
        foreach (var (name, position) in buttons) UI.Hud!.CreateHudButton(Templates.Find($"Prefabs/HUD/{name}")!, "", new() { HudPosition = position })!.SetActive(true);
    }

    protected override void Build()
    {
        Step("sliding in", () => UI.Hud!.SetHudVisibility((HudVisibilityOptions)7), .3);
        Step("shown", () => { }, 1);
        Step("badges", () =>
        {
            // The filter looks at the badge's parent, so a hidden badge on an active button counts
            // too. Zip stops at the shorter side: the first two badges get "!" and "2", and
            // further ones are left alone.
            foreach (var (badge, text) in UI.Hud!.Object.GetAllBelow<UINotifIcon>().Where(static badge => badge.Object.Parent!.IsActive).Zip(["!", "2"])) badge.Toggle(true, text);
            // Here the badge itself must be active, and First throws if there is none.
            UI.Hud.Object.GetAllBelow<UITimeNotifIcon>().First(static badge => badge.Object.IsActive).RenderTimer(AppManager.NowTimeStamp + new TimeSpan(3, 12, 30));
        });
        Step("a badge swells", () => { }, 4.15);
        Step("rewards appear", () => Win(("e_item_coin", 100), ("e_item_gem", 3)), .7);
        Step("rewards lie on the screen", () => { }, 1.6);
        Step("the first icons start", () => { }, .7);
        Step("icons fly", () => { }, .4);
        Step("the first icons arrive", () => { }, .6);
        Step("all icons have arrived", () => { }, 4);
        Step("more rewards", () => Win(("e_item_coin", 12)), 3.7);
        Step("sliding out", () => UI.Hud!.SetHudVisibility(0), .12);
        Step("hidden", () => { }, 1);
        Step("in a wide window", () =>
        {
            Scene.ScreenSize = new(1920, 1080);
            UI.Hud!.SetHudVisibility((HudVisibilityOptions)7);
        }, 1);
    }

    void Own(string item, int amount) => App.Context.Player!.Inventory.AddItem(Find<Item>(item), amount);

    void Win(params (string Item, int Amount)[] rewards)
    {
        var items = new ItemArray(rewards.Select(static reward => new ItemAmount(Find<Item>(reward.Item), reward.Amount)));
        // The icons are placed on the screen before the same items are added to the inventory.
        App.CollectibleManager.PopItemsRandom(items, default, 0);
        App.Context.Player!.Inventory.AddItems(items);
    }

    /// <summary>
    /// Looks up game data by its id, unlike the inherited Find, which looks for objects in the
    /// scene. An unknown id throws.
    /// </summary>
    static T Find<T>(string id) where T : class => ModelDatabase.GetModel<T>(id) ?? throw new InvalidOperationException($"There is no {id}.");
}
