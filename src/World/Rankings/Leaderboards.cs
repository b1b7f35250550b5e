using System.Globalization;
using Morvane.World.People;

namespace Morvane.World.Rankings;

/// <summary>Who has won most wisdom, this month and ever, in the world and in the player's country.</summary>
internal static class Leaderboards
{
    public const int Rows = 100;

    /// <summary>In place of a month: since the beginning.</summary>
    private const int Ever = 0;

    /// <summary>A won level brought wisdom.</summary>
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
        // Who has won all of it elsewhere is counted, too.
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
    /// All real players first, as far as there is room; simulated ones fill it up. Who asks stands among them only if he belongs
    /// there: his game adds him below the others by itself.
    /// </summary>
    private static List<Row> Best(Call call, int month, string country)
    {
        var real = call.Store.Wisest(month, country, Rows);
        var simulated = call.World.Champions.Of(call.Now, month == Ever, country);
        var others = real.Where(one => one.Player != call.Player.id).ToList();
        // Of two that are equal, the same one stands above for everybody.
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
