namespace Morvane.Player;

/// <summary>Saved state of the weekly zen event.</summary>
public sealed class ZenEventData
{
    public string startDate = LocalTime.Format(LocalTime.GetTimeFromNow(7 * 86400));
    public string endDate = LocalTime.Format(LocalTime.GetTimeFromNow(7 * 86400));
    public bool playerIsParticipating;
    public bool eventStarted;

    /// <summary>Whether completed tiers have rewards that aren't claimed yet.</summary>
    public bool playerMustClaimRewards;

    /// <summary>Number of the current week, such as 51.</summary>
    public int week;

    /// <summary>The server's name for the current week, such as "2026.51".</summary>
    public string weekWithYear = "";

    /// <summary>Name of the week whose rewards can be claimed. May be an earlier week than the current one.</summary>
    public string completedWeekWithYear = "";
    public bool hasZenPass;

    /// <summary>Number of levels won for the event.</summary>
    public int progress;
    public List<ZenEventTierData> tiersData = [];
}

/// <summary>A tier of the event. It has one free reward, and one for players who have bought the zen pass.</summary>
public sealed class ZenEventTierData
{
    public int tierIndex;

    /// <summary>Number of levels to win between the previous tier and this one.</summary>
    public int levels;
    public string freeItemName = "";
    public int freeItemAmount;
    public string passItemName = "";
    public int passItemAmount;
    public bool claimedFree;
    public bool claimedPass;

    /// <summary>Number of levels needed to complete this tier, including those for all earlier tiers.</summary>
    public int maxProgressToUnlockNextTear;
}

/// <summary>The names are sent to the server, so they must not change.</summary>
public enum E_ZenEventRewardType { none, free, pass }
