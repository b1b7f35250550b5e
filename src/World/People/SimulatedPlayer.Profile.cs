using System.Globalization;
using Morvane.Rules;
using Morvane.World.Tournaments;

namespace Morvane.World.People;

// The profile that other players see.
internal sealed partial class SimulatedPlayer
{
    /// <summary>
    /// The player's wisdom. It is about as high as that of a real player with the same number of won levels. The first levels have fewer tiles, so
    /// they give less wisdom.
    /// </summary>
    public int GetWisdom(DateTime utcTime)
    {
        var levels = CountWonLevels(utcTime);
        return (int)(26.7 * levels - 2100 * (1 - Math.Exp(levels / -96.0)));
    }

    /// <summary>Level of the player's crown in the current season; 0 for none.</summary>
    public int GetCrownLevel(DateTime utcTime)
    {
        var seasonStart = EventCalendar.GetSeason(utcTime).Period.Start;
        var from = SlotTakeoverTime > seasonStart ? SlotTakeoverTime : seasonStart;
        var until = LimitToActivePeriod(utcTime);
        if (until < from)
            return ComputeCrownLevel(tournamentCount: 0);
        var weekCount = (EventCalendar.GetWeekStart(until) - EventCalendar.GetWeekStart(from)).Days / 7;
        return ComputeCrownLevel(tournamentCount: weekCount);
    }

    /// <summary>Returns the given time, or the time at which the player stopped playing if that was earlier.</summary>
    private DateTime LimitToActivePeriod(DateTime utcTime)
    {
        var end = ActiveUntil;
        return end < utcTime ? end : utcTime;
    }

    /// <summary>The player's crowns of earlier seasons, oldest first. "ember_3" is the crown of level 3 in the season "ember".</summary>
    public IEnumerable<string> GetPastCrownNames(DateTime utcTime)
    {
        var currentSeason = EventCalendar.GetSeason(utcTime);
        var end = LimitToActivePeriod(utcTime);
        var at = ActiveFrom;
        while (at < end)
        {
            var season = EventCalendar.GetSeason(at);
            if (season.SequenceNumber >= currentSeason.SequenceNumber)
                yield break;
            var tournamentCount = _random["crown"][season.SequenceNumber].GetIntBetween(1, 13);
            var level = ComputeCrownLevel(tournamentCount);
            if (level > 0)
                yield return string.Create(CultureInfo.InvariantCulture, $"{season.Name}_{level}");
            at = season.Period.End.AddDays(1);
        }
    }

    /// <summary>Crown level after this number of tournaments, if the player always finishes near their usual position.</summary>
    private int ComputeCrownLevel(int tournamentCount) =>
        Crowns.GetCrownLevel(tournamentCount * TournamentRewards.GetFlowerCount(5 + _random["place"].GetIntBelow(80)));

    /// <summary>Months in which the player solved all daily challenges. "2026-1" is January 2026.</summary>
    public IEnumerable<string> GetTrophies(DateTime utcTime)
    {
        var end = LimitToActivePeriod(utcTime);
        var firstFullMonth = new DateTime(ActiveFrom.Year, ActiveFrom.Month, 1).AddMonths(1);
        for (var month = firstFullMonth; month.AddMonths(1) <= end; month = month.AddMonths(1))
        {
            var random = _random["trophy"][month.Year * 12 + month.Month];
            if (random.Chance(DailyChallengeRegularity))
                yield return string.Create(CultureInfo.InvariantCulture, $"{month.Year}-{month.Month}");
        }
    }

    /// <summary>Number of daily challenges that the player has solved up to this time.</summary>
    public int CountWonDailyChallenges(DateTime utcTime)
    {
        var activeDays = Math.Max(0, (LimitToActivePeriod(utcTime) - ActiveFrom).TotalDays);
        var solvedFraction = .1 + .85 * DailyChallengeRegularity;
        return (int)(activeDays * solvedFraction);
    }

    /// <summary>How regularly the player solves daily challenges, from 0 to 1. Only a few players are near 1.</summary>
    private double DailyChallengeRegularity => LevelsPerDay < 1 ? 0 : Math.Pow(_random["diligence"].Fraction, 3);

    /// <summary>Ids of the free tileset, and of the tilesets that the player has bought.</summary>
    public IEnumerable<int> TilesetIds
    {
        get
        {
            var random = _random["tilesets"];
            var chance = LevelsPerDay / 60;
            return Enumerable.Range(1, 6).Where(set => set == 1 || random[set].Chance(chance));
        }
    }
}
