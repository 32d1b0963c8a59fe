using System.Numerics;
using Quarro.Core.QLogger;
using Tallowmere.App;
using Tallowmere.App.Events;
using Tallowmere.App.Kit;
using Tallowmere.Progress;
using Tallowmere.Progress.Config;
using Tallowmere.Progress.Items;
using Tallowmere.Rules.Runtime;
using Vessel;

namespace Tallowmere.UI.Elements;

/// <summary>Celebrates what the player has won, one thing after the other, once they are back from the level.</summary>
public partial class UIManager
{
    const string UnlockPrefix = "unlock_";

    readonly List<Action> queuedReturnToLevelSelectActions = [];   // the last in is the first out

    /// <summary>Does what was queued last. What opens by it does the next when it closes.</summary>
    public void RunActionQueue()
    {
        if (queuedReturnToLevelSelectActions.Count == 0) return;
        var next = queuedReturnToLevelSelectActions[^1];
        queuedReturnToLevelSelectActions.RemoveAt(queuedReturnToLevelSelectActions.Count - 1);
        next();
    }

    /// <summary>Mostly there is nothing to ask, and what was won is celebrated at once.</summary>
    public void QueueATTDialogAttempt(ATTPopupLocation fromLocation) => queuedReturnToLevelSelectActions.Add(() =>
    {
        if (!_appManager.TryPopATTDialog(fromLocation)) RunActionQueue();
    });

    void OnPlayerLoaded()
    {
        _appManager.PlayerLoaded -= OnPlayerLoaded;
        if (_appManager.Context.Player is not { } player) return;
        player.LevelChanged -= OnLevelChanged;
        player.LevelChanged += OnLevelChanged;
    }

    void OnLevelChanged(ExperienceLevelData? prev, ExperienceLevelData? next)
    {
        if (next is null) return;
        var (rewards, flights) = (ItemArray.FromDictionarySafe(next.Rewards), _appManager.CollectibleManager);
        flights.HoldBack(rewards);   // the player has them already, and is to see them come
        queuedReturnToLevelSelectActions.Add(() =>
        {
            Celebrate<LevelUpController>("Prefabs/UICommon/Dialogs/LevelUpDialog", popup => popup.Open(rewards, next));
            flights.Release(rewards);
            flights.PopItemsRandom(rewards, Vector3.Zero, 1);
        });
        if (!IsInLevel && LoadingController is not { IsOpen: true }) RunActionQueue();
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
        _appManager.SystemEventManager.RaiseEvent(SystemEventType.OnItemUnlocked, item);
        AppManager.data.countCall(StatsCommon.UI, "powerup_unlock", held, item.ModelId, IsInLevel ? GameState.GetGameState().GetLevel()?.eTID : "");
        if (item is CurrencyItem && held > 0) return;   // for the shop, which may sell it now; the player has paid with it for long
        queuedReturnToLevelSelectActions.Add(() => Celebrate<UnlockItemController>("Prefabs/UICommon/Dialogs/UnlockItemDialog", popup => popup.Open(item)));
    }

    void Celebrate<T>(string path, Action<T> setUp) where T : Popup
    {
        if (Templates.Find(path) is not { } template)
        {
            Log<UIManager>.Warn("Nothing opens for {0}: there is no such template.", path);
            RunActionQueue();
            return;
        }
        _appManager.AudioManager.PlaySFX("e_sfx_fanfare");
        var popup = Make<T>(template, ModalViewport);
        popup?.IsAutoPop = true;
        if (OpenPopup(popup, onCloseCallback: RunActionQueue, onOpenCallback: setUp, openChildren: false) is null) RunActionQueue();
    }

    bool IsInLevel => _appManager.InGameManager.IsInGame();
}
