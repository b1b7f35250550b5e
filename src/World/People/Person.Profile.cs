using System.Globalization;
using Morvane.Rules;
using Morvane.World.Tournaments;

namespace Morvane.World.People;

// The profile that other players see.
internal sealed partial class Person
{
    /// <summary>About as much wisdom as a real player has after the same number of levels. The first levels are small, and give less.</summary>
    public int Wisdom(DateTime utc)
    {
        var levels = Levels(utc);
        return (int)(26.7 * levels - 2100 * (1 - Math.Exp(levels / -96.0)));
    }

    /// <summary>Level of the current season's crown.</summary>
    public int CrownLevel(DateTime utc)
    {
        var (start, until) = (Calendar.Season(utc).Period.Start, Played(utc));
        var from = Since > start ? Since : start;
        return Crown(until < from ? 0 : (Calendar.Monday(until) - Calendar.Monday(from)).Days / 7);
    }

    /// <summary>The given time, or the time at which the player stopped playing if that was earlier.</summary>
    private DateTime Played(DateTime utc) => Stops is var end && end < utc ? end : utc;

    /// <summary>Crowns of earlier seasons, the oldest first, as in "ember_3".</summary>
    public IEnumerable<string> CrownsWon(DateTime utc)
    {
        var (now, end) = (Calendar.Season(utc), Played(utc));
        for (var at = Began; at < end && Calendar.Season(at) is var season && season.Number < now.Number; at = season.Period.End.AddDays(1))
            if (Crown(_luck["crown"][season.Number].Below(13) + 1) is > 0 and var level)
                yield return string.Create(CultureInfo.InvariantCulture, $"{season.Name}_{level}");
    }

    /// <summary>Crown level after this number of tournaments, if the player always finishes near their usual position.</summary>
    private int Crown(int tournaments) => Crowns.LevelAt(tournaments * Prizes.Flowers(5 + _luck["place"].Below(80)));

    /// <summary>Months in which all daily challenges were solved, as in "2026-1".</summary>
    public IEnumerable<string> Trophies(DateTime utc)
    {
        var end = Played(utc);
        for (var month = new DateTime(Began.Year, Began.Month, 1).AddMonths(1); month.AddMonths(1) <= end; month = month.AddMonths(1))
            if (_luck["trophy"][month.Year * 12 + month.Month].Chance(Diligence))
                yield return string.Create(CultureInfo.InvariantCulture, $"{month.Year}-{month.Month}");
    }

    public int DailyChallenges(DateTime utc) => (int)(Math.Max(0, (Played(utc) - Began).TotalDays) * (.1 + .85 * Diligence));

    /// <summary>How regularly the player solves daily challenges, from 0 to 1. Only few players are near 1.</summary>
    private double Diligence => LevelsADay < 1 ? 0 : Math.Pow(_luck["diligence"].Part, 3);

    /// <summary>The free tileset, and those that the player bought.</summary>
    public IEnumerable<int> Tilesets
    {
        get
        {
            var luck = _luck["tilesets"];
            var chance = LevelsADay / 60;
            return Enumerable.Range(1, 6).Where(set => set == 1 || luck[set].Chance(chance));
        }
    }
}
