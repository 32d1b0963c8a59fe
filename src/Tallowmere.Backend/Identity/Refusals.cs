using System.Globalization;
using System.Text.Json.Nodes;
using Tallowmere.Backend.Http;

namespace Tallowmere.Backend.Identity;

/// <summary>The errors of the identity service. Clients evaluate the category.</summary>
static class Refusals
{
    /// <summary>Makes an install delete its account. Only used if the data could be read and does not contain the account.</summary>
    public static Refusal AccountNotFound => new(404, "qis.account.accountNotFound", "There is no such account.");

    /// <summary>
    /// Makes an install delete its account and ask the player to sign in. Unlike with <see cref="AccountNotFound"/>, the account still exists,
    /// but belongs to the person who has verified its address.
    /// </summary>
    public static Refusal LoginEnded => new(403, "qis.auth.loginEnded", "The account's address was proved elsewhere. Please sign in again.");

    public static Refusal AccountExists => new(409, "qis.qua.exists", "This login has an account already.");
    public static Refusal LoginMalformed => new(400, "qis.auth.malformed", "This login cannot be used here, or lacks its proof.");
    public static Refusal LoginNotAttached => new(404, "qis.auth.extLoginNotAttached", "The account has no such login.");
    public static Refusal EmailInvalid => new(400, "qis.userAccount.invalidEmailAddress", "This is no e-mail address.");
    public static Refusal SecretWrong => new(403, "qis.auth.invalidToken", "The secret does not fit.");
    public static Refusal CodeWrong => new(403, "qis.auth.codeInvalid", "The code does not fit.");
    public static Refusal CodeExpired => new(403, "qis.auth.invalidToken", "The code is no longer good.");
    public static Refusal Denied => new(403, "qis.request.denied", "This is not for everyone.");
    public static Refusal TooManyTries => new(429, "qis.request.denied", "There were too many tries for this address. Please try again later.");
    public static Refusal NothingToMigrate => new(404, "qis.migration.failed", "There are no older accounts here.");

    public static Refusal OtherLoginAttached(string provider) => new(
        409,
        provider == "FB" ? "qis.userAccount.facebookAlreadyAttached" : "qis.account.sameProviderExtLoginAlreadyAttached",
        "The account has another login of this kind.");

    public static Refusal LoginOfSomeoneElse => new(409, "qis.qua.loginAttachedToDifferentUserAccount", "The login belongs to someone else.");

    public static Refusal LoginOfOtherPlayer(long player) => new(
        409,
        "qis.account.extLoginAttachedToDifferentAccount",
        "The login belongs to another player.",
        new JsonObject { ["game_account_id"] = player.ToString(CultureInfo.InvariantCulture) });
}
