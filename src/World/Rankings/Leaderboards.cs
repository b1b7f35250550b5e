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
        context.Database.Wisdom.Add(GetMonthNumber(context.ActionTime), context.Player.id, context.Player.CountryCode, wisdom);
        UpdateAllTimeRanking(context);
    }

    /// <summary>Updates the player's wisdom in the all-time ranking.</summary>
    private static void UpdateAllTimeRanking(RequestContext context) =>
        context.Database.Wisdom.Set(AllTimeMonthNumber, context.Player.id, context.Player.CountryCode,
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
        var monthStart = new DateTime(now.Year, now.Month, 1, 0, 0, 0, DateTimeKind.Utc);
        var monthNumber = GetMonthNumber(now);
        context.Add("country", player.CountryCode)
            .Add("month", monthStart.ToString("yyyy-MM", CultureInfo.InvariantCulture))
            .Add("month_wisdom", database.Wisdom.Get(monthNumber, player.id))
            .Add("time_left", Period.ToSeconds(monthStart.AddMonths(1) - now))
            .Add("month_world", GetBestRows(context, monthNumber, country: ""))
            .Add("month_country", GetBestRows(context, monthNumber, player.CountryCode))
            .Add("alltime_world", GetBestRows(context, AllTimeMonthNumber, country: ""))
            .Add("alltime_country", GetBestRows(context, AllTimeMonthNumber, player.CountryCode));
    }

    private sealed record LeaderboardRow(string user_id, string username, int avatar, string avatar_url, int wisdom, int position,
        int crown_level, bool is_self);

    /// <summary>
    /// The best real players, filled up with simulated ones. The requesting player is only included if they have enough wisdom. Otherwise, the game
    /// shows them below the others.
    /// </summary>
    /// <param name="monthNumber">See <see cref="GetMonthNumber"/>; <see cref="AllTimeMonthNumber"/> for the all-time ranking.</param>
    /// <param name="country">Country code; empty for the whole world.</param>
    private static List<LeaderboardRow> GetBestRows(RequestContext context, int monthNumber, string country)
    {
        var realPlayers = context.Database.Wisdom.GetBestPlayers(monthNumber, country, MaxRows);
        var otherRealPlayers = realPlayers.FindAll(one => one.PlayerId != context.Player.id);
        var simulatedPlayers = context.World.SimulatedLeaderboards.GetBestPlayers(context.Now, isAllTime: monthNumber == AllTimeMonthNumber, country);
        var candidates = realPlayers.Concat(simulatedPlayers.Take(MaxRows - otherRealPlayers.Count));
        // Players with equal scores are sorted by id, so that everybody sees the same order.
        var rows = candidates.OrderByDescending(row => row.Wisdom).ThenBy(row => row.PlayerId).ToList();
        // If there is one row too many, remove the last simulated player, or the requesting player if they have less wisdom.
        if (rows.Count > MaxRows)
            rows.Remove(rows.FindLast(row => !otherRealPlayers.Contains(row)));
        return [.. rows.Select((row, i) => CreateRow(context, row.PlayerId, row.Wisdom, position: i + 1))];
    }

    private static LeaderboardRow CreateRow(RequestContext context, int playerId, int wisdom, int position)
    {
        var profile = PublicProfile.Create(context.World, playerId, context.Player);
        return new($"{profile.Id}", profile.Name, profile.Avatar, avatar_url: "", wisdom, position, profile.CrownLevel,
            is_self: profile.Id == context.Player.id);
    }
}
