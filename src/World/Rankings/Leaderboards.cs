using System.Globalization;
using Morvane.World.People;

namespace Morvane.World.Rankings;

/// <summary>Rankings of the players with the most wisdom: of this month and of all time, worldwide and in the player's country.</summary>
internal static class Leaderboards
{
    public const int MaxRows = 100;

    /// <summary>Number under which the all-time ranking is stored, instead of a month number.</summary>
    private const int AllTimeMonthNumber = 0;

    /// <summary>Adds the wisdom for a won level to the player's totals in the rankings.</summary>
    public static void AddWisdom(RequestContext context, int wisdom)
    {
        context.Database.AddWisdom(GetMonthNumber(context.ActionTime), context.Player.id, context.Player.CountryCode, wisdom);
        UpdateAllTimeRanking(context);
    }

    /// <summary>Updates the player's wisdom in the all-time ranking.</summary>
    private static void UpdateAllTimeRanking(RequestContext context) =>
        context.Database.SetWisdom(AllTimeMonthNumber, context.Player.id, context.Player.CountryCode,
            context.Player.wallet.wisdom - context.Player.pace.uncounted);

    /// <summary>Number that identifies a month in the rankings. Consecutive months have consecutive numbers.</summary>
    private static int GetMonthNumber(DateTime now) => now.Year * 12 + now.Month;

    /// <summary>Responds with all rankings.</summary>
    public static void RespondWithRankings(RequestContext context)
    {
        var player = context.Player;
        var now = context.Now;
        var database = context.Database;
        // The player may have won wisdom on another server, so update their total before reading the all-time ranking.
        UpdateAllTimeRanking(context);
        var month = new DateTime(now.Year, now.Month, 1, 0, 0, 0, DateTimeKind.Utc);
        context.Add("country", player.CountryCode).Add("month", month.ToString("yyyy-MM", CultureInfo.InvariantCulture))
            .Add("month_wisdom", database.GetWisdom(GetMonthNumber(now), player.id)).Add("time_left", Period.ToSeconds(month.AddMonths(1) - now))
            .Add("month_world", GetBestRows(context, GetMonthNumber(now), ""))
            .Add("month_country", GetBestRows(context, GetMonthNumber(now), player.CountryCode))
            .Add("alltime_world", GetBestRows(context, AllTimeMonthNumber, ""))
            .Add("alltime_country", GetBestRows(context, AllTimeMonthNumber, player.CountryCode));
    }

    private sealed record LeaderboardRow(string user_id, string username, int avatar, string avatar_url, int wisdom, int position,
        int crown_level, bool is_self);

    /// <summary>
    /// The best real players, filled up with simulated ones. The requesting player is only included if they have enough wisdom. Otherwise, the game
    /// shows them below the others.
    /// </summary>
    private static List<LeaderboardRow> GetBestRows(RequestContext context, int month, string country)
    {
        var real = context.Database.GetWisestPlayers(month, country, MaxRows);
        var simulated = context.World.SimulatedLeaderboards.GetBestPlayers(context.Now, month == AllTimeMonthNumber, country);
        var others = real.Where(one => one.PlayerId != context.Player.id).ToList();
        // Players with equal scores are sorted by id, so that everybody sees the same order.
        List<(int PlayerId, int Wisdom)> rows = [.. others.Concat(simulated.Take(MaxRows - others.Count)).Concat(real.Except(others))
            .OrderByDescending(row => row.Wisdom).ThenBy(row => row.PlayerId)];
        if (rows.Count > MaxRows)
            rows.Remove(rows.FindLast(row => !others.Contains(row)));
        return [.. rows.Select((row, i) =>
        {
            var profile = PublicProfile.Create(context.World, row.PlayerId, context.Player);
            return new LeaderboardRow($"{profile.Id}", profile.Name, profile.Avatar, "",
                row.Wisdom, i + 1, profile.CrownLevel, profile.Id == context.Player.id);
        })];
    }
}
