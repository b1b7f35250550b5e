using Morvane.Engine;

namespace Morvane.Player;

/// <summary>
/// Counts down the time left for the weekly objectives, and saves all objectives at most once per frame. Exists from the start of the program, because
/// objectives can already change while the game loads.
/// </summary>
public sealed class WeeklyObjectivesManager : Behaviour, ILateUpdate, IAppEvents
{
    /// <summary>Seconds left in the week, updated every second.</summary>
    public int currrentWeekTimeLeft;

    /// <summary>Whether a save was requested in this frame.</summary>
    private bool _saveObjectives;

    public static WeeklyObjectivesManager Instance { get; private set; } = null!;

    /// <summary>Number of seconds after which the weekly objectives are replaced by new ones. Only an hour in development.</summary>
    public static int WeekLengthSeconds => GameManager.Instance.InDevelopment ? 3600 : 604800;

    public static Signal WeekHasEnded { get; } = new();

    /// <summary>Raised every second until the week is over.</summary>
    public static Signal TimerTicked { get; } = new();

    protected override void OnCreated() => Instance = this;

    protected override void OnDestroyed() => StopTimer();

    public void StartTimer()
    {
        currrentWeekTimeLeft = Objectives.CurrentWeekTimeLeft;
        if (currrentWeekTimeLeft > 0)
            Listen(GameManager.TimerTicked, TimerTick);
    }

    public void StopTimer(bool softCloseDueAd = false) => GameManager.TimerTicked.Remove(TimerTick);

    /// <summary>Restarts the timer with the correct remaining time after the game was in the background.</summary>
    public void ResumeTimer(bool softCloseDueAd = false) => App.Tasks.RunDelayed(0.5f, () =>
    {
        if (!App.Scenes.IsLoaded("LoadingScene"))
            StartTimer();
    }, Object);

    public void TimerTick()
    {
        // Also calculate the time left from the clock, as the machine may have slept since the last tick. That time is truncated to whole seconds, so add one.
        currrentWeekTimeLeft = Math.Min(currrentWeekTimeLeft - 1, Objectives.CurrentWeekTimeLeft + 1);
        if (currrentWeekTimeLeft > 0)
        {
            TimerTicked.Raise();
            return;
        }
        currrentWeekTimeLeft = WeekLengthSeconds;
        Objectives.WeekHasFinished();
        WeekHasEnded.Raise();
    }

    /// <summary>Requests a save at the end of the frame.</summary>
    public void SetSaveObjectives() => _saveObjectives = true;

    /// <summary>Stops the timer and cancels a pending save. Called after the objectives were deleted, as a save would create their file again.</summary>
    public void Reset()
    {
        _saveObjectives = false;
        StopTimer();
    }

    public void LateUpdate() => SaveIfRequested();

    public void OnAppPaused()
    {
        SaveIfRequested();
        StopTimer();
    }

    public void OnAppResumed() => ResumeTimer();
    public void OnAppQuitting() => SaveIfRequested();

    private void SaveIfRequested()
    {
        if (!_saveObjectives)
            return;
        _saveObjectives = false;
        Objectives.SaveObjectivesData();
    }
}
