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
/// Keeps counters true to what the player has. What still flies towards them does not count yet: so they rise when it lands, not when
/// it was won.
/// </summary>
public sealed class HudCounters : Component
{
    internal const string Experience = "e_item_experience";

    [Cloned] internal List<HudCounter> _counters = [];

    /// <summary>Shows the number of the player's level.</summary>
    [Cloned] internal Text? _levelText;

    /// <summary>Whether each set-up shows at once what there is, and only later changes are seen to run.</summary>
    [Cloned] internal bool _resetFirstTime = true;

    AppManager appManager = AppManager.singleton;
    PlayerState? player;
    PlayerInventorySystem? inventory;
    bool isDue;

    // ---- Life ----

    /// <summary>Binds the set to the player who is loaded.</summary>
    public bool Init(AppManager appManager)
    {
        this.appManager = appManager;
        UnregisterListeners();   // those of another player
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
        isDue = false;   // its routine has been stopped
    }

    /// <summary>The game goes on for longer than a level's screen.</summary>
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

    // ---- What changes them ----

    public void OnInventoryChanged(ItemAmount item) => UpdateCounters();

    public void OnItemPopped() => UpdateCounters();

    public void OnItemCollected(CollectibleItem icon, string name, int amount) => UpdateCounters();

    public void OnLevelChanged(ExperienceLevelData? previous, ExperienceLevelData? next) => UpdateLevelText();

    public void UpdateLevelText()
    {
        if (_levelText.Exists() && player?.CurrentLevel is { } level) _levelText.Content = level.Number.ToString(CultureInfo.InvariantCulture);
    }

    /// <summary>Looks at all of them when everything else of this frame has happened, however often it is asked to.</summary>
    public void UpdateCounters()
    {
        if (isDue) return;
        isDue = true;
        StartRoutine(UpdateLate());
    }

    IEnumerator UpdateLate()
    {
        yield return Wait.EndOfFrame;
        isDue = false;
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

    /// <summary>What the player has of it, without what still flies.</summary>
    public int GetItemAmount(HudCounter counter)
    {
        var held = counter.LevelCounter is { Length: > 0 } levelCounter && appManager.InGameManager.IsInGame()
            ? GameState.GetGameState().getCounter(levelCounter)
            : inventory?.GetAmount(counter.Id ?? "") ?? 0;
        return Math.Max(0, held - (appManager.CollectibleManager.GetAmount(counter.Id)));
    }

    int? CapacityFor(HudCounter counter) => ModelDatabase.TryGetModel<Item>(counter.Id, out var item) ? inventory?.GetCapacity(item.ItemInventoryType) : null;
}
