/*
 * Checks when loading stops to ask for consent to the terms, how the popup is answered and what
 * its links open. The accepted version is stored in the preferences before the game begins, the
 * required one is set while it loads, and the test then waits until a popup opens or loading ends.
 */
using System.Net;
using Tallowmere.Account.Terms;
using Tallowmere.Tests.App;
using Vessel;
using Vessel.Input;

namespace Tallowmere.Tests.Account;

public sealed class TermsOfServiceTests : StartTest
{
    TermsOfServiceController Question => Scene.Find<TermsOfServiceController>()!;

    [Theory]
    [InlineData(0, 1, "WELCOME!")]
    [InlineData(0, 0, "WELCOME!")]   // even if the records require no version, every player is asked once
    [InlineData(2, 3, "POLICIES UPDATED!")]
    [InlineData(3, 3, null)]
    [InlineData(4, 3, null)]
    public void Players_are_asked_until_they_have_accepted_the_newest_terms(int accepted, int required, string? header)
    {
        Preferences.Current.SetInt(TermsOfServiceManager.AcceptedKey, accepted);
        Begin();
        Until(() => App.TermsOfServiceManager.IsInitialized);
        // The required version is set from the event, during loading, so the decision whether to
        // ask is made with the number of this case.
        App.AssetsLoaded += () => App.TermsOfServiceManager.RequiredVersion = required;
        Until(() => App.UIManager.PopupsOpen || !App.IsLoading);
        Assert.Equal(header is null, !App.UIManager.PopupsOpen);
        if (header is null) return;

        Assert.Equal(header, Question.HeaderLabel!.Content);
        Scene.Input.PressKey(Key.Escape);
        Frame();
        Scene.Input.ReleaseKey(Key.Escape);
        // Two seconds in small steps give a closing animation time to finish, had the back key
        // started one.
        for (var i = 0; i < 200; i++) Frame(.01);
        Assert.True(App.IsLoading && Question.IsOpen);   // the back key does not close the popup

        Scene.Input.TapKey(Key.Enter);
        Frame();
        // The tuple is evaluated from left to right, so the accepted version is read before Load
        // goes on to the game.
        Assert.Equal((required, "play"), (App.TermsOfServiceManager.AcceptedTermsOfServiceVersion, Load()));
        // With a required version of 0, accepting stores 0, which still counts as never accepted;
        // with 3 the question is settled.
        Assert.Equal(required < 1, App.TermsOfServiceManager.ShouldPrompt());
    }

    [Fact]
    public void The_links_open_pages_of_the_services()
    {
        Preferences.Current = new();
        Begin();
        Until(() => App.UIManager.PopupsOpen);
        using var opened = new OpenedAddresses();
        // The third name belongs to no link and must open nothing, so three calls give two
        // addresses.
        Array.ForEach(["tos_link", "pp_link", "another"], Question.HandleLink);

        Assert.Equal([$"{new Uri(Server.Address, "/terms/")}", $"{new Uri(Server.Address, "/portal/")}"], opened);
        using var web = new HttpClient();
        foreach (var page in opened) Assert.Equal(HttpStatusCode.OK, web.Send(new(HttpMethod.Get, page), TestContext.Current.CancellationToken).StatusCode);
    }
}
