using System.Net.Mail;
using System.Text.Json.Nodes;
using Tallowmere.Backend.Data;
using Tallowmere.Backend.Http;

namespace Tallowmere.Backend.Identity;

/// <summary>A login as a request names it: its kind, whose it is, and what proves it.</summary>
sealed record Login(string Kind, string Provider, string Subject, string? Secret)
{
    public const string EmailProvider = "EMAIL";
    public const string CodeKind = "EMAIL_AUTHCODE";
    public const string PasswordKind = "EMAIL_PASSWORD";
    const string AddressKind = "EMAIL_UNVERIFIED";
    const string SsoProvider = "SSO";

    /// <summary>Who vouches for a login, by the kind that clients write.</summary>
    static readonly Dictionary<string, string> providers = new()
    {
        [AddressKind] = EmailProvider,
        [CodeKind] = EmailProvider,
        [PasswordKind] = EmailProvider,
        ["SSO"] = SsoProvider,
        ["FB"] = "FB",
        ["SIWA"] = "SIWA",
        ["AGC"] = "AGC",
        ["GG"] = "GG",
        ["GPG"] = "GG",   // clients write this kind in one way and read it in the other
    };

    /// <summary>The address, when it is a login by e-mail.</summary>
    public string? Email => Provider == EmailProvider ? Subject : null;

    public static Login Read(JsonObject request) =>
        From(request.Object("login") ?? throw Refusal.Malformed("\"login\" is missing."));

    /// <summary>Reads a login that has to bring its proof.</summary>
    public static Login ReadProven(Call call)
    {
        var login = Read(call.Json);
        if (login.IsProven(call))
            return login;

        throw login.Kind == PasswordKind ? Refusals.AccountNotFound : Refusals.LoginMalformed;
    }

    public static Login From(JsonObject json)
    {
        var kind = json.Need("type");
        var provider = ProviderOf(kind);
        var secret = json.Text("secret");
        var subject = provider == EmailProvider ? json.Text("id") : secret;
        if (string.IsNullOrEmpty(subject))
            throw Refusals.LoginMalformed;

        if (provider != EmailProvider)
            return new Login(provider, provider, Secrets.Print(subject), secret);

        if (!MailAddress.TryCreate(subject, out var address) || address.Address != subject || subject.Any(char.IsControl))
            throw Refusals.EmailInvalid;

        return new Login(kind, provider, subject, secret);
    }

    public static string ProviderOf(string kind) => providers.GetValueOrDefault(kind) ?? throw Refusals.LoginMalformed;

    /// <summary>The person who has this login, or nobody.</summary>
    public long? Person(Call call) => Provider == SsoProvider
        ? call.Data.Number($"SELECT person FROM sso_tokens WHERE print = {Subject} AND expires > {call.Now}")
        : call.Data.Number($"SELECT person FROM logins WHERE provider = {Provider} AND subject = {Subject}");

    /// <summary>Whether the request shows that the login is its sender's. An address alone shows nothing; a wrong proof is refused.</summary>
    public bool IsProven(Call call)
    {
        switch (Kind)
        {
            case AddressKind:
                return false;
            case CodeKind:
                Codes.Check(call, Subject, Secret);
                return true;
            case PasswordKind:
                return PasswordFits(call);
            case SsoProvider when Person(call) == null:
                throw Refusals.SecretWrong;
            default:
                return true;   // an outside login is its secret
        }
    }

    bool PasswordFits(Call call)
    {
        if (string.IsNullOrEmpty(Secret))
            throw Refusals.LoginMalformed;

        if (Person(call) is not { } person)
            return false;

        if (Limit.Guesses.IsReached(call, Subject))
            throw Refusals.TooManyTries;

        var seal = call.Data.First($"SELECT password FROM people WHERE id = {person} AND password IS NOT NULL", row => (byte[])row[0]);
        if (seal != null && Secrets.Opens(Secret, seal))
            return true;

        Limit.Guesses.Count(call, Subject);
        throw Refusals.SecretWrong;
    }

    /// <summary>
    /// Marks the login as proven and ends its code: the change that it proves is made. Whoever proves an address first gets its players for
    /// themselves, since anybody could have named the address before.
    /// </summary>
    /// <param name="install">The install that brings the code; null when the request creates a new one.</param>
    public void Spend(Call call, Install? install)
    {
        if (Kind != CodeKind)
            return;

        if (call.Data.Number($"SELECT person FROM logins WHERE provider = {Provider} AND subject = {Subject} AND verified = 0") is { } person)
            new Accounts(call).EndOthers(person, install);

        call.Data.Run($"UPDATE logins SET verified = 1 WHERE provider = {Provider} AND subject = {Subject}");
        Codes.End(call, Subject);
    }
}
