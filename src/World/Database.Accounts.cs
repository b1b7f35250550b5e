using Morvane.Base;

namespace Morvane.World;

/// <summary>The access tokens of an account, and when they were used. Only their digests are stored.</summary>
/// <param name="TemporaryTokenDigest">
/// Digest of the token with which a new player on the same device can switch to the account. Null if there is none.
/// </param>
/// <param name="LastLoginTime">When the account last logged in, with any token.</param>
internal sealed record AccountTokens(string TokenDigest, string? TemporaryTokenDigest, DateTime TemporaryTokenExpiryTime, DateTime LastLoginTime);

// Accounts with their access tokens, linked identities and purchases.
internal sealed partial class Database
{
    /// <summary>Returns an unused id. Ids of deleted players aren't used again, as clubs and rankings may still contain them.</summary>
    public int GetUnusedPlayerId(int firstId)
    {
        var highestUsedId = QueryFirst("select max(id) from (select max(id) as id from player union all select max(player) from ended)",
            row => row.IsDBNull(0) ? 0 : row.GetInt32(0));
        return Math.Max(firstId, highestUsedId + 1);
    }

    /// <param name="tokenDigest">Digest of the access token. Tokens and device ids are only stored as digests.</param>
    public void AddPlayer(Player player, string tokenDigest, string? deviceDigest, DateTime now) =>
        Execute("insert into player(id, token, device, seen, state) values($1, $2, $3, $4, $5)",
            player.id, tokenDigest, deviceDigest, Format(now), Json.Write(player));

    /// <summary>
    /// Deletes the player's rows from all tables with a column "player". Only the revoked tokens remain. If a game still uses one, the server can then
    /// respond that the account is gone.
    /// </summary>
    public void DeletePlayer(int playerId)
    {
        RevokeTokens(playerId);
        var tables = QueryAll("""
            select one.name from sqlite_schema one join pragma_table_info(one.name) part
            where one.type = 'table' and part.name = 'player' and one.name != 'ended'
            """, row => row.GetString(0));
        foreach (var table in tables)
            Execute($"delete from {table} where player = $1", playerId);
        Execute("delete from player where id = $1", playerId);
    }

    /// <returns>Null if there is no player with this id.</returns>
    public AccountTokens? FindTokens(int playerId) => QueryFirst("select token, offer, offer_ends, seen from player where id = $1",
        row => new AccountTokens(
            TokenDigest: row.GetString(0),
            TemporaryTokenDigest: row.IsDBNull(1) ? null : row.GetString(1),
            TemporaryTokenExpiryTime: row.IsDBNull(2) ? default : ParseTime(row.GetString(2)),
            LastLoginTime: ParseTime(row.GetString(3))),
        playerId);

    public void ReplaceToken(int playerId, string tokenDigest)
    {
        RevokeTokens(playerId, exceptTokenDigest: tokenDigest);
        Execute("update player set token = $2, offer = null, offer_ends = null where id = $1", playerId, tokenDigest);
    }

    /// <summary>
    /// Revokes all tokens of the player, except for the given one. Revoked tokens remain in the database, so that the server can distinguish them from
    /// tokens that were never valid.
    /// </summary>
    /// <param name="exceptTokenDigest">Digest of the token that stays valid; empty to revoke all.</param>
    private void RevokeTokens(int playerId, string exceptTokenDigest = "") => Execute("""
        insert or ignore into ended(player, token) select id, token from player where id = $1 and token != $2
            union select id, offer from player where id = $1 and offer != $2
        """, playerId, exceptTokenDigest);

    private void RevokeTemporaryToken(int playerId)
    {
        Execute("insert or ignore into ended(player, token) select id, offer from player where id = $1 and offer is not null", playerId);
        Execute("update player set offer = null, offer_ends = null where id = $1", playerId);
    }

    /// <summary>Assigns a player to another device. Their account is then only offered to new players on that device.</summary>
    /// <param name="registrationTime">
    /// When the player registered. If an earlier account was offered to the player, and hasn't been used since then, that account moves to the new
    /// device, too.
    /// </param>
    public void MovePlayerToDevice(int playerId, string deviceDigest, DateTime registrationTime)
    {
        var previousDevice = QueryFirst("select device from player where id = $1", row => row.IsDBNull(0) ? null : row.GetString(0), playerId);
        if (previousDevice == deviceDigest)
            return;
        RevokeTemporaryToken(playerId);
        Execute("update player set device = $2 where id = $1 or device = $3 and offer is not null and seen <= $4",
            playerId, deviceDigest, previousDevice, Format(registrationTime));
    }

    /// <summary>Assigns a player to the device of another player.</summary>
    public void MovePlayerToDeviceOf(int playerId, int otherPlayerId) =>
        Execute("update player set device = (select device from player where id = $2) where id = $1", playerId, otherPlayerId);

    public bool IsTokenRevoked(int playerId, string tokenDigest) =>
        QueryFirst("select 1 from ended where player = $1 and token = $2", _ => true, playerId, tokenDigest);

    /// <summary>Stores a temporary token with which a new player on the same device can switch to this account.</summary>
    /// <param name="tokenDigest">Digest of the token.</param>
    public void SaveTemporaryToken(int playerId, string tokenDigest, DateTime expiryTime)
    {
        RevokeTemporaryToken(playerId);
        Execute("update player set offer = $2, offer_ends = $3 where id = $1", playerId, tokenDigest, Format(expiryTime));
    }

    /// <summary>Extends the temporary tokens with which a new player can switch to earlier accounts on the same device.</summary>
    public void ExtendTemporaryTokens(int newPlayerId, DateTime expiryTime) =>
        Execute("update player set offer_ends = $2 where offer is not null and id != $1 and device = (select device from player where id = $1)",
            newPlayerId, Format(expiryTime));

    public void SaveLoginTime(int playerId, DateTime now) => Execute("update player set seen = $2 where id = $1", playerId, Format(now));

    /// <summary>Id of the player who logged in last on this device; 0 if there is none. Players who haven't won a level are ignored.</summary>
    public int FindPlayerIdByDevice(string deviceDigest) => QueryFirst(
        "select id from player where device = $1 and exists(select 1 from won where player = id) order by seen desc, id desc limit 1",
        row => row.GetInt32(0), deviceDigest);

    /// <summary>The whole <see cref="Player"/> as JSON; null if there is no player with this id.</summary>
    public string? FindPlayerState(int playerId) => QueryFirst("select state from player where id = $1", row => row.GetString(0), playerId);
    public void SavePlayerState(int playerId, string state) => Execute("update player set state = $2 where id = $1", playerId, state);

    /// <summary>Id of the player who is linked to this Apple or Google account; 0 if there is none.</summary>
    public int FindPlayerIdByIdentity(string provider, string subject) =>
        QueryFirst("select player from identity where provider = $1 and subject = $2", row => row.GetInt32(0), provider, subject);

    public bool HasLinkedIdentity(int playerId) => QueryFirst("select 1 from identity where player = $1", _ => true, playerId);

    public void AddIdentity(string provider, string subject, int playerId) =>
        Execute("insert or ignore into identity(provider, subject, player) values($1, $2, $3)", provider, subject, playerId);

    public void RemoveIdentity(string provider, int playerId) => Execute("delete from identity where provider = $1 and player = $2", provider, playerId);

    /// <returns>False if the transaction is already known.</returns>
    public bool TryAddPurchase(int playerId, string transactionId, string item, DateTime now) =>
        Execute("insert or ignore into purchase(transaction_id, player, item, time) values($1, $2, $3, $4)", transactionId, playerId, item, Format(now)) > 0;
}
