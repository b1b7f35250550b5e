namespace Morvane.World;

// Stored responses. A game repeats requests whose response it didn't get, and they must not be processed twice.
internal sealed partial class Store
{
    /// <summary>
    /// Maximum number of stored responses per player. The server can't process more requests than this before it detects that a connection is dead.
    /// </summary>
    private const int MostOnTheWay = 6000;

    /// <summary>
    /// Number of latest responses that are kept after a player was away for <see cref="_absent"/>. After <see cref="_forgotten"/>, all are deleted.
    /// </summary>
    private const int KeptOfAbsent = 100;

    private static readonly TimeSpan _absent = TimeSpan.FromDays(2), _forgotten = TimeSpan.FromDays(60);

    /// <summary>Time after which a response must have reached the game, if the connection still works.</summary>
    private static readonly TimeSpan _arrived = TimeSpan.FromMinutes(10);

    private static long Milliseconds(DateTime time) => new DateTimeOffset(time).ToUnixTimeMilliseconds();

    /// <returns>Null if the request wasn't processed yet; empty if its response had no content.</returns>
    public string? AnswerTo(int player, string signature, DateTime now)
    {
        var answer = One("select coalesce(answer, '') from done where player = $1 and signature = $2", row => row.GetString(0), player, signature);
        if (answer is not null)
            // Keep the response for longer, as it can get lost again.
            Do("update done set at = $3 where player = $1 and signature = $2", player, signature, Milliseconds(now));
        return answer;
    }

    /// <param name="answer">Null if the response has no content.</param>
    public void NoteAnswer(int player, string signature, string? answer, DateTime now) =>
        Do("insert or replace into done(player, signature, at, answer) values($1, $2, $3, $4)", player, signature, Milliseconds(now), answer);

    /// <summary>Deletes the responses that the game must have received by now. Called regularly while the player is online.</summary>
    public void ForgetArrived(int player, DateTime now) =>
        Do("delete from done where player = $1 and at < $2", player, Milliseconds(now - _arrived));

    /// <summary>Deletes the oldest responses if there are too many. Called regularly while a game sends its stored requests.</summary>
    public void ForgetTooMany(int player) => ForgetAllBut(MostOnTheWay, player);

    /// <summary>
    /// Keeps the player's responses for longer, because the account is now used on another device. The player may return to the previous one.
    /// </summary>
    public void HoldAnswers(int player, DateTime now) => Do("update done set at = $2 where player = $1", player, Milliseconds(now + _forgotten));

    /// <summary>Deletes old responses to absent players. Only checks players with ids in this range.</summary>
    public void ForgetAnswersToAbsent(int first, int last, DateTime now)
    {
        Do("delete from done where player between $1 and $2 and at < $3", first, last, Milliseconds(now - _forgotten));
        foreach (var player in All("select player from done where player between $1 and $2 group by player having max(at) < $3 and count(*) > $4",
            row => row.GetInt32(0), first, last, Milliseconds(now - _absent), KeptOfAbsent))
            ForgetAllBut(KeptOfAbsent, player);
    }

    /// <summary>
    /// Deletes all but the latest responses to a player. Compares signatures instead of times, as many responses can have the same time.
    /// </summary>
    private void ForgetAllBut(int last, int player) => Do(
        "delete from done where player = $1 and signature not in (select signature from done where player = $1 order by at desc limit $2)", player, last);
}
