/*
 * Calls the messaging service of a player who has just signed in and checks the results it
 * returns. The opt-in test uses the state that the back end keeps between calls. The others plan a
 * reply first, either to test how an answer is read or to show that a request with invalid
 * parameters never gets as far as the back end.
 */
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Messaging;
using Quarro.Services.Tests.Authentication;
using Tallowmere.Backend;

namespace Quarro.Services.Tests.Messaging;

public sealed class MessagingServiceTests : SignInTest
{
    readonly MessagingServiceBase messaging;

    /// <summary>
    /// Runs before each test, so each has its own player and no consent is left over from another
    /// test.
    /// </summary>
    public MessagingServiceTests() => messaging = StartAsNewPlayer().Messaging;

    [Fact]
    public void A_player_can_opt_in_to_mails_and_out_again()
    {
        // The order matters: the prompt is due only while no contact has been saved, and saving
        // one with consent makes the player opted in. Each later status depends on the call before
        // it.
        Assert.True(Await(messaging.ShouldShowConsentPrompt("ada@example.com", null)).Value().ShowConsent);
        Await(messaging.SaveEmailContact("ada@example.com", "en_US", true, null)).AssertSuccess();
        Assert.True(Await(messaging.GetOptInStatus(null)).Value().OptIn);
        Await(messaging.SetOptInStatus(false, null)).AssertSuccess();
        Assert.False(Await(messaging.GetOptInStatus(null)).Value().OptIn);
        Await(messaging.SetOptInStatus(true, null)).AssertSuccess();
        Assert.True(Await(messaging.GetOptInStatus(null)).Value().OptIn);
    }

    [Theory]
    [InlineData("""{"global": {"opt_out": 1}}""", "False")]
    [InlineData("""{"global": {"opt_out": 0}, "apps": [{"app_id": "8", "opt_out": 1}, {"app_id": "7", "opt_out": 0}]}""", "True")]
    [InlineData("""{"global": {"opt_out": 0}, "apps": [{"app_id": "8", "opt_out": 1}]}""", "Didn't find app_id : 7 in the response.")]
    [InlineData("""{"global": {"opt_out": 0}, "apps": [{"app_id": "7"}]}""", "unable to parse opt_out inside app_id : 7")]
    [InlineData("""{"global": {"opt_out": 0}}""", "unable to parse list of apps")]
    [InlineData("{}", "unable to parse opt_out inside global")]
    public void Opting_out_of_all_mails_of_the_maker_overrides_the_setting_for_one_game(string data, string expected)
    {
        // The cases follow the order of the checks: the global setting comes first and, if it is
        // 1, decides without a list of apps. Otherwise the list is searched for app 7, so the
        // entry of app 8 has no effect, and each missing piece gives its own message.
        Server.Faults.Plan(Fault.Reply(200, $$"""{"status": 0, "data": {{data}}}"""), "optouts");
        var status = Await(messaging.GetOptInStatus(null));
        Assert.Equal(expected, status.IsSuccessful ? status.SuccessValue.OptIn.ToString() : status.ErrorInfo.Message);
    }

    [Fact]
    public void Each_of_several_messages_sent_together_has_its_own_result()
    {
        var message = new PushNotificationParameters.Builder(3) { Locale = "en", AndroidOptions = new() { CollapseKey = "k" } }.Build();
        // The request as a whole succeeds although its second message fails. Code 4047 becomes
        // RequestThrottled, and the text of the answer is kept.
        Server.Faults.Plan(Fault.Reply(200, """
            {"status_code": 0, "data": [{"status_code": 0}, {"status_code": 5, "error": {"code": 4047, "message": "later"}}]}
            """), "batchsend");
        var results = Await(messaging.SendBatchPushNotification([new Pid(5), new Pid(6)], message)).Value();
        results[0].AssertSuccess();
        Assert.Equal((SendPushNotificationError.RequestThrottled, "later"), (results[1].ErrorValue, results[1].ErrorInfo!.Message));

        // The recipient is given here and not to the builder, so one built message can serve
        // several players.
        var sent = message.ToDictionary(new Pid(5));
        Assert.Equal(["template_id", "locale", "qid", "android"], sent.Keys);
        Assert.Equal(5L, sent["qid"]);
    }

    [Fact]
    public void Requests_with_invalid_parameters_are_not_sent()
    {
        // A request that did reach the back end would be answered with status 500, so the
        // precondition errors below show that the service stopped earlier.
        Server.Faults.Plan(Fault.Status(500), "messaging", times: 9);
        var contact = Await(messaging.SavePushNotificationContact(PushNotificationPlatform.Unknown, "p", "t", "en"));
        Assert.Equal(SavePushNotificationContactError.PreconditionFailure, contact.ErrorValue);
        Assert.Contains("Unknown push notification platform", contact.ErrorInfo!.Message);
        Assert.Contains("recipients", Await(messaging.SendBatchEmail(null!, new BasicNotificationParameters.Builder(3).Build())).ErrorInfo!.Message);
        // The same call with null succeeds in the opt-in test; with this Pid it is refused.
        Assert.Equal(OptInStatusError.PreconditionFailure, Await(messaging.SetOptInStatus(true, new Pid(5))).ErrorValue);
        // This second install has not signed in, which is enough for the call to be refused.
        Assert.Equal(ShowOptInConsentError.PreconditionFailure, Await(Start().Messaging.ShouldShowConsentPrompt("ada@example.com", null)).ErrorValue);
    }
}
