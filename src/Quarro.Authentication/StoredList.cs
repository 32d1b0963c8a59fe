using Quarro.Core.ErrorHandling;
using Quarro.Core.JsonUtil;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Authentication;

/// <summary>
/// Records that are stored as a JSON array in the preferences. Each change writes them all. Records that cannot be read are skipped, and a copy of the
/// whole text is then kept under another key.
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

    /// <summary>Whether records are stored but none can be read, because they are damaged or their encryption key is lost.</summary>
    public bool IsUnreadable => Read() is { Count: 0 } && isDamaged;

    /// <summary>Returns the records. Null while the preferences are locked: it is then unknown what is stored, and nothing can be changed.</summary>
    public IReadOnlyList<T>? Read()
    {
        if (preferences.IsLocked) return null;

        var text = preferences.GetString(key);
        var records = new List<T>();
        isDamaged = ProtectedPreferences.IsSealed(text);
        if (text.Length == 0 || isDamaged) return records;   // ProtectedPreferences keeps a copy of sealed text when it is replaced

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
        catch (Exception e) { isWhole = LogUnreadable(e); }

        isDamaged = !isWhole;
        if (isDamaged) KeepCopy(text);
        return records;
    }

    /// <summary>Replaces the matching records, or adds the record at the end if none matches.</summary>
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
            Log<AuthenticationFlow>.Error("The records under {0} are not changed, because the preferences are locked.", key);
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
            LogUnreadable(e);
            return null;
        }
    }

    // Logs only the type of the exception, because its message may quote the text.
    bool LogUnreadable(Exception e)
    {
        Log<AuthenticationFlow>.Error("A record under {0} cannot be read. A copy of the text is kept: {1}", key, e.GetType().Name);
        return false;
    }

    void KeepCopy(string text)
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
