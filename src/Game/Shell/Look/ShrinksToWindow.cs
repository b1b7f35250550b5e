using System.Numerics;

namespace Morvane.Game;

/// <summary>
/// Keeps a sheet of the design in sight as a whole: lower windows show it smaller. A wide one has all else in its corners, and only cuts
/// off the empty ends of the sheet.
/// </summary>
public sealed class ShrinksToWindow : Behaviour
{
    // Also while it is hidden: others may ask where it will be.
    protected override void OnCreated()
    {
        App.Camera.Changed += Fit;
        Fit();
    }

    protected override void OnDestroyed() => App.Camera.Changed -= Fit;

    private void Fit() => Object.LocalScale = new Vector2(Wide.Is(App) ? 0.96f : MathF.Min(1, App.Camera.CanvasSize.Y / App.Options.Design.Height));
}
