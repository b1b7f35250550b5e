using System.Globalization;
using Morvane.Base;
using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>The weekly zen event. New wins complete one tier after the other, and each tier has rewards.</summary>
public sealed class ZenEventSO
{
    public const string ZEN_EVENT_FILENAME = "zen_event_data.qdrz";
    public const int LEVEL_TO_UNLOCK_EVENT = UnlockLevels.ZenEvent;

    /// <summary>Whether the event screen shows an earlier week whose rewards are still pending.</summary>
    public bool displayingAPastEvent;

    private readonly StoredRecord<ZenEventData> _storedEvent = new(ZEN_EVENT_FILENAME);

    public static Signal EventStarted { get; } = new();
    public static Signal EventTimerTick { get; } = new();
    public static Signal ZenPassPurchased { get; } = new();
    public static Signal EventFinished { get; } = new();

    private ZenEventData SavedState => _storedEvent.Record;

    public bool PlayerUnlockedEvent => Progress.LastAvailableLevel >= LEVEL_TO_UNLOCK_EVENT;
    public DateTime EventStartDate => LocalTime.Parse(SavedState.startDate);
    public DateTime EventEndDate => LocalTime.Parse(SavedState.endDate);
    public bool IsActive => EventStartDate <= LocalTime.Now && EventEndDate > LocalTime.Now;

    /// <summary>Whether the event screen shows the current week, and this week isn't over.</summary>
    internal bool IsDisplayedWeekRunning => IsActive && !displayingAPastEvent;

    public bool EventShouldBeDisplayed => PlayerUnlockedEvent && (IsActive || HasPendingRewards);

    /// <summary>Whole seconds until the event ends; -1 if it has ended.</summary>
    public int EventEndTimeLeft { get; private set; }

    public bool PlayerIsParticipating
    {
        get => SavedState.playerIsParticipating;
        set
        {
            SavedState.playerIsParticipating = value;
            SaveZenEventData();
        }
    }

    public bool HasPendingRewards
    {
        get => SavedState.playerMustClaimRewards;
        set
        {
            SavedState.playerMustClaimRewards = value;
            SaveZenEventData();
        }
    }

    /// <summary>
    /// Whether the event can be shown while offline. False if the pending rewards were won on another computer, as their data isn't stored on this one.
    /// </summary>
    public bool CanBeShownOffline => PlayerIsParticipating || HasPendingRewards && TiersData.Count > 0;

    public bool PlayerPurchasedZenPass => SavedState.hasZenPass;
    public int CurrentWeek => SavedState.week;
    public string CurrentWeekAndYear => SavedState.weekWithYear;

    public string CompletedWeekAndYear
    {
        get => SavedState.completedWeekWithYear;
        set
        {
            SavedState.completedWeekWithYear = value;
            SaveZenEventData();
        }
    }

    /// <summary>Number of the week in <see cref="CompletedWeekAndYear"/>; -1 if there is none.</summary>
    public int CompletedWeek => ParseWeek(SavedState.completedWeekWithYear) ?? -1;

    /// <summary>Returns the number after the point, e.g. 51 for "2026.51". Null if there is no point.</summary>
    private static int? ParseWeek(string weekWithYear)
    {
        var parts = weekWithYear.Split('.');
        if (parts.Length < 2)
            return null;
        return int.TryParse(parts[1], CultureInfo.InvariantCulture, out var week) ? week : 0;
    }

    public List<ZenEventTierData> TiersData => SavedState.tiersData;

    /// <summary>Number of levels won for the event.</summary>
    public int CurrentEventProgress
    {
        get => SavedState.progress;
        set => SavedState.progress = value;
    }

    public bool PlayerCompletedAllTiers => TiersData.Count > 0 && CurrentEventProgress == SavedState.TotalLevels;

    /// <summary>Number of rewards that the player can claim now.</summary>
    public int ClaimableRewardCount => CountClaimableRewards(E_ZenEventRewardType.free) + CountClaimableRewards(E_ZenEventRewardType.pass);

    private int CountClaimableRewards(E_ZenEventRewardType type) => TiersData.Count(tier => CanClaim(tier, type));

    /// <summary>Updates the week and its dates from the server.</summary>
    public void SetServerEventData(JsonData zenEvent)
    {
        var weekName = zenEvent["event_week"].Text;
        if (ParseWeek(weekName) is not { } week)
        {
            Log.Debug($"\"{weekName}\" is not a week");
            return;
        }
        var hasNewWeekBegun = SavedState.weekWithYear.Length > 0 && SavedState.weekWithYear != weekName;
        if (hasNewWeekBegun)
            LeaveOldWeek();
        SavedState.weekWithYear = weekName;
        SavedState.week = week;
        SavedState.ReadDates(zenEvent);
        if (!SavedState.eventStarted)
            SavedState.playerIsParticipating = false;
        CheckForRewardsFromOtherComputer(zenEvent["open_week"].Text);
        SaveZenEventData();
        StartTimer();
    }

    private void LeaveOldWeek()
    {
        // The event screen may stay open, so that the player can claim the rewards of the old week.
        displayingAPastEvent = true;
        // The player can't have joined the new week yet.
        SavedState.playerIsParticipating = false;
        // After a stay in the background, the next week can arrive before the timer has ticked. The screens of the old week would then stay open.
        if (SavedState.eventStarted)
            FinishEvent();
    }

    /// <param name="openWeek">Latest week with rewards that the player hasn't claimed yet, according to the server. Empty if there is none.</param>
    private void CheckForRewardsFromOtherComputer(string openWeek)
    {
        var isWeekUnknown = openWeek.Length > 0 && openWeek != SavedState.completedWeekWithYear;
        if (isWeekUnknown && !SavedState.playerIsParticipating && !SavedState.playerMustClaimRewards)
        {
            SavedState.completedWeekWithYear = openWeek;
            SavedState.playerMustClaimRewards = true;
        }
    }

    /// <summary>Updates the tiers, the player's progress and the zen pass from the server.</summary>
    public void UpdateZenEventInfo(JsonData response)
    {
        SavedState.ReadTiers(response);
        SavedState.hasZenPass = response["pass"].Int == 1;
        SaveZenEventData();
    }

    public ZenEventTierData? GetTierData(int index)
    {
        if (index >= 0 && index < TiersData.Count)
            return TiersData[index];
        Log.Debug($"There is no tier {index}, only {TiersData.Count}");
        return null;
    }

    // In the following methods, the parameter "progress" is a number of won levels. -1 stands for the player's current progress.

    /// <summary>Returns the highest completed tier; null if there is none.</summary>
    public ZenEventTierData? GetMaxReachedTierData(int progress = -1) => SavedState.FindReachedTier(ReplaceUnset(progress));

    /// <summary>Returns the first tier that isn't completed, or the last tier if all are completed.</summary>
    public ZenEventTierData? GetNextTierData(int progress = -1) => SavedState.FindNextTier(ReplaceUnset(progress));

    /// <summary>Returns the number of levels won in the next tier; 0 once all tiers are completed.</summary>
    public int GetLocalTierProgress(int progress = -1) => SavedState.GetLevelsInNextTier(ReplaceUnset(progress));

    private int ReplaceUnset(int progress) => progress == -1 ? CurrentEventProgress : progress;

    /// <summary>Returns the index of the highest completed tier; -1 if there is none.</summary>
    public int GetMaxReachedTierWithCurrentProgress() => GetHighestReachedTier(CurrentEventProgress);

    /// <summary>Returns the index of the highest tier that is completed with this number of won levels; -1 if there is none.</summary>
    internal int GetHighestReachedTier(int wonLevels) => SavedState.FindReachedTier(wonLevels)?.tierIndex ?? -1;

    /// <summary>Returns how much of the next tier is completed with this number of won levels, from 0 to 1.</summary>
    internal float GetProgressToNextTier(int wonLevels)
    {
        var nextTier = SavedState.FindNextTier(wonLevels);
        return nextTier is { levels: > 0 } ? SavedState.GetLevelsInNextTier(wonLevels) / (float)nextTier.levels : 0;
    }

    /// <summary>Counts a won level for the event. Does nothing once all tiers are completed.</summary>
    public void IncreaseProgressAndCheckIfShouldClaimReward()
    {
        if (PlayerCompletedAllTiers)
            return;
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
    public bool CanClaim(ZenEventTierData tier, E_ZenEventRewardType type) => SavedState.CanClaim(tier, type);

    /// <summary>
    /// Saves whether there are rewards to claim. Also saves the current week, unless the event screen shows an earlier one. The game only reports a won
    /// level for the event if the saved week is the current one.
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
        var (item, amount) = tier.MarkAsClaimed(type);
        // Save the claim before crediting the reward, otherwise the reward could be credited twice.
        SaveZenEventData();
        Inventory.AddReward(RewardNames.ParseNameInResponse(item), amount, "zen_even_claim_reward");
    }

    /// <summary>
    /// Called when the server has granted a zen pass. The event's screens aren't updated until the player has closed the thank-you dialog, which calls
    /// <see cref="PurchaseZenPass"/>.
    /// </summary>
    /// <param name="week">The week for which the pass was bought. Its rewards can still be claimed after the end of that week.</param>
    public void ActivateZenPass(string week)
    {
        var isCurrentWeek = week == CurrentWeekAndYear && IsActive;
        if (week.Length > 0 && !isCurrentWeek)
        {
            SavedState.completedWeekWithYear = week;
            SavedState.playerMustClaimRewards = true;
        }
        SavedState.hasZenPass = true;
        // The pass also has rewards for tiers that the player has already reached. Save this now, as the week may end before the player sees them.
        if (isCurrentWeek && ClaimableRewardCount > 0)
            SavedState.playerMustClaimRewards = true;
        SaveZenEventData();
    }

    /// <summary>
    /// Saves that the player owns the zen pass, and updates the event's screens. Called when the thank-you dialog for the pass was closed, or replaced by
    /// another message.
    /// </summary>
    public void PurchaseZenPass()
    {
        SavedState.hasZenPass = true;
        SaveZenEventData();
        ZenPassPurchased.Raise();
    }

    public void StartTimer() => GameManager.TimerTicked.Add(OnGameTimerTick);

    public void OnGameTimerTick()
    {
        EventEndTimeLeft = Math.Max(LocalTime.GetSecondsUntil(EventEndDate), -1);
        if (SavedState.eventStarted && EventEndDate <= LocalTime.Now)
        {
            FinishEvent();
            return;
        }
        if (!SavedState.eventStarted && EventStartDate <= LocalTime.Now)
        {
            SavedState.eventStarted = true;
            SaveZenEventData();
            EventStarted.Raise();
        }
        EventTimerTick.Raise();
    }

    private void FinishEvent()
    {
        SavedState.eventStarted = false;
        SavedState.playerIsParticipating = false;
        SaveZenEventData();
        GameManager.TimerTicked.Remove(OnGameTimerTick);
        EventFinished.Raise();
    }

    public IEnumerator<Wait> LoadZenEventData()
    {
        yield return Wait.For(_storedEvent.Load("[ZenEventSO][LoadZenEventData] Zen Event file is Null or Empty"));
        if (_storedEvent.WasFound)
            StartTimer();
    }

    public void SaveZenEventData() => _storedEvent.Save();
    public void Reset() => _storedEvent.Replace(new ZenEventData());
}
