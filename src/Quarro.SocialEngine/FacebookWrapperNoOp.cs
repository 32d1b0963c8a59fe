/*
 * Implements the Facebook wrapper without calling any SDK. Init completes at once but leaves
 * IsInitialized false, and Login returns a finished task whose result has a null token and an
 * error text, so callers handle a failed login rather than an exception.
 */
using Quarro.Authentication.Facebook;

namespace Quarro.SocialEngine.Core;

/// <summary>Replaces Facebook's SDK where it is missing. Every login fails with an error message.</summary>
public sealed class FacebookWrapperNoOp : FacebookWrapperBase
{
    public override bool IsInitialized => false;
    public override bool IsLoggedIn => false;
    public override FacebookAccessToken? CurrentAccessToken => null;

    public override Task Init(string? appId, string? clientToken) => Task.CompletedTask;

    public override Task<FacebookLoginResult> Login(IReadOnlyList<string> permissions) => Task.FromResult(new FacebookLoginResult(
        CurrentAccessToken, "You cannot use FacebookWrapper in this mode.", new Dictionary<string, object?>(), null, false));

    public override void Logout() { }
}
