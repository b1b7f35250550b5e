/*
 * Follows one player's saved weekend through several starts of the game, each with its own clock
 * time. The constructor unpacks the home folder, Start runs the game on it, and Dispose deletes it
 * after each test case. What one start saves is the input of the next, so the order of the starts
 * matters and each pilot ends before another begins.
 */
using System.IO.Compression;
using Morvane.Game.DevTools;

namespace Morvane.Game.Tests;

/// <summary>The home folder of somebody who played when the world still held one season and one week at a time: of a Saturday, in two tournaments.</summary>
public sealed class FormerHomeTests : IDisposable
{
    private readonly string _home = Directory.CreateTempSubdirectory("former-").FullName;

    public FormerHomeTests() => ZipFile.ExtractToDirectory(Path.Combine(AppContext.BaseDirectory, "Homes", "weekend.zip"), _home);

    public void Dispose() => Directory.Delete(_home, true);

    private Pilot Start(int day) => Start(new DateTime(2026, 12, day, 19, 0, 0, DateTimeKind.Utc));

    /// <summary>
    /// Returns only after the dashboard has appeared, so the tests can tap its buttons at once. The
    /// caller must dispose the pilot.
    /// </summary>
    private Pilot Start(DateTime clock)
    {
        var pilot = GamePilot.Start(Play.Options with { Home = _home, SteadyClock = clock }, quiet: true);
        pilot.Do("wait for dashboard 9", "wait 3", "home");
        return pilot;
    }

    /// <summary>
    /// One case returns two days after the Saturday, the other a full week after it. By then both
    /// tournaments are over, but not yet paid.
    /// </summary>
    [Theory]
    [InlineData(21)]
    [InlineData(26)]
    public void He_goes_on_with_all_that_he_had_and_is_paid_once(int next)
    {
        using (var pilot = Start(19))
        {
            pilot.Do("tap ObjectivesButton", "wait 2");
            Assert.Equal((36, 18, true, true, "2:132 "), (GoldenTileTournament.CurrentFlowers, GoldenTileTournament.CollectedTiles,
                GoldenTileTournament.PlayerIsParticipating, ClubTournament.PlayerIsParticipating, Goals()));
        }
        // Declared outside the using blocks, because the total from the second start is compared
        // again in the third.
        int coins;
        using (var pilot = Start(next))
        {
            coins = Inventory.Coins;
            pilot.Do("tap GoldenTileTournament", "wait for GoldenTileTournamentEnd 5", "wait 1", "home", "wait 8",
                "tap ClubTournament", "wait for ClubTournamentEndPopup 5", "wait 1", "home", "wait 8");
            coins += GoldenTileTournament.EndTournamentReward.Coins + ClubTournament.EndOfTournamentPlayersShare.Coins;
            // The golden tile reward also contains flowers, which are added to the 36 from before.
            Assert.Equal((coins, 36 + GoldenTileTournament.EndTournamentReward.Flowers), (Inventory.Coins, GoldenTileTournament.CurrentFlowers));
        }
        // If the collected rewards weren't saved, this start would offer them again or show fewer
        // coins.
        using (Start(next))
            Assert.Equal((coins, false, false), (Inventory.Coins, GoldenTileTournament.HasPendingRewards, ClubTournament.HasPendingRewards));
    }

    [Fact]
    public void An_empty_battery_leads_nobody_out_of_his_weekend()
    {
        Start(19).Dispose();
        // The start time lies decades before the last session. Flowers and participation must
        // remain, and the day must still be the 19th.
        using var pilot = Start(DateTime.UnixEpoch);
        Assert.Equal((36, true, 19), (GoldenTileTournament.CurrentFlowers, GoldenTileTournament.PlayerIsParticipating, pilot.App.Clock.UtcNow.Day));
        // The clock must not be stuck at the restored day, so it is moved on to the 20th.
        pilot.Do("clock 2026-12-20 12:00");
        Assert.Equal(20, pilot.App.Clock.UtcNow.Day);
    }

    private static string Goals() => string.Concat(Objectives.WeeklyObjectives.Where(static goal => goal.progress > 0)
        .Select(static goal => $"{(int)goal.objectiveType}:{goal.progress} "));
}
