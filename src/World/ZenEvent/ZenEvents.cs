using Morvane.Rules;
using Morvane.World.Tournaments;

namespace Morvane.World.ZenEvent;

/// <summary>The zen event, from Monday to Friday. By winning new levels, players reach tiers with rewards.</summary>
internal static class ZenEvents
{
    /// <summary>
    /// Number of weeks whose progress is kept for each player: the current week, the previous week with its unclaimed rewards, and a spare one, as a
    /// wrong clock may have added a week.
    /// </summary>
    private const int MaxStoredWeeks = 3;

    /// <summary>Counts a won level, if the request names the week in which it was won.</summary>
    /// <param name="isFirstWin">Whether the level was won for the first time. Only new levels count for the tiers.</param>
    public static void RecordWin(RequestContext context, bool isFirstWin)
    {
        var name = EventCalendar.GetWeekName(EventCalendar.GetZenEvent(context.ActionTime - GoldenTournament.GracePeriod));
        if (context["zen_event_week"] != name)
            return;
        Objectives.AddProgress(context, E_ObjectiveType.get_zen);
        if (!isFirstWin)
            return;
        var week = GetOrAddProgress(context.Player, name);
        week.progress++;
        if (week.progress == ZenEventTiers.TotalLevels)
            Objectives.AddProgress(context, E_ObjectiveType.complete_zen_event_time);
    }

    /// <summary>
    /// Activates a pass that the player has bought. It is valid for the week that the player saw, even if the game reports the purchase after the
    /// next week has begun.
    /// </summary>
    public static void ActivatePass(RequestContext context)
    {
        var last = GetPreviousWeekName(context);
        GetOrAddProgress(context.Player, context["zen_event_week"] == last ? last : EventCalendar.GetWeekName(GetCurrentEventPeriod(context))).pass = true;
    }

    /// <summary>Responds with the tiers of the event, and with the player's progress in the requested week.</summary>
    public static void RespondWithProgress(RequestContext context)
    {
        var week = FindRequestedProgress(context) ?? new();
        context.Add("event", ZenEventTiers.Tiers.Select(tier => new TierRow(tier.RequiredLevels, tier.FreeReward, tier.PassReward)).ToList())
            .Add("progress", week.progress).Add("pass", week.pass ? 1 : 0).Add("claimed", week.claimed);
    }

    private sealed record TierRow(int levels, ZenEventReward free, ZenEventReward pass);

    /// <summary>Grants a reward once, if the player has reached its tier according to the server's own count.</summary>
    public static void ClaimReward(RequestContext context)
    {
        var tier = context.GetInt("tier");
        var type = context["type"];
        if (FindRequestedProgress(context) is not { } week || !ZenEventTiers.IsTierReached(tier, week.progress))
            return;
        var name = $"tier{tier}_{type}";
        if (week.claimed.Contains(name) || type != "free" && !(type == "pass" && week.pass))
            return;
        week.claimed.Add(name);
        Objectives.AddProgress(context, E_ObjectiveType.claim_reward_in_zen_event);
        var prize = type == "free" ? ZenEventTiers.Tiers[tier].FreeReward : ZenEventTiers.Tiers[tier].PassReward;
        context.Player.wallet.ChangeBalance(prize.item, prize.amount);
    }

    /// <summary>
    /// The player's progress in the requested week, by default the current one. Null for an earlier week in which the player didn't take part.
    /// </summary>
    private static ZenEventProgress? FindRequestedProgress(RequestContext context)
    {
        var current = EventCalendar.GetWeekName(GetCurrentEventPeriod(context));
        var requestedWeek = context["zen_event_week"] is { Length: > 0 } named ? named : current;
        return requestedWeek == current || context.Player.zen.Exists(week => week.week == requestedWeek)
            ? GetOrAddProgress(context.Player, requestedWeek) : null;
    }

    private static ZenEventProgress GetOrAddProgress(Player player, string weekName)
    {
        if (player.zen.Find(week => week.week == weekName) is { } known)
            return known;
        var week = new ZenEventProgress { week = weekName };
        player.zen.Add(week);
        if (player.zen.Count > MaxStoredWeeks)
            player.zen.RemoveAt(0);
        return week;
    }

    private static Period GetCurrentEventPeriod(RequestContext context) => EventCalendar.GetZenEvent(context.Now);

    /// <summary>Name of the week before the current event's week, such as "2026.51".</summary>
    private static string GetPreviousWeekName(RequestContext context) => EventCalendar.GetWeekName(EventCalendar.GetZenEvent(context.Now.AddDays(-7)));

    public static void AddToResponse(RequestContext context)
    {
        var current = GetCurrentEventPeriod(context);
        var now = context.Now;
        context.Add("zen_event", new ZenEventStatus(EventCalendar.GetWeekName(current),
            current.GetSecondsUntilStart(now), current.GetSecondsUntilEnd(now), current.LengthInSeconds,
            context.Player.zen.Find(week => week.week == GetPreviousWeekName(context))?.HasUnclaimedRewards == true ? GetPreviousWeekName(context) : ""));
    }

    /// <param name="event_week">Week of the current or next event.</param>
    /// <param name="event_starts">Seconds until the event starts; 0 if it has started.</param>
    /// <param name="event_ends">Seconds until the event ends; 0 if it hasn't started.</param>
    /// <param name="event_length">Duration of the event in seconds.</param>
    /// <param name="open_week">
    /// The previous week if the player has unclaimed rewards from it, otherwise empty. Without it, players who have switched to another computer
    /// wouldn't see these rewards.
    /// </param>
    private sealed record ZenEventStatus(string event_week, int event_starts, int event_ends, int event_length, string open_week);
}
