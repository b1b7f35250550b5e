using System.Globalization;
using Morvane.Rules;
using Morvane.World.Tournaments;

namespace Morvane.World.People;

/// <summary>The crowns, trophies and tilesets in a simulated player's profile. They are computed, like everything else about the player.</summary>
internal readonly struct SimulatedProfile(SimulatedPlayer player)
{
    /// <summary>Level of the player's crown in the current season; 0 for none.</summary>
    public int GetCrownLevel(DateTime utcTime)
    {
        var seasonStart = EventCalendar.GetSeason(utcTime).Period.Start;
        var from = player.SlotTakeoverTime > seasonStart ? player.SlotTakeoverTime : seasonStart;
        var until = LimitToActivePeriod(utcTime);
        if (until < from)
            return ComputeCrownLevel(tournamentCount: 0);
        var weekCount = (EventCalendar.GetWeekStart(until) - EventCalendar.GetWeekStart(from)).Days / 7;
        return ComputeCrownLevel(tournamentCount: weekCount);
    }

    /// <summary>Returns the given time, or the time at which the player stopped playing if that was earlier.</summary>
    private DateTime LimitToActivePeriod(DateTime utcTime)
    {
        var end = player.ActiveUntil;
        return end < utcTime ? end : utcTime;
    }

    /// <summary>The player's crowns of earlier seasons, oldest first. "ember_3" is the crown of level 3 in the season "ember".</summary>
    public IEnumerable<string> GetPastCrownNames(DateTime utcTime)
    {
        var currentSeason = EventCalendar.GetSeason(utcTime);
        var end = LimitToActivePeriod(utcTime);
        var at = player.ActiveFrom;
        while (at < end)
        {
            var season = EventCalendar.GetSeason(at);
            if (season.SequenceNumber >= currentSeason.SequenceNumber)
                yield break;
            // Choose a random number of tournaments, otherwise all of the player's crowns would have the same level.
            var tournamentCount = player.Random["crown"][season.SequenceNumber].GetIntBetween(1, 13);
            var level = ComputeCrownLevel(tournamentCount);
            if (level > 0)
                yield return string.Create(CultureInfo.InvariantCulture, $"{season.Name}_{level}");
            at = season.Period.End.AddDays(1);
        }
    }

    /// <summary>Crown level after this number of tournaments, if the player always finishes near their usual position.</summary>
    private int ComputeCrownLevel(int tournamentCount) =>
        Crowns.GetCrownLevel(tournamentCount * TournamentRewards.GetFlowerCount(5 + player.Random["place"].GetIntBelow(80)));

    /// <summary>Months in which the player solved all daily challenges. "2026-1" is January 2026.</summary>
    public IEnumerable<string> GetTrophies(DateTime utcTime)
    {
        var end = LimitToActivePeriod(utcTime);
        var firstFullMonth = new DateTime(player.ActiveFrom.Year, player.ActiveFrom.Month, 1).AddMonths(1);
        for (var month = firstFullMonth; month.AddMonths(1) <= end; month = month.AddMonths(1))
        {
            var random = player.Random["trophy"][month.Year * 12 + month.Month];
            if (random.Chance(DailyChallengeRegularity))
                yield return string.Create(CultureInfo.InvariantCulture, $"{month.Year}-{month.Month}");
        }
    }

    /// <summary>Number of daily challenges that the player has solved up to this time.</summary>
    public int CountWonDailyChallenges(DateTime utcTime)
    {
        var activeDays = Math.Max(0, (LimitToActivePeriod(utcTime) - player.ActiveFrom).TotalDays);
        var solvedFraction = .1 + .85 * DailyChallengeRegularity;
        return (int)(activeDays * solvedFraction);
    }

    /// <summary>How regularly the player solves daily challenges, from 0 to 1. Only a few players are near 1.</summary>
    private double DailyChallengeRegularity => player.LevelsPerDay < 1 ? 0 : Math.Pow(player.Random["diligence"].Fraction, 3);

    /// <summary>Ids of the free tileset, and of the tilesets that the player has bought.</summary>
    public IEnumerable<int> TilesetIds
    {
        get
        {
            var random = player.Random["tilesets"];
            var chance = player.LevelsPerDay / 60;
            return Enumerable.Range(1, 6).Where(set => set == 1 || random[set].Chance(chance));
        }
    }
}
