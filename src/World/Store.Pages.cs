namespace Morvane.World;

// What players may know and decide about their accounts.
internal sealed partial class Store
{
    /// <param name="key">Opens the player's own pages; kept as a digest, like all keys.</param>
    public void SetPageKey(int player, string key) =>
        Do("insert into page_key(player, key) values($1, $2) on conflict do update set key = $2 where key != $2", player, key);

    public bool HasPageKey(int player, string key) => One("select 1 from page_key where player = $1 and key = $2", _ => true, player, key);

    /// <summary>Asked twice, the first day holds.</summary>
    public void PlanDeletion(int player, DateTime time) => Do("insert or ignore into leaving(player, time) values($1, $2)", player, Text(time));

    public void CancelDeletion(int player) => Do("delete from leaving where player = $1", player);

    public DateTime? DeletionOf(int player) => One<DateTime?>("select time from leaving where player = $1", row => Time(row.GetString(0)), player);

    /// <summary>Whose account is to end, and has been for longest; 0 if nobody's is.</summary>
    public int NextToDelete(DateTime now) => One("select player from leaving where time <= $1 order by time limit 1", row => row.GetInt32(0), Text(now));

    public void PutOffDeletion(int player, DateTime time) => Do("update leaving set time = $2 where player = $1", player, Text(time));

    public List<string> PurchasesOf(int player) =>
        All("select item || ' ' || time from purchase where player = $1 order by time", row => row.GetString(0), player);

    public List<string> IdentitiesOf(int player) =>
        All("select provider || ' ' || subject from identity where player = $1", row => row.GetString(0), player);
}
