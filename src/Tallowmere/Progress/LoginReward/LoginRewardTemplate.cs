/*
 * Builds two templates in code: the popup with the daily rewards, and the effect that plays when
 * one is collected. LoginRewardDialog wires its parts into LoginRewardController, with the door as
 * a finished card and the window as a prefab for the list. Both come from Day, which in turn uses
 * Reward as the prefab for the items on a card. Day names, items and states are set later by the
 * controllers' Setup methods. The effect from Collected stays idle until
 * LoginRewardCollectVFXController sets its trigger.
 */
using Tallowmere.HUD;
using Tallowmere.UI;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Motion;
using Tallowmere.UI.Pictures;
using Tallowmere.UI.Popups;
using Tallowmere.UI.Widgets;
using Tallowmere.Util.Effects;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;
using Vessel.UI;

namespace Tallowmere.Progress.LoginReward;

/// <summary>
/// Builds the popup with the daily rewards: a house with a window for each day, and the door for the last. Lights mark
/// the days that are collected, ready or next; shutters hide the others.
/// </summary>
static class LoginRewardTemplate
{
    public const string CollectEffect = "Prefabs/Effects/VFX_DailyReward_Integrated";

    /// <summary>
    /// Sets the grid's width and also decides when the door is used, since the controller gives it
    /// the last day if the day count is not a multiple of this. With 7 days, 7 % 3 = 1 and the door
    /// shows; with 6, the windows hold them all.
    /// </summary>
    const int Columns = 3;

    static readonly Color chipEdge = Color.Hex("#24123c");

    [Template(HudIconTemplates.LoginReward)]
    static SceneObject LoginRewardDialog()
    {
        var days = PopupFrame.Place<LoginRewardController>("DailyReward");
        var popup = days.Object;

        popup.Fill("Town").Show(Town.Near, catches: true).Add<FillsView>();
        popup.Fill("Night").Show(HouseArt.Night).Add<FillsView>();
        popup.Box("House", 0, 0, Canvas.Size.X, Canvas.Size.Y).Show(HouseArt.House);

        var door = Day(HouseArt.DoorWidth, HouseArt.DoorHeight, isDoor: true);
        door.Transform.SetParent(popup.Transform, keepPlace: false);
        door.Transform.AnchoredPosition = new(0, -523);
        days._uniqueCard = door.Get<TimedRewardListItemController>();
        // Three cells of 270 by 340 in two rows fill 810 by 680, so there is room for six windows
        // above the door.
        var windows = popup.Box("Windows", 0, 27, Columns * 270, 680);
        days._itemGrid = windows.Add<GridLayout>(static g => (g.Columns, g.CellSize, g.Alignment) = (Columns, new(270, 340), Alignment.TopLeft));
        days._listController = windows.Add<PrefabListController>(static l => l._prefab = Day(HouseArt.PaneWidth, HouseArt.PaneHeight, isDoor: false));

        var main = popup.BigButton("Main", "OK", 0, -830, 720, 176);
        days._buttonText = main.GetBelow<Text>()!;
        main.Press(days, nameof(days.OnMainButtonClicked)).Object.Add<EnterButton>();
        Shine.On(main);
        days.Exit(464, 706);
        return popup;
    }

    /// <summary>Builds a window or the door, with the origin in the middle of its pane.</summary>
    static SceneObject Day(float width, float height, bool isDoor)
    {
        var day = new SceneObject(isDoor ? "Door" : "Window");
        day.Transform.Size = isDoor ? new(width, height) : new(270, 340);
        var glow = day.Box("Glow", 0, 0, width, height).Show(HouseArt.Glow);
        var shine = day.Box("Shine", 0, 0, width, height).Show(HouseArt.Glow, Color.White.WithAlpha(.45f));
        if (isDoor) day.Box("Frame", 0, 10, width + 40, height + 20).Show(HouseArt.DoorFrame);
        else day.Box("Frame", 0, 0, width + 28, height + 28).Show(HouseArt.Frame);
        // Belongs to no state of _look, so it remains as the background when neither Lit nor
        // Bright is shown, as in "Next".
        day.Box("Dark", 0, 0, width, height).Show(isDoor ? HouseArt.DarkDoor : HouseArt.Dark);
        var lit = day.Box("Lit", 0, 0, width, height).Show(isDoor ? HouseArt.LitDoor : HouseArt.Lit);
        var bright = day.Box("Bright", 0, 0, width, height).Show(isDoor ? HouseArt.BrightDoor : HouseArt.Bright);

        var rewards = day.Box("Rewards", 0, isDoor ? 6 : 10, width - (isDoor ? 40 : 4), height - 40);
        // Window cells are 4 narrower than half the pane, so two fit side by side: a pane 200 wide
        // would give cells of 96, which take 192 of the 196 available.
        rewards.Add<GridLayout>(g => (g.CellSize, g.Spacing) = (isDoor ? new(112, 92) : new(width / 2 - 4, 150), new(0, 4)));
        var list = rewards.Add<PrefabListController>(l => l._prefab = Reward(isDoor ? 72 : 112));
        // Comes after the rewards so that it lies over them and makes collected items look faded.
        var veil = day.Box("Veil", 0, 0, width, height).Show(isDoor ? HouseArt.LitDoor : HouseArt.Lit, Color.White.WithAlpha(.45f));

        var open = day.Fill("Open");
        if (!isDoor)
            foreach (var side in (ReadOnlySpan<int>)[-1, 1]) open.Box("Shutter", side * 125, 1, 24, 218).Show(HouseArt.Folded);
        // Switched through _unearnedCover rather than _look, which is why "Later" lists no parts.
        // Each closed shutter is 98 wide and centred 50 from the middle, so the pair spans -99 to
        // 99 with a gap of 2.
        var cover = day.Fill("Closed");
        if (isDoor) cover.Box("Door", 0, 0, width, height).Show(HouseArt.Door);
        else
            foreach (var side in (ReadOnlySpan<int>)[-1, 1]) cover.Box("Shutter", side * 50, 1, 98, 218).Show(HouseArt.Shutter);
        day.Box("Sill", 0, isDoor ? -164 : -131, isDoor ? 352 : 248, isDoor ? 22 : 20).Show(HouseArt.Sill);

        var seal = day.Box("Seal", isDoor ? -92 : -60, isDoor ? -104 : -73, 80, 80).Show(Marks.Seal);
        var timer = day.Fill("Next");
        var time = timer.Chip("Time", "", 0, isDoor ? -118 : -102, 212, "hourglass", height: 54);
        var countdown = timer.Add<CountdownTimerController>(c => c._timerText = time);
        var collect = day.BigButton("Collect", "Collect", 0, isDoor ? -160 : -145, 224, 88, Art.SageButton);
        var label = day.Chip("Day", "", 0, height / 2 + (isDoor ? -8 : 9), 124, height: 50);   // low, because the buttons of the windows above reach down to the door
        var gold = label.Object.Parent!.Fill("Lit").Show(Marks.ChipOf(Theme.GoldTop, Theme.GoldLow));
        gold.Transform.MoveToBack();
        TextColorWhileEnabled.On(gold, label, Theme.LitBrown);

        return day.Add<TimedRewardListItemController>(d =>
        {
            (d._label, d._rewardList, d._countdownTimer) = (label, list, countdown);
            (d._timerContainer, d._checkmarkContainer, d._collectButton, d._unearnedCover) = (timer, seal, collect, cover);
            // The names must match the strings that TimedRewardListItemController passes to Show.
            // The timer, seal, button and cover are not listed because that class switches them
            // itself.
            d._look = day.Add<StateSwitch>(s => s._states =
                [new("Collected", rewards, shine, lit, veil, open), new("Waiting", rewards, glow, bright, open, gold), new("Next", rewards, open), new("Later")]);
            collect.Press(d, nameof(d.OnCollectPressed));
        }).Object;
    }

    /// <summary>
    /// Offsets scale with the size, but the font has two steps: 112 in a window gives 40, and 72 in
    /// the door gives 32.
    /// </summary>
    static SceneObject Reward(float size)
    {
        var reward = new SceneObject("Reward");
        var icon = reward.Box("Icon", 0, size * .1f, size, size).ForPicture();
        var amount = reward.Box("Amount", size * .32f, size * -.5f, size * 1.1f, 50).ShowText("", size > 100 ? 40 : 32, Color.White);
        amount.Edge = chipEdge;
        return reward.Add<ItemIconLabel>(l => (l._image, l._amount) = (icon, amount)).Object;
    }

    // ---- The effect of collecting ----

    static readonly AnimationLayer reveal = new(
        new("Waits") { Exits = [new("Reveal", LoginRewardCollectVFXController.Reveal)] },
        new("Reveal")
        {
            Blend = 0,
            Tracks =
            [
                new(Animated.ScaleX, Grows(), "Card"), new(Animated.ScaleY, Grows(), "Card"),
                new(Animated.Alpha, new(new(0, 1), new(.25f, 1), new(.7f, 0, Ease.InQuad)), "Card"),
                new(Animated.Alpha, new(new(0, 1), new(1.6f, 1)), "Sparks"),
            ],
            Exits = [new(LoginRewardCollectVFXController.Over)],
        },
        new(LoginRewardCollectVFXController.Over))
    { Behaviours = [new NotifyAnimatorStateChange()] };

    /// <summary>
    /// Scales the card from 1 to 1.08 at .25 and to 1.35 at .7, the moment its alpha reaches 0.
    /// Both axes use it, which keeps the card's proportions.
    /// </summary>
    static Curve Grows() => new(new(0, 1), new(.25f, 1.08f, Ease.OutBack), new(.7f, 1.35f, Ease.InQuad));

    [Template(CollectEffect)]
    static SceneObject Collected()
    {
        var effect = new SceneObject("Collected");
        effect.Add<CanvasGroup>(static g => g.CatchesPointer = false);
        // The tracks in reveal address "Card" and "Sparks" by name, so a rename must change both
        // places. The copy of the collected card becomes a child of this box.
        var card = effect.Box("Card", 0, 0, 0, 0);
        card.Add<CanvasGroup>();
        var sparks = effect.Box("Sparks", 0, 0, 160, 160);
        sparks.Add<CanvasGroup>();
        sparks.Add<Particles>(static p =>
        {
            p.Sprite = Art.Spark;
            p.Burst = 36;
            p.Duration = .2f;
            // The Duration of .2 plus the longest life of 1.4 gives 1.6, the last key of the
            // Sparks track. The effect is destroyed once the animation reaches Over, so longer
            // values here need a longer track.
            p.Life = new(.6f, 1.4f);
            p.CatchesPointer = false;
            (p.Speed, p.Gravity, p.StartSize) = (new(120, 520), new(0, -420), new(.5f, 1.5f));
        });
        var animator = effect.Add<Animator>(static a => a.Layers = [reveal]);
        return effect.Add<LoginRewardCollectVFXController>(c => (c._animator, c._parentTarget) = (animator, card)).Object;
    }
}
