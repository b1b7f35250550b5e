using Microsoft.Data.Sqlite;

namespace Morvane.World.Storage;

internal static class SqliteConnectionExtensions
{
    /// <summary>Executes one or more SQL statements.</summary>
    /// <returns>The first value of the first result as text; empty if there is none.</returns>
    public static string ExecuteScript(this SqliteConnection connection, string sql)
    {
        using var command = connection.CreateCommand();
        command.CommandText = sql;
        using var rows = command.ExecuteReader();
        var first = rows.Read() ? $"{rows.GetValue(0)}" : "";
        // Read the results of all statements. Otherwise, an error in a later statement would be ignored if an earlier one returns columns, as ALTER
        // TABLE does.
        while (rows.NextResult())
            continue;
        return first;
    }
}
