namespace Morvane.World.Storage;

/// <summary>Accounts that are going to be deleted at their owner's request, in the table "leaving".</summary>
internal sealed class PlannedDeletionTable(DataFile file)
{
    /// <summary>Plans the deletion of an account. If the deletion is already planned, its time stays the same.</summary>
    public void Schedule(int playerId, DateTime time) => file.Execute("insert or ignore into leaving(player, time) values($1, $2)", playerId, time);

    public void Cancel(int playerId) => file.Execute("delete from leaving where player = $1", playerId);

    public void Postpone(int playerId, DateTime time) => file.Execute("update leaving set time = $2 where player = $1", playerId, time);

    /// <returns>Null if no deletion is planned.</returns>
    public DateTime? FindTime(int playerId) =>
        file.QueryFirst<DateTime?>("select time from leaving where player = $1", row => DataFile.ReadTime(row, 0), playerId);

    /// <summary>Id of the player whose deletion has been due for the longest time; 0 if no deletion is due.</summary>
    public int FindDuePlayerId(DateTime now) =>
        file.QueryFirst("select player from leaving where time <= $1 order by time limit 1", row => row.GetInt32(0), now);
}
