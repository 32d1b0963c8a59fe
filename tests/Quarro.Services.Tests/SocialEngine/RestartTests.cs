using System.Runtime.CompilerServices;
using Quarro.Core.Net;
using Quarro.Core.Tests;
using Quarro.Metrics;
using Quarro.Metrics.Notifications;
using Quarro.Metrics.UserAcquisition;
using Quarro.SocialEngine.Core;
using Tallowmere.Backend;
using Vessel;
using Kit = Quarro.SocialEngine.Core.SocialEngine;

namespace Quarro.Services.Tests.SocialEngine;

/// <summary>The kit built anew in the same program, on the same scene.</summary>
public sealed class RestartTests : KitTest
{
    [Fact]
    public void Ten_restarts_leave_nothing_behind_and_what_comes_is_heard_once()
    {
        var settings = Settings(static settings => settings.CommonSettings = new CommonSettings.Builder
        {
            ConsoleLoggingMatchPattern = null,
            ForwardVesselLogs = true,
            OverrideThreadDispatcher = settings.CommonSettings!.OverrideThreadDispatcher,
            QuarroServiceUrl = settings.CommonSettings.QuarroServiceUrl,
        }.Build());

        AttributionLibrary.Answers = PlatformAnswer.Never;
        var ended = new List<WeakReference> { RunOnce(settings) };
        var objects = CountObjects();
        for (var i = 0; i < 9; i++) ended.Add(RunOnce(settings));
        Assert.Equal(objects, CountObjects());
        Until(() =>
        {
            GC.Collect();
            GC.WaitForPendingFinalizers();
            return ended.SkipLast(1).Count(static kit => kit.IsAlive) == 0;
        });

        AttributionLibrary.Answers = PlatformAnswer.Given;
        var last = new Kit(settings);
        last.OnAppStarted();
        SignIn(last);
        var clicks = 0;
        last.Notifications!.NotificationHandler.NotificationClicked += (_, _) => clicks++;
        PushPlugin.Click(new() { UserData = new() { ["sendkey"] = "key" } });
        using (var log = new CapturedLog())
        {
            EngineLog.Error("The candles have gone out.");
            Assert.Single(log.Messages, static message => message.StartsWith("The candles", StringComparison.Ordinal));
        }
        Until(() => Counts("adjust_id").Count > 0);
        Flush(last);
        Assert.Equal(1, clicks);
        Assert.Single(Counts("adjust_id"));
        Assert.Single(Events, static item => (string?)item["sendKey"] == "key" || (string?)item["sendkey"] == "key");
        last.Dispose();
    }

    /// <summary>One run of the game, which ends while it still asks something.</summary>
    [MethodImpl(MethodImplOptions.NoInlining)]
    WeakReference RunOnce(SocialEngineSettings settings)
    {
        var kit = new Kit(settings);
        kit.OnAppStarted();
        SignIn(kit);
        Frames(3);
        Server.Faults.Plan(Fault.NoAnswer, "builds");
        kit.ServicesCommon.Client.RequestString("builds", WebMethod.Get);
        Frames(3);
        kit.Dispose();
        Frames(3);
        Clock.Pass(60);   // for whoever has waited in vain
        Frames(3);
        return new(kit);
    }

    int CountObjects() => Scene.Roots.Sum(static root => root.GetAllBelow<Transform>().Count + 1);

    [Fact]
    public void The_kit_may_end_within_its_own_callbacks_and_one_package_that_fails_holds_up_no_other()
    {
        Kit kit = null!;
        kit = Start(settings => settings.AcquiredSessionDelegate = (_, _) => kit.Dispose(), signIn: false);
        FeaturesEnabledSwitch.DisableAll();
        kit.userAcquisition = new Failing();
        Await(kit.Authentication!.Flow.Login(true));
        Assert.Null(kit.Track);
        Assert.Null(kit.ServicesCommon);
        Assert.Null(kit.UserAcquisition);
        kit.Dispose();
    }

    sealed class Failing : UserAcquisitionPackageBase
    {
        public override UATrackerBase Tracker => null!;
        protected override void Dispose(bool disposing) => throw new InvalidOperationException("It does not want to end.");
    }
}
