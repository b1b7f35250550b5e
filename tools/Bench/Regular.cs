using System.Globalization;
using Morvane.Base;
using Morvane.Game;
using Morvane.Game.DevTools;

namespace Morvane.Bench;

/// <summary>
/// Measures how much memory the game needs for regular players. Unlike new players, they see names in foreign scripts, crowns, portraits and other
/// tile sets, which all take up memory.
/// </summary>
internal static class Regular
{
    private const int Level = 180;

    private sealed class Findings
    {
        public bool HasScreen;
        public double Home, LevelMemory;
    }

    public static void Measure()
    {
        using var home = new TemporaryFolder();
        using (var pilot = GamePilot.Start(
            GameStart.Options with { Home = home.Path, Language = CultureInfo.GetCultureInfo("en-US") }, disableAdsAndNews: true))
            pilot.Execute($"reach {Level}", "restart", "wait for dashboard 20", "open ClubsFindCreate", "wait 2", "tap JoinClubButton", "wait 2",
                "tap JoinButton", "wait for clubOverview 5", "wait 1");
        var found = ChildProcess.RunProcess<Findings>("regular", home.Path);
        if (!found.HasScreen)
        {
            Report.WriteLine("memory for a regular player", "", "", "not measured: there is no display (run it with xvfb-run)");
            return;
        }
        Report.WriteLine($"memory on the home screen, at level {Level}", $"{found.Home:0} MB",
            "220 MB", "after a level, rankings, club and tile sets");
        Report.WriteLine("memory in the next level", $"{found.LevelMemory:0} MB", "220 MB", "");
    }

    /// <summary>Runs in the child process: plays a level, opens some screens, and prints the results for the parent process.</summary>
    /// <param name="home">Home folder of the player.</param>
    public static int Run(string home)
    {
        using var pilot = ChildProcess.StartGame(home, quiet: true);
        if (pilot is null)
        {
            Console.WriteLine(Json.Write(new Findings()));
            return 0;
        }
        pilot.Execute("wait for dashboard 30", "wait 3", $"level {Level}", "wait for playing 20", "win", "wait for game_result_final 20", "wait 2");
        foreach (var page in (string[])["Leaderboards", "ClubOverview", "EditTilesets"])
        {
            pilot.Execute("home", $"open {page}");
            ChildProcess.Wait(pilot, 6);
        }
        pilot.Execute("home");
        var found = new Findings { HasScreen = true, Home = ChildProcess.MeasureMemory(pilot, 30) };
        pilot.Execute($"level {Level + 1}", "wait for playing 20");
        found.LevelMemory = ChildProcess.MeasureMemory(pilot, 30);
        Console.WriteLine(Json.Write(found));
        return 0;
    }
}
