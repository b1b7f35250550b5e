using Morvane.Base;

namespace Morvane.World.Storage;

/// <summary>The access tokens of an account, and when they were used. Only their digests are stored.</summary>
/// <param name="TemporaryTokenDigest">
/// Digest of the token with which a new player on the same device can switch to the account. Null if there is none.
/// </param>
/// <param name="LastLoginTime">When the account last logged in, with any token.</param>
internal sealed record AccountTokens(string TokenDigest, string? TemporaryTokenDigest, DateTime TemporaryTokenExpiryTime, DateTime LastLoginTime);

/// <summary>Accounts with their access tokens, linked identities and purchases.</summary>
internal sealed class AccountTables(DataFile file)
{
    // Table "player": accounts.
    //   token        digest of the access token
    //   offer        digest of the temporary token
    //   offer_ends   expiry time of the temporary token
    //   device       digest of the device id
    //   seen         time of the last login
    //   state        the whole Player as JSON
    // Table "ended": digests of revoked tokens.
    // Table "page_key": digests of the keys to players' web pages.
    // Table "identity": linked Apple and Google accounts.
    // Table "purchase": credited purchases.

    /// <summary>Returns an unused id. Ids of deleted players aren't used again, as clubs and rankings may still contain them.</summary>
    public int GetUnusedId()
    {
        var highestUsedId = file.QueryFirst("select max(id) from (select max(id) as id from player union all select max(player) from ended)",
            row => row.IsDBNull(0) ? 0 : row.GetInt32(0));
        return Math.Max(Accounts.FirstPlayerId, highestUsedId + 1);
    }

    /// <param name="tokenDigest">Digest of the access token. Tokens and device ids are only stored as digests.</param>
    public void Add(Player player, string tokenDigest, string? deviceDigest, DateTime now) =>
        file.Execute("insert into player(id, token, device, seen, state) values($1, $2, $3, $4, $5)",
            player.id, tokenDigest, deviceDigest, now, Json.Write(player));

    /// <summary>
    /// Deletes the player's rows from all tables with a column "player". Only the revoked tokens remain. If a game still uses one, the server can then
    /// respond that the account is gone.
    /// </summary>
    public void Delete(int playerId)
    {
        RevokeTokens(playerId);
        var tables = file.QueryAll("""
            select one.name from sqlite_schema one join pragma_table_info(one.name) part
            where one.type = 'table' and part.name = 'player' and one.name != 'ended'
            """, row => row.GetString(0));
        foreach (var table in tables)
            file.Execute($"delete from {table} where player = $1", playerId);
        file.Execute("delete from player where id = $1", playerId);
    }

    /// <summary>The whole <see cref="Player"/> as JSON; null if there is no player with this id.</summary>
    public string? FindState(int playerId) => file.QueryFirst("select state from player where id = $1", row => row.GetString(0), playerId);
    public void SaveState(int playerId, string state) => file.Execute("update player set state = $2 where id = $1", playerId, state);

    public void SaveLoginTime(int playerId, DateTime now) => file.Execute("update player set seen = $2 where id = $1", playerId, now);

    /// <returns>Null if there is no player with this id.</returns>
    public AccountTokens? FindTokens(int playerId) => file.QueryFirst("select token, offer, offer_ends, seen from player where id = $1",
        row => new AccountTokens(
            TokenDigest: row.GetString(0),
            TemporaryTokenDigest: row.IsDBNull(1) ? null : row.GetString(1),
            TemporaryTokenExpiryTime: row.IsDBNull(2) ? default : DataFile.ReadTime(row, 2),
            LastLoginTime: DataFile.ReadTime(row, 3)),
        playerId);

    /// <summary>Replaces all tokens of the player, including the temporary one.</summary>
    public void ReplaceToken(int playerId, string tokenDigest)
    {
        RevokeTokens(playerId, exceptTokenDigest: tokenDigest);
        file.Execute("update player set token = $2, offer = null, offer_ends = null where id = $1", playerId, tokenDigest);
    }

    /// <summary>
    /// Revokes all tokens of the player, except for the given one. Revoked tokens remain in the database, so that the server can distinguish them from
    /// tokens that were never valid.
    /// </summary>
    /// <param name="exceptTokenDigest">Digest of the token that stays valid; empty to revoke all.</param>
    private void RevokeTokens(int playerId, string exceptTokenDigest = "") => file.Execute("""
        insert or ignore into ended(player, token) select id, token from player where id = $1 and token != $2
            union select id, offer from player where id = $1 and offer != $2
        """, playerId, exceptTokenDigest);

    public bool IsTokenRevoked(int playerId, string tokenDigest) =>
        file.Exists("select 1 from ended where player = $1 and token = $2", playerId, tokenDigest);

    /// <summary>Stores a temporary token with which a new player on the same device can switch to this account.</summary>
    /// <param name="tokenDigest">Digest of the token.</param>
    public void SaveTemporaryToken(int playerId, string tokenDigest, DateTime expiryTime)
    {
        RevokeTemporaryToken(playerId);
        file.Execute("update player set offer = $2, offer_ends = $3 where id = $1", playerId, tokenDigest, expiryTime);
    }

    private void RevokeTemporaryToken(int playerId)
    {
        file.Execute("insert or ignore into ended(player, token) select id, offer from player where id = $1 and offer is not null", playerId);
        file.Execute("update player set offer = null, offer_ends = null where id = $1", playerId);
    }

    /// <summary>Extends the temporary tokens with which a new player can switch to earlier accounts on the same device.</summary>
    public void ExtendTemporaryTokens(int newPlayerId, DateTime expiryTime) =>
        file.Execute("update player set offer_ends = $2 where offer is not null and id != $1 and device = (select device from player where id = $1)",
            newPlayerId, expiryTime);

    /// <summary>Id of the player who logged in last on this device; 0 if there is none. Players who haven't won a level are ignored.</summary>
    public int FindIdByDevice(string deviceDigest) => file.QueryFirst(
        "select id from player where device = $1 and exists(select 1 from won where player = id) order by seen desc, id desc limit 1",
        row => row.GetInt32(0), deviceDigest);

    public bool HaveSameDevice(int playerId, int otherPlayerId) =>
        file.Exists("select 1 from player a join player b on a.device = b.device where a.id = $1 and b.id = $2", playerId, otherPlayerId);

    /// <summary>Assigns a player to another device. Their account is then only offered to new players on that device.</summary>
    /// <param name="registrationTime">
    /// When the player registered. Accounts on the previous device that were offered to a new player, and haven't been used since this time, move to
    /// the new device, too.
    /// </param>
    public void MoveToDevice(int playerId, string deviceDigest, DateTime registrationTime)
    {
        var previousDevice = file.QueryFirst("select device from player where id = $1", row => row.IsDBNull(0) ? null : row.GetString(0), playerId);
        if (previousDevice == deviceDigest)
            return;
        RevokeTemporaryToken(playerId);
        file.Execute("update player set device = $2 where id = $1 or device = $3 and offer is not null and seen <= $4",
            playerId, deviceDigest, previousDevice, registrationTime);
    }

    /// <summary>Assigns a player to the device of another player.</summary>
    public void MoveToDeviceOf(int playerId, int otherPlayerId) =>
        file.Execute("update player set device = (select device from player where id = $2) where id = $1", playerId, otherPlayerId);

    /// <param name="keyDigest">Digest of the key that gives access to the player's web pages.</param>
    public void SetWebAccessKey(int playerId, string keyDigest) =>
        file.Execute("insert into page_key(player, key) values($1, $2) on conflict do update set key = $2 where key != $2", playerId, keyDigest);

    public bool IsWebAccessKeyValid(int playerId, string keyDigest) =>
        file.Exists("select 1 from page_key where player = $1 and key = $2", playerId, keyDigest);

    /// <summary>Id of the player who is linked to this Apple or Google account; 0 if there is none.</summary>
    public int FindIdByIdentity(string provider, string subject) =>
        file.QueryFirst("select player from identity where provider = $1 and subject = $2", row => row.GetInt32(0), provider, subject);

    public bool HasLinkedIdentity(int playerId) => file.Exists("select 1 from identity where player = $1", playerId);

    public void AddIdentity(string provider, string subject, int playerId) =>
        file.Execute("insert or ignore into identity(provider, subject, player) values($1, $2, $3)", provider, subject, playerId);

    public void RemoveIdentity(string provider, int playerId) =>
        file.Execute("delete from identity where provider = $1 and player = $2", provider, playerId);

    /// <returns>False if the transaction is already known.</returns>
    public bool TryAddPurchase(int playerId, string transactionId, string item, DateTime now) =>
        file.Execute("insert or ignore into purchase(transaction_id, player, item, time) values($1, $2, $3, $4)", transactionId, playerId, item, now) > 0;
}
