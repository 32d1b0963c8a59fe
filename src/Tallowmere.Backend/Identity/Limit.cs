using Tallowmere.Backend.Http;

namespace Tallowmere.Backend.Identity;

/// <summary>How often something may be done for an email address within a period, by all clients together.</summary>
/// <param name="Kind">The name in the table.</param>
/// <param name="Most">The greatest number of times.</param>
/// <param name="Seconds">The length of the period up to now.</param>
sealed record Limit(string Kind, int Most, int Seconds)
{
    public const string Table = """
        CREATE TABLE IF NOT EXISTS tries(
            email TEXT NOT NULL COLLATE NOCASE,
            kind TEXT NOT NULL,
            time INTEGER NOT NULL);
        CREATE INDEX IF NOT EXISTS tries_by_email ON tries(email, kind, time);
        """;

    /// <summary>Wrong codes and passwords. At this rate, guessing six digits would take decades.</summary>
    public static readonly Limit Guesses = new("guess", 30, 24 * 60 * 60);

    public static readonly Limit Mails = new("mail", 10, 60 * 60);

    /// <summary>Whether the limit is reached. Entries with a future time were made while the clock was wrong, and do not count.</summary>
    public bool IsReached(Call call, string email) => call.Data.Number($"""
        SELECT count(*) FROM tries WHERE email = {email} AND kind = {Kind} AND time > {call.Now - Seconds} AND time <= {call.Now}
        """) >= Most;

    public void Count(Call call, string email)
    {
        call.Data.Run($"DELETE FROM tries WHERE kind = {Kind} AND time <= {call.Now - Seconds}");
        call.Data.Run($"INSERT INTO tries(email, kind, time) VALUES ({email}, {Kind}, {call.Now})");
    }
}
