namespace Morvane.Game;

/// <summary>Moves the parts of a page closer together in a low window.</summary>
/// <param name="arrange">Gets how much of the page's usual height is missing: from 0 to 1 in the lowest window.</param>
public sealed class GivesWay(Action<float> arrange) : FollowsWindow
{
    protected override void Fit()
    {
        var (usual, lowest) = (App.Options.Design.Height, App.Options.Canvas.Height);
        arrange(Math.Clamp((usual - App.Camera.CanvasSize.Y) / (usual - lowest), 0, 1));
    }
}
