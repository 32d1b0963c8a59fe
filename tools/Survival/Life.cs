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

/// <summary>
/// Plays the game without a window until the process is killed: the player wins and spends items in every frame, and the clock is fast, so that new daily
/// rewards and quests appear all the time. Prints what was loaded, saved and uploaded, for <see cref="Killer"/>.
/// </summary>
sealed class Life : IDisposable
{
    /// <summary>How often in a row the game may fail to start. The simulated failures of the services do not cause as many.</summary>
    const int MostFailedStarts = 20;

    readonly Scene scene = new();
    readonly AppManager app;

    /// <param name="since">The time from which the fast clock is computed; the same for all lives, so that it never goes back.</param>
    /// <param name="isCopyDeleted">Whether to delete the local copy of the player, so that only the uploaded one is left.</param>
    public Life(string folder, Uri services, DateTimeOffset since, bool isCopyDeleted)
    {
        Device.DataPath = folder;
        TimeStamp.Clock = new FastClock(since);
        VesselCore.Start();
        Preferences.Current = new(Path.Combine(folder, "preferences.json"));
        Preferences.Current.SetInt(TermsOfServiceManager.AcceptedKey, 1);
        if (isCopyDeleted) Preferences.Current.DeleteKey(ContextManager.BlobKey);
        var address = new ServicesAddress(services, BackendServer.LocalAppId) { Timeout = TimeSpan.FromSeconds(.5) };
        app = GameScene.Begin(scene, () => address, Preparations.Begin());
        app.PlayerLoaded += OnPlayerLoaded;
    }

    PlayerState Player => app.Context.Player!;

    public void Run()
    {
        for (var failures = 0; ;)
        {
            if (app.IsLoading) Until(() => !app.IsLoading);
            else if (app.LoadingError is not null || app.Context?.Player is null)
            {
                if (++failures > MostFailedStarts)
                {
                    Print($"stopped {Reason(app.LoadingError)}");
                    return;
                }
                app.Restart();   // as the game asks the player to do
            }
            else if (app.PlayerDataManager.MismatchedCas is not null || app.Context.IsFaulted)
            {
                Print($"stopped {app.Context.FaultedError?.ToString() ?? "the cloud state was changed by another game"}");
                return;
            }
            else
            {
                failures = 0;
                Play();
            }
        }
    }

    /// <summary>Returns the message of an error in one line, because <see cref="Killer"/> reads line by line.</summary>
    static string Reason(ErrorInfo? error) => (error?.Exception?.Message ?? error?.Message ?? "no player was loaded").ReplaceLineEndings(" ");

    public void Dispose() => scene.Dispose();

    // ---- Playing ----

    void Play()
    {
        var player = Player;
        player.Inventory.AddItem(ModelDatabase.GetModel<Tallowmere.Progress.Items.Item>("e_item_gem"), SharedRandom.Generator.Next(1, 9));
        if (player.ExperienceItem is { } experience) player.Inventory.AddItem(experience, SharedRandom.Generator.Next(1, 99));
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
        var item = player.Inventory.ElementAt(SharedRandom.Generator.Next(player.Inventory.Count()));
        player.Inventory.RemoveItem(item.Item, SharedRandom.Generator.Next(1, item.Amount + 1));
    }

    /// <summary>Saves the player in one of the ways in which the game does it, and prints what was saved.</summary>
    void Save()
    {
        var (context, held) = (app.Context, Holdings.Of(Player));
        switch (SharedRandom.Generator.Next(5))
        {
            case 0:
                var saving = context.SaveLocalBlobAsync();
                Until(() => saving.IsCompleted);
                if (saving.Result.IsSuccessful) Print($"saved {held}");
                break;
            case 1:
                scene.Pause(true);
                if (!context.ShouldSaveLocal) Print($"saved {held}");
                scene.Pause(false);   // the game restarts after a long pause
                break;
            case 2:
                app.PlayerDataManager.TrySaveRemoteImmediate();
                break;
            case 3:
                Upload(app.PlayerDataManager);
                break;
            default:
                Step();   // leaves saving to the game
                break;
        }
    }

    /// <summary>Uploads the player, waits for the answer, and prints what was uploaded if it was accepted.</summary>
    void Upload(PlayerDataManager saves)
    {
        Until(() => !saves.IsSaving);
        var (player, held, replaced) = (Player, Holdings.Of(Player), saves.LastBlobCas);
        saves.TrySaveRemoteImmediate();
        Until(() => !saves.IsSaving);
        if (!app.IsLoading && app.Context.Player == player && !Equals(saves.LastBlobCas, replaced)) Print($"uploaded {held}");   // after a restart there is another player object
    }

    /// <summary>Counts the items that are added and removed from now on, and prints what was loaded.</summary>
    void OnPlayerLoaded()
    {
        if (Player.GetCounter(Holdings.WonKey) == 0) Player.SetCounter(Holdings.WonKey, Holdings.Count(Player));
        Player.Inventory.ItemAddedDetailed += (_, amount, _, _, _, _, _, _, _) => Add(Holdings.WonKey, amount);
        Player.Inventory.ItemRemovedDetailed += (_, amount, _, _, _, _, _, _, _, _) => Add(Holdings.SpentKey, amount);
        Print($"found {Holdings.Of(Player)}");
    }

    void Add(string counter, int amount) => Player.SetCounter(counter, Player.GetCounter(counter) + amount);

    static void Print(string line) => Console.WriteLine(line);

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

    /// <summary>Runs 50,000 times as fast as the real clock, from a time that all lives share.</summary>
    sealed class FastClock(DateTimeOffset since) : TimeProvider
    {
        public override DateTimeOffset GetUtcNow() => since + (System.GetUtcNow() - since) * 50_000;
    }
}
