namespace Morvane.Game;

/// <summary>The bar of the loading screen. It grows by even steps, and glides from one to the next.</summary>
public sealed class LoadingBar(Gauge gauge) : Behaviour, IUpdate
{
    public const int LOADING_STEPS_AMOUNT = 14;

    /// <summary>Parts of the bar in a second: however steps follow each other, it neither leaps nor crawls.</summary>
    private const float Slowest = 1.2f, Fastest = 2.2f;

    /// <summary>Steps: those that the bar has reached, and those that this start has taken.</summary>
    private int _reached, _index;

    public bool IsFull => gauge.Part >= 1;

    /// <summary>Steps that the bar shows at once: a game that had to start again goes on where it stood.</summary>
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

    public void Update(float seconds)
    {
        var eased = (Target - gauge.Part) * Math.Clamp(7 * seconds, 0, 1);
        gauge.Part = MathF.Min(gauge.Part + Math.Clamp(eased, Slowest * seconds, Fastest * seconds), Target);
    }
}
