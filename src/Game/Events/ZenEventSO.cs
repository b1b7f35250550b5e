using System.Globalization;
using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Game;

/// <summary>The event of the week: levels won for the first time climb a ladder of rewards.</summary>
public sealed partial class ZenEventSO
{
    public const string ZEN_EVENT_FILENAME = "zen_event_data.qdrz";
    public const int LEVEL_TO_UNLOCK_EVENT = 80;

    /// <summary>The screen shows an earlier week, whose rewards still wait.</summary>
    public bool displayingAPastEvent;

    private ZenEventData _data = new();

    public ZenEventSO() => (EventStarted, EventTimerTick, ZenPassPurchased, EventFinished) = (null, null, null, null);

    public static event Action? EventStarted;
    public static event Action? EventTimerTick;
    public static event Action? ZenPassPurchased;
    public static event Action? EventFinished;

    public bool PlayerUnlockedEvent => DataManager.Instance.Progress.LastAvailableLevel >= LEVEL_TO_UNLOCK_EVENT;
    public DateTime EventStartDate => LocalTime.Read(_data.startDate);
    public DateTime EventEndDate => LocalTime.Read(_data.endDate);
    public bool IsActive => EventStartDate <= LocalTime.Now && EventEndDate > LocalTime.Now;
    public bool EventShouldBeDisplayed => PlayerUnlockedEvent && (IsActive || HasPendingRewards);

    /// <summary>Whole seconds; -1 once the end has passed.</summary>
    public int EventEndTimeLeft { get; private set; }

    public bool PlayerIsParticipating
    {
        get => _data.playerIsParticipating;
        set
        {
            _data.playerIsParticipating = value;
            SaveZenEventData();
        }
    }

    public bool HasPendingRewards
    {
        get => _data.playerMustClaimRewards;
        set
        {
            _data.playerMustClaimRewards = value;
            SaveZenEventData();
        }
    }

    public bool PlayerPurchasedZenPass => _data.hasZenPass;
    public int CurrentWeek => _data.week;
    public string CurrentWeekAndYear => _data.weekWithYear;

    public string CompletedWeekAndYear
    {
        get => _data.completedWeekWithYear;
        set
        {
            _data.completedWeekWithYear = value;
            SaveZenEventData();
        }
    }

    /// <summary>-1 if there is none.</summary>
    public int CompletedWeek => WeekOf(_data.completedWeekWithYear) ?? -1;

    /// <summary>The number after the point; none without a point.</summary>
    private static int? WeekOf(string weekWithYear) => weekWithYear.Split('.') is [_, var week, ..]
        ? int.TryParse(week, CultureInfo.InvariantCulture, out var number) ? number : 0
        : null;

    /// <summary>Takes the dates of the week; the server tells them in seconds from now.</summary>
    public void SetServerEventData(Data zenEvent)
    {
        var name = zenEvent["event_week"].Text;
        if (WeekOf(name) is not { } week)
        {
            Log.Debug($"[ZenEventSO][SetServerEventData] Exception \"{name}\" is no week");
            return;
        }
        (_data.weekWithYear, _data.week) = (name, week);
        var (starts, ends, length) = (zenEvent["event_starts"].Int, zenEvent["event_ends"].Int, zenEvent["event_length"].Int);
        _data.eventStarted = starts <= 0;
        if (starts > 0)
            _data.playerIsParticipating = false;
        _data.startDate = LocalTime.Write(LocalTime.In(starts > 0 ? starts : (double)ends - length));
        _data.endDate = LocalTime.Write(LocalTime.In(ends != 0 ? ends : (double)starts + length));
        SaveZenEventData();
        StartTimer();
    }

    public void PurchaseZenPass()
    {
        _data.hasZenPass = true;
        SaveZenEventData();
        ZenPassPurchased?.Invoke();
    }

    public void StartTimer()
    {
        GameManager.TimerTicked -= OnGameTimerTick;
        GameManager.TimerTicked += OnGameTimerTick;
    }

    public void OnGameTimerTick()
    {
        EventEndTimeLeft = Math.Max(LocalTime.SecondsUntil(EventEndDate), -1);
        if (_data.eventStarted && EventEndDate <= LocalTime.Now)
        {
            (_data.eventStarted, _data.playerIsParticipating) = (false, false);
            SaveZenEventData();
            GameManager.TimerTicked -= OnGameTimerTick;
            EventFinished?.Invoke();
            return;
        }
        if (!_data.eventStarted && EventStartDate <= LocalTime.Now)
        {
            _data.eventStarted = true;
            EventStarted?.Invoke();
            SaveZenEventData();
        }
        EventTimerTick?.Invoke();
    }

    public IEnumerator<Wait> LoadZenEventData()
    {
        var text = SaveLoadManager.LoadFile(ZEN_EVENT_FILENAME, "Data");
        yield return Wait.Frame;
        if (Json.TryRead<ZenEventData>(text, out var saved))
        {
            _data = saved;
            StartTimer();
            yield break;
        }
        Log.Debug("[ZenEventSO][LoadZenEventData] Zen Event file is Null or Empty");
        Reset();
        SaveZenEventData();
    }

    public void SaveZenEventData() => SaveLoadManager.SaveFile(Json.Write(_data), ZEN_EVENT_FILENAME, "Data");
    public void DeleteAllData() => SaveLoadManager.DeleteFile(ZEN_EVENT_FILENAME, "Data");
    public void Reset() => _data = new ZenEventData();
}
