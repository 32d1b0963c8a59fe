using System.Globalization;
using Tallowmere.App;
using Tallowmere.Progress.Items;
using Tallowmere.Rules.Runtime;
using Tallowmere.UI.Localization;

namespace Tallowmere.Progress.Requirements;

/// <summary>Selects a list of a <see cref="RequirementSetData"/>.</summary>
public enum RequirementSetType { Visible, Unlock, Active, Cost }

/// <summary>Checks whether the player meets conditions, describes what is missing, and removes the items that something costs.</summary>
public class RequirementManager : BaseManager
{
    // ---- Checks ----

    /// <summary>Whether all conditions are met. True if there are none.</summary>
    /// <param name="requirements">The conditions, which are checked in order until one is not met; may be null.</param>
    /// <param name="failedRequirements">
    /// Is cleared, and then receives the condition that is not met, unless that is of the type FeatureUnlocked; may be
    /// null.
    /// </param>
    public virtual bool CheckRequirements(IReadOnlyList<RequirementData>? requirements, List<RequirementData>? failedRequirements = null)
    {
        failedRequirements?.Clear();
        for (var i = 0; i < requirements?.Count; i++)
            if (!CheckRequirement(requirements[i]))
            {
                if (requirements[i].RequirementType is not RequirementType.FeatureUnlocked) failedRequirements?.Add(requirements[i]);
                return false;
            }
        return true;
    }

    public bool CheckRequirement(RequirementData? requirement) => requirement is null
        || EvaluateCheckType(requirement.RequirementType is RequirementType.FeatureUnlocked ? CheckType.Equal : requirement.CheckType, GetCurrentValue(requirement), GetCheckAmount(requirement));

    /// <summary>Returns the current value that a condition compares; 1 or 0 for conditions that are true or false.</summary>
    public long GetCurrentValue(RequirementData requirement) => requirement.RequirementType switch
    {
        RequirementType.Or => HasAny(requirement.Requirements) ? 1 : 0,
        RequirementType.Not => CheckRequirements(requirement.Requirements) ? 0 : 1,
        RequirementType.Item => AmountOf(requirement.CheckSubject),
        RequirementType.Counter => GameState.GetGameState().getCounter(requirement.CheckSubject!),
        RequirementType.ScriptableActionComplete => _appManager.ScriptableActionManager.IsScriptComplete(requirement.CheckSubject) ? 1 : 0,
        RequirementType.Timed => AppManager.CurrentUnixTimeSec,
        _ => 0,
    };

    public int GetCheckAmount(RequirementData requirement) => requirement.RequirementType is RequirementType.FeatureUnlocked ? 1 : requirement.CheckAmount;

    bool HasAny(List<RequirementData>? requirements)
    {
        for (var i = 0; i < requirements?.Count; i++)
            if (CheckRequirement(requirements[i])) return true;
        return false;
    }

    public static bool EvaluateCheckType(CheckType checkType, double sourceValue, double targetValue) => checkType switch
    {
        CheckType.Equal => CheckEqual(sourceValue, targetValue),
        CheckType.GreaterThan => CheckGreaterThan(sourceValue, targetValue),
        CheckType.GreaterThanOrEqual => CheckGreaterThanOrEqual(sourceValue, targetValue),
        CheckType.LessThan => CheckLessThan(sourceValue, targetValue),
        CheckType.LessThanOrEqual => CheckLessThanOrEqual(sourceValue, targetValue),
        _ => false,
    };

    public static bool CheckEqual(double sourceValue, double targetValue) => sourceValue == targetValue;

    public static bool CheckGreaterThan(double sourceValue, double targetValue) => sourceValue > targetValue;

    public static bool CheckGreaterThanOrEqual(double sourceValue, double targetValue) => sourceValue >= targetValue;

    public static bool CheckLessThan(double sourceValue, double targetValue) => sourceValue < targetValue;

    public static bool CheckLessThanOrEqual(double sourceValue, double targetValue) => sourceValue <= targetValue;

    // ---- Texts ----

    /// <summary>Returns a text about how much is missing for the first condition; null if there is none, or no text for it.</summary>
    public string? GetFailureReason(IReadOnlyList<RequirementData>? failedRequirements) => failedRequirements is [var first, ..] ? GetFailureReason(first) : null;

    public string? GetFailureReason(RequirementData? requirement)
    {
        if (requirement?.CheckSubject is null) return null;   // times and combined conditions have no text
        var held = FindItem(requirement) is { } item ? AmountOf(item.ModelId) : GameState.GetGameState().getCounter(requirement.CheckSubject);
        return FormatRequirement("requirement_failed_", requirement, requirement.CheckAmount - held);
    }

    public string? GetRequirementDescription(RequirementData? requirement) =>
        requirement?.CheckSubject is null ? null : FormatRequirement("requirement_desc_", requirement, FindItem(requirement) is null ? null : requirement.CheckAmount);

    /// <summary>Returns the item that a condition checks, or null if it checks a counter.</summary>
    static Item? FindItem(RequirementData requirement) => ModelDatabase.Find<Item>(requirement.CheckSubject);

    string FormatRequirement(string kind, RequirementData requirement, int? amount)
    {
        var (key, texts) = (kind + requirement.CheckSubject, _appManager.LocalizationManager);
        return amount is { } number ? texts.Localize(key, [number.ToString(CultureInfo.InvariantCulture)], LocPackage.Requirements) : texts.Localize(key, LocPackage.Requirements);
    }

    // ---- Costs ----

    /// <summary>Removes the items that something costs from the inventory. Throws if the player lacks one, so check that first.</summary>
    public void ConsumeRequirements(IReadOnlyList<RequirementData>? requirements)
    {
        foreach (var requirement in requirements ?? []) ConsumeRequirement(requirement);
    }

    public void ConsumeRequirement(RequirementData? requirement)
    {
        if (requirement is { RequirementType: RequirementType.Item, CheckAmount: > 0 } && FindItem(requirement) is { } item && Inventory is { } inventory)
            inventory.RemoveItem(item, requirement.CheckAmount, "requirement", "consume");
    }

    PlayerInventorySystem? Inventory => Context.Player?.Inventory;

    int AmountOf(string? item) => ItemExtensions.TryParse(item, out var found) ? Inventory?.GetAmount(found) ?? 0 : 0;
}
