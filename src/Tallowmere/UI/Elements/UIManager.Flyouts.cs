using System.Numerics;
using Tallowmere.Progress.Shop;
using Tallowmere.UI.Localization;
using Vessel;

namespace Tallowmere.UI.Elements;

/// <summary>Lets short texts rise from where something happened.</summary>
public partial class UIManager
{
    const string TooDear = "You can't afford that.";

    readonly List<BasicFlyoutTextController> flyouts = [];   // those that the next of their group replaces

    /// <param name="text">What it says.</param>
    /// <param name="at">Where, in the world.</param>
    /// <param name="group">Of a group but <see cref="FlyoutGroup.None"/> only one is there at a time.</param>
    public BasicFlyoutTextController? ShowFlyoutText(string text, Vector3 at, FlyoutGroup group = FlyoutGroup.None)
    {
        if (BasicFlyout?.Clone(OverlayViewport?.Object).Get<BasicFlyoutTextController>() is not { } flyout) return null;
        flyout.Transform.Position = at with { Z = 0 };
        flyout.Transform.LocalPosition = flyout.Transform.LocalPosition with { Z = 0 };
        flyout.Setup(text, OnFlyoutComplete, group);
        if (GameScreenController.OrNull() is { Object.IsActive: true } level && _appManager.InGameManager.Playing && !IsLevelCovered) flyout.ShowIn(level.Moments);
        if (group == FlyoutGroup.None) return flyout;

        for (var i = flyouts.Count - 1; i >= 0; i--)
            if (flyouts[i].Group == group) OnFlyoutComplete(flyouts[i]);
        flyouts.Add(flyout);
        return flyout;
    }

    public BasicFlyoutTextController? ShowFlyoutText(string text, SceneObject at, FlyoutGroup group = FlyoutGroup.None) =>
        ShowFlyoutText(text, at.Transform.Position, group);

    /// <summary>Shows the text of a key.</summary>
    public BasicFlyoutTextController? ShowFlyoutTextKey(string textKey, Vector3 at, LocPackage locPackage = LocPackage.Default,
        Dictionary<string, string>? replacements = null, FlyoutGroup group = FlyoutGroup.None) =>
        ShowFlyoutText(_appManager.LocalizationManager.Localize(textKey, replacements ?? [], locPackage), at, group);

    public void TellTooDear(SceneObject at) => ShowFlyoutText(TooDear, at, FlyoutGroup.Unique);

    /// <summary>Tells the player what a purchase cost, or why there was none.</summary>
    public void OnPurchaseResponse(PlayerShopSystem.PurchaseResult result, SceneObject at)
    {
        if (!result.IsSuccessful)
            ShowFlyoutText(result.ErrorValue switch
            {
                PlayerShopSystem.PurchaseError.NotEnoughCurrency => TooDear,
                PlayerShopSystem.PurchaseError.InventoryFull => "Inventory is full!",
                _ => "Sorry, something went wrong.",
            }, at, FlyoutGroup.Unique);
        else if (result.Cost is { } cost) ShowFlyoutText(FormattableString.Invariant($"-{cost.Amount}"), at);
    }

    void OnFlyoutComplete(BasicFlyoutTextController flyout)
    {
        flyouts.Remove(flyout);
        if (flyout.Exists()) flyout.Object.Destroy();
    }
}
