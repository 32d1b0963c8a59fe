/*
 * Sets the static answers of the simulated push plug-in and attribution library, then checks what
 * the kit makes of them. The answer must be chosen before Start, because the kit contacts the
 * plug-in while starting. Frames lets queued work run, and Clock.Pass brings on the answers that
 * come late, so a test can look at the state before and after each. The base class resets the
 * answers afterwards.
 */
using Quarro.Core.Util;
using Quarro.Metrics;
using Quarro.Metrics.Notifications;
using Quarro.Metrics.UserAcquisition;

namespace Quarro.Services.Tests.SocialEngine;

/// <summary>Tests of push notifications and attribution with each answer that the platform can give.</summary>
public sealed class PlatformTests : KitTest
{
    /// <summary>
    /// Compared with the kit's error messages word for word.
    /// </summary>
    const string refused = "Couldn't enable push notifications.", failed = "There is no push service on this device.", missing = "The push plug-in failed to initialize.";

    [Theory]
    [InlineData(PlatformAnswer.Given, 0, "ok")]
    [InlineData(PlatformAnswer.Late, 30, "ok")]
    [InlineData(PlatformAnswer.Refused, 0, refused)]
    [InlineData(PlatformAnswer.Failed, 0, failed)]
    [InlineData(PlatformAnswer.Never, 0, "canceled")]
    public void Registering_for_push_notifications_returns_the_result_of_the_plug_in(PlatformAnswer answer, int seconds, string expected)
    {
        PushPlugin.Answers = answer;
        var kit = Start();
        Frames(3);   // the start of the kit has requested a token, too
        var manager = kit.Notifications!.TokenManager;
        // Two requests are open at once, and both must end with the same result.
        Task<Result<RequestPushNotificationTokenError>>[] requests = [manager.RequestPushNotificationToken(), manager.RequestPushNotificationToken()];
        // A refusal is returned at once; the other answers leave the request open for now, even
        // the one that is given without delay.
        Assert.Equal(answer is PlatformAnswer.Refused, requests[0].IsCompleted);
        Clock.Pass(seconds);
        Frames(3);
        // Disposing the kit must cancel requests that nobody will answer.
        if (answer is PlatformAnswer.Never) kit.Dispose();
        // IsCanceled is tested first because Result throws for a cancelled task. For an unfinished
        // one it would block.
        Assert.Equal([expected, expected], requests.Select(static request => request.IsCanceled ? "canceled" : request.Result.IsSuccessful ? "ok" : request.Result.ErrorInfo.Message));
    }

    [Fact]
    public void Without_a_plug_in_the_registration_fails_immediately()
    {
        PushPlugin.IsInstalled = false;
        Assert.Equal(missing, Await(Start().Notifications!.TokenManager.RequestPushNotificationToken()).ErrorInfo!.Message);
    }

    [Fact]
    public void The_game_receives_notifications_without_the_kits_own_data()
    {
        var kit = Start();
        var events = new List<string>();
        var handler = kit.Notifications!.NotificationHandler;
        // Added first, so the listeners after it are reached only if its exception is caught for
        // each listener.
        handler.NotificationClicked += static (_, _) => throw new InvalidOperationException("This listener fails.");
        handler.NotificationClicked += (_, args) => events.Add($"clicked {args.ClickedNotification.Title} {string.Join(',', args.ClickedNotification.UserData.Keys)}");
        handler.NotificationsReceived += (_, args) => events.AddRange(args.ReceivedNotifications.Select(static message => $"received {message.Title} {string.Join(',', message.UserData.Keys)}"));
        // "sendkey" is the kit's own entry and is removed, while "level" belongs to the game and
        // stays.
        PushPlugin.Click(new() { Title = "a", UserData = new() { ["sendkey"] = "k", ["level"] = "3" } });
        // Without user data the listener still gets a collection it can read, hence the "clicked b
        // " with nothing after it.
        PushPlugin.Click(new() { Title = "b" });
        PushPlugin.Deliver(new() { Title = "c", UserData = new() { ["sendkey"] = "k" } }, new() { Title = "d" });
        Assert.Equal(["clicked a level", "clicked b ", "received c ", "received d "], events);
    }

    [Theory]
    [InlineData(PlatformAnswer.Given, 0, "+++")]
    [InlineData(PlatformAnswer.Late, 30, "+++")]
    [InlineData(PlatformAnswer.Refused, 0, "---")]
    [InlineData(PlatformAnswer.Failed, 0, "---")]
    [InlineData(PlatformAnswer.Never, 0, "")]
    public void An_attribution_event_ends_with_the_result_of_the_library(PlatformAnswer answer, int seconds, string expected)
    {
        AttributionLibrary.Answers = answer;
        // Signs in later, so that the listener is in place before the first events are sent.
        var kit = Start(signIn: false);
        var ended = "";
        kit.UserAcquisition!.Tracker.UATrackEventEnded += (_, info) => ended += info.success ? "+" : "-";
        SignIn(kit);   // sends the events for the device and for opening the game
        kit.UserAcquisition.Tracker.OnFTUECompleted();
        // The three events do not all end within the calls that send them; they need frames.
        Assert.NotEqual("+++", ended);
        Frames(3);
        // A late answer must not be taken for a result before the clock has moved on.
        if (seconds > 0) Assert.Equal("", ended);
        Clock.Pass(seconds);
        Frames(3);
        Assert.Equal(expected, ended);
        Flush(kit);
        // The id of the library is counted once, not once per event, and only if the library
        // answers with success.
        Assert.Equal(answer is PlatformAnswer.Given or PlatformAnswer.Late ? 1 : 0, Counts("adjust_id").Count);
    }
}
