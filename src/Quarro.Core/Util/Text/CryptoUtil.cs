using System.Security.Cryptography;

namespace Quarro.Core.Util;

/// <summary>Computes hashes as raw bytes.</summary>
public static class CryptoUtil
{
    /// <summary>Only for identifiers that others compute in the same way: SHA-1 is not secure.</summary>
    public static byte[] ComputeSHA1Hash(byte[] data) => SHA1.HashData(data);

    public static byte[] ComputeHMACSHA256Hash(byte[] key, byte[] data) => HMACSHA256.HashData(key, data);
}
