using Tallowmere.Backend.Data;
using Tallowmere.Backend.Http;

namespace Tallowmere.Backend.Identity;

/// <summary>The codes that prove an e-mail address. An address has one at a time; the newest counts.</summary>
static class Codes
{
    const int Minutes = 15;

    /// <summary>After so many wrong guesses a code is dead, or a patient program would find it.</summary>
    const int Guesses = 10;

    sealed record Code(byte[] Seal, long Expires, long Wrong);

    public static void Send(Call call, string email)
    {
        var code = Secrets.NewCode();
        call.Data.Run($"""
            INSERT OR REPLACE INTO codes(email, seal, expires)
            VALUES ({email}, {Secrets.Seal(code)}, {call.Now + Minutes * 60})
            """);
        call.Outbox.Put(email, "Your Tallowmere code", $"{code}\n\nType it into the game within {Minutes} minutes.");
    }

    /// <summary>Refuses a code that is not the one mailed to the address. The right one stays good.</summary>
    public static void Check(Call call, string email, string? code)
    {
        if (string.IsNullOrEmpty(code))
            throw Refusals.LoginMalformed;

        var sent = call.Data.First(
            $"SELECT seal, expires, wrong FROM codes WHERE email = {email}",
            row => new Code((byte[])row[0], row.GetInt64(1), row.GetInt64(2)));
        if (sent == null || sent.Expires <= call.Now || sent.Wrong >= Guesses)
            throw Refusals.CodeExpired;

        if (!Secrets.Opens(code, sent.Seal))
        {
            call.Data.Run($"UPDATE codes SET wrong = wrong + 1 WHERE email = {email}");
            throw Refusals.CodeWrong;
        }
    }

    public static void End(Call call, string email) => call.Data.Run($"DELETE FROM codes WHERE email = {email}");
}
