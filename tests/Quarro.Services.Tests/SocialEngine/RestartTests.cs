/*
 * Builds, runs and disposes the kit repeatedly to show that nothing of an earlier one lives on.
 * One test disposes ten kits through RunOnce, each with a request and an attribution answer still
 * open, then checks with an eleventh that each event has a single receiver. The other disposes a
 * kit from inside its own sign-in callback while one of its packages throws.
 */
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

/// <summary>Tests of building the kit again in the same program and scene.</summary>
public sealed class RestartTests : KitTest
{
    [Fact]
    public void After_ten_restarts_the_old_kits_are_collected_and_each_event_is_received_once()
    {
        // The new CommonSettings replaces the whole old object, so the dispatcher and the service
        // address of the test must be carried over by hand.
        var settings = Settings(static settings => settings.CommonSettings = new CommonSettings.Builder
        {
            ConsoleLoggingMatchPattern = null,
            ForwardVesselLogs = true,
            OverrideThreadDispatcher = settings.CommonSettings!.OverrideThreadDispatcher,
            QuarroServiceUrl = settings.CommonSettings.QuarroServiceUrl,
        }.Build());

        // No attribution answer ever comes during the ten runs, so a callback that is still
        // waiting must not keep its kit alive either.
        AttributionLibrary.Answers = PlatformAnswer.Never;
        // The first run comes before the count because it may create objects that stay for good.
        // The nine after it must add none.
        var ended = new List<WeakReference> { RunOnce(settings) };
        var objects = CountObjects();
        for (var i = 0; i < 9; i++) ended.Add(RunOnce(settings));
        Assert.Equal(objects, CountObjects());
        Until(() =>
        {
            // The newest of the ten kits may still be referenced from somewhere, so only the nine
            // before it have to be gone.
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
            // A disposed kit that still forwarded engine logs would make this message appear more
            // than once.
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

    /// <summary>Builds the kit, disposes it while a request is running, and returns a weak reference to it.</summary>
    [MethodImpl(MethodImplOptions.NoInlining)]
    WeakReference RunOnce(SocialEngineSettings settings)
    {
        // The only strong reference is a local of a method that is not inlined, so the caller's
        // stack frame cannot keep the kit alive.
        var kit = new Kit(settings);
        kit.OnAppStarted();
        SignIn(kit);
        Frames(3);
        // The request gets no answer, so it is still open when the kit is disposed.
        Server.Faults.Plan(Fault.NoAnswer, "builds");
        kit.ServicesCommon.Client.RequestString("builds", WebMethod.Get);
        Frames(3);
        kit.Dispose();
        Frames(3);
        Clock.Pass(60);   // lets everything time out that is still waiting
        Frames(3);
        return new(kit);
    }

    int CountObjects() => Scene.Roots.Sum(static root => root.GetAllBelow<Transform>().Count + 1);

    [Fact]
    public void The_kit_can_be_disposed_in_its_own_callback_even_if_disposing_one_package_fails()
    {
        // Declared before it is assigned so that the callback can capture it. Without signIn:
        // false the callback could run inside Start, while this is still null.
        Kit kit = null!;
        kit = Start(settings => settings.AcquiredSessionDelegate = (_, _) => kit.Dispose(), signIn: false);
        FeaturesEnabledSwitch.DisableAll();
        kit.userAcquisition = new Failing();
        Await(kit.Authentication!.Flow.Login(true));
        Assert.Null(kit.Track);
        Assert.Null(kit.ServicesCommon);
        Assert.Null(kit.UserAcquisition);
        // Disposing a second time, after a disposal in which a package threw, must not throw.
        kit.Dispose();
    }

    sealed class Failing : UserAcquisitionPackageBase
    {
        public override UATrackerBase Tracker => null!;
        protected override void Dispose(bool disposing) => throw new InvalidOperationException("It does not want to end.");
    }
}
