namespace Morvane.Game;

/// <summary>Gives a part of a screen the height that it wants, but no more than a low window has. What stands on it follows by its pins.</summary>
/// <param name="outside">Room that stays above and below it.</param>
public sealed class FitsWindow(float height, float outside) : FollowsWindow
{
    /// <summary>What it wants, for parts whose content changes.</summary>
    public float Height
    {
        get => height;
        set
        {
            height = value;
            Fit();
        }
    }

    protected override void Fit() => Rect.Sized(0, MathF.Min(height, App.Camera.CanvasSize.Y - outside));
}
