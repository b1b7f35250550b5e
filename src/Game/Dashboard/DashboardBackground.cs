using static Morvane.Player.E_CurrentGameState;

namespace Morvane.Game;

/// <summary>Shows and hides the garden, which covers all other backgrounds.</summary>
public sealed class DashboardBackground : Behaviour
{
    /// <summary>
    /// Whether the garden is shown. Changes as soon as <see cref="Activate"/> is called, before the garden fades in or out.
    /// </summary>
    public bool IsBackgroundActive { get; private set; } = true;

    /// <summary>Whether the screen that belongs to a game state covers the whole dashboard.</summary>
    private static bool CoversDashboard(E_CurrentGameState state) => Places.Find(state) is { CoversDashboard: true };

    protected override void OnEnabled() => Listen(GameManager.GameStateChanged, OnGameStateChanged);

    private void OnGameStateChanged(E_CurrentGameState previous, E_CurrentGameState current)
    {
        if (current == dashboard && CoversDashboard(previous))
            Activate(true, duration: 0, delay: 0);
        else if (previous == dashboard && (current == chapter_overview || CoversDashboard(current)))
            Activate(false, duration: 0, delay: 0.5f);
    }

    /// <param name="activate">Whether to show the garden.</param>
    /// <param name="duration">Seconds to fade in or out.</param>
    /// <param name="delay">Seconds before the fade.</param>
    public void Activate(bool activate, float duration, float delay)
    {
        if (activate == IsBackgroundActive)
            return;
        IsBackgroundActive = activate;
        App.Tasks.RunSingle("garden", () => C_FadeGarden(activate, duration, delay), owner: Object);
    }

    private IEnumerator<Wait> C_FadeGarden(bool activate, float duration, float delay)
    {
        if (delay > 0)
            yield return Wait.Seconds(delay);
        Garden.GetOrCreate(App).Show(activate, duration);
    }

    /// <summary>
    /// Returns the scale at which a sprite is as wide as the camera's view. If <paramref name="coversView"/> is true, the sprite covers the whole view.
    /// </summary>
    public static float GetScaleMultiplier(SpriteView spriteView, Camera camera, bool coversView)
    {
        var scale = camera.ViewSize / spriteView.Bounds.Size;
        return coversView ? MathF.Max(scale.X, scale.Y) : scale.X;
    }
}
