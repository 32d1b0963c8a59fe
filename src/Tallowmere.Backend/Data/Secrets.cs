using System.Buffers.Text;
using System.Globalization;
using System.Security.Cryptography;
using System.Text;

namespace Tallowmere.Backend.Data;

/// <summary>Creates secrets, and the hashes that are stored instead of them.</summary>
static class Secrets
{
    const int Rounds = 100_000;
    const int SaltLength = 16;
    const int HashLength = 32;

    /// <summary>The length of a token in bytes.</summary>
    public const int TokenLength = 32;

    /// <summary>Creates a random token that cannot be guessed.</summary>
    public static string NewToken() => Base64Url.EncodeToString(RandomNumberGenerator.GetBytes(TokenLength));

    /// <summary>Creates a code of six digits, for a person to type.</summary>
    public static string NewCode() => RandomNumberGenerator.GetInt32(1_000_000).ToString("D6", CultureInfo.InvariantCulture);

    /// <summary>The hash that is stored for a token. A fast one is sufficient, since a token is too long to be guessed.</summary>
    public static string HashToken(string token) => Convert.ToHexString(SHA256.HashData(Encoding.UTF8.GetBytes(token)));

    /// <summary>The hash that is stored for a password or a code. It is salted, and slow to compute, which makes guessing expensive.</summary>
    public static byte[] HashPassword(string secret)
    {
        var salt = RandomNumberGenerator.GetBytes(SaltLength);
        return [.. salt, .. Hash(secret, salt)];
    }

    /// <summary>Whether a password or code matches its stored hash.</summary>
    public static bool Verify(string secret, byte[] seal) =>
        CryptographicOperations.FixedTimeEquals(Hash(secret, seal[..SaltLength]), seal.AsSpan(SaltLength));

    static byte[] Hash(string secret, byte[] salt) =>
        Rfc2898DeriveBytes.Pbkdf2(secret, salt, Rounds, HashAlgorithmName.SHA256, HashLength);
}
