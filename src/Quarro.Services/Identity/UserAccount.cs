/*
 * Holds a person's account and the state of the logins attached to it, as records that read
 * themselves from JSON and write themselves back. UserAccount.Parse passes the reader on to the
 * Parse methods of EmailState, FacebookState and SiwaState, so each of them has to consume just
 * its own value. EmailState fills an empty instance, while the other records collect values in
 * locals and are built at the end. The ToString overrides send the JSON through LogText.Body; the
 * text generated for a record would print the members as they are.
 */
using Quarro.Core.ErrorHandling;
using Quarro.Core.JsonUtil;
using Quarro.Core.QLogger;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Identity;

/// <summary>A person's account, which may have one player in each of the maker's games.</summary>
public sealed record UserAccount(Qid Id, string? Name, EmailState? Email, FacebookState? Facebook, SiwaState? Siwa)
{
    public UserAccount() : this(default, null, null, null, null) { }

    public static UserAccount? Parse(string? json) => string.IsNullOrEmpty(json) ? null : Parse(new JsonReader(json, 0));

    public static UserAccount? Parse(JsonReader? reader)
    {
        Qid id = default;
        string? name = null;
        EmailState? email = null;
        FacebookState? facebook = null;
        SiwaState? siwa = null;
        // A member that is null or absent keeps its default. A nested state whose own Parse
        // returns null stays null here and does not by itself discard the account.
        return JsonRecord.Read(reader, Log<IdentityService>.Instance, nameof(UserAccount),
            ("id", r => id = r.ReadNumberText() is { } number ? new(number) : id),
            ("name", r => name = r.ReadText() ?? name),
            ("email", r => email = EmailState.Parse(r) ?? email),
            ("facebook", r => facebook = FacebookState.Parse(r) ?? facebook),
            ("siwa", r => siwa = SiwaState.Parse(r) ?? siwa)) ? new(id, name, email, facebook, siwa) : null;
    }

    /// <summary>Writes all members except the Apple sign-in, which is part of every response from the service.</summary>
    public JsonFragment ToJson() => JsonRecord.Object(json =>
    {
        json.Put("id", Id.ToString());
        json.Put("name", Name);
        json.PutIfSet("email", Email?.ToJson());
        json.PutIfSet("facebook", Facebook?.ToJson());
    });

    /// <summary>
    /// Built from ToJson, so the Apple sign-in does not appear in the log text.
    /// </summary>
    public override string ToString() => LogText.Body(ToJson().ToString());
}

/// <summary>A person's email address, and whether it was verified.</summary>
public sealed record EmailState
{
    public EmailState() { }

    public EmailState(string? id, bool verified, bool marketingOptIn)
    {
        // With a null id the two flags are ignored as well, and the state stays empty.
        if (Preconditions.NotNull(id, "id")) (Id, Verified, MarketingOptIn) = (id, verified, marketingOptIn);
    }

    public string? Id { get; private set; }
    public bool Verified { get; private set; }
    public bool MarketingOptIn { get; private set; }

    public static EmailState? Parse(string? json) => string.IsNullOrEmpty(json) ? null : Parse(new JsonReader(json, 0));

    public static EmailState? Parse(JsonReader? reader)
    {
        var state = new EmailState();
        return JsonRecord.Read(reader, Log<IdentityService>.Instance, nameof(EmailState),
            ("id", r => state.Id = r.ReadText() ?? state.Id),
            ("verified", r => state.Verified = r.ReadBool() ?? state.Verified),
            ("marketing_opt_in", r => state.MarketingOptIn = r.ReadBool() ?? state.MarketingOptIn)) ? state : null;
    }

    public JsonFragment ToJson() => JsonRecord.Object(json =>
    {
        json.Put("id", Id);
        json.Put("verified", Verified);
        json.Put("marketing_opt_in", MarketingOptIn);
    });

    public override string ToString() => LogText.Body(ToJson().ToString());
}

/// <summary>
/// The state of a person's Facebook login. In a parsed UserAccount it is null when the JSON has
/// none.
/// </summary>
public sealed record FacebookState(bool Verified)
{
    public FacebookState() : this(false) { }

    public static FacebookState? Parse(string? json) => string.IsNullOrEmpty(json) ? null : Parse(new JsonReader(json, 0));

    public static FacebookState? Parse(JsonReader? reader)
    {
        var verified = false;
        // The value of "connected" is read past but not kept, so ToJson writes "verified" alone.
        return JsonRecord.Read(reader, Log<IdentityService>.Instance, nameof(FacebookState),
            ("connected", static r => r.IgnoreObject()),
            ("verified", r => verified = r.ReadBool() ?? verified)) ? new(verified) : null;
    }

    public JsonFragment ToJson() => JsonRecord.Object(json => json.Put("verified", Verified));

    public override string ToString() => LogText.Body(ToJson().ToString());
}

/// <summary>A person's sign-in with Apple.</summary>
public sealed record SiwaState(bool Verified, Qid Id)
{
    public SiwaState() : this(false, default) { }

    public static SiwaState? Parse(string? json) => string.IsNullOrEmpty(json) ? null : Parse(new JsonReader(json, 0));

    public static SiwaState? Parse(JsonReader? reader)
    {
        var verified = false;
        Qid id = default;
        // The id stays at the default Qid if "qid" is null or absent, so a state can be returned
        // without a real one.
        return JsonRecord.Read(reader, Log<IdentityService>.Instance, nameof(SiwaState),
            ("qid", r => id = r.ReadNumberText() is { } number ? new(number) : id),
            ("verified", r => verified = r.ReadBool() ?? verified)) ? new(verified, id) : null;
    }

    /// <summary>
    /// UserAccount.ToJson does not call this, so a change here does not affect the JSON of an
    /// account.
    /// </summary>
    public JsonFragment ToJson() => JsonRecord.Object(json =>
    {
        json.Put("qid", Id.ToString());
        json.Put("verified", Verified);
    });

    public override string ToString() => LogText.Body(ToJson().ToString());
}
