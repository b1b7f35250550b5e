namespace Morvane.Game;

/// <summary>Progress bar of the loading screen. Each step fills another part of the same length. The bar moves there smoothly.</summary>
public sealed class LoadingBar(Gauge gauge) : Behaviour, IUpdate
{
    public const int LOADING_STEPS_AMOUNT = 14;

    /// <summary>Minimum and maximum speed in bar lengths per second, so that the bar neither crawls nor jumps.</summary>
    private const float Slowest = 1.2f, Fastest = 2.2f;

    /// <summary>Number of steps that the bar shows, and number of steps that were completed since the scene was loaded.</summary>
    private int _reached, _index;

    public bool IsFull => gauge.Part >= 1;

    /// <summary>
    /// Number of steps that the bar shows from the beginning. If the game restarts while it is loading, the bar continues where it was.
    /// </summary>
    private int InitialBarLoadingSize
    {
        get => Math.Clamp(App.Preferences.GetInt(GameManager.StepsLoaded), 0, LOADING_STEPS_AMOUNT);
        set => App.Preferences.Set(GameManager.StepsLoaded, value);
    }

    protected override void OnCreated()
    {
        _reached = InitialBarLoadingSize;
        gauge.Part = Target;
    }

    private float Target => (float)_reached / LOADING_STEPS_AMOUNT;

    public void ModifyLoadingBar()
    {
        if (_index++ < InitialBarLoadingSize)
            return;
        if (InitialBarLoadingSize > 0)
            InitialBarLoadingSize = 0;
        _reached++;
    }

    /// <summary>Fills the bar, even if steps were skipped. The start sequence waits until the bar is full.</summary>
    public void Fill() => _reached = LOADING_STEPS_AMOUNT;

    public void Update(float seconds)
    {
        var eased = (Target - gauge.Part) * Math.Clamp(7 * seconds, 0, 1);
        gauge.Part = MathF.Min(gauge.Part + Math.Clamp(eased, Slowest * seconds, Fastest * seconds), Target);
    }
}
