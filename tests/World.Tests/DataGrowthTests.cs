using Microsoft.Data.Sqlite;

namespace Morvane.World.Tests;

public sealed class DataGrowthTests
{
    private const int PlayerCount = 1000, SessionsPerPlayer = 3, LevelsPerSession = 8;

    /// <summary>Simulates a day of a thousand players in some seconds, and checks how much data remains.</summary>
    [Fact(Explicit = true)]
    public void A_day_of_play_adds_no_more_than_the_players_own_data_to_file_and_memory()
    {
        using var test = new TestWorld { Now = new(2026, 12, 22, 0, 0, 0, DateTimeKind.Utc) };
        var players = Enumerable.Range(0, PlayerCount).Select(_ => test.Connect()).ToArray();
        foreach (var player in players)
            player.Disconnect();
        var memory = GetUsedMemory();
        var begin = test.Now;
        for (var turn = 0; turn < SessionsPerPlayer * PlayerCount; turn++)
        {
            test.Now = begin + TimeSpan.FromDays(1) * turn / (SessionsPerPlayer * PlayerCount);
            // In a session of half an hour, the player also writes some chat messages.
            var (number, sessionIndex) = (turn % PlayerCount, turn / PlayerCount);
            var received = 0;
            var clock = test.Now;
            var session = new Session(_ => received++, static () => { });
            void Send(string request, int id, params (string, string)[] parameters) => test.World.Process(session, Envelope.CreateMessage(request, id,
                parameters.Select(static one => KeyValuePair.Create(one.Item1, (string?)one.Item2)), clock, TestClient.Salt));
            Send("user_auth", -1, ("user_id", players[number].UserId), ("access_token", players[number].Token));
            Send("user_reload", 1);
            if (sessionIndex == 0 && number % 5 == 0)
                Send("club_create", 2, ("club_name", $"Club {number}"));
            for (var level = 1 + sessionIndex * LevelsPerSession; level <= (sessionIndex + 1) * LevelsPerSession; level++, clock += TimeSpan.FromMinutes(3))
            {
                Send("level_start", 3, ("type", "normal"), ("level", $"{level}"));
                Send("golden_match", 4);
                Send("level_complete", 5, ("type", "normal"), ("level", $"{level}"), ("stars", "3"));
                Send("club_chat", 6, ("text", "Good evening, everybody"));
            }
            test.World.Disconnect(session);
            if (turn % 20 == 0)
            {
                test.World.Tick();
                test.World.Commit();
            }
        }
        test.World.Commit();
        var grown = GetUsedMemory() - memory;
        var responses = Query(test, "select count(*) from done");
        var state = Query(test, "select sum(length(state)) from player") + Query(test, "select sum(length(state)) from club");
        TestContext.Current.TestOutputHelper!.WriteLine(
            $"{new FileInfo(test.File).Length >> 10} KB, {state >> 10} KB of them players and clubs, {responses} responses; memory {grown >> 20} MB more");
        Assert.InRange(new FileInfo(test.File).Length, 0, 50_000L * PlayerCount);
        Assert.InRange(responses, 0, 110 * PlayerCount);
        Assert.InRange(grown, long.MinValue, 60L << 20);
    }

    private static long GetUsedMemory()
    {
        GC.Collect(2, GCCollectionMode.Aggressive, blocking: true);
        return GC.GetTotalMemory(true);
    }

    private static long Query(TestWorld test, string sql)
    {
        using var file = new SqliteConnection($"Data Source={test.File};Pooling=false;Mode=ReadOnly");
        file.Open();
        using var command = file.CreateCommand();
        command.CommandText = sql;
        return Convert.ToInt64(command.ExecuteScalar());
    }
}
