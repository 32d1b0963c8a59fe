/*
 * Checks where and when the popup appears, and what each answer means for later attempts. Begin
 * sets a clock that only the tests move, loads the game and then configures the place and the
 * delay; TryPopATTDialog reports whether the popup was opened. The device's answer is simulated
 * through a static property, which Dispose restores.
 */
using Quarro.Metrics;
using Quarro.Metrics.UserAcquisition;
using Tallowmere.Account.Privacy;
using Tallowmere.Progress.Config;
using Tallowmere.Tests.App;
using Tallowmere.Util;
using Vessel;

namespace Tallowmere.Tests.Account;

/// <summary>Tests the popup that prepares players for the device's own question whether the game may track them.</summary>
public sealed class TrackingConsentTests : StartTest
{
    readonly WallClock clock = new() { Time = DateTime.UtcNow - DateTime.UnixEpoch };

    ATTController Question => Scene.Find<ATTController>()!;

    /// <summary>
    /// The clock is replaced before the game starts, while the place and the delay can only be set
    /// once loading has provided the tuning data.
    /// </summary>
    void Begin(ATTPopupLocation location, int delay)
    {
        TimeStamp.Clock = clock;
        Begin();
        Load();
        App.PackageProvider!.ATTCapable = true;
        (App.TuningData!.QuarroIncData!.ATTPopupLocation, App.TuningData.QuarroIncData.ATTPopupDeclineDelaySeconds) = (location, delay);
    }

    [Theory]
    [InlineData(60, true)]
    [InlineData(0, false)]   // 0: never again
    public void Players_who_decline_are_asked_again_only_after_the_delay(int delay, bool isAskedAgain)
    {
        Begin(ATTPopupLocation.Loading, delay);
        // The configured place is Loading, so an attempt at Level must be turned down.
        Assert.False(App.TryPopATTDialog(ATTPopupLocation.Level));
        Assert.True(App.TryPopATTDialog(ATTPopupLocation.Loading));
        Assert.Equal(("Let us see which ad led you here.", "Your phone asks next."), (Question.StatementLabel!.Content, Question.InstructionsLabel!.Content));
        Question.OnDeclineButton();
        Until(() => !App.UIManager.PopupsOpen);

        // With a delay of 60 seconds, 59 are too few and 59 + 2 = 61 are enough; with 0, both
        // attempts fail.
        clock.Time += TimeSpan.FromSeconds(59);
        Assert.False(App.TryPopATTDialog(ATTPopupLocation.Loading));
        clock.Time += TimeSpan.FromSeconds(2);
        Assert.Equal(isAskedAgain, App.TryPopATTDialog(ATTPopupLocation.Loading));
    }

    [Theory]
    [InlineData(PlatformAnswer.Given)]
    [InlineData(PlatformAnswer.Refused)]
    [InlineData(PlatformAnswer.Never)]   // no answer, as when the player quits instead
    public void Players_who_agree_are_asked_by_the_device_and_never_see_the_popup_again(PlatformAnswer answer)
    {
        AttributionLibrary.Answers = answer;
        Begin(ATTPopupLocation.Level, 1);
        Assert.True(App.TryPopATTDialog(ATTPopupLocation.Level));
        Question.OnAgreeButton();
        // The popup stays open while the device asks, and the player is already marked as asked,
        // so quitting at this point does not bring the popup back.
        Assert.True(Question is { IsOpen: true, IsClosing: false } && App.Context.Player!.DidShowNativeATTDialog);
        if (answer is PlatformAnswer.Never) Question.OnDeclineButton();
        Until(() => !Scene.Find<ATTController>().Exists());
        // Nine days far exceed the configured delay of one second, so a refusal here cannot come
        // from the delay.
        clock.Time += TimeSpan.FromDays(9);
        Assert.False(App.TryPopATTDialog(ATTPopupLocation.Level));
    }

    public override void Dispose()
    {
        AttributionLibrary.Answers = PlatformAnswer.Given;
        base.Dispose();
    }
}
