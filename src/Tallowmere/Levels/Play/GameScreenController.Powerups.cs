/*
 * Fills the row of power-ups and turns a press on one into an action for the rules engine.
 * SetupPowerups gives each power-up in the model database a button, locked or unlocked, and
 * SetupUnlocked writes the amount in the inventory to it, again after a press and after an
 * inventory event. OnPowerupClicked picks the action from the current game mode: outside the
 * default mode a press goes back to the letters. The highlight is set after a press and cleared
 * when the default mode returns.
 */
using Tallowmere.App;
using Tallowmere.App.Events;
using Tallowmere.App.Kit;
using Tallowmere.Progress;
using Tallowmere.Progress.Items;
using Tallowmere.Rules.Runtime;
using Tallowmere.UI.Elements;
using Vessel;

namespace Tallowmere.Levels.Play;

/// <summary>The power-ups below the board: how many the player has, what unlocks the others, and which one waits for the player to choose a letter.</summary>
public sealed partial class GameScreenController
{
    const string BackToLetters = "defaultMode";

    /// <summary>The longest time, in seconds, between two presses that are treated as one.</summary>
    const double DoublePress = .5;

    [Cloned] internal PrefabListController? _powerupButtonlistController;
    [Cloned] internal PowerupRow _powerupRow = null!;

    (PowerupItem? Item, double Time) lastUse;

    void SetupPowerups(Level level, GameState state)
    {
        if (!_powerupButtonlistController.Exists()) return;
        // The method gameOver fades this part with a tween. One that still runs would go on
        // lowering the alpha after the next line has reset it.
        fade?.Kill();
        _bottomCanvasGroup?.Alpha = 1;
        _powerupButtonlistController.ClearList();
        var powerups = ModelDatabase.GetAllOfType<PowerupItem>().OrderBy(static item => item.TrayOrder).ToList();
        for (var i = 0; i < powerups.Count; i++)
        {
            var (button, item) = (_powerupButtonlistController.GetOrMake<PowerupActionButtonController>(i), powerups[i]);
            button.Object.SetActive(true);
            _powerupRow.Place(button, i, powerups.Count);
            // A counter of the game state decides: below 1 the power-up is locked. ShowWhatUnlocks
            // looks for the same key in the starting counters of the event's levels.
            var unlock = $"system.unlock_{item.ModelId}";
            if (state.getCounter(unlock) < 1) button.SetupLocked(item, locked => ShowWhatUnlocks(locked, level, unlock));
            else SetupUnlocked(button, item);
        }
    }

    void SetupUnlocked(PowerupActionButtonController button, PowerupItem item) =>
        button.Setup(item, _appManager.Context.Player?.Inventory.GetAmount(item) ?? 0, OnPowerupClicked, _appManager);

    void ShowWhatUnlocks(PowerupActionButtonController button, Level level, string unlock)
    {
        // Finds the first level of the event that starts with the unlock counter at 1 or more. An
        // unknown level compares as null and is passed over; without an event, a level list or a
        // match the index is -1. An index of 11 is shown as level 12.
        var index = GameEventManager.GetEventByETID(level.eventETID)?.levelList?
            .FindIndex(id => Levelset.GetLevelByName(id)?.InitCounters.GetValueOrDefault(unlock) >= 1) ?? -1;
        UI.ShowFlyoutText(index < 0 ? "Complete more levels to unlock new powerups!" : FormattableString.Invariant($"Reach level {index + 1} to unlock!"),
            button.Object, FlyoutGroup.Unique)?.SetIcon("padlock", "e_sfx_no_word");
        button.ShakeSideways();
    }

    /// <summary>Shows on the ribbon that there is still time to use bombs, if the player has any.</summary>
    internal void RemindOfBombs()
    {
        var hasBombs = ModelDatabase.GetAllOfType<PowerupItem>().Exists(IsBombAtHand);
        _ribbon.ShowGoal(hasBombs ? _appManager.LocalizationManager.Localize("level_time_for_bombs") : level?.levelName ?? "", isUrgent: hasBombs);
    }

    /// <summary>Briefly enlarges the buttons of the bombs that the player has.</summary>
    internal void SwellBombs() => _powerupButtonlistController?.ForEach<PowerupActionButtonController>(button =>
    {
        if (button.PowerUp is { } item && IsBombAtHand(item)) button.Swell();
    });

    /// <summary>
    /// What counts as a bomb is an item whose action changes the game mode. Without a player the
    /// amount is null, and null &gt; 0 is false.
    /// </summary>
    bool IsBombAtHand(PowerupItem item) => Engine.GetDoesRuleChangeGameMode(item.GameAction!) && _appManager.Context.Player?.Inventory.GetAmount(item) > 0;

    // ---- Using one ----

    void OnPowerupClicked(PowerupActionButtonController button)
    {
        if (button.PowerUp is not { } item || IsDoublePress(item)) return;
        var state = GameState.GetGameState();
        if (state.CurrentGameMode != GameMode.@default)
        {
            AppManager.data.countCall(StatsCommon.UI, "gameaction_click", Object.Name, BackToLetters);
            Engine.submitAction(BackToLetters, button.Object);
            SetupUnlocked(button, item);
        }
        else
        {
            AppManager.data.countCall(StatsCommon.UI, "gameaction_click", Object.Name, item.GameAction, item.Name);
            AppManager.data.countCall(StatsCommon.Game, "power_up_used", item.ModelId, level?.eTID, _appManager.CurrentGameEvent?.eTID, state.getAllCountersAsJSON());
            Engine.submitAction(item.GameAction!, button.Object);
            SetupUnlocked(button, item);
            if (!string.IsNullOrEmpty(item.ActivateSound)) _appManager.AudioManager.PlaySFX(item.ActivateSound);
        }
        // The rules may have refused it, as when none is left.
        if (Engine.GetDoesRuleChangeGameMode(item.GameAction!)) OnPowerupToggle(item, state.CurrentGameMode != GameMode.@default);
    }

    /// <summary>Whether this press follows so soon on another one of the same power-up that the player pressed twice by mistake.</summary>
    bool IsDoublePress(PowerupItem item)
    {
        // An ignored press does not renew the time. After a press at 10.0, one at 10.3 is ignored,
        // but one at 10.6 counts, as it is compared with 10.0. Another power-up is accepted at
        // once.
        var (last, now) = (lastUse, Scene.Clock.RealTime);
        if (item == last.Item && now - last.Time < DoublePress) return true;
        lastUse = (item, now);
        return false;
    }

    /// <summary>Highlights the power-up that waits for a letter, or none.</summary>
    public void OnPowerupToggle(PowerupItem? powerupItem, bool toggle) =>
        _powerupButtonlistController?.ForEach<PowerupActionButtonController>(button => button.OnPowerupToggled(toggle ? powerupItem : null));

    // ---- Updates ----

    void OnEnterGameMode(SystemEvent systemEvent)
    {
        if (systemEvent.Data is GameMode gameMode) RefreshForGameMode(gameMode);
    }

    public void RefreshForGameMode(GameMode gameMode)
    {
        foreach (var part in Object.GetAllBelow<GameModeControlledElement>()) part.Object.SetActive(part.GameMode == gameMode);
        if (gameMode == GameMode.@default) OnPowerupToggle(null, false);
    }

    void ListenToInventory(bool listens)
    {
        if (_appManager.Context.Player?.Inventory is not { } inventory) return;
        // Removing first keeps a repeated call from adding a second handler, which would refresh
        // the button twice per change. Removing a handler that is not there does nothing.
        inventory.ItemAdded -= OnInventoryChanged;
        inventory.ItemRemoved -= OnInventoryChanged;
        if (!listens) return;
        inventory.ItemAdded += OnInventoryChanged;
        inventory.ItemRemoved += OnInventoryChanged;
    }

    /// <summary>
    /// Sets up again the active button of the changed item. Other kinds of item, and power-ups
    /// without an active button, are ignored.
    /// </summary>
    void OnInventoryChanged(ItemAmount change)
    {
        if (change.Item is PowerupItem item && _powerupButtonlistController?.FindActive<PowerupActionButtonController>(button => button.PowerUp == item) is { } button)
            SetupUnlocked(button, item);
    }
}
