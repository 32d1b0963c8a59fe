using System.Globalization;
using Microsoft.Data.Sqlite;

namespace Tallowmere.Backend.Data;

/// <summary>Changes that happen together or not at all. What stands in the holes of a statement is always a value, never SQL.</summary>
sealed class Transaction : IDisposable
{
    readonly SqliteConnection connection;
    readonly SqliteTransaction transaction;

    /// <summary>Takes over the connection.</summary>
    public Transaction(SqliteConnection connection)
    {
        this.connection = connection;
        try
        {
            transaction = connection.BeginTransaction();
        }
        catch
        {
            connection.Dispose();
            throw;
        }
    }

    /// <summary>Runs a statement and gives the number of rows it changed.</summary>
    public int Run(FormattableString sql)
    {
        using var command = Command(sql);
        return command.ExecuteNonQuery();
    }

    /// <summary>The first row of a question, or nothing.</summary>
    public T? First<T>(FormattableString sql, Func<SqliteDataReader, T> read) where T : class
    {
        using var command = Command(sql);
        using var row = command.ExecuteReader();
        return row.Read() ? read(row) : null;
    }

    public List<T> All<T>(FormattableString sql, Func<SqliteDataReader, T> read)
    {
        using var command = Command(sql);
        using var row = command.ExecuteReader();
        var all = new List<T>();
        while (row.Read())
            all.Add(read(row));

        return all;
    }

    /// <summary>The one number that a question is about, or nothing.</summary>
    public long? Number(FormattableString sql)
    {
        using var command = Command(sql);
        return command.ExecuteScalar() as long?;
    }

    public void Commit() => transaction.Commit();

    public void Dispose()
    {
        transaction.Dispose();
        connection.Dispose();
    }

    SqliteCommand Command(FormattableString sql)
    {
        var command = connection.CreateCommand();
        var holes = new object[sql.ArgumentCount];
        for (var i = 0; i < holes.Length; i++)
        {
            holes[i] = FormattableString.Invariant($"$p{i}");
            command.Parameters.AddWithValue((string)holes[i], sql.GetArgument(i) ?? DBNull.Value);
        }

        command.CommandText = string.Format(CultureInfo.InvariantCulture, sql.Format, holes);
        return command;
    }
}
