/*
 * Puts together the object tree of the interface in one call to Make. The layers are created as
 * children of one canvas object, and the order of creation decides which covers which, so moving a
 * line changes what the player sees on top. Once the layers exist, the UI manager is added to the
 * same root and receives references to them, and then the start screen, level menu and chapter
 * list are placed in the screen layer. AddAnchors supplies the off-screen points that the
 * manager's slides use.
 */
using Tallowmere.App.Tutorial;
using Tallowmere.HUD;
using Tallowmere.Levels.Chapters;
using Tallowmere.Levels.Map;
using Tallowmere.Levels.Story;
using Tallowmere.Progress.Spellbook;
using Tallowmere.UI.Pictures;
using Tallowmere.UI.Start;
using Tallowmere.UI.Widgets;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.UI.Elements;

/// <summary>Builds the layers of the interface from back to front, and the UI manager that refers to them.</summary>
public static class UILayers
{
    /// <summary>Creates the UI manager on the root object of the interface. The caller has to add this object to a scene.</summary>
    public static UIManager Make()
    {
        var root = Canvas.Make("Canvas").Object;
        root.Add<GrowsWithWindow>();
        var town = root.Fill("Town").Show(Town.High);
        town.Add<FillsView>();
        var screens = root.Fill("Screens");
        var blocker = root.Fill("Blocker");
        // The picture is fully transparent: the layer is there to catch presses, not to be seen.
        blocker.Add<Picture>(p => p.Tint = Color.Clear);
        blocker.Add<FillsView>();
        blocker.SetActive(false);
        var pocketBook = SpellbookTemplates.MakePocketBook(root);
        var popups = root.Fill("Popups");
        var hud = HudTemplates.Make(root);
        var rewards = root.Fill("Rewards");
        var story = StoryTemplate.Make();
        // The story is built without a parent, so attaching it here is what places it above the
        // rewards and below the tooltips.
        story.Transform.SetParent(root.Transform, keepPlace: false);
        FocusLayer.Make(root);
        var tooltips = root.Fill("Tooltips");
        tooltips.Add<FillsView>();
        var overlay = root.Fill("Overlay");

        return root.Add<UIManager>(ui =>
        {
            blocker.Press(ui, nameof(ui.OnBlockedPress)).KeepLooks().SfxEtid = "";
            (ui.RootCanvasRectTransform, ui._inputBlocker, ui.TooltipContainer) = (root.Transform, blocker, tooltips.Fill("Room", 24));
            (ui.ScreenViewport, ui.ModalViewport, ui.RewardViewport, ui.OverlayViewport) = (screens.Transform, popups.Transform, rewards.Transform, overlay.Transform);
            (ui.DialogCanvasContainer, ui.ModalCanvasContainer) = (new(screens.Add<Canvas>()), new(popups.Add<Canvas>()));
            (ui.Hud, ui.SpellbookLiteController) = (hud, pocketBook);
            (ui.NarrativeController, ui._town) = (story, town.Get<Picture>());
            AddAnchors(ui, root);
            ui.FPSLabel = root.Box("FPS", 70, -40, 120, 60).At(0, 1).ShowText("", Theme.Small, Theme.Cream);
            ui.LoadingController = StartTemplate.Make();
            ui.LoadingController.Transform.SetParent(screens.Transform, keepPlace: false);
            ui.LoadingController.Object.Get<StartAnimation>()!._behind = town;
            // The level menu and the chapter list are both given the start screen, so that has to
            // be created first.
            ui.LevelMenuController = LevelMenuTemplate.Make(ui.LoadingController);
            ui.LevelMenuController.Transform.SetParent(screens.Transform, keepPlace: false);
            ui.EventCoordinationController = ChapterTemplates.Make(screens, ui.LoadingController);
            // Each pass puts its screen behind the previous one, so the chapter list ends up
            // lowest, then the level menu, then the start screen.
            foreach (var screen in new Dialog[] { ui.LevelMenuController, ui.EventCoordinationController }) screen.Transform.MoveToBack();   // other screens lie above them, and uncover them when they close
        });
    }

    static void AddAnchors(UIManager ui, SceneObject root)
    {
        var view = root.Fill("View");
        view.Add<FillsView>();
        (ui.LeftAnchor, ui.RightAnchor) = (At("Left", -.5f, .5f), At("Right", 1.5f, .5f));
        (ui.BottomAnchor, ui.TopAnchor) = (At("Bottom", .5f, -.5f), At("Top", .5f, 1.5f));

        // Here x and y are fractions of the view, with 0.5 as the middle. Left at -0.5 is
        // therefore 0.5 - (-0.5) = 1 whole view width from the centre.
        Transform At(string name, float x, float y) => new SceneObject(name, view).At(x, y).Transform;
    }
}
