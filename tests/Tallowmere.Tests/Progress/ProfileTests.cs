/*
 * Opens the dialogs for the profile, a new level and an unlocked item from their prefabs, and
 * compares their texts, pictures and analytics events with the data passed to Open. The dialogs
 * are driven directly, without playing up to the moment at which the game would show them. Changes
 * of a profile reach its popup through events, so those checks let a few frames run first. The
 * events sent are collected in counts, which some tests clear to look at a single step.
 */
using Tallowmere.App;
using Tallowmere.Progress;
using Tallowmere.Progress.Items;
using Tallowmere.Progress.Profile;
using Tallowmere.Tests.App.Tutorial;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Pictures;

namespace Tallowmere.Tests.Progress;

/// <summary>Tests the popups for the player's profile, for a new experience level, and for an unlocked item.</summary>
public class ProfileTests : TutorialTest
{
    readonly SentCounts counts = new();

    public ProfileTests()
    {
        AppManager.data = counts.Data;
        Townsfolk.AddPictures(PlayerProfile.IconFolder);
    }

    /// <summary>
    /// The path is relative to the folder of the dialogs.
    /// </summary>
    T Open<T>(string path) where T : Popup => App.UIManager.OpenPopupPrefab<T>("Prefabs/UICommon/Dialogs/" + path)!;

    // ---- The profile ----

    [Fact]
    public void The_profile_popup_shows_changes_of_its_own_profile_at_once()
    {
        ModelDatabase.AddModel(new ProfileConfigData { ModelId = "e_profile", Names1 = ["Maud "], Names2 = ["Wick"], Names3 = ["ett"] });
        var popup = Open<ProfilePopupController>("ProfileDialog");
        var (own, neighbour) = (Player.Profile!, new PlayerProfile { PlayerName = "Hoot" });
        (own.PlayerName, own.PlayerIcon) = ("<b>Pip</b>", "owl");
        popup.Open(own);
        // The tags in the name have to appear as plain text, because players must not be able to
        // format it.
        Assert.Equal(("<b>Pip</b>", false, Townsfolk.Portrait("owl")), (popup._nameText.Content, popup._nameText.ReadsTags, popup._profileIcon._icon!.Sprite));

        own.PlayerIcon = "";
        // An event of another profile must not bring its name, "Hoot", into this popup.
        neighbour.MarkChanged();
        Frames(2);
        Assert.Equal("<b>Pip</b>", popup._nameText.Content);
        popup._randomButtonContainer!.Get<UIButton>()!.Click();
        Frames(2);
        // Each list of names has one entry, so the random name is fixed: "Maud " + "Wick" + "ett".
        // The icon is hidden because its id is empty.
        Assert.Equal(("Maud Wickett", false), (popup._nameText.Content, popup._profileIcon._icon.Object.IsActiveSelf));

        popup.OnCloseClicked();
        // The popup needs some frames to close before it is destroyed.
        Frames(60);
        own.MarkChanged();   // the closed popup must not handle this event
        Frames(2);
        Assert.True(popup.IsDestroyed);
        Assert.Equal(["profile 1 profile_refresh,<b>Pip</b>,Maud Wickett", "profile 1 profile_close"], counts.Sent.Where(static sent => sent.StartsWith("profile", StringComparison.Ordinal)));
    }

    // ---- A new level ----

    [Fact]
    public void A_new_level_is_shown_with_its_rewards_which_are_reported()
    {
        var popup = Open<LevelUpController>("LevelUpDialog");
        popup.Open(Rewards(5), new() { Number = 12, RequiredExperience = 900 });
        // The same popup is opened again with fewer rewards. The five entries of the first time
        // stay in the row, and the two that are not needed are hidden.
        popup.Open(Rewards(3), new() { Number = 13, RequiredExperience = 1000 });
        var row = popup._rewardPrefab.Transform.Parent!;
        Assert.Equal("Level <color=#FFAE00>13</color>!", popup._levelText.Content);
        Assert.Equal((6, 3), (row.ChildCount, Enumerable.Range(0, row.ChildCount).Count(i => row.Child(i).Object.IsActiveSelf)));   // one of the six is the template

        counts.Sent.Clear();
        popup.Open(Rewards(2), new() { Number = 14, RequiredExperience = 1200 });
        popup.Open(Rewards(0), new() { Number = 15, RequiredExperience = 1500 });
        popup.Open(null, new() { Number = 16, RequiredExperience = 2000 });
        // Each reward sends one event with its amount. An empty list, as for level 15, sends none,
        // whereas null, as for level 16, sends one event with the amount 0 and no item.
        Assert.Equal(["game 1 level_up,e_0,14,1200", "game 2 level_up,e_1,14,1200", "game 0 level_up,,16,2000"], counts.Sent);
    }

    /// <summary>
    /// The amounts rise with the index: one of e_0, two of e_1, and so on.
    /// </summary>
    static ItemArray Rewards(int count)
    {
        var rewards = new ItemArray();
        for (var i = 0; i < count; i++) rewards.Add(new(new() { ModelId = $"e_{i}" }, i + 1));
        return rewards;
    }

    // ---- An unlocked item ----

    public static TheoryData<Item, string, bool> UnlockedItems => new()
    {
        { new PowerupItem { ModelId = "e_bag", Icon = "Icons/swap-bag" }, "Power Up Unlocked!", true },
        { new ChestItem { ModelId = "e_chest" }, "Item Unlocked!", false },
    };

    /// <summary>
    /// The cases hold Item objects, which the test runner is told not to list one by one before the
    /// run.
    /// </summary>
    [Theory, MemberData(nameof(UnlockedItems), DisableDiscoveryEnumeration = true)]
    public void An_unlocked_item_is_shown_with_its_kind_name_and_picture(Item item, string title, bool hasPicture)
    {
        var popup = Open<UnlockItemController>("UnlockItemDialog");
        popup.Open(item);
        // The chest has no icon, so its image has to be turned off instead of showing an old or
        // blank picture.
        Assert.Equal((title, item.ModelId + "_friendly_name", hasPicture), (popup._title.Content, popup._itemName.Content, popup._itemIcon.Enabled));
    }
}
