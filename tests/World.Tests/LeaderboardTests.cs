namespace Morvane.World.Tests;

public sealed class LeaderboardTests : IDisposable
{
    private readonly TestWorld _test = new();

    public void Dispose() => _test.Dispose();

    [Fact]
    public void Who_has_won_more_stands_higher_and_everybody_finds_himself()
    {
        using var world = new GameWorld(new() { DataFile = _test.File + "2", Salt = Guest.Salt, People = false, Clock = () => _test.Now });
        var (first, second) = (new Guest(world), new Guest(world));
        first.AskLine("level_complete type=normal level=1 stars=3");
        first.AskLine("level_complete type=normal level=2 stars=3");
        second.AskLine("level_complete type=normal level=1 stars=3");
        var answer = second.Ask("leaderboards");
        foreach (var list in new[] { "month_world", "month_country", "alltime_world", "alltime_country" })
            Assert.Equal([(first.UserId, 1, false), (second.UserId, 2, true)],
                answer[list].Select(static row => (row["user_id"].Text, row["position"].Int, row["is_self"].Bool)));
    }

    [Fact]
    public void Equal_players_stand_in_one_order_for_both_and_each_finds_the_other_below_the_simulated_ones()
    {
        var guests = new[] { _test.Guest(), _test.Guest(), _test.Guest() };
        foreach (var guest in guests)
            guest.AskLine("level_complete type=normal level=1 stars=3");
        guests[0].AskLine("level_complete type=normal level=2 stars=3");
        foreach (var guest in guests)
            Assert.Equal(guests.Except([guest]).Select(static other => other.UserId), guest.Ask("leaderboards")["month_world"]
                .Where(static row => row["user_id"].Int < 1_000_000_000 && !row["is_self"].Bool).Select(static row => row["user_id"].Text));

        using var world = new GameWorld(new() { DataFile = _test.File + "2", Salt = Guest.Salt, People = false, Clock = () => _test.Now });
        guests = [new(world), new(world)];
        foreach (var guest in guests)
            guest.AskLine("level_complete type=normal level=1 stars=3");
        foreach (var guest in guests)
            Assert.Equal(guests.Select(static other => other.UserId), guest.Ask("leaderboards")["month_world"].Select(static row => row["user_id"].Text));
    }
}
