namespace Morvane.Game;

/// <summary>Progress bar of the loading screen. Each loading step fills an equal part of it. The bar is animated between the steps.</summary>
public sealed class LoadingBar(ProgressBar progressBar) : Behaviour, IUpdate
{
    /// <summary>Number of loading steps that fill the bar.</summary>
    public const int LOADING_STEPS_AMOUNT = 14;

    /// <summary>Limits of the animation's speed, in bar lengths per second. They prevent the bar from crawling or jumping.</summary>
    private const float MinSpeed = 1.2f, MaxSpeed = 2.2f;

    /// <summary>Number of steps that the bar shows as complete. Can be higher than the actual number: see <see cref="InitialBarLoadingSize"/>.</summary>
    private int _shownStepCount;

    private int _completedStepCount;

    public bool IsFull => progressBar.Progress >= 1;

    /// <summary>
    /// Number of steps that the bar shows as complete from the beginning. Above 0 after the game has restarted while it was loading, so that the bar
    /// doesn't jump back.
    /// </summary>
    private int InitialBarLoadingSize
    {
        get => Math.Clamp(App.Preferences.GetInt(GameManager.CompletedLoadingStepsKey), 0, LOADING_STEPS_AMOUNT);
        set => App.Preferences.Set(GameManager.CompletedLoadingStepsKey, value);
    }

    private float TargetProgress => (float)_shownStepCount / LOADING_STEPS_AMOUNT;

    protected override void OnCreated()
    {
        _shownStepCount = InitialBarLoadingSize;
        progressBar.Progress = TargetProgress;
    }

    /// <summary>Called after each loading step. Advances the bar, unless the step was already complete before the game restarted.</summary>
    public void ModifyLoadingBar()
    {
        _completedStepCount++;
        var wasCompleteBeforeRestart = _completedStepCount <= InitialBarLoadingSize;
        if (wasCompleteBeforeRestart)
            return;
        if (InitialBarLoadingSize > 0)
            InitialBarLoadingSize = 0;
        _shownStepCount++;
    }

    /// <summary>Fills the bar, even if steps were skipped. The start sequence waits until the bar is full.</summary>
    public void Fill() => _shownStepCount = LOADING_STEPS_AMOUNT;

    public void Update(float seconds)
    {
        var easedStep = (TargetProgress - progressBar.Progress) * Math.Clamp(7 * seconds, 0, 1);
        var step = Math.Clamp(easedStep, MinSpeed * seconds, MaxSpeed * seconds);
        progressBar.Progress = MathF.Min(progressBar.Progress + step, TargetProgress);
    }
}
