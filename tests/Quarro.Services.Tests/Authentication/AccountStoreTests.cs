/*
 * Checks how accounts are saved, encrypted, recovered and compared, using preferences in memory
 * and a key file in a temporary folder. Each use of the store property builds a new store over the
 * same two places, so every read shows what was really persisted and not what an object remembers.
 * Accounts are made by parsing generated JSON, in which the install identifies the account and the
 * issue time of its token decides which was used last. Several tests replace, damage or hide the
 * key file between two uses of the store.
 */
using System.Globalization;
using System.Security.Cryptography;
using Quarro.Authentication;
using Quarro.Core.JsonUtil;
using Quarro.Core.Tests;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Services.Tests.Authentication;

public sealed class AccountStoreTests : IDisposable
{
    readonly string folder = Directory.CreateTempSubdirectory("accounts").FullName;
    readonly InMemoryPreferences plain = new();

    /// <summary>
    /// The folder "below" is not created here, so saving the first account has to create it along
    /// with the key.
    /// </summary>
    string KeyFile => Path.Combine(folder, "below", "key");

    AccountStorePreferences Store => new(new ProtectedPreferences(plain, KeyFile), "7");

    public void Dispose() => Directory.Delete(folder, recursive: true);

    /// <summary>
    /// The text in "more" lands after the token, at the top level of the account, so it must begin
    /// with a comma.
    /// </summary>
    static string Json(long install, long issued, string more = "") => $$"""
        {"install_credentials":{"id":"{{install}}","secret":"sesame"},"game_account":{"app_id":7,"player_id":"{{install + 100}}","active":true,"logins":[]},
         "qis_token":{"token":"t{{issued}}","issued_at":"{{issued}}","expires_at":"0","auth_context":[]}{{more}}}
        """;

    static AccountDetails Account(long install, long issued) => AccountDetails.Parse(new JsonReader(Json(install, issued), 0))!;

    static string Installs(AccountStoreBase store) => string.Join(" ", store.GetAccounts()!.Select(static account => account.InstallCredentials!.Identifier));

    [Fact]
    public void The_store_keeps_one_account_per_install_and_the_newest_token_marks_the_last_used_one()
    {
        Assert.Null(Store.GetLastUsedAccount());
        // Install 1 is saved twice, and the second save replaces the first in its old position.
        // The tokens are then 55, 60 and 60; in the tie between 2 and 3 the earlier entry wins.
        foreach (var (install, issued) in new[] { (1, 50), (2, 60), (3, 60), (1, 55) }) Store.Save(Account(install, issued));
        Assert.Equal("1 2 3", Installs(Store));
        Assert.Equal(2, Store.GetLastUsedAccount()!.InstallCredentials!.Identifier);
        Assert.Equal(Account(1, 55), Store.GetAccounts()![0]);

        // Deleting an unknown install changes nothing.
        Store.Delete(9);
        Store.Delete(2);
        Assert.Equal("1 3", Installs(Store));
        Store.DeleteAll();
        Assert.False(plain.HasKey("quarro_accounts_v2_7"));
    }

    [Fact]
    public void Accounts_are_encrypted_with_a_key_that_only_the_user_can_read()
    {
        Store.Save(Account(1, 50));
        var kept = plain.GetString("quarro_accounts_v2_7");
        Assert.DoesNotContain("sesame", kept);
        Assert.DoesNotContain("install_credentials", kept);
        Assert.Equal("1", Installs(Store));
        if (!OperatingSystem.IsWindows()) Assert.Equal(UnixFileMode.UserRead | UnixFileMode.UserWrite, File.GetUnixFileMode(KeyFile));
    }

    [Fact]
    public void Accounts_that_an_earlier_version_stored_unencrypted_are_read()
    {
        // The null in the metadata and the unknown field "later" must not make the account
        // unreadable. Saving it again below replaces the plain text with encrypted text.
        plain.SetString("quarro_accounts_v2_7", $"[{Json(1, 50, ""","metadata":{"b":1,"a":null},"later":[]""")}]");
        Assert.Equal("1", Installs(Store));
        Store.Save(Store.GetAccounts()![0]);
        Assert.DoesNotContain("sesame", plain.GetString("quarro_accounts_v2_7"));
    }

    /// <summary>
    /// Doubled braces are escapes for string.Format. A list without its end still yields both
    /// accounts, a damaged element is skipped if the text can be parsed beyond it, and text that is
    /// not a list yields none.
    /// </summary>
    [Theory]
    [InlineData("[{0}, {{\"qis_token\": 5}}, {1}]", "1 2")]
    [InlineData("[{0}, {1}", "1 2")]
    [InlineData("[{0}, nonsense", "1")]
    [InlineData("{{}}", "")]
    public void Readable_accounts_are_loaded_although_others_are_damaged_and_the_damaged_text_is_set_aside(string text, string readable)
    {
        using var log = new CapturedLog();
        text = string.Format(CultureInfo.InvariantCulture, text, Json(1, 50), Json(2, 60));
        plain.SetString("quarro_accounts_v2_7", text);
        Assert.Equal(readable, Installs(Store));
        Store.Save(Account(3, 70));
        Assert.Equal($"{readable} 3".Trim(), Installs(Store));

        var aside = new ProtectedPreferences(plain, KeyFile);
        // The whole original text is kept, including the accounts that could be read. The empty
        // second slot shows that reading and saving several times sets it aside only once.
        Assert.Equal((text, ""), (aside.GetString("quarro_accounts_v2_7_unreadable1"), aside.GetString("quarro_accounts_v2_7_unreadable2")));
        Assert.All(log.Messages, static line => Assert.DoesNotContain("sesame", line));
    }

    [Fact]
    public void Accounts_whose_key_was_lost_are_set_aside_and_restored_with_the_key()
    {
        Assert.False(Store.IsUnreadable);
        Store.Save(Account(1, 50));
        var key = File.ReadAllBytes(KeyFile);
        // These bytes have the form of a key but are the wrong one, so decryption fails: the list
        // is empty and the store reports itself unreadable. Saving then goes on with a new key.
        File.WriteAllBytes(KeyFile, RandomNumberGenerator.GetBytes(32));
        Assert.Empty(Store.GetAccounts()!);
        Assert.True(Store.IsUnreadable);

        File.WriteAllText(KeyFile, "damaged");
        Store.Save(Account(2, 60));
        Assert.Equal(("2", false), (Installs(Store), Store.IsUnreadable));
        Assert.DoesNotContain("sesame", plain.GetString("quarro_accounts_v2_7"));

        var newer = File.ReadAllBytes(KeyFile);
        // Each key brings back the account that was encrypted with it, so the save under the new
        // key did not overwrite the older data.
        foreach (var (present, install) in new[] { (key, "1"), (newer, "2") })
        {
            File.WriteAllBytes(KeyFile, present);
            Assert.Equal(install, Installs(Store));
        }
        // This also removes the data that was set aside, so even the first key restores nothing
        // afterwards.
        Store.DeleteAll();
        File.WriteAllBytes(KeyFile, key);
        Assert.Empty(Store.GetAccounts()!);
    }

    [Fact]
    public void A_deleted_key_file_is_written_again_when_its_folder_is_created_again()
    {
        Store.Save(Account(1, 50));
        var parent = Path.GetDirectoryName(KeyFile)!;
        Directory.Delete(parent, recursive: true);
        Vessel.DataFolder.Make(parent);
        // The file is gone and this store is a new object, so the key must have been remembered
        // outside both to decrypt the account.
        Assert.Equal("1", Installs(Store));
    }

    [Fact]
    public void While_the_key_cannot_be_read_the_stored_accounts_are_not_changed()
    {
        Store.Save(Account(1, 50));
        Directory.Move(Path.GetDirectoryName(KeyFile)!, Path.Combine(folder, "aside"));
        // A file where the folder should be prevents both reading the key and creating a new one.
        // Saving must then leave the stored data alone, or account 1 would be lost once the key
        // returns.
        File.WriteAllText(Path.GetDirectoryName(KeyFile)!, "in the way");
        Store.Save(Account(2, 60));
        // Null means that the accounts cannot be read at present, unlike the empty list that a
        // wrong key gives.
        Assert.Null(Store.GetAccounts());

        File.Delete(Path.GetDirectoryName(KeyFile)!);
        Directory.Move(Path.Combine(folder, "aside"), Path.GetDirectoryName(KeyFile)!);
        Assert.Equal("1", Installs(Store));
    }

    [Fact]
    public void Metadata_are_equal_in_any_order()
    {
        var (one, other) = (Account(1, 50), Account(1, 50));
        one.SetMetadata(new() { ["a"] = 1.5, ["b"] = "x" });
        other.SetMetadata(new() { ["b"] = "x", ["a"] = 1.5 });
        Assert.Equal(one, other);
        Assert.Equal(one.GetHashCode(), other.GetHashCode());
        Store.Save(one);
        // The metadata must also survive encryption and parsing with equal values, or the loaded
        // account would differ.
        Assert.Equal(one, Store.GetLastUsedAccount());
        other.SetMetadata(new() { ["a"] = 2.5, ["b"] = "x" });
        Assert.NotEqual(one, other);
    }
}
