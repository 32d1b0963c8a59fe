using System.Security.Cryptography;

namespace Quarro.Core.Util;

/// <summary>Digests as raw bytes.</summary>
public static class CryptoUtil
{
    /// <summary>For identifiers that others compute the same way; protects nothing.</summary>
    public static byte[] ComputeSHA1Hash(byte[] data) => SHA1.HashData(data);

    public static byte[] ComputeHMACSHA256Hash(byte[] key, byte[] data) => HMACSHA256.HashData(key, data);
}
