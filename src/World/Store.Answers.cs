namespace Morvane.World;

// What is done. A game sends again what it got no answer for, and must not have it done twice.
internal sealed partial class Store
{
    /// <summary>
    /// Requests of one player whose answers may all be on their way: more than the server takes from a line until it finds it dead.
    /// </summary>
    private const int MostOnTheWay = 6000;

    /// <summary>Of who stays away, so many last ones are remembered, and for so long.</summary>
    private const int KeptOfAbsent = 100;

    private static readonly TimeSpan _absent = TimeSpan.FromDays(2), _forgotten = TimeSpan.FromDays(60);

    /// <summary>On a line that has lived for so long since, an answer has arrived.</summary>
    private static readonly TimeSpan _arrived = TimeSpan.FromMinutes(10);

    private static long Milliseconds(DateTime time) => new DateTimeOffset(time).ToUnixTimeMilliseconds();

    /// <returns>None if it was not done yet; empty if the answer says nothing.</returns>
    public string? AnswerTo(int player, string signature, DateTime now)
    {
        var answer = One("select coalesce(answer, '') from done where player = $1 and signature = $2", row => row.GetString(0), player, signature);
        if (answer is not null)
            // This time it may get lost, too.
            Do("update done set at = $3 where player = $1 and signature = $2", player, signature, Milliseconds(now));
        return answer;
    }

    /// <param name="answer">None if it says nothing.</param>
    public void NoteAnswer(int player, string signature, string? answer, DateTime now) =>
        Do("insert or replace into done(player, signature, at, answer) values($1, $2, $3, $4)", player, signature, Milliseconds(now), answer);

    /// <summary>To be called now and then while somebody plays: the game has all older answers.</summary>
    public void ForgetArrived(int player, DateTime now) =>
        Do("delete from done where player = $1 and at < $2", player, Milliseconds(now - _arrived));

    /// <summary>To be called now and then while a game tells what it could not tell before.</summary>
    public void ForgetTooMany(int player) => ForgetAllBut(MostOnTheWay, player);

    /// <summary>Also when somebody else plays on with the account meanwhile, they are remembered.</summary>
    public void HoldAnswers(int player, DateTime now) => Do("update done set at = $2 where player = $1", player, Milliseconds(now + _forgotten));

    /// <summary>Some players, from one number to another.</summary>
    public void ForgetAnswersToAbsent(int first, int last, DateTime now)
    {
        Do("delete from done where player between $1 and $2 and at < $3", first, last, Milliseconds(now - _forgotten));
        foreach (var player in All("select player from done where player between $1 and $2 group by player having max(at) < $3 and count(*) > $4",
            row => row.GetInt32(0), first, last, Milliseconds(now - _absent), KeptOfAbsent))
            ForgetAllBut(KeptOfAbsent, player);
    }

    /// <summary>By their number, not by the time of the oldest: many have the same.</summary>
    private void ForgetAllBut(int last, int player) => Do(
        "delete from done where player = $1 and signature not in (select signature from done where player = $1 order by at desc limit $2)", player, last);
}
