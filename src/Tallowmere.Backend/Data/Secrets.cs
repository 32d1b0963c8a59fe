using System.Buffers.Text;
using System.Globalization;
using System.Security.Cryptography;
using System.Text;

namespace Tallowmere.Backend.Data;

/// <summary>Secrets are given out once and kept only as hashes.</summary>
static class Secrets
{
    const int Rounds = 100_000;
    const int SaltLength = 16;
    const int HashLength = 32;

    /// <summary>In bytes.</summary>
    public const int TokenLength = 32;

    /// <summary>A secret that nobody guesses.</summary>
    public static string NewToken() => Base64Url.EncodeToString(RandomNumberGenerator.GetBytes(TokenLength));

    /// <summary>Six digits, for a person to type.</summary>
    public static string NewCode() => RandomNumberGenerator.GetInt32(1_000_000).ToString("D6", CultureInfo.InvariantCulture);

    /// <summary>What is kept of a token. A quick hash will do: there are too many tokens to try.</summary>
    public static string Print(string token) => Convert.ToHexString(SHA256.HashData(Encoding.UTF8.GetBytes(token)));

    /// <summary>What is kept of a secret that a person can remember or type: slow to try, and different each time.</summary>
    public static byte[] Seal(string secret)
    {
        var salt = RandomNumberGenerator.GetBytes(SaltLength);
        return [.. salt, .. Hash(secret, salt)];
    }

    public static bool Opens(string secret, byte[] seal) =>
        CryptographicOperations.FixedTimeEquals(Hash(secret, seal[..SaltLength]), seal.AsSpan(SaltLength));

    static byte[] Hash(string secret, byte[] salt) =>
        Rfc2898DeriveBytes.Pbkdf2(secret, salt, Rounds, HashAlgorithmName.SHA256, HashLength);
}
