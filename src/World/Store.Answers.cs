namespace Morvane.World;

// Stored responses. Games repeat requests to which they got no response, but the server must not process them twice.
internal sealed partial class Store
{
    /// <summary>
    /// Maximum number of stored responses per player. When a connection is dead, the server detects that before it has processed this many requests.
    /// So the responses to all requests that the game will repeat are still stored.
    /// </summary>
    private const int MaxStoredResponses = 6000;

    /// <summary>
    /// Maximum number of stored responses for a player who was absent for <see cref="_absenceThreshold"/>. All responses are deleted after
    /// <see cref="_responseLifetime"/>.
    /// </summary>
    private const int MaxStoredResponsesForAbsentPlayer = 100;

    private static readonly TimeSpan _absenceThreshold = TimeSpan.FromDays(2), _responseLifetime = TimeSpan.FromDays(60);

    /// <summary>If a connection still works this long after a response, the game must have received the response.</summary>
    private static readonly TimeSpan _responseDeliveryTimeout = TimeSpan.FromMinutes(10);

    private static long ToUnixMilliseconds(DateTime time) => new DateTimeOffset(time).ToUnixTimeMilliseconds();

    /// <returns>Null if the request wasn't processed yet; empty if its response had no content.</returns>
    public string? FindResponse(int playerId, string signature, DateTime now)
    {
        var response = QueryFirst("select coalesce(answer, '') from done where player = $1 and signature = $2", row => row.GetString(0), playerId, signature);
        if (response is not null)
            // The game has repeated its request, so the response was lost. Keep it for longer, in case it is lost again.
            Execute("update done set at = $3 where player = $1 and signature = $2", playerId, signature, ToUnixMilliseconds(now));
        return response;
    }

    /// <param name="response">Null if the response has no content.</param>
    public void SaveResponse(int playerId, string signature, string? response, DateTime now) =>
        Execute("insert or replace into done(player, signature, at, answer) values($1, $2, $3, $4)", playerId, signature, ToUnixMilliseconds(now), response);

    /// <summary>Deletes the responses that the game must have received by now. Called regularly while the player is online.</summary>
    public void DeleteDeliveredResponses(int playerId, DateTime now) =>
        Execute("delete from done where player = $1 and at < $2", playerId, ToUnixMilliseconds(now - _responseDeliveryTimeout));

    /// <summary>Deletes the oldest responses if there are too many. Called at each login, and after every 1000 new responses.</summary>
    public void DeleteSurplusResponses(int playerId) => KeepLatestResponses(MaxStoredResponses, playerId);

    /// <summary>
    /// Keeps the player's responses for longer. Called when the account moves to another device, as the player may return to the previous one.
    /// </summary>
    public void ExtendResponseLifetime(int playerId, DateTime now) =>
        Execute("update done set at = $2 where player = $1", playerId, ToUnixMilliseconds(now + _responseLifetime));

    /// <summary>Deletes old responses to absent players whose ids are in this range.</summary>
    public void DeleteResponsesToAbsentPlayers(int firstId, int lastId, DateTime now)
    {
        Execute("delete from done where player between $1 and $2 and at < $3", firstId, lastId, ToUnixMilliseconds(now - _responseLifetime));
        foreach (var playerId in QueryAll("select player from done where player between $1 and $2 group by player having max(at) < $3 and count(*) > $4",
            row => row.GetInt32(0), firstId, lastId, ToUnixMilliseconds(now - _absenceThreshold), MaxStoredResponsesForAbsentPlayer))
            KeepLatestResponses(MaxStoredResponsesForAbsentPlayer, playerId);
    }

    /// <summary>
    /// Deletes all responses to a player except the latest ones. Selects them by signature, as many responses can have the same time.
    /// </summary>
    private void KeepLatestResponses(int count, int playerId) => Execute(
        "delete from done where player = $1 and signature not in (select signature from done where player = $1 order by at desc limit $2)", playerId, count);
}
