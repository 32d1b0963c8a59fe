using Tallowmere.Backend.Http;

namespace Tallowmere.Backend.Messaging;

/// <summary>The email address of each player, and whether its owner has agreed to news by email.</summary>
static class Contacts
{
    /// <summary>Stores an address. If the locale or the opt-out is null, the old value is kept.</summary>
    public static void Save(Call call, long player, string email, string? locale, bool? optOut) => call.Data.Run($"""
        INSERT INTO email_contacts(player, email, locale, opt_out) VALUES ({player}, {email}, {locale}, {optOut})
        ON CONFLICT(player) DO UPDATE SET
            email = excluded.email,
            locale = coalesce(excluded.locale, locale),
            opt_out = coalesce(excluded.opt_out, opt_out)
        """);

    /// <summary>Whether the owner of an address has agreed to news by email.</summary>
    public static bool AcceptsNews(Call call, string email) =>
        call.Data.Number($"SELECT 1 FROM email_contacts WHERE email = {email} AND opt_out = 0") != null;

    /// <summary>Whether the owner of an address has accepted or refused news by email.</summary>
    public static bool HasAnswered(Call call, string email) =>
        call.Data.Number($"SELECT 1 FROM email_contacts WHERE email = {email} AND opt_out IS NOT NULL") != null;
}
