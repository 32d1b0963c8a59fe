using Quarro.Core.Util;
using Quarro.Core.VesselUtil;
using Tallowmere.Account.Terms;
using Tallowmere.App;
using Tallowmere.App.Kit;
using Tallowmere.Backend;
using Tallowmere.Progress;
using Tallowmere.Progress.Quests;
using Tallowmere.Progress.Save;
using Tallowmere.Util;
using Vessel;

namespace Survival;

/// <summary>The game without a window, played by somebody who wins and spends in every frame, while the days fly by. It only ends from outside.</summary>
sealed class Life : IDisposable
{
    /// <summary>How often the game may fail to start, one time after the other: so often nobody's bad luck with the services does it.</summary>
    const int Patience = 20;

    readonly Scene scene = new();
    readonly AppManager app;

    /// <param name="isCopyLost">Whether this computer has lost its copy of the player, so that only the uploaded one is left.</param>
    public Life(string folder, Uri services, DateTimeOffset since, bool isCopyLost)
    {
        Device.DataPath = folder;
        TimeStamp.Clock = new FastClock(since);
        VesselCore.Start();
        Preferences.Current = new(Path.Combine(folder, "preferences.json"));
        Preferences.Current.SetInt(TermsOfServiceManager.AcceptedKey, 1);
        if (isCopyLost) Preferences.Current.DeleteKey(ContextManager.BlobKey);
        var address = new ServicesAddress(services, BackendServer.LocalAppId) { Patience = TimeSpan.FromSeconds(.5) };
        app = GameScene.Begin(scene, () => address, Preparations.Begin());
        app.PlayerLoaded += Find;
    }

    PlayerState Player => app.Context.Player!;

    public void Live()
    {
        for (var failures = 0; ;)
        {
            if (app.IsLoading) Until(() => !app.IsLoading);
            else if (app.LoadingError is not null || app.Context?.Player is null)
            {
                if (++failures > Patience)
                {
                    Say($"stopped {Reason(app.LoadingError)}");
                    return;
                }
                app.Restart();   // as the player is told to
            }
            else if (app.PlayerDataManager.MismatchedCas is not null || app.Context.IsFaulted)
            {
                Say($"stopped {app.Context.FaultedError?.ToString() ?? "somebody else plays on"}");
                return;
            }
            else
            {
                failures = 0;
                Play();
            }
        }
    }

    /// <summary>In one line, since others read line by line.</summary>
    static string Reason(ErrorInfo? error) => (error?.Exception?.Message ?? error?.Message ?? "nobody to play with").ReplaceLineEndings(" ");

    public void Dispose() => scene.Dispose();

    // ---- Playing ----

    void Play()
    {
        var player = Player;
        player.Inventory.AddItem(ModelDatabase.GetModel<Tallowmere.Progress.Items.Item>("e_item_gem"), Chance.Generator.Next(1, 9));
        if (player.ExperienceItem is { } experience) player.Inventory.AddItem(experience, Chance.Generator.Next(1, 99));
        Spend(player);
        player.LoginReward.RefreshRewardsLocalSim();
        if (player.LoginReward.TryClaimReward(player.LoginReward.Rewards ?? [])) Add(Holdings.ClaimedKey, 1);
        foreach (var quest in player.Quests.Quests.Where(static quest => quest.QuestState is not QuestState.QuestRewardsCollected))
        {
            quest.DebugCompleteQuest();
            if (quest.QuestState is not QuestState.QuestCompleted) continue;
            quest.ExecuteRewards();
            Add(Holdings.CollectedKey, 1);
        }
        Save();
    }

    static void Spend(PlayerState player)
    {
        foreach (var shelf in player.Shop.Shelves)
            foreach (var offer in shelf.Items.ToList()) player.Shop.Purchase(shelf, offer);
        var item = player.Inventory.ElementAt(Chance.Generator.Next(player.Inventory.Count()));
        player.Inventory.RemoveItem(item.Item, Chance.Generator.Next(1, item.Amount + 1));
    }

    /// <summary>In one of the ways in which the game does it, and tells what is saved then.</summary>
    void Save()
    {
        var (context, held) = (app.Context, Holdings.Of(Player));
        switch (Chance.Generator.Next(5))
        {
            case 0:
                var saving = context.SaveLocalBlobAsync();
                Until(() => saving.IsCompleted);
                if (saving.Result.IsSuccessful) Say($"saved {held}");
                break;
            case 1:
                scene.Pause(true);
                if (!context.ShouldSaveLocal) Say($"saved {held}");
                scene.Pause(false);   // after a long pause the game begins anew
                break;
            case 2:
                app.PlayerDataManager.TrySaveRemoteImmediate();
                break;
            case 3:
                Upload(app.PlayerDataManager);
                break;
            default:
                Step();   // the game saves by itself
                break;
        }
    }

    /// <summary>Waits for the services' answer, and reports what they have accepted.</summary>
    void Upload(PlayerDataManager saves)
    {
        Until(() => !saves.IsSaving);
        var (player, held, replaced) = (Player, Holdings.Of(Player), saves.LastBlobCas);
        saves.TrySaveRemoteImmediate();
        Until(() => !saves.IsSaving);
        if (!app.IsLoading && app.Context.Player == player && !Equals(saves.LastBlobCas, replaced)) Say($"uploaded {held}");   // a game that has begun anew has another player object
    }

    void Find()
    {
        if (Player.GetCounter(Holdings.WonKey) == 0) Player.SetCounter(Holdings.WonKey, Holdings.Count(Player));
        Player.Inventory.ItemAddedDetailed += (_, amount, _, _, _, _, _, _, _) => Add(Holdings.WonKey, amount);
        Player.Inventory.ItemRemovedDetailed += (_, amount, _, _, _, _, _, _, _, _) => Add(Holdings.SpentKey, amount);
        Say($"found {Holdings.Of(Player)}");
    }

    void Add(string counter, int amount) => Player.SetCounter(counter, Player.GetCounter(counter) + amount);

    static void Say(string line) => Console.WriteLine(line);

    // ---- Time ----

    void Until(Func<bool> reached)
    {
        while (!reached()) Step();
    }

    void Step()
    {
        scene.Step(TimeSpan.FromSeconds(1 / 60d));
        Thread.Yield();
    }

    /// <summary>Runs fifty thousand times as fast as others, and goes on from life to life.</summary>
    sealed class FastClock(DateTimeOffset since) : TimeProvider
    {
        public override DateTimeOffset GetUtcNow() => since + (System.GetUtcNow() - since) * 50_000;
    }
}
