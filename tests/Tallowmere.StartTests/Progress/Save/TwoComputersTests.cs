using System.Text;
using Quarro.Authentication;
using Quarro.Qdk.Services.Common;
using Tallowmere.Account.SignIn;
using Tallowmere.Account.Terms;
using Tallowmere.Backend;
using Tallowmere.Progress;
using Tallowmere.Progress.Save;
using Tallowmere.Tests.App;
using Tallowmere.UI.Popups;
using Tallowmere.Util;
using Vessel;

namespace Tallowmere.Tests.Progress.Save;

/// <summary>Tests a player who uses two computers in turn.</summary>
public sealed class TwoComputersTests : StartTest
{
    PlayerState State => App.Context.Player!;

    Pid Player => App.GetPlayerId()!.Value;

    public TwoComputersTests()
    {
        Begin();
        Load();
        Until(() => !App.PlayerDataManager.IsSaving);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]   // the window was minimised
    public void The_latest_progress_is_uploaded_before_the_program_ends(bool isPaused)
    {
        State.SetCounter("stars", 3);
        Scene.Pause(isPaused);
        Scene.Finish(TimeSpan.FromHours(1), static () => TimeSpan.FromMilliseconds(1));
        Scene.Pause(false);
        Assert.Equal(3, Uploaded().GetCounter("stars"));
    }

    [Fact]
    public void If_another_computer_has_played_on_the_player_is_asked_to_restart_and_chooses_a_state()
    {
        State.SetCounter("stars", 1);
        PlayElsewhere(stars: 5);
        App.PlayerDataManager.TrySaveRemoteImmediate();
        Until(() => Scene.Find<SimpleMessageModalController>() is { IsOpen: true });
        var message = Scene.Find<SimpleMessageModalController>()!;
        Assert.Equal(App.LocalizationManager.Localize("played_elsewhere_body"), message._mainText.Content);
        message.OnBtn();
        Choose(isHere: false);
        Assert.Equal(5, State.GetCounter("stars"));
    }

    [Theory]
    [InlineData("this computer", 24, 0)]
    [InlineData("the other one", 0, 3)]
    public void Of_two_states_with_different_changes_the_player_chooses_one(string choice, int words, int stars)
    {
        var (here, there) = (Preferences.Current, CreateOtherComputer());
        Restart(on: here);
        for (var i = 1; i <= 24; i++) State.SetCounter("words", i);
        Restart(on: there);
        for (var i = 1; i <= 3; i++) State.SetCounter("stars", i);
        App.PlayerDataManager.TrySaveRemoteImmediate();
        Until(() => !App.PlayerDataManager.IsSaving);

        Begin(on: here);
        Choose(isHere: choice is "this computer");
        Assert.Equal((words, stars), Found());
        Assert.True(here.HasKey(ContextManager.BlobKey + "_unchosen"));

        // The question is not repeated, and both computers continue with the chosen state.
        State.SetCounter("later", 1);
        Restart(on: here);
        Assert.Equal((words, stars, 1), (Found().Words, Found().Stars, State.GetCounter("later")));
        Restart(on: there);
        Assert.Equal((words, stars, 1), (Found().Words, Found().Stars, State.GetCounter("later")));

        (int Words, int Stars) Found() => (State.GetCounter("words"), State.GetCounter("stars"));
    }

    [Fact]
    public void A_computer_whose_state_was_chosen_on_another_one_continues_with_its_latest_changes()
    {
        var (here, there) = (Preferences.Current, CreateOtherComputer());
        Restart(on: here);
        State.SetCounter("words", 24);
        Restart(on: there);
        State.SetCounter("stars", 3);
        App.PlayerDataManager.TrySaveRemoteImmediate();
        Until(() => !App.PlayerDataManager.IsSaving);
        State.SetCounter("stars", 4);   // not uploaded

        Begin(on: here);
        Choose(isHere: false);
        Assert.Equal((0, 3), (State.GetCounter("words"), State.GetCounter("stars")));
        var saved = App.Context.DeserializePlayerState(App.Context.LoadLocalBlob().Blob!)!;
        Assert.Equal(3, saved.GetCounter("stars"));   // already on the disk, or the question would be repeated after a kill
        foreach (var next in new[] { there, here })
        {
            Restart(on: next);
            Assert.Equal((0, 4), (State.GetCounter("words"), State.GetCounter("stars")));
        }
    }

    [Fact]
    public void A_game_that_was_only_left_open_continues_with_the_state_of_another_computer()
    {
        var clock = new WallClock { Time = DateTime.UtcNow - DateTime.UnixEpoch };
        TimeStamp.Clock = clock;
        var (here, there) = (Preferences.Current, CreateOtherComputer());
        Restart(on: there);
        State.SetCounter("stars", 3);
        App.PlayerDataManager.TrySaveRemoteImmediate();
        Until(() => !App.PlayerDataManager.IsSaving);

        Restart(on: here);
        var (played, version, quests) = (JsonUtils.SerializeAsString(State.LastChanges), State.Sid, State.Quests.RefreshTime);
        for (var hour = 0; hour < 60; hour++)
        {
            clock.Time += TimeSpan.FromHours(1);
            if (hour == 30) Restart(on: here);
            State.LoginReward.RefreshRewardsLocalSim();
            State.Quests.UpdateQuests(refresh: false);
            for (var i = 0; i < 3; i++) Frame();
        }
        Assert.True(State.Sid > version && State.Quests.RefreshTime > quests);
        Assert.Equal(played, JsonUtils.SerializeAsString(State.LastChanges));
        App.PlayerDataManager.TrySaveRemoteImmediate();
        Until(() => !App.PlayerDataManager.IsSaving);

        PlayElsewhere(stars: 5);
        App.Context.MarkRenewed();
        Restart(on: here);
        Assert.Equal(5, State.GetCounter("stars"));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void At_the_first_touch_a_game_that_was_left_open_asks_for_a_restart_which_loses_nothing(bool isPlayedBeforeAnswer)
    {
        var clock = new WallClock { Time = DateTime.UtcNow - DateTime.UnixEpoch };
        TimeStamp.Clock = clock;
        Address = Address with { IsLocal = false };
        Restart(on: Preferences.Current);
        State.SetCounter("words", 1);
        App.PlayerDataManager.TrySaveRemoteImmediate();
        Until(() => !App.PlayerDataManager.IsSaving);
        PlayElsewhere(stars: 5);

        clock.Time += TimeSpan.FromSeconds(PlayerDataManager.CheckDelay + 1);
        var release = new TaskCompletionSource();
        Server.Faults.Plan(Fault.Held(release.Task), "blobs/users/get");
        Scene.Input.PressPointer(default);
        Until(() => Server.Faults.IsOver);
        if (isPlayedBeforeAnswer) State.SetCounter("words", 2);
        release.SetResult();
        Until(() => Scene.Find<SimpleMessageModalController>() is { IsOpen: true });
        Scene.Find<SimpleMessageModalController>()!.OnBtn();
        if (isPlayedBeforeAnswer) Choose(isHere: true);
        else Assert.Equal("play", Load());
        Assert.Equal(isPlayedBeforeAnswer ? (2, 0) : (1, 5), (State.GetCounter("words"), State.GetCounter("stars")));
    }

    [Fact]
    public void In_a_state_of_an_earlier_version_a_new_day_does_not_replace_what_was_played_elsewhere()
    {
        State.LastChanges.Clear();
        App.PlayerDataManager.TrySaveRemoteImmediate();
        Until(() => !App.PlayerDataManager.IsSaving);
        PlayElsewhere(stars: 5);
        for (var i = 0; i < 200; i++) App.Context.MarkRenewed();
        Begin(on: Preferences.Current);
        Choose(isHere: false);
        Assert.Equal(5, State.GetCounter("stars"));
    }

    [Fact]
    public void A_choice_between_two_states_is_ignored_after_a_restart()
    {
        PlayElsewhere(stars: 5);
        State.SetCounter("stars", 1);
        Begin(on: Preferences.Current);
        var old = FindChoice();
        App.Restart();
        old._currentCard.OnSelectBtn();
        Assert.NotSame(old, FindChoice());
        Assert.Null(App.Context.Player);
        Choose(isHere: false);
        Assert.Equal(5, State.GetCounter("stars"));
    }

    [Fact]
    public void If_another_computer_uploads_while_the_player_is_choosing_the_question_is_repeated_with_its_state()
    {
        PlayElsewhere(stars: 5);
        State.SetCounter("stars", 1);
        Begin(on: Preferences.Current);
        var first = FindChoice();
        PlayElsewhere(stars: 6);
        first._currentCard.OnSelectBtn();
        Until(() => FindChoice() != first);
        Scene.Pause(true);
        Scene.Pause(false);   // uploads the current state, which must not replace the other computer's before the player has chosen
        Until(() => !App.PlayerDataManager.IsSaving);
        Assert.Equal(6, Uploaded().GetCounter("stars"));
        Choose(isHere: false);
        Assert.Equal((6, 6), (State.GetCounter("stars"), Uploaded().GetCounter("stars")));
    }

    [Theory]
    [InlineData("no envelope", true, "play")]
    [InlineData("{\"data\":\"AAAA\"}", true, "play")]
    [InlineData("no envelope", false, "error")]   // other services may hold what a later version has saved
    public void A_damaged_cloud_state_is_replaced_by_the_local_one_only_if_the_services_are_local(string uploaded, bool isLocal, string end)
    {
        Address = Address with { IsLocal = isLocal };
        State.SetCounter("stars", 3);
        App.Context.SaveLocalBlob().DiscardErrors();
        Upload(uploaded);
        App.Restart();
        Assert.Equal(end, Load());
        if (isLocal) Assert.Equal((3, 3), (State.GetCounter("stars"), Uploaded().GetCounter("stars")));
    }

    void Choose(bool isHere)
    {
        var page = FindChoice();
        (isHere ? page._currentCard : page._newCard).OnSelectBtn();
        Assert.Equal("play", Load());
    }

    AuthFlowBlobComparePageController FindChoice()
    {
        Until(() => Scene.Find<AuthFlowBlobComparePageController>() is { IsInteractionEnabled: true });
        return Scene.Find<AuthFlowBlobComparePageController>()!;
    }

    /// <summary>Returns the preferences of another computer on which the same player has signed in.</summary>
    static Preferences CreateOtherComputer()
    {
        var there = new Preferences();
        there.SetInt(TermsOfServiceManager.AcceptedKey, 1);
        var login = $"{AccountStorePreferences.DefaultPreferencesKey}_{BackendServer.LocalAppId}";
        there.SetString(login, Preferences.Current.GetString(login));
        return there;
    }

    void Restart(Preferences on)
    {
        Begin(on);
        Assert.Equal("play", Load());
    }

    /// <summary>Saves the player locally, and restarts the game with the preferences of another computer.</summary>
    void Begin(Preferences on)
    {
        App.Context.SaveLocalBlob().DiscardErrors();
        Preferences.Current = on;
        App.Restart();
    }

    /// <summary>Uploads a newer save, as another computer would.</summary>
    void PlayElsewhere(int stars)
    {
        var there = Uploaded();
        there.LastChanges["another folder"] = there.Sid += 100;
        there.SetCounter("stars", stars);
        Upload(JsonUtils.SerializeAsString(new PlayerBlob { Data = Encoding.UTF8.GetBytes(JsonUtils.SerializeAsString(there)) }));
    }

    void Upload(string text)
    {
        var sent = App.SocialEngine!.Storage!.Service.SaveBlob(new(Player, "Player"), text, App.PlayerDataManager.LastBlobCas, isPrivate: false, ttl: null);
        Until(() => sent.IsCompleted);
        Assert.True(sent.Result.IsSuccessful);
    }

    PlayerState Uploaded()
    {
        var save = App.PlayerDataManager.GetBlobAsync(Player);
        Until(() => save.IsCompleted);
        return App.Context.DeserializePlayerState(save.Result.Blob!)!;
    }
}
