using System.Globalization;
using Morvane.World.People;

namespace Morvane.World.Rankings;

/// <summary>Rankings of the players with the most wisdom: of this month and of all time, worldwide and in the player's country.</summary>
internal static class Leaderboards
{
    public const int Rows = 100;

    /// <summary>Used instead of a month for the ranking of all time.</summary>
    private const int Ever = 0;

    /// <summary>Adds the wisdom for a won level to the player's totals.</summary>
    public static void Count(Call call, int wisdom)
    {
        call.Store.AddWisdom(MonthOf(call.When), call.Player.id, call.Player.Country, wisdom);
        CountEver(call);
    }

    private static void CountEver(Call call) =>
        call.Store.SetWisdom(Ever, call.Player.id, call.Player.Country, call.Player.wallet.wisdom - call.Player.pace.uncounted);

    private static int MonthOf(DateTime now) => now.Year * 12 + now.Month;

    public static void Show(Call call)
    {
        var (player, now, store) = (call.Player, call.Now, call.Store);
        // Update the player's total first, as some of their wisdom may not have been won on this server.
        CountEver(call);
        var month = new DateTime(now.Year, now.Month, 1, 0, 0, 0, DateTimeKind.Utc);
        call.Tell("country", player.Country).Tell("month", month.ToString("yyyy-MM", CultureInfo.InvariantCulture))
            .Tell("month_wisdom", store.WisdomOf(MonthOf(now), player.id)).Tell("time_left", Period.Seconds(month.AddMonths(1) - now))
            .Tell("month_world", Best(call, MonthOf(now), "")).Tell("month_country", Best(call, MonthOf(now), player.Country))
            .Tell("alltime_world", Best(call, Ever, "")).Tell("alltime_country", Best(call, Ever, player.Country));
    }

    private sealed record Row(string user_id, string username, int avatar, string avatar_url, int wisdom, int position,
        int crown_level, bool is_self);

    /// <summary>
    /// The best real players, filled up with simulated ones. The requesting player is only included if they are good enough. Otherwise, the game
    /// shows them below the others.
    /// </summary>
    private static List<Row> Best(Call call, int month, string country)
    {
        var real = call.Store.Wisest(month, country, Rows);
        var simulated = call.World.Champions.Of(call.Now, month == Ever, country);
        var others = real.Where(one => one.Player != call.Player.id).ToList();
        // Equal scores are sorted by id, so that everybody sees the same order.
        List<(int Player, int Wisdom)> rows = [.. others.Concat(simulated.Take(Rows - others.Count)).Concat(real.Except(others))
            .OrderByDescending(row => row.Wisdom).ThenBy(row => row.Player)];
        if (rows.Count > Rows)
            rows.Remove(rows.FindLast(row => !others.Contains(row)));
        return [.. rows.Select((row, i) =>
        {
            var face = Face.Of(call.World, row.Player, call.Player);
            return new Row($"{face.Id}", face.Name, face.Avatar, "", row.Wisdom, i + 1, face.CrownLevel, face.Id == call.Player.id);
        })];
    }
}
