/*
 * Shows the popups that celebrate progress, then the profile under several names and portraits.
 * The popups go through Open, which remembers the last one and closes it before the next. The
 * profile is opened by a click on the experience counter instead, and is then updated through the
 * player's data.
 */
using Tallowmere.HUD;
using Tallowmere.Progress;
using Tallowmere.Progress.Items;
using Tallowmere.Progress.Profile;
using Tallowmere.UI.Elements;

namespace VisualTests.Shell;

/// <summary>The popups for a new experience level and a new power-up, and the player's profile with each portrait.</summary>
public sealed class Celebrations : ShellScene
{
    Popup? shown;

    protected override void Build()
    {
        Step("a new experience level", () => Open<LevelUpController>("LevelUpDialog").Open(Rewards(("e_item_coin", 100), ("e_item_hint", 2), ("e_item_gem", 10)), new() { Number = 13 }), .45);
        Step("confetti", () => { }, 4);
        Step("a new power-up", () => Open<UnlockItemController>("UnlockItemDialog").Open(ModelDatabase.GetModel<Item>("e_item_big_bomb")!), 1.2);
        Step("a power-up that the shop sells now", () => Open<UnlockItemController>("UnlockItemDialog").Open(ModelDatabase.GetModel<Item>("e_item_hint")!), 1.2);
        Step("the profile", () =>
        {
            shown!.CloseImmediate();
            Me("witch", "Maud Wickett");
            Scene.Find<XpHudCounter>()!.Object.Get<UIButton>()!.Click();
        }, 1.2);
        Step("another name", () => Me("witch", "Agnes Thimbleworth").MarkChanged(), .2);
        // Each pass has its own variable, so every step keeps its own name even though the actions
        // run later.
        foreach (var who in new[] { "owl", "fox", "ghost", "baker", "lamplighter", "chandler", "apprentice" })
            Step(who, () => Me(who, $"The {who}").MarkChanged(), 1);
    }

    /// <summary>
    /// Changes the player's own profile and returns it, so that a caller can announce the change
    /// with MarkChanged. The step that opens the profile sets the values beforehand and needs no
    /// announcement.
    /// </summary>
    PlayerProfile Me(string icon, string name)
    {
        var profile = App.Context.Player!.Profile!;
        (profile.PlayerIcon, profile.PlayerName) = (icon, name);
        return profile;
    }

    T Open<T>(string path) where T : Popup
    {
        // Nothing is open the first time, hence the null check.
        shown?.CloseImmediate();
        var popup = UI.OpenPopupPrefab<T>("Prefabs/UICommon/Dialogs/" + path)!;
        shown = popup;
        return popup;
    }

    static ItemArray Rewards(params (string Id, int Amount)[] items)
    {
        var rewards = new ItemArray();
        foreach (var (id, amount) in items) rewards.Add(new(ModelDatabase.GetModel<Item>(id), amount));
        return rewards;
    }
}
