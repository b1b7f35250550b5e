using static Morvane.Player.E_CurrentGameState;

namespace Morvane.Game;

/// <summary>The switch of the garden, which lies in front of all other backgrounds.</summary>
public sealed class DashboardBackground : Behaviour
{
    /// <summary>As it was last asked for.</summary>
    public bool IsBackgroundActive { get; private set; } = true;

    /// <summary>Places that cover all of the dashboard.</summary>
    private static bool Covers(E_CurrentGameState state) => Places.Of(state) is { CoversHome: true };

    protected override void OnEnabled() => Hear(GameManager.GameStateChanged, OnGameStateChanged);

    private void OnGameStateChanged(E_CurrentGameState previous, E_CurrentGameState current)
    {
        if (current == dashboard && Covers(previous))
            Activate(true, 0, 0);
        else if (previous == dashboard && (current == chapter_overview || Covers(current)))
            Activate(false, 0, 0.5f);
    }

    /// <param name="activate">Whether the garden is to be seen.</param>
    /// <param name="duration">Seconds that the change takes.</param>
    /// <param name="delay">Seconds before it begins.</param>
    public void Activate(bool activate, float duration, float delay)
    {
        if (activate == IsBackgroundActive)
            return;
        IsBackgroundActive = activate;
        App.Tasks.RunSingle("garden", () => C_Activate(activate, duration, delay), bound: Object);
    }

    private IEnumerator<Wait> C_Activate(bool activate, float duration, float delay)
    {
        if (delay > 0)
            yield return Wait.Seconds(delay);
        Garden.Behind(App).Show(activate, duration);
    }

    /// <summary>The scale that makes a sprite as wide as the view; with both axes, one that covers it.</summary>
    public static float GetScaleMultiplier(SpriteView renderer, Camera camera, bool bothAxes)
    {
        var scale = camera.ViewSize / renderer.Bounds.Size;
        return bothAxes ? MathF.Max(scale.X, scale.Y) : scale.X;
    }
}
