/*
 * Models the two kinds of token that the identity service issues, and converts them between JSON
 * and objects. Parse starts from an empty token and fills it member by member through the private
 * setters; ToJson writes the same members. TokenJson holds the steps that both token types need:
 * times, login kinds, comparison and hash. Its comparison and hash methods depend on each other,
 * so change them together.
 */
using System.Globalization;
using Quarro.Core.ErrorHandling;
using Quarro.Core.JsonUtil;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Identity;

/// <summary>The token that authenticates the player at all services.</summary>
public sealed class QisToken : IEquatable<QisToken>
{
    public QisToken() { }

    public QisToken(string? token, DateTime issuedAt, DateTime expiresAt, IReadOnlySet<AuthenticationMethod>? authenticationContexts)
    {
        // If the check fails, the members stay at their defaults: a null Token and
        // DateTime.MinValue for both times. A token object can therefore exist without a token in
        // it.
        if (Preconditions.NotNull(token, "Token"))
            (Token, IssuedAt, ExpiresAt, AuthenticationContexts) = (token, issuedAt, expiresAt, authenticationContexts);
    }

    public string? Token { get; private set; }
    public DateTime IssuedAt { get; private set; }
    public DateTime ExpiresAt { get; private set; }

    /// <summary>The kinds of login for which the token was issued.</summary>
    public IReadOnlySet<AuthenticationMethod>? AuthenticationContexts { get; private set; }

    public static QisToken? Parse(string? json) => string.IsNullOrEmpty(json) ? null : Parse(new JsonReader(json, 0));

    public static QisToken? Parse(JsonReader? reader)
    {
        // Each callback keeps the old value when the reader yields null, so a null member leaves
        // the default in place. The token is returned only if JsonRecord.Read reports success;
        // otherwise a half-filled one is discarded.
        var token = new QisToken();
        return JsonRecord.Read(reader, Log<IdentityService>.Instance, nameof(QisToken),
            ("token", r => token.Token = r.ReadText() ?? token.Token),
            ("issued_at", r => token.IssuedAt = TokenJson.ReadTime(r) ?? token.IssuedAt),
            ("expires_at", r => token.ExpiresAt = TokenJson.ReadTime(r) ?? token.ExpiresAt),
            ("auth_context", r => token.AuthenticationContexts = TokenJson.ReadContexts(r, nameof(QisToken)) ?? token.AuthenticationContexts)) ? token : null;
    }

    public JsonFragment ToJson() => JsonRecord.Object(json =>
    {
        json.Put("token", Token);
        json.Put("issued_at", TokenJson.TimeText(IssuedAt));
        json.Put("expires_at", TokenJson.TimeText(ExpiresAt));
        TokenJson.PutContexts(json, AuthenticationContexts);
    });

    public bool Equals(QisToken? other) =>
        other is not null && Token == other.Token && TokenJson.SameTime(IssuedAt, other.IssuedAt) && TokenJson.SameTime(ExpiresAt, other.ExpiresAt)
        && TokenJson.SameContexts(AuthenticationContexts, other.AuthenticationContexts);

    public override bool Equals(object? obj) => Equals(obj as QisToken);

    /// <summary>
    /// The times are left out because tokens whose times differ by up to a second are equal, and
    /// equal objects must have equal hash codes.
    /// </summary>
    public override int GetHashCode() => TokenJson.Hash(Token, AuthenticationContexts);

    /// <summary>
    /// Passes the JSON through LogText.Body for the log, so use ToJson when the token itself is
    /// needed.
    /// </summary>
    public override string ToString() => LogText.Body(ToJson().ToString());
}

/// <summary>A single sign-on token: it signs a person in to another of the maker's games without a password.</summary>
public sealed class SsoToken : IEquatable<SsoToken>
{
    public SsoToken() { }

    public SsoToken(string? token, DateTime issuedAt, IReadOnlySet<AuthenticationMethod>? authenticationContexts)
    {
        // A null token also leaves the issue time and the login kinds unset.
        if (Preconditions.NotNull(token, "SsoToken")) (Token, IssuedAt, AuthenticationContexts) = (token, issuedAt, authenticationContexts);
    }

    public string? Token { get; private set; }
    public DateTime IssuedAt { get; private set; }

    /// <inheritdoc cref="QisToken.AuthenticationContexts"/>
    public IReadOnlySet<AuthenticationMethod>? AuthenticationContexts { get; private set; }

    public static SsoToken? Parse(string? json) => string.IsNullOrEmpty(json) ? null : Parse(new JsonReader(json, 0));

    public static SsoToken? Parse(JsonReader? reader)
    {
        var token = new SsoToken();
        return JsonRecord.Read(reader, Log<IdentityService>.Instance, nameof(SsoToken),
            ("token", r => token.Token = r.ReadText() ?? token.Token),
            ("issued_at", r => token.IssuedAt = TokenJson.ReadTime(r) ?? token.IssuedAt),
            ("auth_context", r => token.AuthenticationContexts = TokenJson.ReadContexts(r, nameof(SsoToken)) ?? token.AuthenticationContexts)) ? token : null;
    }

    public JsonFragment ToJson() => JsonRecord.Object(json =>
    {
        json.Put("token", Token);
        json.Put("issued_at", TokenJson.TimeText(IssuedAt));
        TokenJson.PutContexts(json, AuthenticationContexts);
    });

    public bool Equals(SsoToken? other) =>
        other is not null && Token == other.Token && TokenJson.SameTime(IssuedAt, other.IssuedAt)
        && TokenJson.SameContexts(AuthenticationContexts, other.AuthenticationContexts);

    public override bool Equals(object? obj) => Equals(obj as SsoToken);

    public override int GetHashCode() => TokenJson.Hash(Token, AuthenticationContexts);

    public override string ToString() => LogText.Body(ToJson().ToString());
}

/// <summary>Reads, writes and compares the members that <see cref="QisToken"/> and <see cref="SsoToken"/> share.</summary>
static class TokenJson
{
    /// <summary>
    /// Returns null if the reader gives no number text, so that Parse keeps the time it has.
    /// </summary>
    public static DateTime? ReadTime(JsonReader reader) => reader.ReadNumberText() is { } seconds ? TimeUtil.TimestampToDateTime(seconds) : null;

    /// <summary>
    /// The invariant culture keeps the text the same whatever the language settings of the device.
    /// </summary>
    public static string TimeText(DateTime time) => TimeUtil.DateTimeToTimestamp(time).ToString(CultureInfo.InvariantCulture);

    /// <summary>
    /// Null means that ParseList returned no list; an empty set means that the list held no known
    /// names. The list "FB", "XX", "FB" gives a set with only Facebook, after one warning for "XX".
    /// </summary>
    public static HashSet<AuthenticationMethod>? ReadContexts(JsonReader reader, string record)
    {
        if (JsonReaderUtils.ParseList(reader, JsonRecord.ReadText) is not { } names) return null;

        var contexts = new HashSet<AuthenticationMethod>();
        foreach (var name in names)
        {
            // TryGetValue throws on a null key, hence the substitute text. An unknown name is
            // skipped, so it does not spoil the rest of the token.
            if (IdentityServiceUtils.LoginTypes.TryGetValue(name ?? "", out var method)) contexts.Add(method);
            else Log<IdentityService>.Warn("Unknown AuthenticationContext '{0}' in parsing " + record, name ?? "");
        }
        return contexts;
    }

    /// <summary>
    /// Null is written like an empty set, as an array without items.
    /// </summary>
    public static void PutContexts(JsonFragment json, IReadOnlySet<AuthenticationMethod>? contexts) =>
        json.PutArray("auth_context", contexts ?? new HashSet<AuthenticationMethod>(), static (list, method) => list.Write(method.ToServiceString()));

    /// <summary>Whether two times differ by at most a second, since stored times have no fractions of a second.</summary>
    public static bool SameTime(DateTime a, DateTime b) => (a.ToLocalTime() - b.ToLocalTime()).Duration() <= TimeSpan.FromSeconds(1);

    /// <summary>
    /// Null equals only null, not an empty set. SetEquals ignores the order of the items.
    /// </summary>
    public static bool SameContexts(IReadOnlySet<AuthenticationMethod>? a, IReadOnlySet<AuthenticationMethod>? b) =>
        a is null ? b is null : b is not null && a.SetEquals(b);

    /// <summary>
    /// Sets one bit for each login kind, so the order in which a set lists them does not matter:
    /// kinds with the values 1 and 3 would give 2 | 8 = 10 either way. Shift counts wrap at 32,
    /// which can only add collisions.
    /// </summary>
    public static int Hash(string? token, IReadOnlySet<AuthenticationMethod>? contexts) =>
        HashCode.Combine(token, contexts?.Aggregate(0, static (bits, method) => bits | 1 << (int)method));
}
