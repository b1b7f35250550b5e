using Morvane.Engine;

namespace Morvane.Player;

/// <summary>
/// Counts the objectives' week down, and writes their file at most once a frame. Lives as long as the program: objectives change
/// from the first loading on.
/// </summary>
public sealed class WeeklyObjectivesManager : Behaviour, ILateUpdate, IAppEvents
{
    /// <summary>Seconds left of the week, as the ticks count them.</summary>
    public int currrentWeekTimeLeft;

    private bool _saveObjectives;

    public static WeeklyObjectivesManager Instance { get; private set; } = null!;

    /// <summary>In seconds.</summary>
    public static int WeekLength => GameManager.Instance.InDevelopment ? 3600 : 604800;

    public static Signal WeekHasEnded { get; } = new();

    /// <summary>A second has passed in which the week went on.</summary>
    public static Signal TimerTicked { get; } = new();

    protected override void OnCreated() => Instance = this;

    protected override void OnDestroyed() => StopTimer();

    public void StartTimer()
    {
        currrentWeekTimeLeft = Objectives.CurrentWeekTimeLeft;
        if (currrentWeekTimeLeft <= 0)
            return;
        Hear(GameManager.TimerTicked, TimerTick);
    }

    public void StopTimer(bool softCloseDueAd = false) => GameManager.TimerTicked.Remove(TimerTick);

    /// <summary>The time away is caught up from the end of the week.</summary>
    public void ResumeTimer(bool softCloseDueAd = false) => App.Tasks.Call(0.5f, () =>
    {
        if (!App.Scenes.IsLoaded("LoadingScene"))
            StartTimer();
    }, Object);

    public void TimerTick()
    {
        // The machine may have slept since the last second. The clock's own count drops fractions.
        currrentWeekTimeLeft = Math.Min(currrentWeekTimeLeft - 1, Objectives.CurrentWeekTimeLeft + 1);
        if (currrentWeekTimeLeft > 0)
        {
            TimerTicked.Raise();
            return;
        }
        currrentWeekTimeLeft = WeekLength;
        Objectives.WeekHasFinished();
        WeekHasEnded.Raise();
    }

    public void SetSaveObjectives() => _saveObjectives = true;

    /// <summary>The week is deleted, and with it what was to be saved in this frame.</summary>
    public void Forget()
    {
        _saveObjectives = false;
        StopTimer();
    }

    public void LateUpdate()
    {
        if (!_saveObjectives)
            return;
        _saveObjectives = false;
        Objectives.SaveObjectivesData();
    }

    public void AppPaused()
    {
        LateUpdate();
        StopTimer();
    }

    public void AppResumed() => ResumeTimer();
    public void AppQuitting() => LateUpdate();
}
