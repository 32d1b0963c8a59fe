using Microsoft.Data.Sqlite;

namespace Tallowmere.Backend.Data;

/// <summary>
/// The one file that holds all accounts and saves. Nothing is kept beside it in memory, so several back ends may share it.
/// It is opened when first needed: a back end also starts over data that cannot be read, and says so to each request.
/// </summary>
sealed class DataFile(BackendOptions options, IEnumerable<string> tables) : IDisposable
{
    readonly SqliteConnectionStringBuilder address = new()
    {
        DataSource = Path.Combine(options.Folder, "backend.db"),
        ForeignKeys = true,
        DefaultTimeout = 1,
    };

    readonly Lock preparing = new();
    volatile bool ready;

    /// <summary>Waits its turn and begins to change the data.</summary>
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
            using var connection = Open();
            Run(connection, "PRAGMA journal_mode = WAL");
            using var transaction = new Transaction(connection);
            foreach (var sql in tables)
                Run(connection, sql);

            transaction.Commit();
            ready = true;
        }
    }

    SqliteConnection Open()
    {
        var connection = new SqliteConnection(address.ConnectionString);
        try
        {
            connection.Open();
            Run(connection, FormattableString.Invariant($"PRAGMA busy_timeout = {(int)options.Patience.TotalMilliseconds}"));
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
