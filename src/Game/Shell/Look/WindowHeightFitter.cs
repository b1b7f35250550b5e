namespace Morvane.Game;

/// <summary>Sets the height of a part of a screen. The part gets the height that it needs, or less if the window is too low.</summary>
/// <param name="margin">Total free space to leave above and below the part.</param>
public sealed class WindowHeightFitter(float height, float margin) : WindowLayout
{
    /// <summary>Height that the content needs. Set it again when the content changes.</summary>
    public float Height
    {
        get => height;
        set
        {
            height = value;
            UpdateLayout();
        }
    }

    protected override void UpdateLayout() => Rect.Sized(0, MathF.Min(height, App.Camera.CanvasSize.Y - margin));
}
