using System.Collections.Concurrent;
using System.Security.Cryptography;
using System.Text;
using Quarro.Core.Platform;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Vessel;

namespace Quarro.Qdk.Services.Common;

/// <summary>
/// Preferences that encrypt their texts with a key from a file that only the user can read. Without a key, a new text is not stored and
/// the old one stays. Texts that were stored before without encryption can still be read. When a text that cannot be decrypted is
/// replaced, it is kept under another name, and restored once its key is available again.
/// </summary>
public sealed class ProtectedPreferences(PreferencesBase preferences, string keyFile) : PreferencesBase
{
    const string keyFileName = "accounts.key";
    const string prefix = "sealed1:";
    const int secretSize = 32;
    const int nonceSize = 12;
    const int tagSize = 16;
    const int contentStart = nonceSize + tagSize;

    /// <summary>
    /// Wraps preferences so that their texts are encrypted with the key of this install. Preferences that are already wrapped are
    /// returned as they are.
    /// </summary>
    public static PreferencesBase Protect(PreferencesBase preferences) =>
        preferences as ProtectedPreferences ?? new ProtectedPreferences(preferences, Path.Combine(DeviceInfo.PersistentDataPath, keyFileName));

    /// <summary>Whether a text that was read from these preferences is still encrypted, because it could not be decrypted.</summary>
    public static bool IsSealed(string text) => text.StartsWith(prefix, StringComparison.Ordinal);

    public override bool IsLocked => preferences.IsLocked || Secret is null;

    public override bool IsChanged => preferences.IsChanged;

    /// <summary>Returns the decrypted text, or the encrypted one if it cannot be decrypted.</summary>
    public override string GetString(string key, string defaultVal)
    {
        var text = preferences.GetString(key, defaultVal);
        return text is not null && IsSealed(text) ? Open(key, text) ?? Reopen(key, text) ?? text : text!;
    }

    public override void SetString(string key, string val)
    {
        if (Secret is { } secret)
        {
            if (preferences.GetString(key) is { } old && IsSealed(old) && Open(key, old) is null) preferences.SetString(ReplacedNames(key).First(name => !preferences.HasKey(name)), old);
            preferences.SetString(key, Seal(secret, key, val));
        }
        else Log<ProtectedPreferences>.Error("The text for {0} was not stored, since it cannot be encrypted.", key);
    }

    public override int GetInt(string key, int defaultVal) => preferences.GetInt(key, defaultVal);
    public override float GetFloat(string key, float defaultVal) => preferences.GetFloat(key, defaultVal);
    public override double GetDouble(string key, double defaultVal) => preferences.GetDouble(key, defaultVal);
    public override long GetLong(string key, long defaultVal) => preferences.GetLong(key, defaultVal);
    public override bool GetBool(string key, bool defaultVal = false) => preferences.GetBool(key, defaultVal);
    public override void SetInt(string key, int val) => preferences.SetInt(key, val);
    public override void SetFloat(string key, float val) => preferences.SetFloat(key, val);
    public override void SetDouble(string key, double val) => preferences.SetDouble(key, val);
    public override void SetLong(string key, long val) => preferences.SetLong(key, val);
    public override void SetBool(string key, bool val) => preferences.SetBool(key, val);
    public override bool HasKey(string key) => preferences.HasKey(key);

    public override void DeleteKey(string key)
    {
        preferences.DeleteKey(key);
        foreach (var name in ReplacedNames(key).TakeWhile(preferences.HasKey)) preferences.DeleteKey(name);
    }

    public override void DeleteAll() => preferences.DeleteAll();
    public override void Save() => preferences.Save();

    /// <summary>The encryption key; null if its file can be neither read nor created. The next access then tries again.</summary>
    byte[]? Secret => field ??= ReadSecret(keyFile) is { } secret ? secretsByFile[keyFile] = secret : null;

    /// <summary>The encryption keys in use, by the path of their file.</summary>
    static readonly ConcurrentDictionary<string, byte[]> secretsByFile = [];

    /// <summary>
    /// Writes the key files again when their folder was deleted while the program ran. The preferences will be written again, too, and
    /// need their keys.
    /// </summary>
    static ProtectedPreferences() => DataFolder.Made += static folder =>
    {
        foreach (var (file, secret) in secretsByFile)
            if (Path.GetDirectoryName(Path.GetFullPath(file)) == folder) WholeFile.Create(file, stream => stream.Write(secret));
    };

    /// <summary>Returns the names, in an endless series, under which replaced texts that cannot be decrypted are kept.</summary>
    static IEnumerable<string> ReplacedNames(string key)
    {
        for (var number = 1; ; number++) yield return FormattableString.Invariant($"{key}_sealed{number}");
    }

    /// <summary>
    /// Looks for a replaced text that can be decrypted again, and swaps it with the current text, which cannot. Returns the decrypted text, or
    /// null if there is none.
    /// </summary>
    string? Reopen(string key, string closed)
    {
        foreach (var name in ReplacedNames(key).TakeWhile(preferences.HasKey))
        {
            var text = preferences.GetString(name);
            if (Open(key, text) is not { } opened) continue;

            preferences.SetString(key, text);
            preferences.SetString(name, closed);
            return opened;
        }
        return null;
    }

    /// <summary>Encrypts the text of a preference. The result can only be decrypted under the same preference name.</summary>
    static string Seal(byte[] secret, string key, string text)
    {
        var content = Encoding.UTF8.GetBytes(text);
        var encrypted = new byte[nonceSize + tagSize + content.Length];
        RandomNumberGenerator.Fill(encrypted.AsSpan(..nonceSize));
        using var aes = new AesGcm(secret, tagSize);
        aes.Encrypt(encrypted.AsSpan(..nonceSize), content, encrypted.AsSpan(contentStart..), encrypted.AsSpan(nonceSize..contentStart), Encoding.UTF8.GetBytes(key));
        return prefix + Convert.ToBase64String(encrypted);
    }

    string? Open(string key, string text)
    {
        if (Secret is not { } secret) return null;
        try
        {
            var encrypted = Convert.FromBase64String(text[prefix.Length..]);
            var content = new byte[encrypted.Length - contentStart];
            using var aes = new AesGcm(secret, tagSize);
            aes.Decrypt(encrypted.AsSpan(..nonceSize), encrypted.AsSpan(contentStart..), encrypted.AsSpan(nonceSize..contentStart), content, Encoding.UTF8.GetBytes(key));
            return Encoding.UTF8.GetString(content);
        }
        catch (Exception e) when (e is CryptographicException or FormatException or ArgumentException or OverflowException)
        {
            Log<ProtectedPreferences>.Error("The text under {0} cannot be decrypted: {1}", key, e.Message);
            return null;
        }
    }

    /// <summary>Reads the key file, or creates it if it is missing or damaged. Returns null if neither is possible.</summary>
    static byte[]? ReadSecret(string file)
    {
        try
        {
            if (!File.Exists(file)) WholeFile.Create(file, static stream => stream.Write(RandomNumberGenerator.GetBytes(secretSize)));
            var secret = File.ReadAllBytes(file);
            if (secret.Length == secretSize) return secret;

            Log<ProtectedPreferences>.Error("The key in {0} is damaged, and will be replaced.", file);
            File.Delete(file);
            return ReadSecret(file);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log<ProtectedPreferences>.Error("The key in {0} can be neither read nor created: {1}", file, e.Message);
        }
        return null;
    }
}
