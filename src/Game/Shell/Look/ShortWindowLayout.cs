namespace Morvane.Game;

/// <summary>Moves the parts of a page closer together if the window isn't tall enough for the page's design.</summary>
/// <param name="arrange">Called with a value from 0 (the window is tall enough) to 1 (it has the minimum height).</param>
public sealed class ShortWindowLayout(Action<float> arrange) : WindowLayout
{
    protected override void UpdateLayout()
    {
        var normalHeight = App.Options.DesignSize.Height;
        var minHeight = App.Options.MinCanvasSize.Height;
        arrange(Math.Clamp((normalHeight - App.Camera.CanvasSize.Y) / (normalHeight - minHeight), 0, 1));
    }
}
