using System.Globalization;
using Morvane.World.People;

namespace Morvane.World.Rankings;

/// <summary>Rankings of the players with the most wisdom: of this month and of all time, worldwide and in the player's country.</summary>
internal static class Leaderboards
{
    public const int MaxRows = 100;

    /// <summary>Used in place of a month number for the all-time ranking.</summary>
    private const int AllTime = 0;

    /// <summary>Adds the wisdom for a won level to the player's totals in the rankings.</summary>
    public static void AddWisdom(RequestContext context, int wisdom)
    {
        context.Store.AddWisdom(GetMonthNumber(context.ActionTime), context.Player.id, context.Player.Country, wisdom);
        UpdateAllTimeRanking(context);
    }

    /// <summary>Updates the player's wisdom in the all-time ranking.</summary>
    private static void UpdateAllTimeRanking(RequestContext context) =>
        context.Store.SetWisdom(AllTime, context.Player.id, context.Player.Country, context.Player.wallet.wisdom - context.Player.pace.uncounted);

    /// <summary>Number of a month in the ranking's table. Consecutive months have consecutive numbers.</summary>
    private static int GetMonthNumber(DateTime now) => now.Year * 12 + now.Month;

    /// <summary>Responds with all rankings.</summary>
    public static void Show(RequestContext context)
    {
        var (player, now, store) = (context.Player, context.Now, context.Store);
        // Update the player's total first, as some of their wisdom may not have been won on this server.
        UpdateAllTimeRanking(context);
        var month = new DateTime(now.Year, now.Month, 1, 0, 0, 0, DateTimeKind.Utc);
        context.Add("country", player.Country).Add("month", month.ToString("yyyy-MM", CultureInfo.InvariantCulture))
            .Add("month_wisdom", store.GetWisdom(GetMonthNumber(now), player.id)).Add("time_left", Period.ToSeconds(month.AddMonths(1) - now))
            .Add("month_world", GetBestRows(context, GetMonthNumber(now), "")).Add("month_country", GetBestRows(context, GetMonthNumber(now), player.Country))
            .Add("alltime_world", GetBestRows(context, AllTime, "")).Add("alltime_country", GetBestRows(context, AllTime, player.Country));
    }

    private sealed record LeaderboardRow(string user_id, string username, int avatar, string avatar_url, int wisdom, int position,
        int crown_level, bool is_self);

    /// <summary>
    /// The best real players, filled up with simulated ones. The requesting player is only included if they have enough wisdom. Otherwise, the game
    /// shows them below the others.
    /// </summary>
    private static List<LeaderboardRow> GetBestRows(RequestContext context, int month, string country)
    {
        var real = context.Store.GetWisestPlayers(month, country, MaxRows);
        var simulated = context.World.SimulatedLeaderboards.GetBestPlayers(context.Now, month == AllTime, country);
        var others = real.Where(one => one.Player != context.Player.id).ToList();
        // Players with equal scores are sorted by id, so that everybody sees the same order.
        List<(int Player, int Wisdom)> rows = [.. others.Concat(simulated.Take(MaxRows - others.Count)).Concat(real.Except(others))
            .OrderByDescending(row => row.Wisdom).ThenBy(row => row.Player)];
        if (rows.Count > MaxRows)
            rows.Remove(rows.FindLast(row => !others.Contains(row)));
        return [.. rows.Select((row, i) =>
        {
            var profile = PublicProfile.Create(context.World, row.Player, context.Player);
            return new LeaderboardRow($"{profile.Id}", profile.Name, profile.Avatar, "",
                row.Wisdom, i + 1, profile.CrownLevel, profile.Id == context.Player.id);
        })];
    }
}
