using Microsoft.Data.Sqlite;

namespace Tallowmere.Backend.Data;

/// <summary>
/// The database with all accounts and saved games. Its data is not cached in memory, so several back ends can share the file. It is opened when
/// first needed. A damaged file is renamed and replaced by a new one.
/// </summary>
sealed class DataFile(BackendOptions options, IEnumerable<string> tables) : IDisposable
{
    /// <summary>SQLite's error code for a damaged file.</summary>
    const int Corrupt = 11;

    /// <summary>SQLite's error code for a file that is no database.</summary>
    const int NotADatabase = 26;

    readonly SqliteConnectionStringBuilder address = new()
    {
        DataSource = Path.Combine(options.Folder, "backend.db"),
        ForeignKeys = true,
        DefaultTimeout = 1,
    };

    readonly Lock preparing = new();
    volatile bool ready;

    /// <summary>Begins a transaction. Waits while another one is changing the data.</summary>
    public Transaction Begin()
    {
        if (!ready)
            Prepare();

        return new Transaction(Open());
    }

    void Prepare()
    {
        lock (preparing)
        {
            if (ready)
                return;

            PrivateFolder.Make(options.Folder);
            if (IsDamaged())
                SetAside();

            using var connection = Open();
            Run(connection, "PRAGMA journal_mode = WAL");
            using var transaction = new Transaction(connection);
            foreach (var sql in tables)
                Run(connection, sql);

            transaction.Commit();
            ready = true;
        }
    }

    /// <summary>Whether the file is damaged. Throws while another process has locked it, because it cannot be checked then.</summary>
    bool IsDamaged()
    {
        try
        {
            using var connection = Open();
            using var command = connection.CreateCommand();
            command.CommandText = "PRAGMA quick_check(1)";
            return command.ExecuteScalar() as string is not "ok";
        }
        catch (SqliteException failure) when (failure.SqliteErrorCode is Corrupt or NotADatabase)
        {
            return true;
        }
    }

    /// <summary>Renames the file and those that SQLite stores beside it.</summary>
    void SetAside()
    {
        Dispose();
        var aside = FormattableString.Invariant($"{address.DataSource}.unreadable-{options.Clock.GetUtcNow():yyyyMMddHHmmss}");
        foreach (var suffix in (string[])["-wal", "-shm", ""])
            if (File.Exists(address.DataSource + suffix))
                File.Move(address.DataSource + suffix, aside + suffix, overwrite: true);
    }

    SqliteConnection Open()
    {
        var connection = new SqliteConnection(address.ConnectionString);
        try
        {
            connection.Open();
            Run(connection, FormattableString.Invariant($"PRAGMA busy_timeout = {(int)options.BusyTimeout.TotalMilliseconds}"));
            return connection;
        }
        catch
        {
            connection.Dispose();
            throw;
        }
    }

    static void Run(SqliteConnection connection, string sql)
    {
        using var command = connection.CreateCommand();
        command.CommandText = sql;
        command.ExecuteNonQuery();
    }

    public void Dispose()
    {
        using var connection = new SqliteConnection(address.ConnectionString);
        SqliteConnection.ClearPool(connection);
    }
}
