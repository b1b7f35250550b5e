namespace Morvane.World.Tests;

public sealed class LeaderboardTests : IDisposable
{
    private readonly TestWorld _test = new();

    public void Dispose() => _test.Dispose();

    [Fact]
    public void Leaderboards_rank_players_by_wisdom_and_mark_the_players_own_row()
    {
        using var world = new GameWorld(
            new() { DataFile = _test.File + "2", SignatureSalt = TestClient.Salt, HasSimulatedPlayers = false, Clock = () => _test.Now });
        var first = new TestClient(world);
        var second = new TestClient(world);
        first.RequestLine("level_complete type=normal level=1 stars=3");
        first.RequestLine("level_complete type=normal level=2 stars=3");
        second.RequestLine("level_complete type=normal level=1 stars=3");
        var response = second.Request("leaderboards");
        foreach (var list in new[] { "month_world", "month_country", "alltime_world", "alltime_country" })
            Assert.Equal([(first.UserId, 1, false), (second.UserId, 2, true)],
                response[list].Select(static row => (row["user_id"].Text, row["position"].Int, row["is_self"].Bool)));
    }

    [Fact]
    public void Leaderboards_include_all_real_players_and_show_ties_in_the_same_order_to_everybody()
    {
        var clients = new[] { _test.Connect(), _test.Connect(), _test.Connect() };
        foreach (var client in clients)
            client.RequestLine("level_complete type=normal level=1 stars=3");
        clients[0].RequestLine("level_complete type=normal level=2 stars=3");
        foreach (var client in clients)
            Assert.Equal(clients.Except([client]).Select(static other => other.UserId), client.Request("leaderboards")["month_world"]
                .Where(static row => row["user_id"].Int < 1_000_000_000 && !row["is_self"].Bool).Select(static row => row["user_id"].Text));

        using var world = new GameWorld(
            new() { DataFile = _test.File + "2", SignatureSalt = TestClient.Salt, HasSimulatedPlayers = false, Clock = () => _test.Now });
        clients = [new(world), new(world)];
        foreach (var client in clients)
            client.RequestLine("level_complete type=normal level=1 stars=3");
        foreach (var client in clients)
            Assert.Equal(clients.Select(static other => other.UserId), client.Request("leaderboards")["month_world"].Select(static row => row["user_id"].Text));
    }
}
