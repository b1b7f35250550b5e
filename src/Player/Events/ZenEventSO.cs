using System.Globalization;
using Morvane.Base;
using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>The weekly zen event. New wins complete one tier after the other, and each tier has rewards.</summary>
public sealed partial class ZenEventSO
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

    /// <summary>Updates the event from the server.</summary>
    public void SetServerEventData(JsonData zenEvent)
    {
        var weekName = zenEvent["event_week"].Text;
        if (ParseWeek(weekName) is not { } week)
        {
            Log.Debug($"\"{weekName}\" is not a week");
            return;
        }
        var hasNewWeekBegun = SavedState.weekWithYear.Length > 0 && SavedState.weekWithYear != weekName;
        // The player can't have joined the new week yet.
        if (hasNewWeekBegun)
            SavedState.playerIsParticipating = false;
        SavedState.weekWithYear = weekName;
        SavedState.week = week;
        UpdateDates(zenEvent);
        CheckForRewardsFromOtherComputer(zenEvent["open_week"].Text);
        SaveZenEventData();
        StartTimer();
    }

    /// <summary>Calculates the dates of the event from the server's data, which contains seconds from now.</summary>
    private void UpdateDates(JsonData zenEvent)
    {
        double secondsUntilStart = zenEvent["event_starts"].Int;
        double secondsUntilEnd = zenEvent["event_ends"].Int;
        double lengthSeconds = zenEvent["event_length"].Int;
        var hasStarted = secondsUntilStart <= 0;
        SavedState.eventStarted = hasStarted;
        if (!hasStarted)
            SavedState.playerIsParticipating = false;
        // The server only sends the start of a future event.
        var startOffsetSeconds = hasStarted ? secondsUntilEnd - lengthSeconds : secondsUntilStart;
        var endOffsetSeconds = secondsUntilEnd != 0 ? secondsUntilEnd : secondsUntilStart + lengthSeconds;
        SavedState.startDate = LocalTime.Format(LocalTime.GetTimeFromNow(startOffsetSeconds));
        SavedState.endDate = LocalTime.Format(LocalTime.GetTimeFromNow(endOffsetSeconds));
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
            SavedState.eventStarted = false;
            SavedState.playerIsParticipating = false;
            SaveZenEventData();
            GameManager.TimerTicked.Remove(OnGameTimerTick);
            EventFinished.Raise();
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

    public IEnumerator<Wait> LoadZenEventData()
    {
        yield return Wait.For(_storedEvent.Load("[ZenEventSO][LoadZenEventData] Zen Event file is Null or Empty"));
        if (_storedEvent.WasFound)
            StartTimer();
    }

    public void SaveZenEventData() => _storedEvent.Save();
    public void Reset() => _storedEvent.Replace(new ZenEventData());
}
