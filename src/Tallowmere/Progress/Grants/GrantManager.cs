using System.Diagnostics.CodeAnalysis;
using System.Numerics;
using Tallowmere.App;
using Tallowmere.App.Events;
using Tallowmere.HUD;
using Tallowmere.Progress.Items;
using Tallowmere.Rules.Runtime;

namespace Tallowmere.Progress.Grants;

/// <summary>Executes the grants that content defines: gives items and spellbook pages to the player, and changes counters.</summary>
public class GrantManager : BaseManager
{
    const string kingdom = "grant", phylum = "execute";
    const float MinimumItemDelay = .15f;

    /// <param name="grants">The grants, which are executed in order if their requirements are met; may be null.</param>
    /// <param name="results">Receives a result for each grant of items, counters or data; may be null.</param>
    /// <param name="toDoobers">Whether items visibly fly to their counters on the screen.</param>
    /// <param name="clearResults">Whether <paramref name="results"/> is cleared first.</param>
    /// <param name="doGrant">False to only fill <paramref name="results"/>. Spellbook pages are granted even then.</param>
    /// <param name="isIAP">Whether the player bought the grants for real money. This has no effect: granted items always count as free.</param>
    public virtual void Execute(IList<GrantData>? grants, IList<GrantResult>? results, bool toDoobers, bool clearResults, bool doGrant, bool isIAP)
    {
        if (clearResults) results?.Clear();
        foreach (var grant in grants ?? []) ExecuteGrant(grant, results, toDoobers, doGrant, isIAP);
    }

    /// <inheritdoc cref="Execute(IList{GrantData}, IList{GrantResult}, bool, bool, bool, bool)"/>
    public void Execute(GrantData grant, IList<GrantResult>? results, bool toDoobers, bool clearResults, bool doGrant, bool isIAP) =>
        Execute([grant], results, toDoobers, clearResults, doGrant, isIAP);

    public void ExecuteGrant(GrantData grant, IList<GrantResult>? results, bool toDoobers, bool doGrant, bool isIAP)
    {
        if (_appManager.RequirementManager.CheckRequirements(grant.Requirements)) Pay(grant.Type, grant.Amount, grant.Data, results, toDoobers, doGrant);
    }

    // ---- Recorded results ----

    public void ExecuteResults(IList<GrantResult>? grantResults, bool toDoobers, bool isIAP)
    {
        foreach (var result in grantResults ?? []) ExecuteGrantResult(result, toDoobers, isIAP);
    }

    public void ExecuteResults(GrantResult? grantResult, bool toDoobers, bool isIAP) => ExecuteGrantResult(grantResult, toDoobers, isIAP);

    public void ExecuteGrantResult(GrantResult? grantResult, bool toDoobers, bool isIAP)
    {
        if (grantResult is not null) Pay(grantResult.Type, grantResult.Amount, grantResult.Data, null, toDoobers, doGrant: true);
    }

    /// <summary>Returns the item amounts among the results, by item id. If several results have the same item, the last one counts.</summary>
    [return: NotNullIfNotNull(nameof(grantResults))]
    public static Dictionary<string, int>? FlattenResourceGrantResults(List<GrantResult>? grantResults)
    {
        if (grantResults is null) return null;
        var items = new Dictionary<string, int>();
        FlattenResourceGrantResults(grantResults, items);
        return items;
    }

    public static void FlattenResourceGrantResults(List<GrantResult>? grantResults, Dictionary<string, int>? results)
    {
        if (grantResults is null || results is null) return;
        results.Clear();
        foreach (var result in grantResults)
            if (result is { Type: GrantType.Item, Data: { } item }) results[item] = result.Amount;
    }

    // ---- Single grants ----

    void Pay(GrantType type, int amount, string? data, IList<GrantResult>? results, bool toDoobers, bool doGrant)
    {
        if (type is GrantType.Page) CollectPage(data);
        else if (doGrant) Apply(type, amount, data, toDoobers);
        if (type is GrantType.Item or GrantType.CounterSet or GrantType.CounterIncrement or GrantType.Data) results?.Add(new() { Type = type, Data = data, Amount = amount });
        _appManager.SystemEventManager.RaiseEvent(SystemEventType.OnGrantExecuted);
    }

    void Apply(GrantType type, int amount, string? data, bool toDoobers)
    {
        switch (type)
        {
            case GrantType.Item when amount > 0 && ItemExtensions.TryParse(data, out var item):
                if (toDoobers) _appManager.CollectibleManager.PopItemsRandom([new(item, amount)], Vector3.Zero, 0);
                Add(item, amount);
                break;
            case GrantType.MinimumItem when ItemExtensions.TryParse(data, out var item) && amount - Inventory?.GetAmount(item) is > 0 and { } missing:
                if (toDoobers) _appManager.CollectibleManager.PopItems([new(item, missing)], Vector3.Zero, MinimumItemDelay, CollectableItemNoStyle.DefaultStyle);
                Add(item, missing);
                break;
            case GrantType.CounterSet: GameState.GetGameState().setCounter(data!, amount); break;
            case GrantType.CounterIncrement: GameState.GetGameState().incrementCounter(data!, amount); break;
        }
    }

    PlayerInventorySystem? Inventory => Context.Player?.Inventory;

    void Add(Item item, int amount) => Inventory?.AddItem(item, amount, kingdom, phylum);

    void CollectPage(string? id)
    {
        var spellbook = _appManager.WordCollectionManager;
        if (id is null || spellbook.GetPageCollected(id) || spellbook.GetPageById(id) is null) return;
        spellbook.SetPageCollected(id, 1);
        spellbook.IncrementTotalNumberCollectedPages();
    }
}
