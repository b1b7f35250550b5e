namespace Morvane.Game.Tests;

public sealed class ResolverTests : IDisposable
{
    private readonly Pilot _pilot = Play.Game();

    public void Dispose() => _pilot.Dispose();

    [Fact]
    public void A_developer_lets_a_level_play_itself_and_players_see_nothing_of_it()
    {
        ABTests.developersPanelSO.ResolverEnabled = true;
        _pilot.Do("level 2", "wait for playing 10");
        Assert.Null(_pilot.Sight.Find("Resolver"));

        GameManager.Instance.gameEnvironmentType = E_GameEnvironmentType.Development;
        _pilot.Do("level 3", "wait for playing 10", "tap Resolver", "wait for game_result_final 60");
        Assert.True(Progress.Find(3)!.completed);
    }
}
