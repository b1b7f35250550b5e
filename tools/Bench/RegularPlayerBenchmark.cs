using System.Globalization;
using Morvane.Base;
using Morvane.Game;
using Morvane.Game.DevTools;

namespace Morvane.Bench;

/// <summary>
/// Measures how much memory the game needs for regular players. Unlike new players, they see names in foreign scripts, crowns, portraits and other
/// tile sets, which all take up memory.
/// </summary>
internal static class RegularPlayerBenchmark
{
    private const int PlayerLevel = 180;

    private sealed class Measurements
    {
        public bool HasDisplay;
        public double HomeScreenMemoryMegabytes, LevelMemoryMegabytes;
    }

    public static void MeasureMemory()
    {
        using var home = new TemporaryFolder();
        CreatePlayerInClub(home.Path);
        var measurements = ChildProcess.RunProcess<Measurements>("child-regular", home.Path);
        if (!measurements.HasDisplay)
        {
            Report.WriteNoDisplay("memory for a regular player");
            return;
        }
        Report.WriteLine($"memory on the home screen, at level {PlayerLevel}", $"{measurements.HomeScreenMemoryMegabytes:0} MB",
            "220 MB", "after a level, rankings, club and tile sets");
        Report.WriteLine("memory in the next level", $"{measurements.LevelMemoryMegabytes:0} MB", "220 MB");
    }

    private static void CreatePlayerInClub(string homeFolder)
    {
        var options = GameStart.Options with { Home = homeFolder, Language = CultureInfo.GetCultureInfo("en-US") };
        using var pilot = GamePilot.Start(options, disableAdsAndNews: true);
        pilot.Execute($"reach {PlayerLevel}", "restart", "wait for dashboard 20");
        pilot.Execute("open ClubsFindCreate", "wait 2", "tap JoinClubButton", "wait 2", "tap JoinButton", "wait for clubOverview 5", "wait 1");
    }

    /// <summary>Entry point of the child process: plays a level, opens some screens, and prints the results for the parent process.</summary>
    /// <param name="homeFolder">Home folder of the player.</param>
    public static int PlayAndPrintMeasurements(string homeFolder)
    {
        using var pilot = ChildProcess.StartGame(homeFolder, disableAdsAndNews: true);
        if (pilot is null)
        {
            Console.WriteLine(Json.Write(new Measurements()));
            return 0;
        }
        pilot.Execute("wait for dashboard 30", "wait 3", $"level {PlayerLevel}", "wait for playing 20", "win", "wait for game_result_final 20", "wait 2");
        foreach (var screenName in (string[])["Leaderboards", "ClubOverview", "EditTilesets"])
        {
            pilot.Execute("home", $"open {screenName}");
            ChildProcess.RunFramesFor(pilot, 6);
        }
        pilot.Execute("home");
        var measurements = new Measurements { HasDisplay = true, HomeScreenMemoryMegabytes = ChildProcess.MeasureMemoryMegabytes(pilot, 30) };
        pilot.Execute($"level {PlayerLevel + 1}", "wait for playing 20");
        measurements.LevelMemoryMegabytes = ChildProcess.MeasureMemoryMegabytes(pilot, 30);
        Console.WriteLine(Json.Write(measurements));
        return 0;
    }
}
