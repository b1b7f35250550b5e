namespace Morvane.World.Storage;

/// <summary>
/// Stored responses. Games repeat requests to which they got no response. The server then sends the stored response, instead of processing the request
/// again.
/// </summary>
internal sealed class ResponseTable(DataFile file)
{
    // Table "done": processed requests.
    //   signature   signature of the request
    //   at          when the response was last sent, in milliseconds since 1970. In the future if it has to be kept for longer
    //   answer      the response; null if it had no content

    /// <summary>
    /// Maximum number of stored responses per player. Must be higher than the number of requests that the server can process before it detects a lost
    /// connection, as the game then repeats all of these requests.
    /// </summary>
    private const int MaxStoredResponses = 6000;

    /// <summary>
    /// Maximum number of stored responses for a player who was absent for <see cref="_playerAbsenceThreshold"/>. All responses are deleted after
    /// <see cref="_responseLifetime"/>.
    /// </summary>
    private const int MaxStoredResponsesForAbsentPlayer = 100;

    private static readonly TimeSpan _playerAbsenceThreshold = TimeSpan.FromDays(2), _responseLifetime = TimeSpan.FromDays(60);

    /// <summary>If a connection still works this long after a response was sent, the game has certainly received the response.</summary>
    private static readonly TimeSpan _responseDeliveryTimeout = TimeSpan.FromMinutes(10);

    /// <summary>Finds the response to a repeated request. It is sent again now, so it is kept for longer.</summary>
    /// <returns>Null if the request wasn't processed yet; empty if its response had no content.</returns>
    public string? FindAndMarkAsSent(int playerId, string signature, DateTime now)
    {
        var response = file.QueryFirst(
            "select coalesce(answer, '') from done where player = $1 and signature = $2", row => row.GetString(0), playerId, signature);
        if (response is not null)
            // Keep the response for longer: it was lost the first time, and may be lost again.
            file.Execute("update done set at = $3 where player = $1 and signature = $2", playerId, signature, ToUnixMilliseconds(now));
        return response;
    }

    /// <param name="response">Null if the response has no content.</param>
    public void Save(int playerId, string signature, string? response, DateTime now) =>
        file.Execute("insert or replace into done(player, signature, at, answer) values($1, $2, $3, $4)",
            playerId, signature, ToUnixMilliseconds(now), response);

    /// <summary>Deletes the responses that the game has certainly received by now. Called regularly while the player is online.</summary>
    public void DeleteDelivered(int playerId, DateTime now) =>
        file.Execute("delete from done where player = $1 and at < $2", playerId, ToUnixMilliseconds(now - _responseDeliveryTimeout));

    /// <summary>Deletes the oldest responses if there are too many. Called at each login, and after every 1000 new responses.</summary>
    public void DeleteSurplus(int playerId) => DeleteOldest(playerId, MaxStoredResponses);

    /// <summary>
    /// Keeps the stored responses to a player's requests for longer. Called when the account moves to another device, as the player may return to the
    /// previous one.
    /// </summary>
    public void ExtendLifetime(int playerId, DateTime now) =>
        file.Execute("update done set at = $2 where player = $1", playerId, ToUnixMilliseconds(now + _responseLifetime));

    /// <summary>
    /// Deletes expired responses to the players whose ids are in this range. If a player was absent for <see cref="_playerAbsenceThreshold"/>, only the
    /// latest responses are kept.
    /// </summary>
    public void DeleteForAbsentPlayers(int firstPlayerId, int lastPlayerId, DateTime now)
    {
        file.Execute("delete from done where player between $1 and $2 and at < $3", firstPlayerId, lastPlayerId, ToUnixMilliseconds(now - _responseLifetime));
        var absentPlayerIds = file.QueryAll("select player from done where player between $1 and $2 group by player having max(at) < $3 and count(*) > $4",
            row => row.GetInt32(0), firstPlayerId, lastPlayerId, ToUnixMilliseconds(now - _playerAbsenceThreshold), MaxStoredResponsesForAbsentPlayer);
        foreach (var playerId in absentPlayerIds)
            DeleteOldest(playerId, MaxStoredResponsesForAbsentPlayer);
    }

    /// <summary>Deletes all but the latest responses to a player. They are selected by signature, as several responses can have the same time.</summary>
    private void DeleteOldest(int playerId, int keptCount) => file.Execute(
        "delete from done where player = $1 and signature not in (select signature from done where player = $1 order by at desc limit $2)",
        playerId, keptCount);

    private static long ToUnixMilliseconds(DateTime time) => new DateTimeOffset(time).ToUnixTimeMilliseconds();
}
