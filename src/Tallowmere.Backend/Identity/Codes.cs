using Tallowmere.Backend.Data;
using Tallowmere.Backend.Http;

namespace Tallowmere.Backend.Identity;

/// <summary>The codes that prove an e-mail address. An address has one at a time; the newest counts.</summary>
static class Codes
{
    const int Minutes = 15;

    /// <summary>After so many wrong guesses a code is dead. <see cref="Limit.Guesses"/> counts across codes.</summary>
    const int Guesses = 10;

    sealed record Code(byte[] Seal, long Expires, long Wrong);

    /// <summary>Mails a new code. Returns false, without a mail, when the address has got too many.</summary>
    /// <param name="isNew">Whether the address has just been added to an account. The game does not always ask for the code then.</param>
    public static bool Send(Call call, string email, bool isNew = false)
    {
        if (Limit.Mails.IsReached(call, email))
            return false;

        Limit.Mails.Count(call, email);
        var code = Secrets.NewCode();
        call.Data.Run($"""
            INSERT OR REPLACE INTO codes(email, seal, expires)
            VALUES ({email}, {Secrets.Seal(code)}, {call.Now + Minutes * 60})
            """);
        if (isNew)
            call.Outbox.Put(email, "Welcome to Tallowmere", $"You have signed in with this address.\n\nShould the game ask for a code within {Minutes} minutes: {code}");
        else
            call.Outbox.Put(email, "Your Tallowmere code", $"{code}\n\nType it into the game within {Minutes} minutes.");

        return true;
    }

    /// <summary>Refuses a code that is not the one mailed to the address. The right one stays good.</summary>
    public static void Check(Call call, string email, string? code)
    {
        if (string.IsNullOrEmpty(code))
            throw Refusals.LoginMalformed;

        if (Limit.Guesses.IsReached(call, email))
            throw Refusals.TooManyTries;

        var sent = call.Data.First(
            $"SELECT seal, expires, wrong FROM codes WHERE email = {email}",
            row => new Code((byte[])row[0], row.GetInt64(1), row.GetInt64(2)));
        if (sent == null || sent.Expires <= call.Now || sent.Wrong >= Guesses)
            throw Refusals.CodeExpired;

        if (!Secrets.Opens(code, sent.Seal))
        {
            call.Data.Run($"UPDATE codes SET wrong = wrong + 1 WHERE email = {email}");
            Limit.Guesses.Count(call, email);
            throw Refusals.CodeWrong;
        }
    }

    public static void End(Call call, string email) => call.Data.Run($"DELETE FROM codes WHERE email = {email}");
}
