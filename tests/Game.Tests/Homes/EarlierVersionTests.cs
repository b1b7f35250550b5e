/*
 * Plays on with an unpacked home folder at chosen times, to prove that old progress survives and
 * rewards are paid once. xUnit creates an instance of the class for each test case, so each case
 * unpacks its own copy and deletes it at the end. Within a test, the starts share only this
 * folder, so a pilot is disposed before the next one starts.
 */
using System.IO.Compression;
using Morvane.Game.DevTools;

namespace Morvane.Game.Tests;

/// <summary>
/// Starts the game with the home folder of an earlier version, whose built-in server only stored the current season and week. It was saved on a
/// Saturday, during both tournaments.
/// </summary>
public sealed class EarlierVersionTests : IDisposable
{
    private readonly string _home = Directory.CreateTempSubdirectory("former-").FullName;

    public EarlierVersionTests() => ZipFile.ExtractToDirectory(Path.Combine(AppContext.BaseDirectory, "Homes", "weekend.zip"), _home);

    public void Dispose() => Directory.Delete(_home, true);

    private Pilot Start(int day) => Start(new DateTime(2026, 12, day, 19, 0, 0, DateTimeKind.Utc));

    private Pilot Start(DateTime clock)
    {
        var pilot = GamePilot.Start(TestGame.Options with { Home = _home, SimulatedStartTime = clock }, disableAdsAndNews: true);
        pilot.Execute("wait for dashboard 9", "wait 3", "home");
        return pilot;
    }

    /// <summary>
    /// The 21st is the Monday after the saved weekend, and the 26th is the Saturday of the next
    /// week. The rewards must still be waiting on both days.
    /// </summary>
    [Theory]
    [InlineData(21)]
    [InlineData(26)]
    public void Progress_from_an_earlier_version_is_kept_and_tournament_rewards_are_credited_once(int nextDay)
    {
        using (var pilot = Start(19))
        {
            pilot.Execute("tap ObjectivesButton", "wait 2");
            // In the last text, 2 is the numeric value of the objective type and 132 its progress.
            // The space at the end comes from the format.
            Assert.Equal((36, 18, true, true, "2:132 "), (GoldenTileTournament.CurrentFlowers, GoldenTileTournament.CollectedTiles,
                GoldenTileTournament.PlayerIsParticipating, ClubTournament.PlayerIsParticipating, DescribeWeeklyProgress()));
        }
        int coins;
        using (var pilot = Start(nextDay))
        {
            coins = Inventory.Coins;
            pilot.Execute("tap GoldenTileTournament", "wait for GoldenTileTournamentEnd 5", "wait 1", "home", "wait 8",
                "tap ClubTournament", "wait for ClubTournamentEndPopup 5", "wait 1", "home", "wait 8");
            // The balance was read before the rewards were collected, so adding both rewards gives
            // the expected total.
            coins += GoldenTileTournament.EndTournamentReward.Coins + ClubTournament.EndOfTournamentPlayersShare.Coins;
            Assert.Equal((coins, 36 + GoldenTileTournament.EndTournamentReward.Flowers), (Inventory.Coins, GoldenTileTournament.CurrentFlowers));
        }
        // A third start on the same day shows that the payment was saved: the coins are unchanged
        // and nothing is pending.
        using (Start(nextDay))
            Assert.Equal((coins, false, false), (Inventory.Coins, GoldenTileTournament.HasPendingRewards, ClubTournament.HasPendingRewards));
    }

    [Fact]
    public void A_clock_reset_to_1970_by_an_empty_battery_does_not_end_the_running_tournament()
    {
        // This start leaves the 19th behind in the home folder. The next one begins in 1970, yet
        // its clock must show the 19th again.
        Start(19).Dispose();
        using var pilot = Start(DateTime.UnixEpoch);
        Assert.Equal((36, true, 19), (GoldenTileTournament.CurrentFlowers, GoldenTileTournament.PlayerIsParticipating, pilot.App.Clock.UtcNow.Day));
        pilot.Execute("clock 2026-12-20 12:00");
        Assert.Equal(20, pilot.App.Clock.UtcNow.Day);
    }

    /// <summary>
    /// Objectives without progress are left out, so the text doesn't depend on how many there are.
    /// </summary>
    private static string DescribeWeeklyProgress() => string.Concat(Objectives.WeeklyObjectives.Where(static goal => goal.progress > 0)
        .Select(static goal => $"{(int)goal.objectiveType}:{goal.progress} "));
}
