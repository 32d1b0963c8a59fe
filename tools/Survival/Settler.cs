using Quarro.Core.VesselUtil;
using Tallowmere.Account.Terms;
using Tallowmere.App.Kit;
using Tallowmere.App;
using Tallowmere.Progress.Items;
using Tallowmere.Progress;
using Vessel;

namespace Survival;

/// <summary>Creates a data folder with a saved player, without a window.</summary>
static class Settler
{
    /// <summary>Starts the game in an empty folder, and saves a new player with that many coins, locally and with the local services.</summary>
    public static void Settle(string folder, int coins)
    {
        (Device.DataPath, EngineLog.Output) = (folder, null);
        using var scene = new Scene();
        VesselCore.Start();
        Preferences.Current = new(Path.Combine(folder, "preferences.json"));
        Preferences.Current.SetInt(TermsOfServiceManager.AcceptedKey, 1);
        using var local = new LocalServices(new() { Folder = Path.Combine(folder, "backend") });
        var app = GameScene.Begin(scene, local.Start, Preparations.Begin());
        Until(() => !app.IsLoading);

        var purse = app.Context.Player!.Inventory;
        purse.AddItem(ModelDatabase.GetModel<Item>("e_item_coin"), coins - purse.GetAmount("e_item_coin"));
        app.PlayerDataManager.TrySaveRemoteImmediate();
        Until(() => !app.PlayerDataManager.IsSaving);

        void Until(Func<bool> reached)
        {
            while (!reached())
            {
                scene.Step(TimeSpan.FromSeconds(1 / 60d));
                Thread.Yield();
            }
        }
    }
}
