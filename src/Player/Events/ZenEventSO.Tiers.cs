using System.Globalization;
using Morvane.Base;
using Morvane.Rules;

namespace Morvane.Player;

public sealed partial class ZenEventSO
{
    public List<ZenEventTierData> TiersData => SavedState.tiersData;

    /// <summary>Number of levels won for the event.</summary>
    public int CurrentEventProgress
    {
        get => SavedState.progress;
        set => SavedState.progress = value;
    }

    private int TotalLevels => TiersData.Count > 0 ? TiersData[^1].maxProgressToUnlockNextTear : 0;
    public bool PlayerCompletedAllTiers => TiersData.Count > 0 && CurrentEventProgress == TotalLevels;

    /// <summary>Replaces the tiers, the claimed rewards and the player's progress with those from the server.</summary>
    public void UpdateZenEventInfo(JsonData response)
    {
        var claimedRewards = response["claimed"].Select(static reward => ParseClaimedReward(reward.Text)).ToHashSet();
        SavedState.tiersData = [];
        var totalLevels = 0;
        foreach (var row in response["event"])
        {
            var tier = ReadTier(row, index: TiersData.Count);
            totalLevels += tier.levels;
            tier.maxProgressToUnlockNextTear = totalLevels;
            tier.claimedFree = claimedRewards.Contains((tier.tierIndex, E_ZenEventRewardType.free));
            tier.claimedPass = claimedRewards.Contains((tier.tierIndex, E_ZenEventRewardType.pass));
            TiersData.Add(tier);
        }
        SavedState.progress = Math.Clamp(response["progress"].Int, 0, Math.Max(totalLevels, 0));
        SavedState.hasZenPass = response["pass"].Int == 1;
        SaveZenEventData();
    }

    private static ZenEventTierData ReadTier(JsonData row, int index) => new()
    {
        tierIndex = index,
        levels = row["levels"].Int,
        freeItemName = row["free"]["item"].Text,
        freeItemAmount = row["free"]["amount"].Int,
        passItemName = row["pass"]["item"].Text,
        passItemAmount = row["pass"]["amount"].Int,
    };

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

    public ZenEventTierData? GetTierData(int index)
    {
        if (index >= 0 && index < TiersData.Count)
            return TiersData[index];
        Log.Debug($"There is no tier {index}, only {TiersData.Count}");
        return null;
    }

    /// <summary>Returns the highest completed tier; null if there is none.</summary>
    /// <param name="progress">Number of won levels; -1 to use the player's current progress.</param>
    public ZenEventTierData? GetMaxReachedTierData(int progress = -1) =>
        TiersData.FindLast(tier => tier.maxProgressToUnlockNextTear <= GetCurrentProgressIfUnset(progress));

    /// <summary>Returns the first tier that isn't completed, or the last tier if all are completed.</summary>
    /// <param name="progress">Number of won levels; -1 to use the player's current progress.</param>
    public ZenEventTierData? GetNextTierData(int progress = -1) =>
        TiersData.Find(tier => tier.maxProgressToUnlockNextTear > GetCurrentProgressIfUnset(progress)) ?? TiersData.LastOrDefault();

    /// <summary>Returns the number of levels won in the current tier; 0 once all tiers are completed.</summary>
    /// <param name="progress">Number of won levels; -1 to use the player's current progress.</param>
    public int GetLocalTierProgress(int progress = -1)
    {
        var wonLevels = GetCurrentProgressIfUnset(progress);
        if (wonLevels >= TotalLevels)
            return 0;
        var levelsOfReachedTiers = GetMaxReachedTierData(wonLevels)?.maxProgressToUnlockNextTear ?? 0;
        return wonLevels - levelsOfReachedTiers;
    }

    private int GetCurrentProgressIfUnset(int progress) => progress == -1 ? CurrentEventProgress : progress;

    /// <summary>Returns the index of the highest completed tier; -1 if there is none.</summary>
    public int GetMaxReachedTierWithCurrentProgress() => GetMaxReachedTierData()?.tierIndex ?? -1;

    /// <summary>
    /// Counts a won level for the event. Must not be called once all tiers are completed, otherwise <see cref="PlayerCompletedAllTiers"/> becomes
    /// false.
    /// </summary>
    public void IncreaseProgressAndCheckIfShouldClaimReward()
    {
        var previousTier = GetMaxReachedTierWithCurrentProgress();
        SavedState.progress++;
        if (PlayerCompletedAllTiers)
            ObjectivesRegistry.IncreaseZenEventsCompletedCounter();
        if (GetMaxReachedTierWithCurrentProgress() > previousTier)
            SavedState.playerMustClaimRewards = true;
        // Save now: if the player is offline, the progress isn't stored anywhere else.
        SaveZenEventData();
    }

    /// <summary>Whether the player can claim a reward now. Rewards of type <c>pass</c> also require the zen pass.</summary>
    public bool CanClaim(ZenEventTierData tier, E_ZenEventRewardType type)
    {
        var isTierReached = CurrentEventProgress >= tier.maxProgressToUnlockNextTear;
        if (type == E_ZenEventRewardType.free)
            return isTierReached && !tier.claimedFree;
        return isTierReached && !tier.claimedPass && PlayerPurchasedZenPass;
    }

    /// <summary>Number of rewards that the player can claim now.</summary>
    public int ClaimableRewardCount => CountClaimableRewards(E_ZenEventRewardType.free) + CountClaimableRewards(E_ZenEventRewardType.pass);

    private int CountClaimableRewards(E_ZenEventRewardType type) => TiersData.Count(tier => CanClaim(tier, type));

    /// <summary>
    /// Saves whether there are rewards to claim, and for which week. The game only reports a won level for the event if the saved week is the
    /// current one.
    /// </summary>
    public void UpdatePendingRewards()
    {
        SavedState.playerMustClaimRewards = ClaimableRewardCount > 0;
        if (!displayingAPastEvent)
            SavedState.completedWeekWithYear = CurrentWeekAndYear;
        SaveZenEventData();
    }

    /// <summary>Credits a reward if it wasn't claimed before. The caller has to report this to the server.</summary>
    public void ClaimReward(int tierIndex, E_ZenEventRewardType type)
    {
        if (GetTierData(tierIndex) is not { } tier || !CanClaim(tier, type))
            return;
        string item;
        int amount;
        if (type == E_ZenEventRewardType.free)
        {
            tier.claimedFree = true;
            item = tier.freeItemName;
            amount = tier.freeItemAmount;
        }
        else
        {
            tier.claimedPass = true;
            item = tier.passItemName;
            amount = tier.passItemAmount;
        }
        // Save the claim before crediting the reward, otherwise the reward could be credited twice.
        SaveZenEventData();
        Inventory.AddReward(RewardNames.ParseNameInResponse(item), amount, "zen_even_claim_reward");
    }
}
