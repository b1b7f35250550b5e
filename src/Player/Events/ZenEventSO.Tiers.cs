using System.Globalization;
using Morvane.Base;
using Morvane.Rules;

namespace Morvane.Player;

public sealed partial class ZenEventSO
{
    public List<ZenEventTierData> TiersData => Record.tiersData;

    /// <summary>Levels won for the event.</summary>
    public int CurrentEventProgress
    {
        get => Record.progress;
        set => Record.progress = value;
    }

    private int TotalLevels => TiersData.Count > 0 ? TiersData[^1].maxProgressToUnlockNextTear : 0;
    public bool PlayerCompletedAllTiers => TiersData.Count > 0 && CurrentEventProgress == TotalLevels;

    /// <summary>Takes the ladder with what is claimed and how far the player is.</summary>
    public void UpdateZenEventInfo(JsonData answer)
    {
        var claimed = answer["claimed"].Select(mark => ReadMark(mark.Text)).ToHashSet();
        Record.tiersData = [];
        var total = 0;
        foreach (var tier in answer["event"])
        {
            var index = TiersData.Count;
            total += tier["levels"].Int;
            TiersData.Add(new ZenEventTierData
            {
                tierIndex = index,
                levels = tier["levels"].Int,
                freeItemName = tier["free"]["item"].Text,
                freeItemAmount = tier["free"]["amount"].Int,
                passItemName = tier["pass"]["item"].Text,
                passItemAmount = tier["pass"]["amount"].Int,
                claimedFree = claimed.Contains((index, E_ZenEventRewardType.free)),
                claimedPass = claimed.Contains((index, E_ZenEventRewardType.pass)),
                maxProgressToUnlockNextTear = total,
            });
        }
        Record.progress = Math.Clamp(answer["progress"].Int, 0, Math.Max(total, 0));
        Record.hasZenPass = answer["pass"].Int == 1;
        SaveZenEventData();
    }

    /// <summary>"tier12_free" is the free reward of tier 12; what is no such mark names no reward.</summary>
    private static (int Tier, E_ZenEventRewardType Type) ReadMark(string mark)
    {
        if (mark.Split('_') is not [var place, var word, ..] || !Enum.TryParse(word, out E_ZenEventRewardType type))
            return default;
        var digits = place[(place.AsSpan().LastIndexOfAnyExceptInRange('0', '9') + 1)..];
        return int.TryParse(digits, CultureInfo.InvariantCulture, out var tier) ? (tier, type) : default;
    }

    public ZenEventTierData? GetTierData(int index)
    {
        if (index >= 0 && index < TiersData.Count)
            return TiersData[index];
        Log.Debug($"<color=red> There was an error getting tier index {index} Tierscount:{TiersData.Count} </color>");
        return null;
    }

    /// <summary>The highest tier whose levels are all won; none before the first.</summary>
    /// <param name="progress">-1 for the current one, here and below.</param>
    public ZenEventTierData? GetMaxReachedTierData(int progress = -1) =>
        TiersData.FindLast(tier => tier.maxProgressToUnlockNextTear <= Given(progress));

    /// <summary>The tier that is being played; the last once all are done.</summary>
    public ZenEventTierData? GetNextTierData(int progress = -1) =>
        TiersData.Find(tier => tier.maxProgressToUnlockNextTear > Given(progress)) ?? TiersData.LastOrDefault();

    /// <summary>Levels won inside the tier that is being played; 0 once all are done.</summary>
    public int GetLocalTierProgress(int progress = -1)
    {
        var won = Given(progress);
        return won >= TotalLevels ? 0 : won - (GetMaxReachedTierData(won)?.maxProgressToUnlockNextTear ?? 0);
    }

    private int Given(int progress) => progress == -1 ? CurrentEventProgress : progress;

    /// <summary>-1 before the first.</summary>
    public int GetMaxReachedTierWithCurrentProgress() => GetMaxReachedTierData()?.tierIndex ?? -1;

    /// <summary>Counts a won level, unless all tiers are done.</summary>
    public void IncreaseProgressAndCheckIfShouldClaimReward()
    {
        var before = GetMaxReachedTierWithCurrentProgress();
        Record.progress++;
        if (PlayerCompletedAllTiers)
            ObjectivesRegister.IncreaseZenEventsCompletedCounter();
        Record.playerMustClaimRewards |= GetMaxReachedTierWithCurrentProgress() > before;
        // Without a server nobody else remembers the level.
        SaveZenEventData();
    }

    /// <summary>Whether a reward is open to the player: its tier reached, its pass bought, and not taken yet.</summary>
    public bool CanClaim(ZenEventTierData tier, E_ZenEventRewardType type) =>
        CurrentEventProgress >= tier.maxProgressToUnlockNextTear
        && (type == E_ZenEventRewardType.free ? !tier.claimedFree : PlayerPurchasedZenPass && !tier.claimedPass);

    /// <summary>Rewards that wait for the player.</summary>
    public int OpenRewards => TiersData.Sum(tier => (CanClaim(tier, E_ZenEventRewardType.free) ? 1 : 0) + (CanClaim(tier, E_ZenEventRewardType.pass) ? 1 : 0));

    /// <summary>Keeps in mind whether rewards wait, and of which week. Only levels of that week count for the event.</summary>
    public void RememberOpenRewards()
    {
        Record.playerMustClaimRewards = OpenRewards > 0;
        if (!displayingAPastEvent)
            Record.completedWeekWithYear = CurrentWeekAndYear;
        SaveZenEventData();
    }

    /// <summary>Pays a reward once. The caller tells the server.</summary>
    public void ClaimReward(int tierIndex, E_ZenEventRewardType type)
    {
        if (GetTierData(tierIndex) is not { } tier || !CanClaim(tier, type))
            return;
        var free = type == E_ZenEventRewardType.free;
        if (free)
            tier.claimedFree = true;
        else
            tier.claimedPass = true;
        // The mark is written before the wallet, so that no reward is paid twice.
        SaveZenEventData();
        var (item, amount) = free ? (tier.freeItemName, tier.freeItemAmount) : (tier.passItemName, tier.passItemAmount);
        Inventory.Credit(RewardNames.FromAnswer(item), amount, "zen_even_claim_reward");
    }
}
