using System.Numerics;
using Tallowmere.Progress.Shop;
using Tallowmere.UI.Localization;
using Vessel;

namespace Tallowmere.UI.Elements;

/// <summary>Shows short texts that rise from where something happened, and disappear by themselves.</summary>
public partial class UIManager
{
    const string CannotAfford = "You can't afford that.";

    readonly List<BasicFlyoutTextController> flyouts = [];   // the visible texts that the next one of their group replaces

    /// <summary>Shows a short text. Returns null if its template is missing.</summary>
    /// <param name="text">The text.</param>
    /// <param name="at">The position in the world.</param>
    /// <param name="group">The group in which the text replaces the previous one; <see cref="FlyoutGroup.None"/> replaces nothing.</param>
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

    /// <summary>Shows the localised text of a key.</summary>
    public BasicFlyoutTextController? ShowFlyoutTextKey(string textKey, Vector3 at, LocPackage locPackage = LocPackage.Default,
        Dictionary<string, string>? replacements = null, FlyoutGroup group = FlyoutGroup.None) =>
        ShowFlyoutText(_appManager.LocalizationManager.Localize(textKey, replacements ?? [], locPackage), at, group);

    public void ShowCannotAfford(SceneObject at) => ShowFlyoutText(CannotAfford, at, FlyoutGroup.Unique);

    /// <summary>Shows the player what a purchase cost, or why it failed.</summary>
    public void OnPurchaseResponse(PlayerShopSystem.PurchaseResult result, SceneObject at)
    {
        if (!result.IsSuccessful)
            ShowFlyoutText(result.ErrorValue switch
            {
                PlayerShopSystem.PurchaseError.NotEnoughCurrency => CannotAfford,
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
