using System.Globalization;
using Microsoft.Data.Sqlite;

namespace Tallowmere.Backend.Data;

/// <summary>A database transaction. Interpolated values in its SQL statements are passed as parameters.</summary>
sealed class Transaction : IDisposable
{
    readonly SqliteConnection connection;
    readonly SqliteTransaction transaction;

    /// <summary>Begins a transaction. Disposes the connection at its end.</summary>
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

    /// <summary>Runs a statement, and returns the number of changed rows.</summary>
    public int Run(FormattableString sql)
    {
        using var command = Command(sql);
        return command.ExecuteNonQuery();
    }

    /// <summary>The first row of a query; null if there is none.</summary>
    public T? First<T>(FormattableString sql, Func<SqliteDataReader, T> read) where T : class
    {
        using var command = Command(sql);
        using var row = command.ExecuteReader();
        return row.Read() ? read(row) : null;
    }

    /// <summary>All rows of a query.</summary>
    public List<T> All<T>(FormattableString sql, Func<SqliteDataReader, T> read)
    {
        using var command = Command(sql);
        using var row = command.ExecuteReader();
        var all = new List<T>();
        while (row.Read())
            all.Add(read(row));

        return all;
    }

    /// <summary>The number that a query returns; null if there is none.</summary>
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
        var parameters = new object[sql.ArgumentCount];
        for (var i = 0; i < parameters.Length; i++)
        {
            parameters[i] = FormattableString.Invariant($"$p{i}");
            command.Parameters.AddWithValue((string)parameters[i], sql.GetArgument(i) ?? DBNull.Value);
        }

        command.CommandText = string.Format(CultureInfo.InvariantCulture, sql.Format, parameters);
        return command;
    }
}
