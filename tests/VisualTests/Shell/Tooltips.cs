/*
 * Opens tooltips at tiles, at a power-up and at the fixed places of tutorials, in narrow and wide
 * windows. Nearly every step goes through Open, which fails the test if no tooltip appears. Say
 * adds the anchor that belongs to a place on the screen.
 */
using Tallowmere.App;
using Tallowmere.UI.Tooltips;
using Vessel;
using VisualTests.Levels;

namespace VisualTests.Shell;

/// <summary>Tooltips for tiles and items, and those of tutorials.</summary>
public sealed class Tooltips() : LevelScene("e_level_105")
{
    static TooltipManager Manager => AppManager.singleton.TooltipManager;

    protected override void Build()
    {
        Step("begin", () => { }, 1.2);
        Step("for a tile", () => Open(TooltipType.DooberTooltip, Tile(2, 3), null, "x3"), .5);
        Step("at the left edge", () => Open(TooltipType.ItemTooltip, Scene.FindByName("Power-up")!, "Wishing wand", "Knows a word that you don’t see."), .5);
        Step("at the right edge", () => Open(TooltipType.ItemTooltip, Tile(6, 2), "Letter bag", "Takes the letters that you like least, shakes them well, and gives you others. Nobody knows where it has them from."), .5);
        Step("in a wide window", () =>
        {
            // The size changes first, then the level is framed anew, and only then is the tooltip
            // opened, so that it is placed at the tile's new position.
            Scene.ScreenSize = new(1920, 1080);
            Frame();
            Open(TooltipType.DooberTooltip, Tile(0, 4), null, "x1,250");
        }, .5);
        Step("the next press closes it", () => Press("Power-up"), .1);
        Step("of a tutorial", () =>
        {
            Scene.ScreenSize = new(900, 1600);
            Say(TooltipLocation.Center, "Stuck? Wave it.", "The wand knows a word that you don’t see yet.");
        }, .5);
        Step("of a tutorial, at the bottom", () => Say(TooltipLocation.BottomCenter, "Spell!", "Drag over the letters."), .5);
        Step("of a tutorial, at the top", () => Say(TooltipLocation.TopCenter, null, "The word that you have formed stands here until you spell it or drop it."), .5);
    }

    /// <summary>
    /// The title may be null, as in the last step, which shows a text alone.
    /// </summary>
    static void Say(TooltipLocation where, string? title, string text) => Open(TooltipType.ScriptableTooltip, Manager.GetFtueAnchor(where)!, title, text);

    /// <summary>
    /// The icon path is the same for every type of tooltip.
    /// </summary>
    static void Open(TooltipType type, SceneObject anchor, string? title, string text) =>
        Assert.NotNull(Manager.OpenTooltip(type, new() { Anchor = anchor, HeaderText = title, BodyText = text, IconPath = "Tiles/Gem" }));

    static SceneObject Tile(int x, int y) => State.GetTile(x, y).GetSceneObject()!;
}
