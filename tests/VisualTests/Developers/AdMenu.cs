/*
 * Walks through the ad menu as a developer would, using three helpers: Choose pushes a list entry
 * by its id, Press clicks a button by its object name, and Back leaves pages. Each step starts on
 * the page where the previous one ended, so the order matters, and a step that is added or removed
 * needs a matching change in the calls of Back.
 */
using System.Numerics;
using Quarro.Ads.Engine.DebugMenu;
using Quarro.Ads.Engine.Integration;
using Vessel;
using Vessel.UI;

namespace VisualTests.Developers;

/// <summary>The menu in which developers try out ads: its list, a panel of each kind, and its settings.</summary>
public class AdMenu : MenuScene
{
    protected override void Furnish()
    {
        base.Furnish();
        // Comes after the base class has started the game, because the manager's instance must
        // exist by now.
        QADEManager.Instance!.InitializeSDK(3, "tallowmere");
    }

    protected override void Build()
    {
        Step("kinds of ads", () => App.QADEUIManager!.ShowMenu(), .4);
        Step("rewarded slots", () => Choose("Rewarded"), .1);
        Step("a rewarded ad", () => Choose("Pays"), .1);
        Step("loaded", () => Press("Precache"), 1);
        Step("shown", () => Press("Show"), 1);
        Step("closed early", () => Press("Close"), 1);
        // Two levels, one for each Choose before it: "Rewarded" and "Pays". The page of several
        // rewarded ads below is reached with a single Choose and needs only one.
        Back(2);
        Step("several rewarded ads", () => Choose("Several rewarded"), .1);
        Step("first of them loaded", () => { Press("Create"); Press("Precache"); }, 1);
        Back(1);
        Step("an interstitial", () => { Choose("Interstitial"); Choose("Shows"); }, 3);
        Back(2);
        Step("a prestitial", () => { Choose("Prestitial"); Choose("Shows"); }, .1);
        Back(2);
        Step("a banner", () => { Choose("Banner"); Choose("Shows"); Press("Show"); }, 1);
        Back(2);
        Step("custom content", () => { Choose("Custom content"); Choose("Loads"); }, .1);
        Step("content loaded", () => Press("Load"), 1);
        // Index 1 is the second cell that is on, so at least two must be on by now, or the step
        // fails.
        Step("one entry selected", () => App.QADEUIManager!.Object.GetAllBelow<QADECell>().FindAll(static cell => cell.IsOn)[1].OnCellSelectionButtonPushed(), .2);
        Back(2);
        Step("custom slots", () => Choose("Custom"), .1);
        Step("new custom slot", () => Choose("Add new custom Ad slot"), .1);
        Step("settings", () => App.QADEUIManager!.OnSettingsButtonPressed(), .2);
    }

    void Back(int levels) => Step("back", () => { for (var i = 0; i < levels; i++) App.QADEUIManager!.OnBackButtonPressed(); }, 3);

    /// <summary>
    /// Entries that are not on are skipped, and of several with the same id the last one found
    /// counts. Without a match the step fails.
    /// </summary>
    void Choose(string entry) => App.QADEUIManager!.Object.GetAllBelow<QADECell>().FindLast(cell => cell.id == entry && cell.IsOn)!.OnCellSelectionButtonPushed();

    void Press(string name) => Scene.FindByName(name)!.Get<Button>()!.Click();
}

/// <summary>The ad menu in a window that is wider than high.</summary>
public sealed class WideAdMenu : AdMenu
{
    /// <summary>
    /// The base class applies this at the end of its Furnish, so the steps stay the same.
    /// </summary>
    protected override Vector2 Size => new(1600, 900);
}
