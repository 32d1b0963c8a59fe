/*
 * Assembles the level popup as a tree of scene objects in code and hands the parts that change to
 * LevelInfoController. LevelInfo creates the sheet, lets the helpers add their parts and store
 * them in the controller's fields, and finally groups the finished parts by LevelState in a
 * StateSwitch. Most texts start empty because the controller's Setup fills them for a level. Parts
 * that replace one another are built at the same position, so switching states does not move the
 * layout.
 */
using Tallowmere.App.Tutorial;
using Tallowmere.Levels.Play;
using Tallowmere.Levels.Story;
using Tallowmere.UI;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Motion;
using Tallowmere.UI.Pictures;
using Tallowmere.UI.Popups;
using Tallowmere.UI.Widgets;
using Vessel;
using Vessel.Drawing;
using Vessel.UI;

namespace Tallowmere.Levels.Map;

/// <summary>Builds the popup that opens before a level: stars, rewards, score to reach, rules and the main button, from top to bottom.</summary>
static class LevelInfoTemplate
{
    public const string Path = "Prefabs/Levels/LevelInfo";

    /// <summary>
    /// Column is the distance between neighbouring stars and rewards, which puts them at x = -290,
    /// 0 and 290. RulesY and ButtonY are shared by cards and buttons that take each other's place.
    /// </summary>
    const float Column = 290, RulesY = -123, ButtonY = -543;

    [Template(Path)]
    static SceneObject LevelInfo()
    {
        var popup = PopupFrame.Popup<LevelInfoController>("LevelInfo", 960, 1330, out var sheet);
        popup.HudVisibility = HudVisibilityOptions.Top;
        sheet.Transform.AnchoredPosition = new(0, -35);
        popup._header = sheet.Ribbon("", 680);
        // Left to right, because the controller lights Stars[i] when the star count is above i:
        // two stars light the left and the middle one.
        popup.Stars = [Star(sheet, -1), Star(sheet, 0), Star(sheet, 1)];
        Rewards(sheet, popup);
        // Setup writes this text only for Unlocked and CanAfford, so it stays empty in the other
        // states.
        popup._threshold = sheet.Box("Threshold", 0, 41, 840, 60).ShowText("", Theme.Body, Theme.InkBrown);

        // This card hangs on the sheet and not in "Rules", so the state switch leaves it alone.
        // Only the right half gives way to the reason card.
        popup._timeGameModifier = Rule(sheet, "Time", -228, Color.Hex("#8f9ae8"), Color.Hex("#3f3f9a"));
        var rules = sheet.Fill("Rules");
        // A container of its own lets ShowCollectables hide the right rule while "Rules", which
        // also holds the collectables, stays visible.
        popup._depthContainer = rules.Fill("Depth");
        popup._depthGameModifier = Rule(popup._depthContainer, "Rule", 228, Theme.Lagoon, Theme.LagoonLow);
        (popup._timeText, popup._depthText) = (popup._timeGameModifier.CounterText, popup._depthGameModifier.CounterText);
        Collectables(rules, popup);
        var reason = Reason(sheet, popup);
        popup._dynamicContainer = sheet.Box("New", 0, -301, 760, 76);
        popup._dynamicText = popup._dynamicContainer.Chip("News", "", 0, 0, 760, "present", Marks.ChipOf(Theme.Sage, Theme.SageLow), Color.White, 76);

        var play = Focus(sheet.BigButton("Play", "Play", 0, ButtonY, 640, 196), "level_info_play_btn_unlocked");
        play.Object.Press(popup, nameof(popup.OnPlay)).Object.Add<EnterButton>();
        Shine.On(play.Object);
        var buy = Focus(sheet.PriceButton("Buy", 0, ButtonY, 640, 196, out popup.CostButtonLabel), "level_info_purchase_btn");
        buy.Object.Press(popup, nameof(popup.OnPurchase));
        // Setup opens this button itself, and only in the state CanAfford.
        buy.ChildAutoOpen = false;   // there is not always a price
        var locked = Focus(sheet.LockedButton("Locked", "Locked", 0, ButtonY, 640, 196), "level_info_play_btn_locked");
        (popup.PlayButton, popup.PurchaseButton, popup.LockedButton) = (play, buy, locked);
        // Setup selects a state by state.ToString(), so each name here has to equal its enum
        // member. CannotAfford uses the locked button, so the price button appears only when the
        // price can be paid.
        popup._stateSwitch = sheet.Add<StateSwitch>(s => s._states =
        [
            new(nameof(LevelState.Locked), reason, locked.Object),
            new(nameof(LevelState.LevelLocked), reason, locked.Object),
            new(nameof(LevelState.Unlocked), rules, play.Object),
            new(nameof(LevelState.CanAfford), rules, buy.Object),
            new(nameof(LevelState.CannotAfford), reason, locked.Object),
        ]);
        popup.CloseButton();
        return popup.Object;
    }

    /// <summary>Adds a star. The middle one is larger and higher, and the others are tilted towards it.</summary>
    static FeedbackStar Star(SceneObject sheet, int column)
    {
        var size = column == 0 ? 196 : 164;
        var star = sheet.Box("Star", column * Column, column == 0 ? 489 : 471, size, size);
        // The left star (column -1) gets an angle of 12, the middle one 0 and the right one -12.
        star.Transform.LocalAngle = -12 * column;
        return star.Add<FeedbackStar>(s => (s.Active, s.Inactive) = (star.Fill("Earned").Show(Things.Star), star.Fill("Stone").Show(Things.StoneStar)));
    }

    /// <summary>
    /// Builds two alternatives in the same area, of which ShowRewards shows at most one: the three
    /// slots, or the collected card once all three stars are earned. The card is 816 wide, just
    /// like the row: 2 × 290 between the outer centres plus one slot of 236.
    /// </summary>
    static void Rewards(SceneObject sheet, LevelInfoController popup)
    {
        var rewards = popup.RewardsContainer = sheet.Fill("Rewards");
        popup.RewardItems = [Reward(rewards, -1), Reward(rewards, 0), Reward(rewards, 1)];

        var collected = popup.RewardsCollectedContainer = sheet.Box("Collected", 0, 239, 816, 232).Show(Cards.Plain);
        collected.Box("Chest", -290, 8, 150, 150).Show(Sprite.At("Things/ChestOpen"));
        collected.Box("Seal", -212, 66, 68, 68).Show(Marks.Seal);
        popup.RewardsCollectedText = collected.Box("Words", 70, 0, 540, 180).ShowText("", Theme.Body, Theme.FaintBrown);
    }

    static LevelInfoRewardItem Reward(SceneObject rewards, int column)
    {
        var slot = rewards.Box("Reward", column * Column, 239, 236, 232);
        var card = slot.Fill("Card").Show(Cards.Plain);
        var label = card.Fill("What").Add<ItemIconLabel>();
        label._image = label.Object.Box("Icon", 0, 28, 124, 124).ForPicture();
        label._amount = label.Object.Box("Amount", 0, -70, 200, 60).ShowText("", 48, Theme.InkBrown);
        // The seal belongs to the slot and not to the card, so it stays opaque when
        // SetCompleteState fades the card's CanvasGroup.
        var seal = slot.Box("Seal", 94, 100, 68, 68).Show(Marks.Seal);
        // Starts hidden because SetCompleteState only ever switches it on.
        seal.SetActive(false);
        return slot.Add<LevelInfoRewardItem>(r => (r.Container, r.CanvasGroup, r.IconLabel, r.CollectedState) = (slot, card.Add<CanvasGroup>(), label, seal));
    }

    /// <summary>Adds the card for one of the two rules that are shown: an icon, a number and its unit.</summary>
    static GameModifier Rule(SceneObject parent, string name, float x, Color top, Color low)
    {
        var card = parent.Box(name, x, RulesY, 424, 164).Show(Cards.Plain);
        var glass = card.Box("Glass", -134, 4, 104, 108).Show(Art.Round(top, low));
        var icon = glass.Box("Icon", 0, 3, 60, 60).ForPicture();
        icon.Tint = Color.Hex("#fff4dc");
        var line = card.Box("Line", 63, 2, 266, 100);
        line.Add<HorizontalLayout>(static l => (l.Spacing, l.SizesChildren, l.Alignment) = (new(14, 0), true, Alignment.Center));
        // Number and unit have no size of their own, since the layout above sizes its children and
        // centres the pair.
        var count = line.Box("Number", 0, 0, 0, 0).ShowText("", 70, Theme.InkBrown, Theme.Serif);
        var unit = line.Box("Of what", 0, 0, 0, 0).ShowText("", 34, Theme.FaintBrown, weight: 700);
        (count.SmallestSize, unit.SmallestSize, count.Wraps, unit.Wraps) = (0, 0, false, false);
        return card.Add<GameModifier>(m => (m.Container, m.Icon, m.CounterText, m.LabelText) = (card, icon, count, unit));
    }

    static void Collectables(SceneObject rules, LevelInfoController popup)
    {
        // Has the position and size of the right rule card, which it replaces when the level has
        // collectables.
        var card = popup._collectablesContainer = rules.Box("Treasures", 228, RulesY, 424, 164).Show(Cards.Plain);
        var caption = card.Box("Words", 0, 36, 380, 50).ShowText("Dig these out", 32, Theme.FaintBrown, weight: 700);
        // Only the counter text is connected. The caption keeps its words unless the ruleset has a
        // "Collectables" entry.
        popup._collectablesGameModifier = caption.Object.Add<GameModifier>(m => m.CounterText = caption);

        // Has no parent, because it serves as the prefab of the list below and is not shown
        // itself.
        var label = new SceneObject("Treasure");
        label.Transform.Size = new(156, 70);
        var icon = label.Box("Icon", -46, 0, 64, 64).ForPicture();
        var amount = label.Box("Amount", 36, 0, 92, 60).ShowText("", Theme.Body, Theme.InkBrown);
        amount.Alignment = Alignment.Left;
        label.Add<ItemIconLabel>(l => (l._image, l._amount) = (icon, amount));
        var row = card.Box("Row", 0, -28, 400, 70);
        row.Add<HorizontalLayout>(static l => l.Spacing = new(4, 0));
        popup._collectableItemList = row.Add<PrefabListController>(l => l._prefab = label);

        popup._additionalCollectableItemsIndicator = card.Box("More", 196, -64, 62, 54).Show(Marks.ChipOf(Theme.Sage, Theme.SageLow));
        popup._additionalCollectableItemsIndicator.Fill("Plus").ShowText("+", Theme.Label, Color.White);
        popup._additionalCollectableItemsIndicator.SetActive(false);
        // Stays hidden until ShowCollectables finds drops, as it would otherwise cover the right
        // rule.
        card.SetActive(false);
    }

    /// <summary>
    /// Adds the card that explains why the level cannot be played. It is returned because LevelInfo
    /// lists it in three states, and it hangs on the sheet because "Rules" is not part of those
    /// states.
    /// </summary>
    static SceneObject Reason(SceneObject sheet, LevelInfoController popup)
    {
        var card = sheet.Box("Reason", 228, RulesY, 424, 164).Show(Cards.Plain);
        card.Icon("padlock", -152, 0, 72, Theme.FaintBrown);
        popup._requirementsText = card.Box("Words", 46, 0, 290, 130).ShowText("", Theme.Label, Theme.InkBrown);
        return card;
    }

    /// <summary>
    /// Setup registers the play and locked buttons with the FocusElementManager under these ids.
    /// </summary>
    static FocusElement Focus(SceneObject button, string id) => button.Add<FocusElement>(f => (f.ElementId, f.ForwardTouchEvents) = (id, false));
}
