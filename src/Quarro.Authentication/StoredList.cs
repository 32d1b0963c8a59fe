using Quarro.Core.ErrorHandling;
using Quarro.Core.JsonUtil;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Authentication;

/// <summary>
/// Records kept as a JSON array in the preferences, anew for every change. One that cannot be read does not cost the others: it is
/// left out, and the text as it was is kept under a key beside it.
/// </summary>
sealed class StoredList<T> where T : class
{
    readonly PreferencesBase preferences = null!;
    readonly string key = "";
    readonly Func<JsonReader, T?> parse;
    readonly Func<T, JsonFragment> write;
    bool isDamaged;

    public StoredList(PreferencesBase preferences, string appId, string preferencesKey, Func<JsonReader, T?> parse, Func<T, JsonFragment> write)
    {
        (this.parse, this.write) = (parse, write);
        var checks = new MultiPreconditions();
        checks.NotNull(preferences, "preferences");
        checks.NotNullOrEmpty(appId, "appId");
        checks.NotNullOrEmpty(preferencesKey, "preferencesKey");
        if (checks.IsSuccessful) (this.preferences, key) = (preferences, $"{preferencesKey}_{appId}");
    }

    /// <summary>Whether there are records, but not one that can be read: they are damaged, or their key was lost.</summary>
    public bool IsUnreadable => Read() is { Count: 0 } && isDamaged;

    /// <summary>Null while the preferences cannot be opened: then nobody knows what there is, and nothing is changed.</summary>
    public IReadOnlyList<T>? Read()
    {
        if (preferences.IsLocked) return null;

        var text = preferences.GetString(key);
        var records = new List<T>();
        isDamaged = ProtectedPreferences.IsSealed(text);
        if (text.Length == 0 || isDamaged) return records;   // what is sealed is set aside when something else is stored

        var isWhole = true;
        try
        {
            var reader = new JsonReader(text, 0);
            if (reader.ReadArrayStart() && reader.ReadArrayInitial())
                do
                {
                    var element = new JsonReader(reader);
                    reader.IgnoreObject();
                    if (TryParse(element) is { } record) records.Add(record);
                    else isWhole = false;
                }
                while (reader.ReadArrayNext());
        }
        catch (Exception e) { isWhole = Complain(e); }

        isDamaged = !isWhole;
        if (isDamaged) KeepBeside(text);
        return records;
    }

    /// <summary>Puts a record into the places of those that it replaces, else at the end.</summary>
    public void Put(T record, Func<T, bool> isReplaced) => Change(stored =>
    {
        List<T> records = [.. stored.Select(other => isReplaced(other) ? record : other)];
        if (!records.Contains(record)) records.Add(record);
        return records;
    });

    public void Remove(Func<T, bool> isRemoved) => Change(stored => stored.Where(record => !isRemoved(record)));

    public void Clear()
    {
        preferences.DeleteKey(key);
        preferences.Save();
    }

    void Change(Func<IReadOnlyList<T>, IEnumerable<T>> change)
    {
        if (Read() is not { } stored)
        {
            Log<AuthenticationFlow>.Error("The records under {0} stay as they are, since they cannot be opened now.", key);
            return;
        }

        var json = new JsonFragment(false);
        json.ArrayBegin(0);
        foreach (var record in change(stored)) json.Write(write(record));
        json.ArrayEnd();
        preferences.SetString(key, json.ToString());
        preferences.Save();
    }

    T? TryParse(JsonReader element)
    {
        try { return parse(element); }
        catch (Exception e)
        {
            Complain(e);
            return null;
        }
    }

    // Not the exception itself, which may quote the text.
    bool Complain(Exception e)
    {
        Log<AuthenticationFlow>.Error("A record under {0} cannot be read, and is kept aside: {1}", key, e.GetType().Name);
        return false;
    }

    void KeepBeside(string text)
    {
        var number = 1;
        while (preferences.GetString($"{key}_unreadable{number}") is { Length: > 0 } kept)
        {
            if (kept == text) return;
            number++;
        }
        preferences.SetString($"{key}_unreadable{number}", text);
        preferences.Save();
    }
}
