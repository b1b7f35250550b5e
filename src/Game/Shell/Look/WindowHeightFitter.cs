namespace Morvane.Game;

/// <summary>Gives an element the height that it needs, or less if the window isn't tall enough.</summary>
/// <param name="margin">Total free space above and below the element.</param>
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
