using System.Globalization;
using Morvane.Rules;
using Morvane.World.Tournaments;

namespace Morvane.World.People;

// The profile that other players see.
internal sealed partial class SimulatedPlayer
{
    /// <summary>
    /// The player's wisdom, which is about that of a real player who has won as many levels. The first levels have fewer tiles, so they give less
    /// wisdom.
    /// </summary>
    public int Wisdom(DateTime utc)
    {
        var levels = CountWonLevels(utc);
        return (int)(26.7 * levels - 2100 * (1 - Math.Exp(levels / -96.0)));
    }

    /// <summary>Level of the player's crown in the current season; 0 for none.</summary>
    public int GetCrownLevel(DateTime utc)
    {
        var (start, until) = (EventCalendar.GetSeason(utc).Period.Start, LimitToActivePeriod(utc));
        var from = SlotTakeoverTime > start ? SlotTakeoverTime : start;
        return ComputeCrownLevel(until < from ? 0 : (EventCalendar.GetWeekStart(until) - EventCalendar.GetWeekStart(from)).Days / 7);
    }

    /// <summary>Returns the given time, or the time at which the player stopped playing if that was earlier.</summary>
    private DateTime LimitToActivePeriod(DateTime utc) => ActiveUntil is var end && end < utc ? end : utc;

    /// <summary>The player's crowns of earlier seasons, oldest first. "ember_3" is the crown of level 3 in the season "ember".</summary>
    public IEnumerable<string> GetPastCrowns(DateTime utc)
    {
        var (now, end) = (EventCalendar.GetSeason(utc), LimitToActivePeriod(utc));
        for (var at = ActiveFrom; at < end && EventCalendar.GetSeason(at) is var season && season.SequenceNumber < now.SequenceNumber; at = season.Period.End.AddDays(1))
            if (ComputeCrownLevel(_random["crown"][season.SequenceNumber].GetIntBelow(13) + 1) is > 0 and var level)
                yield return string.Create(CultureInfo.InvariantCulture, $"{season.Name}_{level}");
    }

    /// <summary>Crown level after this number of tournaments, if the player always finishes near their usual position.</summary>
    private int ComputeCrownLevel(int tournaments) => Crowns.GetCrownLevel(tournaments * Prizes.Flowers(5 + _random["place"].GetIntBelow(80)));

    /// <summary>Months in which the player solved all daily challenges. "2026-1" is January 2026.</summary>
    public IEnumerable<string> GetTrophies(DateTime utc)
    {
        var end = LimitToActivePeriod(utc);
        for (var month = new DateTime(ActiveFrom.Year, ActiveFrom.Month, 1).AddMonths(1); month.AddMonths(1) <= end; month = month.AddMonths(1))
            if (_random["trophy"][month.Year * 12 + month.Month].Chance(Diligence))
                yield return string.Create(CultureInfo.InvariantCulture, $"{month.Year}-{month.Month}");
    }

    /// <summary>Number of daily challenges that the player has solved.</summary>
    public int DailyChallenges(DateTime utc) => (int)(Math.Max(0, (LimitToActivePeriod(utc) - ActiveFrom).TotalDays) * (.1 + .85 * Diligence));

    /// <summary>How regularly the player solves daily challenges, from 0 to 1. Only a few players are near 1.</summary>
    private double Diligence => LevelsPerDay < 1 ? 0 : Math.Pow(_random["diligence"].Fraction, 3);

    /// <summary>Numbers of the free tileset, and of those that the player bought.</summary>
    public IEnumerable<int> Tilesets
    {
        get
        {
            var random = _random["tilesets"];
            var chance = LevelsPerDay / 60;
            return Enumerable.Range(1, 6).Where(set => set == 1 || random[set].Chance(chance));
        }
    }
}
