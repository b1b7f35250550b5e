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

    /// <summary>Counts a won level, if the request names the week in which it was won, or if the game has forgotten that the player takes part.</summary>
    /// <param name="isFirstWin">Whether the level was won for the first time. Only new levels count for the tiers.</param>
    public static void RecordWin(RequestContext context, bool isFirstWin)
    {
        var weekName = EventCalendar.GetWeekName(EventCalendar.GetZenEvent(context.ActionTime - GoldenTournament.GracePeriod));
        if (context["zen_event_week"] != weekName && !HasGameForgottenWeek(context, weekName))
            return;
        Objectives.AddProgress(context, E_ObjectiveType.get_zen);
        if (!isFirstWin)
            return;
        var week = GetOrAddProgress(context.Player, weekName);
        week.progress++;
        if (week.progress == ZenEventTiers.TotalLevels)
            Objectives.AddProgress(context, E_ObjectiveType.complete_zen_event_time);
    }

    /// <summary>
    /// Whether the player has joined the running event, but the game doesn't name its week. After a change of the account or computer, the game only knows
    /// about the event when the player opens it again. False once the event is over, as wins for the following tournament never name a week.
    /// </summary>
    private static bool HasGameForgottenWeek(RequestContext context, string weekName)
    {
        var zenEvent = EventCalendar.GetZenEvent(context.ActionTime);
        var isRunning = zenEvent.Contains(context.ActionTime) && EventCalendar.GetWeekName(zenEvent) == weekName;
        return isRunning && context["zen_event_week"].Length == 0 && context.Player.zen.Exists(week => week.week == weekName);
    }

    /// <summary>
    /// Activates a pass that the player has bought. It is valid for the week that the player saw, even if the game reports the purchase after the
    /// next week has begun.
    /// </summary>
    public static void ActivatePass(RequestContext context)
    {
        var previousWeekName = GetPreviousWeekName(context);
        var isForPreviousWeek = context["zen_event_week"] == previousWeekName;
        var week = GetOrAddProgress(context.Player, isForPreviousWeek ? previousWeekName : GetCurrentWeekName(context));
        week.pass = true;
    }

    /// <summary>Responds with the tiers of the event, and with the player's progress in the requested week.</summary>
    public static void RespondWithProgress(RequestContext context)
    {
        var week = FindOrAddRequestedProgress(context) ?? new();
        var tiers = ZenEventTiers.Tiers.Select(tier => new TierRow(tier.RequiredLevels, tier.FreeReward, tier.PassReward));
        context.Add("event", tiers.ToList())
            .Add("progress", week.progress)
            .Add("pass", week.pass ? 1 : 0)
            .Add("claimed", week.claimed);
    }

    private sealed record TierRow(int levels, ZenEventReward free, ZenEventReward pass);

    /// <summary>Grants a reward once, if the player has reached its tier according to the server's own count.</summary>
    public static void ClaimReward(RequestContext context)
    {
        var tier = context.GetInt("tier");
        var week = FindOrAddRequestedProgress(context);
        if (week is null || !ZenEventTiers.IsTierReached(tier, week.progress))
            return;
        var type = context["type"];
        var isFree = type == "free";
        var isFromPass = type == "pass" && week.pass;
        var rewardName = $"tier{tier}_{type}";
        if (!isFree && !isFromPass || week.claimed.Contains(rewardName))
            return;
        week.claimed.Add(rewardName);
        Objectives.AddProgress(context, E_ObjectiveType.claim_reward_in_zen_event);
        var reward = isFree ? ZenEventTiers.Tiers[tier].FreeReward : ZenEventTiers.Tiers[tier].PassReward;
        context.Player.wallet.ChangeBalance(reward.item, reward.amount);
    }

    /// <summary>
    /// The player's progress in the requested week, by default the current one. Null for an earlier week in which the player didn't take part.
    /// </summary>
    private static ZenEventProgress? FindOrAddRequestedProgress(RequestContext context)
    {
        var currentWeekName = GetCurrentWeekName(context);
        var requestedWeekName = context["zen_event_week"];
        if (requestedWeekName.Length == 0 || requestedWeekName == currentWeekName)
            return GetOrAddProgress(context.Player, currentWeekName);
        return context.Player.zen.Find(week => week.week == requestedWeekName);
    }

    private static ZenEventProgress GetOrAddProgress(Player player, string weekName)
    {
        var knownWeek = player.zen.Find(week => week.week == weekName);
        if (knownWeek is not null)
            return knownWeek;
        var newWeek = new ZenEventProgress { week = weekName };
        player.zen.Add(newWeek);
        if (player.zen.Count > MaxStoredWeeks)
            player.zen.RemoveAt(0);
        return newWeek;
    }

    private static string GetCurrentWeekName(RequestContext context) => EventCalendar.GetWeekName(EventCalendar.GetZenEvent(context.Now));

    /// <summary>Name of the week before the current event's week, such as "2026.51".</summary>
    private static string GetPreviousWeekName(RequestContext context) => EventCalendar.GetWeekName(EventCalendar.GetZenEvent(context.Now.AddDays(-7)));

    public static void AddToResponse(RequestContext context)
    {
        var now = context.Now;
        var zenEvent = EventCalendar.GetZenEvent(now);
        var previousWeekName = GetPreviousWeekName(context);
        var previousWeek = context.Player.zen.Find(week => week.week == previousWeekName);
        context.Add("zen_event", new ZenEventStatus(
            event_week: EventCalendar.GetWeekName(zenEvent),
            event_starts: zenEvent.GetSecondsUntilStart(now),
            event_ends: zenEvent.GetSecondsUntilEnd(now),
            event_length: zenEvent.LengthInSeconds,
            open_week: previousWeek?.HasUnclaimedRewards == true ? previousWeekName : ""));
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
