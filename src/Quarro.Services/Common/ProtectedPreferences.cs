using System.Collections.Concurrent;
using System.Security.Cryptography;
using System.Text;
using Quarro.Core.Platform;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Vessel;

namespace Quarro.Qdk.Services.Common;

/// <summary>
/// Preferences whose texts are encrypted before they are kept, with a key from a file that only the user can read. Without a key no
/// text is kept, and the one before it stays. Texts that were kept in the clear before are read as they are. Texts that cannot be decrypted,
/// because the key was lost, are set aside when others take their place, and return together with their key.
/// </summary>
public sealed class ProtectedPreferences(PreferencesBase preferences, string keyFile) : PreferencesBase
{
    const string installKey = "accounts.key";
    const string mark = "sealed1:";
    const int keySize = 32;
    const int nonceSize = 12;
    const int tagSize = 16;
    const int contentStart = nonceSize + tagSize;

    /// <summary>Has the texts in these preferences encrypted with the key of this install.</summary>
    public static PreferencesBase Protect(PreferencesBase preferences) =>
        preferences as ProtectedPreferences ?? new ProtectedPreferences(preferences, Path.Combine(DeviceInfo.PersistentDataPath, installKey));

    /// <summary>Whether a text that these preferences gave is still closed, since it cannot be opened.</summary>
    public static bool IsSealed(string text) => text.StartsWith(mark, StringComparison.Ordinal);

    public override bool IsLocked => preferences.IsLocked || Secret is null;

    public override bool IsChanged => preferences.IsChanged;

    /// <summary>A text that cannot be opened is given as it lies there.</summary>
    public override string GetString(string key, string defaultVal)
    {
        var text = preferences.GetString(key, defaultVal);
        return text is not null && IsSealed(text) ? Open(key, text) ?? Reopen(key, text) ?? text : text!;
    }

    public override void SetString(string key, string val)
    {
        if (Secret is { } secret)
        {
            if (preferences.GetString(key) is { } old && IsSealed(old) && Open(key, old) is null) preferences.SetString(Aside(key).First(name => !preferences.HasKey(name)), old);
            preferences.SetString(key, Seal(secret, key, val));
        }
        else Log<ProtectedPreferences>.Error("The text for {0} is not kept, since it cannot be encrypted.", key);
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
        foreach (var name in Aside(key).TakeWhile(preferences.HasKey)) preferences.DeleteKey(name);
    }

    public override void DeleteAll() => preferences.DeleteAll();
    public override void Save() => preferences.Save();

    /// <summary>Null while it cannot be read: the next access tries again.</summary>
    byte[]? Secret => field ??= ReadKey(keyFile) is { } key ? known[keyFile] = key : null;

    /// <summary>The keys in use, by their files.</summary>
    static readonly ConcurrentDictionary<string, byte[]> known = [];

    /// <summary>Writes keys again whose folder was deleted while the program ran. The preferences will be written again, too.</summary>
    static ProtectedPreferences() => DataFolder.Made += static folder =>
    {
        foreach (var (file, key) in known)
            if (Path.GetDirectoryName(Path.GetFullPath(file)) == folder) WholeFile.Create(file, stream => stream.Write(key));
    };

    /// <summary>The names under which texts are set aside, in their order.</summary>
    static IEnumerable<string> Aside(string key)
    {
        for (var number = 1; ; number++) yield return FormattableString.Invariant($"{key}_sealed{number}");
    }

    /// <summary>Exchanges a text that cannot be decrypted for one that was set aside and can be. Null if there is none.</summary>
    string? Reopen(string key, string closed)
    {
        foreach (var name in Aside(key).TakeWhile(preferences.HasKey))
        {
            var text = preferences.GetString(name);
            if (Open(key, text) is not { } opened) continue;

            preferences.SetString(key, text);
            preferences.SetString(name, closed);
            return opened;
        }
        return null;
    }

    /// <summary>Encrypts a text for one preference: under another name it cannot be opened.</summary>
    static string Seal(byte[] key, string name, string text)
    {
        var content = Encoding.UTF8.GetBytes(text);
        var parcel = new byte[nonceSize + tagSize + content.Length];
        RandomNumberGenerator.Fill(parcel.AsSpan(..nonceSize));
        using var aes = new AesGcm(key, tagSize);
        aes.Encrypt(parcel.AsSpan(..nonceSize), content, parcel.AsSpan(contentStart..), parcel.AsSpan(nonceSize..contentStart), Encoding.UTF8.GetBytes(name));
        return mark + Convert.ToBase64String(parcel);
    }

    string? Open(string name, string text)
    {
        if (Secret is not { } key) return null;
        try
        {
            var parcel = Convert.FromBase64String(text[mark.Length..]);
            var content = new byte[parcel.Length - contentStart];
            using var aes = new AesGcm(key, tagSize);
            aes.Decrypt(parcel.AsSpan(..nonceSize), parcel.AsSpan(contentStart..), parcel.AsSpan(nonceSize..contentStart), content, Encoding.UTF8.GetBytes(name));
            return Encoding.UTF8.GetString(content);
        }
        catch (Exception e) when (e is CryptographicException or FormatException or ArgumentException or OverflowException)
        {
            Log<ProtectedPreferences>.Error("The text under {0} cannot be decrypted: {1}", name, e.Message);
            return null;
        }
    }

    /// <summary>Reads the key, or makes one when there is none that is whole. Null when neither can be done.</summary>
    static byte[]? ReadKey(string file)
    {
        try
        {
            if (!File.Exists(file)) WholeFile.Create(file, static stream => stream.Write(RandomNumberGenerator.GetBytes(keySize)));
            var key = File.ReadAllBytes(file);
            if (key.Length == keySize) return key;

            Log<ProtectedPreferences>.Error("The key in {0} is damaged, and replaced.", file);
            File.Delete(file);
            return ReadKey(file);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log<ProtectedPreferences>.Error("The key in {0} can be neither read nor made: {1}", file, e.Message);
        }
        return null;
    }
}
