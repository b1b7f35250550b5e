using System.Security.Cryptography;

namespace Morvane.World;

// Data of the server itself.
internal sealed partial class Database
{
    /// <summary>When the server last ran, and its total downtime before that in seconds. Null if nothing was saved yet.</summary>
    public (DateTime LastRunTime, long DowntimeSeconds)? SavedDowntime =>
        QueryFirst<(DateTime, long)?>("select last, all_seconds from rest", row => (ParseTime(row.GetString(0)), row.GetInt64(1)));

    public void SaveDowntime(DateTime lastRunTime, long totalSeconds)
    {
        var updatedRowCount = Execute("update rest set last = $1, all_seconds = $2", Format(lastRunTime), totalSeconds);
        if (updatedRowCount == 0)
            Execute("insert into rest(last, all_seconds) values($1, $2)", Format(lastRunTime), totalSeconds);
    }

    /// <summary>Random key for the signatures of identity tokens. The first call creates the key and stores it in the database.</summary>
    public byte[] GetOrCreateSigningKey()
    {
        var storedKey = QueryFirst("select bytes from secret", row => row.GetFieldValue<byte[]>(0));
        if (storedKey is not null)
            return storedKey;
        var newKey = RandomNumberGenerator.GetBytes(32);
        Execute("insert into secret(bytes) values($1)", newKey);
        return newKey;
    }
}
