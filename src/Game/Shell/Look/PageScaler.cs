using System.Numerics;

namespace Morvane.Game;

/// <summary>
/// Shrinks a page that has the full height of the design, to fit it into lower windows. In wide windows, the page is cut off at the top and bottom
/// instead. These ends are empty there, because their elements move to the window's corners.
/// </summary>
public sealed class PageScaler : Behaviour
{
    // Fit the page even while it is hidden, as other code may already need its final position.
    protected override void OnCreated()
    {
        App.Camera.Changed += UpdateScale;
        UpdateScale();
    }

    protected override void OnDestroyed() => App.Camera.Changed -= UpdateScale;

    private void UpdateScale() =>
        Object.LocalScale = new Vector2(WideLayout.IsActive(App) ? 0.96f : MathF.Min(1, App.Camera.CanvasSize.Y / App.Options.DesignSize.Height));
}
