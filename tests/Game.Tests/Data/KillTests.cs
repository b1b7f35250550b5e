using System.Diagnostics;
using System.Text;
using Morvane.Base;
using Morvane.Game.DevTools;

namespace Morvane.Game.Tests;

public sealed class KillTests : IDisposable
{
    private readonly DirectoryInfo _homes = Directory.CreateTempSubdirectory("kill-");

    public void Dispose() => _homes.Delete(true);

    /// <summary>Fifty kills, shared by players beside each other to save time.</summary>
    [Fact]
    public async Task Whenever_the_game_is_killed_the_player_is_whole()
    {
        var frames = await LiveAndDie("player");
        Assert.True(frames > 200, $"There were only {frames} frames to kill");
        Assert.Equal([], FilesThatTellSecrets());
    }

    /// <summary>The same in the midst of real levels, with wins, losses and boosters.</summary>
    [Fact(Explicit = true)]
    public async Task Whenever_the_game_is_killed_in_a_level_the_player_is_whole() => Assert.InRange(await LiveAndDie("tapper"), 100, int.MaxValue);

    /// <summary>The world at home has a file of its own. Were it ahead of the game's, the level would count, but what it brought would be gone.</summary>
    [Fact]
    public void The_world_hears_of_a_win_when_the_games_own_files_hold_it()
    {
        var (home, left) = ($"{_homes.FullName}/home", $"{_homes.FullName}/left");
        (int, int, int) won;
        using (var pilot = GamePilot.Start(Play.Options with { Home = home }, quiet: true))
        {
            pilot.Do("wait for playing 20", "win 3", "wait 4", "next", "wait 1");
            won = (Progress.LastAvailableLevel, Inventory.Wisdom, Inventory.PiggybankCoins);
            pilot.Do("win 3");
            Assert.True(SpinWait.SpinUntil(() => pilot.App.Jobs.Owed == 0, 60_000));
            // As a kill within that frame would leave it.
            Copy(home, left);
        }
        using (var pilot = GamePilot.Start(Play.Options with { Home = left }, quiet: true))
        {
            Assert.True(pilot.WaitFor(() => APIManager.playerUpdated, 20));
            pilot.Do("wait 1");
            Assert.Equal(won, (Progress.LastAvailableLevel, Inventory.Wisdom, Inventory.PiggybankCoins));
        }
    }

    /// <summary>Of a program that still runs.</summary>
    private static void Copy(string home, string place)
    {
        foreach (var file in Directory.EnumerateFiles(home, "*", SearchOption.AllDirectories))
        {
            var copy = Path.Combine(place, Path.GetRelativePath(home, file));
            Directory.CreateDirectory(Path.GetDirectoryName(copy)!);
            // The journal is locked, and empty between two frames.
            if (Path.GetFileName(file) != "journal")
                using (var from = new FileStream(file, FileMode.Open, FileAccess.Read, FileShare.ReadWrite | FileShare.Delete))
                using (var to = File.Create(copy))
                    from.CopyTo(to);
        }
    }

    private async Task<int> LiveAndDie(string player) => (await Task.WhenAll(Enumerable.Range(0, 5)
        .Select(number => Task.Run(() => LiveAndDie(player, _homes.CreateSubdirectory($"{number}").FullName, 10))))).Sum();

    /// <summary>Each start must find the player that the one before has left: with all that was confirmed, and nothing by halves.</summary>
    /// <returns>How many frames changed something.</returns>
    private static int LiveAndDie(string player, string home, int times)
    {
        // Developers' logs tell most.
        File.WriteAllText(home + "/settings.json", "{\"Development\":true}");
        // What a start may find; nobody knows before the first.
        string[] possible = [];
        var frames = 0;
        for (var i = 0; i < times; i++)
            foreach (var line in PlayAndKill(player, home, inPlay: i % 3 > 0))
            {
                var (word, state) = (line.Split(' ')[0], line[(line.IndexOf(' ') + 1)..]);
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

    /// <returns>What the player said, up to the last whole line.</returns>
    private static string[] PlayAndKill(string player, string home, bool inPlay)
    {
        var program = Path.Combine(AppContext.BaseDirectory, "Morvane.Game.Tests" + (OperatingSystem.IsWindows() ? ".exe" : ""));
        using var process = Process.Start(new ProcessStartInfo(program, [player, home]) { RedirectStandardOutput = true })!;
        var said = new StringBuilder();
        process.StandardOutput.ReadLine();
        // By what the player has done, not by time: the machine may be busy. The player goes on meanwhile.
        for (var lines = inPlay ? Random.Shared.Next(1, 60) : 0; lines > 0; lines--)
            said.Append(process.StandardOutput.ReadLine()).Append('\n');
        if (!inPlay)
            Thread.Sleep(Random.Shared.Next(400));
        Assert.False(process.HasExited, "The player ended by itself");
        process.Kill();
        process.WaitForExit();
        return said.Append(process.StandardOutput.ReadToEnd()).Replace("\r", "").ToString().Split('\n')[..^1];
    }

    private IEnumerable<string> FilesThatTellSecrets()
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
