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

    private readonly StoredRecord<ZenEventData> _file = new(ZEN_EVENT_FILENAME);

    public static Signal EventStarted { get; } = new();
    public static Signal EventTimerTick { get; } = new();
    public static Signal ZenPassPurchased { get; } = new();
    public static Signal EventFinished { get; } = new();

    private ZenEventData Record => _file.Record;

    public bool PlayerUnlockedEvent => Progress.LastAvailableLevel >= LEVEL_TO_UNLOCK_EVENT;
    public DateTime EventStartDate => LocalTime.Parse(Record.startDate);
    public DateTime EventEndDate => LocalTime.Parse(Record.endDate);
    public bool IsActive => EventStartDate <= LocalTime.Now && EventEndDate > LocalTime.Now;
    public bool EventShouldBeDisplayed => PlayerUnlockedEvent && (IsActive || HasPendingRewards);

    /// <summary>Whole seconds until the event ends; -1 if it has ended.</summary>
    public int EventEndTimeLeft { get; private set; }

    public bool PlayerIsParticipating
    {
        get => Record.playerIsParticipating;
        set
        {
            Record.playerIsParticipating = value;
            SaveZenEventData();
        }
    }

    public bool HasPendingRewards
    {
        get => Record.playerMustClaimRewards;
        set
        {
            Record.playerMustClaimRewards = value;
            SaveZenEventData();
        }
    }

    /// <summary>
    /// Whether the event can be shown while offline. False if rewards were only won on another computer, as this game doesn't have their data.
    /// </summary>
    public bool CanBeShownOffline => PlayerIsParticipating || HasPendingRewards && TiersData.Count > 0;

    public bool PlayerPurchasedZenPass => Record.hasZenPass;
    public int CurrentWeek => Record.week;
    public string CurrentWeekAndYear => Record.weekWithYear;

    public string CompletedWeekAndYear
    {
        get => Record.completedWeekWithYear;
        set
        {
            Record.completedWeekWithYear = value;
            SaveZenEventData();
        }
    }

    /// <summary>Number of the week in <see cref="CompletedWeekAndYear"/>; -1 if there is none.</summary>
    public int CompletedWeek => ParseWeek(Record.completedWeekWithYear) ?? -1;

    /// <summary>Returns the number after the point, e.g. 51 for "2026.51". Null if there is no point.</summary>
    private static int? ParseWeek(string weekWithYear) => weekWithYear.Split('.') is [_, var week, ..]
        ? int.TryParse(week, CultureInfo.InvariantCulture, out var number) ? number : 0
        : null;

    /// <summary>Updates the event from the server, which sends dates as seconds from now.</summary>
    public void SetServerEventData(JsonData zenEvent)
    {
        var name = zenEvent["event_week"].Text;
        if (ParseWeek(name) is not { } week)
        {
            Log.Debug($"\"{name}\" is not a week");
            return;
        }
        // A new week has begun, so the player can't have joined it yet.
        if (Record.weekWithYear.Length > 0 && Record.weekWithYear != name)
            Record.playerIsParticipating = false;
        (Record.weekWithYear, Record.week) = (name, week);
        var (starts, ends, length) = (zenEvent["event_starts"].Int, zenEvent["event_ends"].Int, zenEvent["event_length"].Int);
        Record.eventStarted = starts <= 0;
        if (starts > 0)
            Record.playerIsParticipating = false;
        Record.startDate = LocalTime.Format(LocalTime.FromNow(starts > 0 ? starts : (double)ends - length));
        Record.endDate = LocalTime.Format(LocalTime.FromNow(ends != 0 ? ends : (double)starts + length));
        // The player has won rewards on another computer, but hasn't claimed them yet.
        if (zenEvent["open_week"].Text is { Length: > 0 } open && open != Record.completedWeekWithYear
            && Record is { playerIsParticipating: false, playerMustClaimRewards: false })
            (Record.completedWeekWithYear, Record.playerMustClaimRewards) = (open, true);
        SaveZenEventData();
        StartTimer();
    }

    /// <summary>
    /// Called when the server has granted a zen pass. The event's screens aren't updated until the player has closed the thank-you dialog, which calls
    /// <see cref="PurchaseZenPass"/>.
    /// </summary>
    /// <param name="week">The week for which the pass was bought. Its rewards can still be claimed after the end of that week.</param>
    public void ActivateZenPass(string week)
    {
        if (week.Length > 0 && (week != CurrentWeekAndYear || !IsActive))
            (Record.completedWeekWithYear, Record.playerMustClaimRewards) = (week, true);
        Record.hasZenPass = true;
        SaveZenEventData();
    }

    /// <summary>Called when the player has closed the thank-you dialog for a zen pass. Makes the event's screens show the pass.</summary>
    public void PurchaseZenPass()
    {
        Record.hasZenPass = true;
        SaveZenEventData();
        ZenPassPurchased.Raise();
    }

    public void StartTimer() => GameManager.TimerTicked.Add(OnGameTimerTick);

    public void OnGameTimerTick()
    {
        EventEndTimeLeft = Math.Max(LocalTime.SecondsUntil(EventEndDate), -1);
        if (Record.eventStarted && EventEndDate <= LocalTime.Now)
        {
            (Record.eventStarted, Record.playerIsParticipating) = (false, false);
            SaveZenEventData();
            GameManager.TimerTicked.Remove(OnGameTimerTick);
            EventFinished.Raise();
            return;
        }
        if (!Record.eventStarted && EventStartDate <= LocalTime.Now)
        {
            Record.eventStarted = true;
            SaveZenEventData();
            EventStarted.Raise();
        }
        EventTimerTick.Raise();
    }

    public IEnumerator<Wait> LoadZenEventData()
    {
        yield return Wait.For(_file.Load("[ZenEventSO][LoadZenEventData] Zen Event file is Null or Empty"));
        if (_file.WasFound)
            StartTimer();
    }

    public void SaveZenEventData() => _file.Save();
    public void Reset() => _file.Replace(new ZenEventData());
}
