namespace Morvane.Player;

/// <summary>The event of one week as it is saved.</summary>
public sealed class ZenEventData
{
    public string startDate = LocalTime.Write(LocalTime.In(7 * 86400));
    public string endDate = LocalTime.Write(LocalTime.In(7 * 86400));
    public bool playerIsParticipating;
    public bool eventStarted;

    /// <summary>Tiers are reached whose rewards still wait.</summary>
    public bool playerMustClaimRewards;
    public int week;

    /// <summary>As the server names it: year, point, week.</summary>
    public string weekWithYear = "";

    /// <summary>The week whose rewards wait, which may be an earlier one.</summary>
    public string completedWeekWithYear = "";
    public bool hasZenPass;

    /// <summary>Levels won for the event.</summary>
    public int progress;
    public List<ZenEventTierData> tiersData = [];
}

/// <summary>One step of the ladder, with a reward for all and one for those with a pass.</summary>
public sealed class ZenEventTierData
{
    public int tierIndex;
    public int levels;
    public string freeItemName = "";
    public int freeItemAmount;
    public string passItemName = "";
    public int passItemAmount;
    public bool claimedFree;
    public bool claimedPass;

    /// <summary>Levels of all tiers up to and with this one.</summary>
    public int maxProgressToUnlockNextTear;
}

/// <summary>The names are the server's.</summary>
public enum E_ZenEventRewardType { none, free, pass }
