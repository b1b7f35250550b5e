using System.Globalization;
using Morvane.Base;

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

    /// <summary>Number of levels needed to complete all tiers.</summary>
    public int TotalLevels => tiersData.Count > 0 ? tiersData[^1].maxProgressToUnlockNextTear : 0;

    /// <summary>Calculates the dates of the event from the server's data, which contains seconds from now.</summary>
    public void ReadDates(JsonData zenEvent)
    {
        double secondsUntilStart = zenEvent["event_starts"].Int;
        double secondsUntilEnd = zenEvent["event_ends"].Int;
        double lengthSeconds = zenEvent["event_length"].Int;
        eventStarted = secondsUntilStart <= 0;
        // The server only sends the start if it is in the future. Otherwise, calculate the start from the end.
        var startOffsetSeconds = eventStarted ? secondsUntilEnd - lengthSeconds : secondsUntilStart;
        var endOffsetSeconds = secondsUntilEnd != 0 ? secondsUntilEnd : secondsUntilStart + lengthSeconds;
        startDate = LocalTime.Format(LocalTime.GetTimeFromNow(startOffsetSeconds));
        endDate = LocalTime.Format(LocalTime.GetTimeFromNow(endOffsetSeconds));
    }

    /// <summary>Replaces the tiers, the claimed rewards and the player's progress with those from the server.</summary>
    public void ReadTiers(JsonData response)
    {
        var claimedRewards = response["claimed"].Select(static reward => ParseClaimedReward(reward.Text)).ToHashSet();
        tiersData = [];
        var totalLevels = 0;
        foreach (var row in response["event"])
        {
            var index = tiersData.Count;
            totalLevels += row["levels"].Int;
            tiersData.Add(new ZenEventTierData
            {
                tierIndex = index,
                levels = row["levels"].Int,
                freeItemName = row["free"]["item"].Text,
                freeItemAmount = row["free"]["amount"].Int,
                passItemName = row["pass"]["item"].Text,
                passItemAmount = row["pass"]["amount"].Int,
                claimedFree = claimedRewards.Contains((index, E_ZenEventRewardType.free)),
                claimedPass = claimedRewards.Contains((index, E_ZenEventRewardType.pass)),
                maxProgressToUnlockNextTear = totalLevels,
            });
        }
        progress = Math.Clamp(response["progress"].Int, 0, Math.Max(totalLevels, 0));
    }

    /// <summary>
    /// Parses the server's name for a claimed reward, e.g. "tier12_free" for the free reward of tier 12. The type is <c>none</c> if the name is invalid.
    /// </summary>
    private static (int Tier, E_ZenEventRewardType Type) ParseClaimedReward(string claimedReward)
    {
        if (claimedReward.Split('_') is not [var tierName, var typeName, ..])
            return default;
        if (!Enum.TryParse(typeName, out E_ZenEventRewardType type))
            return default;
        var digitsStart = tierName.AsSpan().LastIndexOfAnyExceptInRange('0', '9') + 1;
        return int.TryParse(tierName[digitsStart..], CultureInfo.InvariantCulture, out var tier) ? (tier, type) : default;
    }

    /// <summary>Returns the highest tier that is completed with this number of won levels; null if there is none.</summary>
    public ZenEventTierData? FindReachedTier(int wonLevels) => tiersData.FindLast(tier => tier.maxProgressToUnlockNextTear <= wonLevels);

    /// <summary>Returns the first tier that isn't completed with this number of won levels, or the last tier if all are completed.</summary>
    public ZenEventTierData? FindNextTier(int wonLevels) =>
        tiersData.Find(tier => tier.maxProgressToUnlockNextTear > wonLevels) ?? tiersData.LastOrDefault();

    /// <summary>Returns how many of the won levels count for the next tier; 0 once all tiers are completed.</summary>
    public int GetLevelsInNextTier(int wonLevels)
    {
        if (wonLevels >= TotalLevels)
            return 0;
        var levelsOfReachedTiers = FindReachedTier(wonLevels)?.maxProgressToUnlockNextTear ?? 0;
        return wonLevels - levelsOfReachedTiers;
    }

    /// <summary>Whether the player can claim a reward now. Rewards of type <c>pass</c> also require the zen pass.</summary>
    public bool CanClaim(ZenEventTierData tier, E_ZenEventRewardType type)
    {
        var isTierReached = progress >= tier.maxProgressToUnlockNextTear;
        if (type == E_ZenEventRewardType.free)
            return isTierReached && !tier.claimedFree;
        return isTierReached && !tier.claimedPass && hasZenPass;
    }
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

    /// <returns>The server's name for the claimed reward, and its amount.</returns>
    public (string Item, int Amount) MarkAsClaimed(E_ZenEventRewardType type)
    {
        if (type == E_ZenEventRewardType.free)
        {
            claimedFree = true;
            return (freeItemName, freeItemAmount);
        }
        claimedPass = true;
        return (passItemName, passItemAmount);
    }
}

/// <summary>The names are sent to the server, so they must not change.</summary>
public enum E_ZenEventRewardType { none, free, pass }
