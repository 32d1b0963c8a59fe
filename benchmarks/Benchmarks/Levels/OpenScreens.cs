/*
 * Prints the longest frame around the opening of four popups and a level. The game is entered and
 * the first event started, and 300 frames pass before anything is timed. Open then calls each
 * opener, follows it for 90 frames through Show, closes the popup and lets ten more frames pass
 * before the next one. All of them share one scene, so a screen is only new to it the first time.
 */
using System.Globalization;
using SkiaSharp;
using Tallowmere.App;
using Tallowmere.Levels;
using Tallowmere.Progress.LoginReward;
using Tallowmere.Progress.Quests;
using Tallowmere.Progress.Shop;
using Tallowmere.UI.Elements;
using Vessel;
using Vessel.Drawing;

namespace Benchmarks.Levels;

/// <summary>For how long each screen that opens from the map holds up a frame when it is first seen, beside a level. None should take longer than that. <c>-- open-screens</c></summary>
static class OpenScreens
{
    const int Width = 1080, Height = 1920, Frames = 90;
    const string Dialogs = "Prefabs/UICommon/Dialogs/";

    public static void Compare()
    {
        Sprite.PaintsBeside = true;   // as in a window
        Preferences.Current = new();
        using var scene = new Scene();
        using var surface = SKSurface.Create(new SKImageInfo(Width, Height));
        var app = GameScene.Enter(scene);
        app.ScriptableActionManager!.DebugSetAllScriptableActions(true);
        var (ui, chapter) = (app.UIManager!, GameEventManager.GetEventList()[0]);
        app.StartGame(chapter, null);
        for (var i = 0; i < 300; i++) Show();

        Open("The shop", () => ui.OpenPopupPrefab<ShopController>(Dialogs + "ShopDialog"));
        Open("The daily reward", () => ui.OpenPopupPrefab<LoginRewardController>(Dialogs + "LoginRewardDialog", onOpenCallback: static days => days.Open()));
        Open("The quests", () => ui.OpenPopupPrefab<QuestController>(Dialogs + "QuestDialog", onOpenCallback: static quests => quests.Open()));
        // The opening call's result is not used here, so the popup to close afterwards is read
        // from the property.
        Open("The spellbook", () =>
        {
            ui.OpenSpellbookPopup();
            return ui.SpellbookController;
        });
        // Gives no popup, so Open closes nothing and the level stays. It therefore comes last.
        Open("A level", () =>
        {
            ui.LevelMenuController!.StartLevel(chapter.levelList![0]);
            return null;
        });

        void Open(string what, Func<Popup?> open)
        {
            var start = BusyMinute.OwnTime();
            var popup = open();
            // The opener's own time and the frame after it count as one. If they take 12 and 9 ms
            // and the slowest later frame takes 15, the result is 21.
            Show();
            var longest = (BusyMinute.OwnTime() - start).TotalMilliseconds;
            for (var i = 0; i < Frames; i++) longest = Math.Max(longest, Show());
            Console.WriteLine(string.Create(CultureInfo.InvariantCulture, $"{what} holds up a frame for {longest:0} ms"));
            popup?.CloseImmediate();
            for (var i = 0; i < 10; i++) Show();
        }

        double Show()
        {
            var start = BusyMinute.OwnTime();
            scene.Step(TimeSpan.FromSeconds(1 / 60d));
            scene.Draw(surface.Canvas, Width, Height);
            return (BusyMinute.OwnTime() - start).TotalMilliseconds;
        }
    }
}
