using Morvane.Rules;
using Morvane.World.Tournaments;

namespace Morvane.World.ZenEvent;

/// <summary>The zen event, from Monday to Friday. By winning new levels, players reach tiers with rewards.</summary>
internal static class ZenEvents
{
    /// <summary>
    /// Number of weeks to keep: the current one, the previous one, whose rewards may be unclaimed, and one that may have been created by a wrong
    /// clock.
    /// </summary>
    private const int WeeksKept = 3;

    /// <summary>Counts a won level, if the request names the week in which it was won.</summary>
    /// <param name="isNew">Whether the level was won for the first time. Only new levels count for the tiers.</param>
    public static void Count(Call call, bool isNew)
    {
        var name = Calendar.Week(Calendar.ZenEvent(call.When - GoldenTournament.Late));
        if (call["zen_event_week"] != name)
            return;
        Objectives.Count(call, E_ObjectiveType.get_zen);
        if (!isNew)
            return;
        var week = Find(call.Player, name);
        week.progress++;
        if (week.progress == ZenLadder.Levels)
            Objectives.Count(call, E_ObjectiveType.complete_zen_event_time);
    }

    /// <summary>
    /// Activates a bought pass. It counts for the week that the player saw, even if the purchase is reported after the next week has begun.
    /// </summary>
    public static void BuyPass(Call call)
    {
        var last = LastWeek(call);
        Find(call.Player, call["zen_event_week"] == last ? last : Calendar.Week(Current(call))).pass = true;
    }

    public static void Show(Call call)
    {
        var week = WeekOf(call) ?? new();
        call.Tell("event", ZenLadder.Tiers.Select(tier => new Row(tier.Levels, tier.Free, tier.Pass)).ToList())
            .Tell("progress", week.progress).Tell("pass", week.pass ? 1 : 0).Tell("claimed", week.claimed);
    }

    private sealed record Row(int levels, Prize free, Prize pass);

    /// <summary>Grants a reward, but only once, and only if the player has reached its tier by the server's own count.</summary>
    public static void Claim(Call call)
    {
        var (tier, type) = (call.Int("tier"), call["type"]);
        if (WeekOf(call) is not { } week || !ZenLadder.IsReached(tier, week.progress))
            return;
        var name = $"tier{tier}_{type}";
        if (week.claimed.Contains(name) || type != "free" && !(type == "pass" && week.pass))
            return;
        week.claimed.Add(name);
        Objectives.Count(call, E_ObjectiveType.claim_reward_in_zen_event);
        var prize = type == "free" ? ZenLadder.Tiers[tier].Free : ZenLadder.Tiers[tier].Pass;
        call.Player.wallet.Give(prize.item, prize.amount);
    }

    /// <summary>The requested week, by default the current one. Null for another week in which the player didn't take part.</summary>
    private static ZenWeek? WeekOf(Call call)
    {
        var current = Calendar.Week(Current(call));
        var asked = call["zen_event_week"] is { Length: > 0 } named ? named : current;
        return asked == current || call.Player.zen.Exists(week => week.week == asked) ? Find(call.Player, asked) : null;
    }

    private static ZenWeek Find(Player player, string name)
    {
        if (player.zen.Find(week => week.week == name) is { } known)
            return known;
        var week = new ZenWeek { week = name };
        player.zen.Add(week);
        if (player.zen.Count > WeeksKept)
            player.zen.RemoveAt(0);
        return week;
    }

    private static Period Current(Call call) => Calendar.ZenEvent(call.Now);
    private static string LastWeek(Call call) => Calendar.Week(Calendar.ZenEvent(call.Now.AddDays(-7)));

    public static void Tell(Call call)
    {
        var (current, now) = (Current(call), call.Now);
        call.Tell("zen_event", new Block(Calendar.Week(current), current.StartsIn(now), current.EndsIn(now), current.Length,
            call.Player.zen.Find(week => week.week == LastWeek(call))?.HasOpenRewards == true ? LastWeek(call) : ""));
    }

    /// <param name="open_week">
    /// The last week if it has unclaimed rewards, otherwise empty. A game needs this if the player has changed computers since.
    /// </param>
    private sealed record Block(string event_week, int event_starts, int event_ends, int event_length, string open_week);
}
