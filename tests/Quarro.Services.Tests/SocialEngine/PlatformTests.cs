using Quarro.Core.Util;
using Quarro.Metrics;
using Quarro.Metrics.Notifications;
using Quarro.Metrics.UserAcquisition;

namespace Quarro.Services.Tests.SocialEngine;

/// <summary>What becomes of the things that the platform may or may not do.</summary>
public sealed class PlatformTests : KitTest
{
    const string refused = "Couldn't enable push notifications.", failed = "There is no push service on this device.", missing = "The push plug-in failed to initialize.";

    [Theory]
    [InlineData(PlatformAnswer.Given, 0, "ok")]
    [InlineData(PlatformAnswer.Late, 30, "ok")]
    [InlineData(PlatformAnswer.Refused, 0, refused)]
    [InlineData(PlatformAnswer.Failed, 0, failed)]
    [InlineData(PlatformAnswer.Never, 0, "canceled")]
    public void A_registration_ends_as_the_plug_in_says(PlatformAnswer answer, int seconds, string expected)
    {
        PushPlugin.Answers = answer;
        var kit = Start();
        Frames(3);   // the start has asked for it, too
        var manager = kit.Notifications!.TokenManager;
        Task<Result<RequestPushNotificationTokenError>>[] requests = [manager.RequestPushNotificationToken(), manager.RequestPushNotificationToken()];
        Assert.Equal(answer is PlatformAnswer.Refused, requests[0].IsCompleted);
        Clock.Pass(seconds);
        Frames(3);
        if (answer is PlatformAnswer.Never) kit.Dispose();
        Assert.Equal([expected, expected], requests.Select(static request => request.IsCanceled ? "canceled" : request.Result.IsSuccessful ? "ok" : request.Result.ErrorInfo.Message));
    }

    [Fact]
    public void Without_a_plug_in_nobody_waits()
    {
        PushPlugin.IsInstalled = false;
        Assert.Equal(missing, Await(Start().Notifications!.TokenManager.RequestPushNotificationToken()).ErrorInfo!.Message);
    }

    [Fact]
    public void A_message_reaches_the_game_without_what_is_the_makers()
    {
        var kit = Start();
        var told = new List<string>();
        var handler = kit.Notifications!.NotificationHandler;
        handler.NotificationClicked += static (_, _) => throw new InvalidOperationException("This listener fails.");
        handler.NotificationClicked += (_, args) => told.Add($"clicked {args.ClickedNotification.Title} {string.Join(',', args.ClickedNotification.UserData.Keys)}");
        handler.NotificationsReceived += (_, args) => told.AddRange(args.ReceivedNotifications.Select(static message => $"received {message.Title} {string.Join(',', message.UserData.Keys)}"));
        PushPlugin.Click(new() { Title = "a", UserData = new() { ["sendkey"] = "k", ["level"] = "3" } });
        PushPlugin.Click(new() { Title = "b" });
        PushPlugin.Deliver(new() { Title = "c", UserData = new() { ["sendkey"] = "k" } }, new() { Title = "d" });
        Assert.Equal(["clicked a level", "clicked b ", "received c ", "received d "], told);
    }

    [Theory]
    [InlineData(PlatformAnswer.Given, 0, "+++")]
    [InlineData(PlatformAnswer.Late, 30, "+++")]
    [InlineData(PlatformAnswer.Refused, 0, "---")]
    [InlineData(PlatformAnswer.Failed, 0, "---")]
    [InlineData(PlatformAnswer.Never, 0, "")]
    public void An_event_ends_as_the_attribution_library_says(PlatformAnswer answer, int seconds, string expected)
    {
        AttributionLibrary.Answers = answer;
        var kit = Start(signIn: false);
        var ended = "";
        kit.UserAcquisition!.Tracker.UATrackEventEnded += (_, info) => ended += info.success ? "+" : "-";
        SignIn(kit);   // tells of the device and of the open game
        kit.UserAcquisition.Tracker.OnFTUECompleted();
        Assert.NotEqual("+++", ended);
        Frames(3);
        if (seconds > 0) Assert.Equal("", ended);
        Clock.Pass(seconds);
        Frames(3);
        Assert.Equal(expected, ended);
        Flush(kit);
        Assert.Equal(answer is PlatformAnswer.Given or PlatformAnswer.Late ? 1 : 0, Counts("adjust_id").Count);
    }
}
