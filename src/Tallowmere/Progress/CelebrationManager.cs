using System.Collections;
using System.Numerics;
using Quarro.Core.QLogger;
using Tallowmere.App;
using Tallowmere.App.Events;
using Tallowmere.App.Kit;
using Tallowmere.Progress.Config;
using Tallowmere.Progress.Items;
using Tallowmere.Rules.Runtime;
using Tallowmere.UI.Elements;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Progress;

/// <summary>Shows a popup for each new experience level and each unlocked item, one after the other, when the player returns from a level.</summary>
public sealed class CelebrationManager : BaseManager
{
    const string UnlockPrefix = "unlock_";
    const string LevelUp = "Prefabs/UICommon/Dialogs/LevelUpDialog";

    /// <summary>The prefix of the saved counters that are 1 while an unlocked item waits to be celebrated after the next win.</summary>
    const string AwaitsWinPrefix = "system.awaits_win_";

    readonly List<Action> queue = [];   // the last one added runs first
    readonly Queue<Action> newLevels = [];   // in ascending order; for each one, the queue has an action that shows the first
    readonly List<ItemAmount> held = [];   // the items of a chapter's prize that the map has not shown yet
    Popup? shown;

    // ---- Lifecycle ----

    public override void Initialize(AppManager appManager)
    {
        base.Initialize(appManager);
        appManager.SystemEventManager.Subscribe(SystemEventType.OnCounterSet, OnCounterSet);
        appManager.SystemEventManager.Subscribe(SystemEventType.OnLevelCompleted, OnLevelCompleted);
        appManager.PlayerLoaded += OnPlayerLoaded;
    }

    protected override void OnShutdown()
    {
        _appManager.PlayerLoaded -= OnPlayerLoaded;
        queue.Clear();
        newLevels.Clear();
        held.Clear();
    }

    // ---- The queue ----

    /// <summary>Whether the popup of a celebration exists. It does until it has closed completely; then the next one opens at once.</summary>
    internal bool IsShowing => shown.Exists();

    /// <summary>Adds an action to the queue. The action must call <see cref="RunNext"/> when it has ended.</summary>
    public void Enqueue(Action action) => queue.Add(action);

    /// <summary>
    /// Runs the action that was added last, if there is one. Does nothing while a celebration is open or the map shows
    /// the way to the next level; the end of either calls this again.
    /// </summary>
    public void RunNext()
    {
        if (queue.Count == 0 || IsShowing || _appManager.UIManager.LevelMenuController is { IsWinAnimationPlaying: true }) return;
        var next = queue[^1];
        queue.RemoveAt(queue.Count - 1);
        next();
    }

    void Celebrate<T>(string path, Action<T> setUp) where T : Popup
    {
        if (Templates.Find(path) is not { } template) Log<CelebrationManager>.Warn("The popup {0} cannot be opened: there is no such template.", path);
        else
        {
            _appManager.AudioManager.PlaySFX("e_sfx_fanfare");
            shown = _appManager.UIManager.OpenPopupPrefab(template, onCloseCallback: OnClosed, onOpenCallback: setUp, openChildren: false);
            if (shown is not null) return;
        }
        RunNext();

        void OnClosed()
        {
            shown = null;
            RunNext();
        }
    }

    // ---- The prize for a chapter ----

    /// <summary>Hides the items of a chapter's prize, which the player already owns, from the displayed amounts until the map shows them.</summary>
    public void HoldPrize(IReadOnlyList<ItemAmount> items)
    {
        _appManager.CollectibleManager.HoldBack(items);
        held.AddRange(items);
    }

    /// <summary>Includes an item of the prize in the displayed amounts. Does nothing if it is included already, as after a restart.</summary>
    internal void ReleasePrize(ItemAmount item)
    {
        if (held.Remove(item)) _appManager.CollectibleManager.ReleaseArrived([item]);
    }

    /// <summary>Includes the rest of the prize in the displayed amounts.</summary>
    internal void ReleasePrize()
    {
        while (held is [var item, ..]) ReleasePrize(item);
    }

    // ---- What is celebrated ----

    void OnPlayerLoaded()
    {
        _appManager.PlayerLoaded -= OnPlayerLoaded;
        _appManager.Context.Player?.LevelChanged += OnLevelChanged;
    }

    void OnLevelChanged(ExperienceLevelData? prev, ExperienceLevelData? next)
    {
        if (next is null) return;
        var (rewards, flights) = (ItemArray.FromDictionarySafe(next.Rewards), _appManager.CollectibleManager);
        flights.HoldBack(rewards);   // the player has them already, but sees them arrive later
        if (Templates.Find(LevelUp) is { } template) Picture.PaintAhead(template, near: _appManager.UIManager.Object);
        newLevels.Enqueue(() =>
        {
            Celebrate<LevelUpController>(LevelUp, popup => popup.Open(rewards, next));
            flights.Release(rewards);
            flights.PopItemsRandom(rewards, Vector3.Zero, 1);
        });
        Enqueue(() => newLevels.Dequeue()());
        if (CanRunNow) StartRoutine(RunAfterFlights());
    }

    /// <summary>Whether celebrations can be shown as soon as they are queued. Otherwise they wait until the player returns from a level.</summary>
    bool CanRunNow => !_appManager.InGameManager.IsInGame() && _appManager.UIManager.LoadingController is not { IsOpen: true };

    /// <summary>Waits until the icons of the player's new items have arrived, for example from a bought chest, so that no popup covers them.</summary>
    IEnumerator RunAfterFlights()
    {
        do yield return null;   // the icons are launched after the items were added
        while (_appManager.CollectibleManager.IsAnyFlying);
        if (CanRunNow) RunNext();
    }

    void OnCounterSet(SystemEvent systemEvent)
    {
        if (systemEvent.Data is not CounterChangedEvent change || change.newValue == change.prevValue) return;
        if (change.path is { NameSpace: "system", Class: { } name } && name.StartsWith(UnlockPrefix, StringComparison.Ordinal)
            && ItemExtensions.TryParse(name[UnlockPrefix.Length..], out var item)) OnUnlocked(item);
        _appManager.Context.Player?.Quests.UpdateQuests(false);
    }

    void OnUnlocked(Item item)
    {
        var held = _appManager.Context.Player?.Inventory.GetAmount(item) ?? 0;
        var level = _appManager.InGameManager.IsInGame() ? GameState.GetGameState().GetLevel()?.eTID : "";
        _appManager.SystemEventManager.RaiseEvent(SystemEventType.OnItemUnlocked, item);
        AppManager.data.countCall(StatsCommon.UI, "powerup_unlock", held, item.ModelId, level);
        if (item is CurrencyItem && held > 0) return;   // the shop may sell this currency from now on, but it is not new to the player
        // An item that is unlocked during a level is celebrated after the next win, because the level may be lost.
        if (_appManager.InGameManager.Playing) GameState.GetGameState().setCounter(AwaitsWinPrefix + item.ModelId, 1);
        else queue.Add(Celebration(item));
    }

    Action Celebration(Item item) => () => Celebrate<UnlockItemController>("Prefabs/UICommon/Dialogs/UnlockItemDialog", popup => popup.Open(item));

    /// <summary>Queues the celebrations that wait for a win. The event is also raised for lost levels.</summary>
    void OnLevelCompleted(SystemEvent systemEvent)
    {
        var state = GameState.GetGameState();
        if (state.getCounter("level.won") < 1) return;
        var items = ModelDatabase.GetAllOfType<Item>().FindAll(item => state.getCounter(AwaitsWinPrefix + item.ModelId) > 0);
        queue.InsertRange(0, items.Select(Celebration));
        foreach (var item in items) state.setCounter(AwaitsWinPrefix + item.ModelId, 0);
    }
}
