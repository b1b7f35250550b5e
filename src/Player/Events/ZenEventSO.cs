using System.Globalization;
using Morvane.Base;
using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>The event of the week: levels won for the first time climb a ladder of rewards.</summary>
public sealed partial class ZenEventSO
{
    public const string ZEN_EVENT_FILENAME = "zen_event_data.qdrz";
    public const int LEVEL_TO_UNLOCK_EVENT = FirstLevels.ZenEvent;

    /// <summary>The screen shows an earlier week, whose rewards still wait.</summary>
    public bool displayingAPastEvent;

    private readonly StoredRecord<ZenEventData> _file = new(ZEN_EVENT_FILENAME);

    public static Signal EventStarted { get; } = new();
    public static Signal EventTimerTick { get; } = new();
    public static Signal ZenPassPurchased { get; } = new();
    public static Signal EventFinished { get; } = new();

    private ZenEventData Record => _file.Record;

    public bool PlayerUnlockedEvent => Progress.LastAvailableLevel >= LEVEL_TO_UNLOCK_EVENT;
    public DateTime EventStartDate => LocalTime.Read(Record.startDate);
    public DateTime EventEndDate => LocalTime.Read(Record.endDate);
    public bool IsActive => EventStartDate <= LocalTime.Now && EventEndDate > LocalTime.Now;
    public bool EventShouldBeDisplayed => PlayerUnlockedEvent && (IsActive || HasPendingRewards);

    /// <summary>Whole seconds; -1 once the end has passed.</summary>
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

    /// <summary>Also without a server. Only that one knows the ladder of rewards that were won on another computer.</summary>
    public bool CanBeShown => PlayerIsParticipating || HasPendingRewards && TiersData.Count > 0;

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

    /// <summary>-1 if there is none.</summary>
    public int CompletedWeek => WeekOf(Record.completedWeekWithYear) ?? -1;

    /// <summary>The number after the point; none without a point.</summary>
    private static int? WeekOf(string weekWithYear) => weekWithYear.Split('.') is [_, var week, ..]
        ? int.TryParse(week, CultureInfo.InvariantCulture, out var number) ? number : 0
        : null;

    /// <summary>Takes the dates of the week; the server tells them in seconds from now.</summary>
    public void SetServerEventData(JsonData zenEvent)
    {
        var name = zenEvent["event_week"].Text;
        if (WeekOf(name) is not { } week)
        {
            Log.Debug($"Exception \"{name}\" is no week");
            return;
        }
        // Nobody has joined a week that has only just begun.
        if (Record.weekWithYear.Length > 0 && Record.weekWithYear != name)
            Record.playerIsParticipating = false;
        (Record.weekWithYear, Record.week) = (name, week);
        var (starts, ends, length) = (zenEvent["event_starts"].Int, zenEvent["event_ends"].Int, zenEvent["event_length"].Int);
        Record.eventStarted = starts <= 0;
        if (starts > 0)
            Record.playerIsParticipating = false;
        Record.startDate = LocalTime.Write(LocalTime.In(starts > 0 ? starts : (double)ends - length));
        Record.endDate = LocalTime.Write(LocalTime.In(ends != 0 ? ends : (double)starts + length));
        // Won on another computer: here nobody has seen that week's ladder.
        if (zenEvent["open_week"].Text is { Length: > 0 } open && open != Record.completedWeekWithYear
            && Record is { playerIsParticipating: false, playerMustClaimRewards: false })
            (Record.completedWeekWithYear, Record.playerMustClaimRewards) = (open, true);
        SaveZenEventData();
        StartTimer();
    }

    /// <summary>The pass has been paid for. Whoever shows the ladder hears of it when the player has been thanked.</summary>
    /// <param name="week">The one for which it was bought. When it is over, its rewards wait.</param>
    public void TakeZenPass(string week)
    {
        if (week.Length > 0 && (week != CurrentWeekAndYear || !IsActive))
            (Record.completedWeekWithYear, Record.playerMustClaimRewards) = (week, true);
        Record.hasZenPass = true;
        SaveZenEventData();
    }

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
