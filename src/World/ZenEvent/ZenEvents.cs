using Morvane.Rules;
using Morvane.World.Tournaments;

namespace Morvane.World.ZenEvent;

/// <summary>From Monday to Friday: each newly won level brings the player up a ladder of rewards.</summary>
internal static class ZenEvents
{
    /// <summary>This one and the last, whose rewards may wait, and one more that a wrong clock may have begun.</summary>
    private const int WeeksKept = 3;

    /// <summary>A level was won by somebody who takes part.</summary>
    /// <param name="call">Says of which week.</param>
    /// <param name="isNew">It was won for the first time: only that brings him up the ladder.</param>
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

    /// <summary>A pass has been paid for: that of the week which the player saw then, though the game may tell it when the next one runs.</summary>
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

    /// <summary>Each reward once, and only what was reached by the world's own count.</summary>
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

    /// <summary>This week, or the one before it, whose rewards may still wait. None for any other.</summary>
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

    /// <param name="open_week">The last one, if rewards of it wait: a game on another computer doesn't know that.</param>
    private sealed record Block(string event_week, int event_starts, int event_ends, int event_length, string open_week);
}
