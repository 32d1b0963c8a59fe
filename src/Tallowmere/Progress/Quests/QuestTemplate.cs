/*
 * Builds the quest popup from back to front and connects its parts to QuestController. Note makes
 * the row prefab for the quest list, and Reward the prefab for the list of rewards inside each
 * row. The looks of all quest states lie on top of each other in a note; QuestItemController picks
 * one by name through the StateSwitch, and text colours follow the objects that this enables.
 * Pinned tilts a note according to its place in the list.
 */
using SkiaSharp;
using Tallowmere.HUD;
using Tallowmere.UI;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Motion;
using Tallowmere.UI.Pictures;
using Tallowmere.UI.Popups;
using Tallowmere.UI.Widgets;
using Vessel;
using Vessel.Drawing;
using Vessel.UI;

namespace Tallowmere.Progress.Quests;

/// <summary>Builds the quest popup: notes on a board, each with a candle that burns when the quest is completed.</summary>
static class QuestTemplate
{
    /// <summary>
    /// The size of a note. Positions inside it count from the centre, so its edges are at 440 to
    /// either side and 140 above and below.
    /// </summary>
    const float Width = 880, Height = 280;

    static readonly Sprite pinboard = new(1008, 1450, static (canvas, size) =>
    {
        var all = SKRect.Create(size);
        var cork = SKRect.Inflate(all, -26, -26);
        canvas.Soft(SKRect.Create(0, 10, size.Width, size.Height), 54, Theme.Shadow.WithAlpha(.8f), 24);
        canvas.Block(all, 54, Color.Hex("#8a5438"), Color.Hex("#4a281e"));
        canvas.Block(cork, 34, Color.Hex("#b98058"), Color.Hex("#8a5540"));
        using var inside = new SKRoundRect(cork, 34);
        canvas.Save();
        // The specks are scattered over the full 1008 by 1450, so the clip is needed to keep them
        // off the wooden rim, which is 26 wide.
        canvas.ClipRoundRect(inside, antialias: true);
        // The fixed seed gives the same specks each time the board is painted.
        var random = new Random(2);
        for (var i = 0; i < 800; i++)
            canvas.DrawCircle(random.Next((int)size.Width), random.Next((int)size.Height), 2 + random.Next(4), Brush.Fill(random.Next(2) == 0 ? Theme.Ink.WithAlpha(.1f) : Color.White.WithAlpha(.08f)));
        canvas.Restore();
        // Drawn after the clip is lifted and over the specks, so that the rim's shadow darkens
        // them too.
        canvas.Hollow(cork, 34, Theme.Shadow.WithAlpha(.6f), 16, down: 10);
    }, overhang: 100);

    static readonly Sprite paw = new(72, 50, static (canvas, size) =>
    {
        canvas.DrawOval(size.Width / 2, size.Height / 2, size.Width / 2, size.Height / 2, Brush.Down(0, size.Height, Color.Hex("#5a3f78"), Color.Hex("#2c1b42")));
        // Three short lines between the toes, at 23, 36 and 49 of the width of 72.
        for (var i = -1; i < 2; i++) canvas.DrawLine(size.Width / 2 + i * 13, 31, size.Width / 2 + i * 13, 43, Brush.Line(Theme.Ink.WithAlpha(.5f), 4));
    });

    static readonly Sprite pin = new(32, 32, static (canvas, size) =>
    {
        // The shadow reaches down to 39 (22 + 17) even before the blur, beyond the height of 32;
        // hence the overhang.
        canvas.DrawCircle(16, 22, 17, Brush.Blur(Theme.Shadow.WithAlpha(.5f), 5));
        canvas.DrawCircle(16, 16, 16, Brush.Down(0, 32, Color.Hex("#ff9a76"), Color.Hex("#b93f2b")));
        canvas.DrawCircle(11, 11, 5, Brush.Fill(Color.White.WithAlpha(.7f)));
    }, overhang: 18);

    /// <summary>The background of a progress bar.</summary>
    static readonly Sprite groove = new(470, 40, static (canvas, size) =>
    {
        // A light copy, 3 lower, peeks out under the groove as its lit lower edge.
        canvas.Block(SKRect.Create(0, 3, size.Width, size.Height), size.Height / 2, Color.White.WithAlpha(.5f), Color.White.WithAlpha(.5f));
        canvas.Block(SKRect.Create(size), size.Height / 2, Color.Hex("#5a3424"), Color.Hex("#7a4a30"));
    }, overhang: 6);

    [Template(HudIconTemplates.Quests)]
    static SceneObject QuestDialog()
    {
        var quests = PopupFrame.Place<QuestController>("Quests");
        var popup = quests.Object;

        popup.Fill("Town").Show(Town.High, catches: true).Add<FillsView>();
        var night = popup.Fill("Night");
        // Dims the town by 30 percent. It lets the pointer through to the town's picture, which
        // catches it.
        night.Add<Picture>(static p => (p.Tint, p.CatchesPointer) = (Theme.Ink.WithAlpha(.3f), false));
        night.Add<FillsView>();

        // Shared by the cat, its eyes and its paws, which have to move together.
        const float catX = -272;
        popup.Cat(catX, 638, .92f);
        popup.CatEyes(areOpen: true, catX, 638, .92f);
        popup.Box("Board", 0, -175, 1008, 1450).Show(pinboard);
        // The order makes the cat look over the board: the board covers its body, and the paws
        // come last. The board's top edge is at 550 (-175 + 725), and the paws span 515 to 565, so
        // they hang over it.
        foreach (var side in (ReadOnlySpan<int>)[-68, 68]) popup.Box("Paw", catX + side, 540, 72, 50).Show(paw);

        popup.Box("Headline", 0, 428, 780, 124).Show(Art.Banner).Fill("Words", 20).ShowText("Tonight’s errands", 68, Theme.Cream, Theme.Serif).Relief = Theme.Shadow.WithAlpha(.4f);
        var time = popup.Chip("Time", "", 0, 287, 476, "hourglass", height: 66);
        quests._countdownTimer = time.Object.Add<CountdownTimerController>(c => (c._timerText, c._before) = (time, "New ones in "));

        var notes = popup.Box("Notes", 0, -224, 956, 952).Scroll(spacing: 32, radius: 0);
        notes.Content!.Object.Get<VerticalLayout>()!.Padding = new(0, 0, 24, 12);
        quests._listController = notes.Content.Object.Add<PrefabListController>(static l => l._prefab = Note());

        quests._collectAllButton = popup.BigButton("All", "Collect all", 0, -790, 600, 156);
        quests._collectAllButton.Press(quests, nameof(quests.CollectAll)).Object.Add<EnterButton>();
        Shine.On(quests._collectAllButton);
        quests._debugRefresh = popup.BigButton("Others", "Others", 400, -790, 180, 90, Art.VioletButton);
        quests._debugRefresh.Press(quests, nameof(quests.DebugRefresh));

        quests.Exit(460, 530);
        return popup;
    }

    static SceneObject Note()
    {
        var note = new SceneObject("Note");
        note.Transform.Size = new(Width, Height);
        var paper = note.Fill("Paper").Show(Cards.Plain);
        var gold = note.Fill("Gold").Show(Cards.Lit);
        // Centred just above the top edge at 140, so 18 units of the pin stick out (142 + 16 -
        // 140). The list's spacing and padding have to leave room for that.
        note.Box("Pin", 0, 142, 32, 32).Show(pin);
        note.Add<Pinned>();

        note.Box("Plate", -340, -84, 120, 30).Show(Rooms.Plate);
        // Three candles in the same place, one for each state. The burnt-down one has half the
        // height of the others.
        var burning = Light("Burning", 96, isLit: true);
        var cold = Light("Cold", 96, isLit: false);
        var burntDown = Light("Burnt down", 48, isLit: false);

        var label = note.Box("What", 10, 66, 500, 124).ShowText("", 48, Theme.InkBrown, Theme.Serif);
        label.Alignment = Alignment.Left;
        // The colours hang on objects that the StateSwitch turns on, so the controller does not
        // have to set them.
        TextColorWhileEnabled.On(burntDown, label, Theme.FaintBrown);
        TextColorWhileEnabled.On(gold, label, Theme.LitBrown);

        // Groups the bar and the count, so that the controller hides both at once when the Collect
        // button takes their place.
        var progress = note.Fill("Way");
        var bar = progress.Box("Bar", -5, -28, 470, 40).Show(groove);
        var fill = bar.Fill("Fill", 4).Show(Art.GrooveFill).Get<Picture>()!;
        fill.EndsRound = true;
        var count = progress.Box("Count", 316, -28, 160, 60).ShowText("", 40, Theme.InkBrown);
        // The child is enabled and disabled together with the burnt-down candle, and holds the
        // count's colour apart from the label's.
        TextColorWhileEnabled.On(burntDown.Fill("Ink"), count, Theme.FaintBrown);
        // Sits in the upper right corner because the Collect button covers the usual place of the
        // count. The seal uses the same corner, which works because a quest is not completed and
        // collected at the same time.
        var complete = note.Box("All of it", 346, 80, 136, 60);
        var whole = complete.ShowText("", 40, Theme.LitBrown);
        whole.Alignment = Alignment.Right;

        var rewards = note.Box("Rewards", -60, -96, 360, 68);
        rewards.Add<HorizontalLayout>(static l => (l.Spacing, l.Alignment) = (new(16, 0), Alignment.Left));
        var list = rewards.Add<PrefabListController>(static l => l._prefab = Reward());
        var seal = note.Box("Seal", 372, 76, 92, 92).Show(Marks.Seal);
        var collect = note.BigButton("Collect", "Collect", 267, -69, 294, 118, Art.SageButton);
        var debug = note.BigButton("Do it", "Do it", 340, -96, 150, 70, Art.VioletButton);

        return note.Add<QuestItemController>(q =>
        {
            q._label = label;
            q._progressText = count;
            q._completeProgressText = whole;
            q._rewardList = list;
            q._progressFill = fill;
            q._checkmarkContainer = seal;
            q._collectButton = collect;
            q._debugCompleteButton = debug;
            q._progressContainer = progress;
            q._completeProgressContainer = complete;
            // Each entry has a state's name and the objects to show for it. The names must match
            // QuestState.ToString(), which nameof ensures when a state is renamed. The plain paper
            // serves two states.
            q._look = note.Add<StateSwitch>(s => s._states =
            [
                new(nameof(QuestState.QuestInProgress), paper, cold), new(nameof(QuestState.QuestCompleted), gold, burning), new(nameof(QuestState.QuestRewardsCollected), paper, burntDown),
            ]);
            collect.Press(q, nameof(q.TryCollectRewards));
            debug.Press(q, nameof(q.DebugCompleteQuest));
        }).Object;

        SceneObject Light(string name, float height, bool isLit)
        {
            // The container fills the note and gives the StateSwitch a single object to turn on;
            // the candle in it stands at the position of the plate.
            var light = note.Fill(name);
            light.Candle(-340, -84, 58, height, isLit);
            return light;
        }
    }

    /// <summary>
    /// Makes the prefab for one reward, an icon with the amount to its right. ItemIconLabel fills
    /// in both.
    /// </summary>
    static SceneObject Reward()
    {
        var reward = new SceneObject("Reward");
        reward.Transform.Size = new(156, 68);
        var icon = reward.Box("Icon", -44, 0, 68, 68).ForPicture();
        var amount = reward.Box("Amount", 38, 0, 84, 60).ShowText("", 40, Theme.InkBrown);
        amount.Alignment = Alignment.Left;
        return reward.Add<ItemIconLabel>(l => (l._image, l._amount) = (icon, amount)).Object;
    }

    /// <summary>Tilts each note by one of three angles, so that they do not look alike.</summary>
    sealed class Pinned : Component
    {
        static readonly float[] turns = [.7f, -.6f, .4f];

        protected override void OnStarted()
        {
            // Counts the siblings before this note, so the note must already be in the list.
            // Places 0, 1 and 2 get .7, -.6 and .4, and place 3 starts again with .7; neighbours
            // therefore differ.
            var place = 0;
            foreach (var note in Transform.Parent!)
            {
                if (note == Transform) break;
                place++;
            }
            Transform.LocalAngle = turns[place % turns.Length];
        }
    }
}
