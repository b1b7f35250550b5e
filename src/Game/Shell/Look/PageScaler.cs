using System.Numerics;

namespace Morvane.Game;

/// <summary>
/// Shrinks a page if the window isn't tall enough for the page's design. In wide windows, the top and bottom of the page are cropped instead. Nothing
/// is lost, because the elements there move to the window's corners.
/// </summary>
public sealed class PageScaler : Behaviour
{
    // Scale the page even while it is hidden, because other code may already need its final position.
    protected override void OnCreated()
    {
        App.Camera.Changed += UpdateScale;
        UpdateScale();
    }

    protected override void OnDestroyed() => App.Camera.Changed -= UpdateScale;

    private void UpdateScale()
    {
        var scaleToFitHeight = MathF.Min(1, App.Camera.CanvasSize.Y / App.Options.DesignSize.Height);
        Object.LocalScale = new Vector2(WideLayout.IsActive(App) ? 0.96f : scaleToFitHeight);
    }
}
