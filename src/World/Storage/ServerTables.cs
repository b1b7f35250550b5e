using System.Security.Cryptography;

namespace Morvane.World.Storage;

/// <summary>Data of the server itself: its downtime, and its key for signatures.</summary>
internal sealed class ServerTables(DataFile file)
{
    // Table "rest": a single row.
    //   last          when the server last ran
    //   all_seconds   total downtime before that
    // Table "secret": a single row with the key.

    /// <summary>When the server last ran, and its total downtime before that in seconds. Null if nothing was saved yet.</summary>
    public (DateTime LastRunTime, long DowntimeSeconds)? SavedDowntime =>
        file.QueryFirst<(DateTime, long)?>("select last, all_seconds from rest", row => (DataFile.ReadTime(row, 0), row.GetInt64(1)));

    public void SaveDowntime(DateTime lastRunTime, long totalSeconds)
    {
        var updatedRowCount = file.Execute("update rest set last = $1, all_seconds = $2", lastRunTime, totalSeconds);
        if (updatedRowCount == 0)
            file.Execute("insert into rest(last, all_seconds) values($1, $2)", lastRunTime, totalSeconds);
    }

    /// <summary>Random key for the signatures of identity tokens. The first call creates the key and stores it in the database.</summary>
    public byte[] GetOrCreateSigningKey()
    {
        var storedKey = file.QueryFirst("select bytes from secret", row => row.GetFieldValue<byte[]>(0));
        if (storedKey is not null)
            return storedKey;
        var newKey = RandomNumberGenerator.GetBytes(32);
        file.Execute("insert into secret(bytes) values($1)", newKey);
        return newKey;
    }
}
