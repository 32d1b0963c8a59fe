using Tallowmere.Backend.Http;

namespace Tallowmere.Backend.Messaging;

/// <summary>The e-mail address of each player, and what its owner said about news by mail.</summary>
static class Contacts
{
    /// <summary>Notes an address. An answer given earlier stays when <paramref name="optOut"/> is unknown.</summary>
    public static void Save(Call call, long player, string email, string? locale, bool? optOut) => call.Data.Run($"""
        INSERT INTO email_contacts(player, email, locale, opt_out) VALUES ({player}, {email}, {locale}, {optOut})
        ON CONFLICT(player) DO UPDATE SET
            opt_out = coalesce(excluded.opt_out, CASE WHEN email = excluded.email THEN opt_out END),
            email = excluded.email,
            locale = excluded.locale
        """);

    /// <summary>Whether the owner of an address has agreed to news by mail.</summary>
    public static bool Wants(Call call, string email) =>
        call.Data.Number($"SELECT 1 FROM email_contacts WHERE email = {email} AND opt_out = 0") != null;

    /// <summary>Whether the owner of an address has said yes or no.</summary>
    public static bool HasAnswered(Call call, string email) =>
        call.Data.Number($"SELECT 1 FROM email_contacts WHERE email = {email} AND opt_out IS NOT NULL") != null;
}
