using Morvane.Bench;
using Morvane.Engine;
using Morvane.Game;
using Morvane.Game.DevTools;
using Morvane.Player;

namespace Morvane.Server.Tests;

/// <summary>The whole game, with a real server at the other end of an encrypted line.</summary>
public sealed class GameTests
{
    private static Pilot Play(TestServer server, string fingerprint)
    {
        var home = Directory.CreateTempSubdirectory("game").FullName;
        File.WriteAllText(Path.Combine(home, "settings.json"),
            $$"""{"LiveServer":"{{server.Address}}","ServerCertificate":"{{fingerprint}}","Salt":"{{SocketGuest.Salt}}"}""");
        return GamePilot.Start(GameStart.Options with { Home = home });
    }

    [Fact]
    public async Task A_win_whose_answer_got_lost_is_booked_once()
    {
        await using var server = await TestServer.Start();
        using var pilot = Play(server, server.Fingerprint);
        pilot.Do("wait for playing 20", "server silent", "win 3", "wait 1");
        var (wallet, wisdom) = (DataManager.Instance.Inventory, DataManager.Instance.Inventory.Wisdom);
        Assert.True(wisdom > 0 && APIManager.IsQueued("level_complete"));

        APIManager.CloseConnection();
        pilot.Do("server on");
        APIManager.InternetChecker();
        pilot.Do("wait 1");
        Assert.Equal((true, false, wisdom), (APIManager.playerUpdated, APIManager.IsQueued("level_complete"), wallet.Wisdom));

        await server.Restart();
        pilot.Do("restart", "wait for dashboard 20", "wait 1");
        Assert.Equal((true, wisdom, 2), (APIManager.playerUpdated, DataManager.Instance.Inventory.Wisdom, DataManager.Instance.Progress.LastAvailableLevel));
        Assert.Empty(server.Faults);
    }

    [Fact]
    public async Task A_server_that_nobody_vouches_for_is_not_spoken_to()
    {
        await using var server = await TestServer.Start();
        using var pilot = Play(server, new string('0', 64));
        pilot.Do("wait for playing 20");
        Assert.False(APIManager.IsConnected);
    }
}
