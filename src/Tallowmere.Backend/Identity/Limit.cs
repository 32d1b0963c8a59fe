using Tallowmere.Backend.Http;

namespace Tallowmere.Backend.Identity;

/// <summary>How often something may be done for one e-mail address in a period, whoever asks for it.</summary>
/// <param name="Kind">Its name in the data.</param>
/// <param name="Most">How often.</param>
/// <param name="Seconds">The length of the period, which ends now.</param>
sealed record Limit(string Kind, int Most, int Seconds)
{
    public const string Table = """
        CREATE TABLE IF NOT EXISTS tries(
            email TEXT NOT NULL COLLATE NOCASE,
            kind TEXT NOT NULL,
            time INTEGER NOT NULL);
        CREATE INDEX IF NOT EXISTS tries_by_email ON tries(email, kind, time);
        """;

    /// <summary>Wrong codes and passwords. Six digits would take decades at this pace.</summary>
    public static readonly Limit Guesses = new("guess", 30, 24 * 60 * 60);

    public static readonly Limit Mails = new("mail", 10, 60 * 60);

    /// <summary>A try that is noted for a later time was made while the clock was wrong, and does not count.</summary>
    public bool IsReached(Call call, string email) => call.Data.Number($"""
        SELECT count(*) FROM tries WHERE email = {email} AND kind = {Kind} AND time > {call.Now - Seconds} AND time <= {call.Now}
        """) >= Most;

    public void Count(Call call, string email)
    {
        call.Data.Run($"DELETE FROM tries WHERE kind = {Kind} AND time <= {call.Now - Seconds}");
        call.Data.Run($"INSERT INTO tries(email, kind, time) VALUES ({email}, {Kind}, {call.Now})");
    }
}
