using System.Collections;
using System.Globalization;
using Tallowmere.App;
using Tallowmere.Progress;
using Tallowmere.Progress.Config;
using Tallowmere.Progress.Items;
using Tallowmere.Rules.Runtime;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.HUD;

/// <summary>
/// Updates a set of counters when the player's items change. Items whose icons are still flying are subtracted, so that a counter rises when
/// they arrive, not when the player receives them.
/// </summary>
public sealed class HudCounters : Component
{
    internal const string Experience = "e_item_experience";

    [Cloned] internal List<HudCounter> _counters = [];

    /// <summary>The label with the player's experience level.</summary>
    [Cloned] internal Text? _levelText;

    /// <summary>Whether counters show the current amounts at once after each set-up, and only count up for later changes.</summary>
    [Cloned] internal bool _resetFirstTime = true;

    AppManager appManager = AppManager.singleton;
    PlayerState? player;
    PlayerInventorySystem? inventory;
    bool isUpdateQueued;

    // ---- Start and shutdown ----

    /// <summary>Connects the counters to the current player.</summary>
    public bool Init(AppManager appManager)
    {
        this.appManager = appManager;
        UnregisterListeners();   // those of the previous player
        player = appManager.Context.Player;
        inventory = player?.Inventory;
        appManager.AppReloadStart -= OnAppRestart;
        appManager.AppReloadStart += OnAppRestart;
        Setup();
        return true;
    }

    public void Setup()
    {
        if (inventory is null) return;
        UnregisterListeners();
        inventory.ItemAdded += OnInventoryChanged;
        inventory.ItemRemoved += OnInventoryChanged;
        player!.LevelChanged += OnLevelChanged;
        CollectibleItemManager.ItemPopped += OnItemPopped;
        CollectibleItem.Collected += OnItemCollected;
        UpdateLevelText();
        foreach (var counter in _counters) Begin(counter);
    }

    public void UnregisterListeners()
    {
        if (inventory is not null)
        {
            inventory.ItemAdded -= OnInventoryChanged;
            inventory.ItemRemoved -= OnInventoryChanged;
        }
        if (player is not null) player.LevelChanged -= OnLevelChanged;
        CollectibleItemManager.ItemPopped -= OnItemPopped;
        CollectibleItem.Collected -= OnItemCollected;
    }

    public void OnAppRestart()
    {
        UnregisterListeners();
        (inventory, player) = (null, null);
    }

    protected override void OnEnabled() => Setup();

    protected override void OnDisabled()
    {
        UnregisterListeners();
        isUpdateQueued = false;   // disabling has stopped the routine that would reset it
    }

    /// <summary>Unsubscribes from the app manager, which exists longer than a level's screen.</summary>
    protected override void OnDestroyed() => appManager.AppReloadStart -= OnAppRestart;

    // ---- The counters ----

    public void AddCounter(HudCounter counter)
    {
        if (_counters.Contains(counter)) return;
        _counters.Add(counter);
        if (counter is XpHudCounter)
        {
            _levelText = counter.TextCount;
            UpdateLevelText();
        }
        Begin(counter);
    }

    public void RemoveCounter(HudCounter counter)
    {
        if (_counters.Remove(counter) && counter.TextCount == _levelText) _levelText = null;
    }

    public HudCounter? GetCounter(string? id)
    {
        foreach (var counter in _counters)
            if (string.Equals(counter.Id, id, StringComparison.Ordinal)) return counter;
        return null;
    }

    void Begin(HudCounter counter)
    {
        if (_resetFirstTime) counter.ResetFirstTime();
        UpdateCounter(counter);
    }

    // ---- Updates ----

    public void OnInventoryChanged(ItemAmount item) => UpdateCounters();

    public void OnItemPopped() => UpdateCounters();

    public void OnItemCollected(CollectibleItem icon, string name, int amount) => UpdateCounters();

    public void OnLevelChanged(ExperienceLevelData? previous, ExperienceLevelData? next) => UpdateLevelText();

    public void UpdateLevelText()
    {
        if (_levelText.Exists() && player?.CurrentLevel is { } level) _levelText.Content = level.Number.ToString(CultureInfo.InvariantCulture);
    }

    /// <summary>Updates all counters at the end of the frame, once for any number of calls.</summary>
    public void UpdateCounters()
    {
        if (isUpdateQueued) return;
        isUpdateQueued = true;
        StartRoutine(UpdateLate());
    }

    IEnumerator UpdateLate()
    {
        yield return Wait.EndOfFrame;
        isUpdateQueued = false;
        foreach (var counter in _counters) UpdateCounter(counter);
    }

    public void UpdateCounter(HudCounter counter)
    {
        if (counter.BlockUpdate) return;
        var amount = GetItemAmount(counter);
        if (counter.Id == Experience && player is { CurrentLevel: { } level })
        {
            counter.SetCount(amount - level.RequiredExperience);
            counter.SetMaxCount(player.GetNextLevelData() is { } next ? next.RequiredExperience - level.RequiredExperience : 0);
            return;
        }
        counter.SetCount(amount);
        if (counter.HasMax) counter.SetMaxCount(CapacityFor(counter) ?? 0);
    }

    /// <summary>Returns the amount that a counter shows: what the player has, without what is still flying to the counter.</summary>
    public int GetItemAmount(HudCounter counter)
    {
        var held = counter.LevelCounter is { Length: > 0 } levelCounter && appManager.InGameManager.IsInGame()
            ? GameState.GetGameState().getCounter(levelCounter)
            : inventory?.GetAmount(counter.Id ?? "") ?? 0;
        return Math.Max(0, held - (appManager.CollectibleManager.GetAmount(counter.Id)));
    }

    int? CapacityFor(HudCounter counter) => ModelDatabase.TryGetModel<Item>(counter.Id, out var item) ? inventory?.GetCapacity(item.ItemInventoryType) : null;
}
