using System.Diagnostics;
using System.Text;
using Morvane.Base;
using Morvane.Game.DevTools;

namespace Morvane.Game.Tests.Data;

public sealed class KillTests : IDisposable
{
    private readonly DirectoryInfo _homes = Directory.CreateTempSubdirectory("kill-");

    public void Dispose() => _homes.Delete(true);

    /// <summary>50 kills, spread over five parallel players to save time.</summary>
    [Fact]
    public async Task Killing_the_game_never_loses_or_corrupts_saved_data()
    {
        var frames = await KillRepeatedly("player");
        Assert.True(frames > 200, $"There were only {frames} frames to kill");
        Assert.Equal([], FilesContainingSecrets());
    }

    /// <summary>Kills the game during real levels, with wins, losses and boosters.</summary>
    [Fact(Explicit = true)]
    public async Task Killing_the_game_during_a_level_never_loses_or_corrupts_saved_data() => Assert.InRange(await KillRepeatedly("tapper"), 100, int.MaxValue);

    /// <summary>
    /// The built-in server has its own database. If the database contained a win that the game hasn't saved, the level would count as won, but its
    /// rewards would be lost.
    /// </summary>
    [Fact]
    public void A_win_is_sent_to_the_built_in_server_only_after_the_game_has_saved_it()
    {
        var home = $"{_homes.FullName}/home";
        var copiedHome = $"{_homes.FullName}/left";
        (int, int, int) savedState;
        using (var pilot = GamePilot.Start(TestGame.Options with { Home = home }, disableAdsAndNews: true))
        {
            pilot.Execute("wait for playing 20", "win 3", "wait 4", "next", "wait 1");
            savedState = (Progress.LastAvailableLevel, Inventory.Wisdom, Inventory.PiggybankCoins);
            pilot.Execute("win 3");
            Assert.True(SpinWait.SpinUntil(() => pilot.App.Jobs.RunningCount == 0, 60_000));
            // Copy the files that a kill within this frame would leave behind.
            CopyHome(home, copiedHome);
        }
        using (var pilot = GamePilot.Start(TestGame.Options with { Home = copiedHome }, disableAdsAndNews: true))
        {
            Assert.True(pilot.WaitFor(() => APIManager.playerUpdated, 20));
            pilot.Execute("wait 1");
            Assert.Equal(savedState, (Progress.LastAvailableLevel, Inventory.Wisdom, Inventory.PiggybankCoins));
        }
    }

    /// <summary>Copies the home folder of a game that is still running.</summary>
    private static void CopyHome(string home, string target)
    {
        foreach (var file in Directory.EnumerateFiles(home, "*", SearchOption.AllDirectories))
        {
            var copy = Path.Combine(target, Path.GetRelativePath(home, file));
            Directory.CreateDirectory(Path.GetDirectoryName(copy)!);
            // The journal is locked, and empty between two frames.
            if (Path.GetFileName(file) != "journal")
                using (var from = new FileStream(file, FileMode.Open, FileAccess.Read, FileShare.ReadWrite | FileShare.Delete))
                using (var to = File.Create(copy))
                    from.CopyTo(to);
        }
    }

    private async Task<int> KillRepeatedly(string player) => (await Task.WhenAll(Enumerable.Range(0, 5)
        .Select(number => Task.Run(() => KillRepeatedly(player, _homes.CreateSubdirectory($"{number}").FullName, 10))))).Sum();

    /// <summary>Checks that each start finds the state that the previous run has left: all confirmed changes, and no incomplete ones.</summary>
    /// <returns>Number of frames whose changes were confirmed.</returns>
    private static int KillRepeatedly(string player, string home, int times)
    {
        // Logs are most detailed in development mode, and must not contain secrets even then.
        File.WriteAllText(home + "/settings.json", "{\"Development\":true}");
        // States that the next start may find. Empty before the first start, which may find any state.
        string[] possible = [];
        var frames = 0;
        for (var i = 0; i < times; i++)
            foreach (var line in PlayAndKill(player, home, inPlay: i % 3 > 0))
            {
                var word = line.Split(' ')[0];
                var state = line[(line.IndexOf(' ') + 1)..];
                if (word == "start")
                {
                    Assert.True(possible.Length == 0 || possible.Contains(state), $"Found\n{state}\ninstead of\n{string.Join("\nor\n", possible)}");
                    possible = [state];
                }
                else if (word == "try")
                    possible = [possible[0], state];
                else
                {
                    possible = [possible[1]];
                    frames++;
                }
            }
        return frames;
    }

    /// <param name="inPlay">Whether to kill the game while it plays. Otherwise, it may also be killed while it loads.</param>
    /// <returns>The output of the player after its first line, and without an incomplete last line.</returns>
    private static string[] PlayAndKill(string player, string home, bool inPlay)
    {
        var program = Path.Combine(AppContext.BaseDirectory, "Morvane.Game.Tests" + (OperatingSystem.IsWindows() ? ".exe" : ""));
        using var process = Process.Start(new ProcessStartInfo(program, [player, home]) { RedirectStandardOutput = true })!;
        var output = new StringBuilder();
        process.StandardOutput.ReadLine();
        // During play, wait for a number of lines, not for a time, because the machine may be busy. The game continues in the meantime.
        for (var lines = inPlay ? Random.Shared.Next(1, 60) : 0; lines > 0; lines--)
            output.Append(process.StandardOutput.ReadLine()).Append('\n');
        if (!inPlay)
            Thread.Sleep(Random.Shared.Next(400));
        Assert.False(process.HasExited, "The game ended by itself");
        process.Kill();
        process.WaitForExit();
        return output.Append(process.StandardOutput.ReadToEnd()).Replace("\r", "").ToString().Split('\n')[..^1];
    }

    private IEnumerable<string> FilesContainingSecrets()
    {
        var salt = Json.Read<GameSettings>(File.ReadAllText(AppContext.BaseDirectory + "/settings.json")).Salt;
        foreach (var home in _homes.EnumerateDirectories())
        {
            var key = File.ReadAllBytes(home.FullName + "/key");
            byte[][] secrets = [key, .. new[] { ScriptedPlayer.Token, ScriptedPlayer.PushToken, salt,
                Convert.ToBase64String(key), Convert.ToHexStringLower(key) }
                .Select(Encoding.UTF8.GetBytes)];
            foreach (var file in home.EnumerateFiles("*", SearchOption.AllDirectories).Where(file => !file.Name.StartsWith("key", StringComparison.Ordinal)))
            {
                var bytes = File.ReadAllBytes(file.FullName);
                if (Array.Exists(secrets, secret => bytes.AsSpan().IndexOf(secret) >= 0))
                    yield return file.FullName;
            }
        }
    }
}
