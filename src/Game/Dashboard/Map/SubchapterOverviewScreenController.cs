namespace Morvane.Game;

/// <summary>
/// The levels of a subchapter, each with a preview of its board. The background is the landscape in which these levels are played.
/// </summary>
public sealed class SubchapterOverviewScreenController : ScreenBase
{
    private LevelsOverviewScroller _levelsOverviewScroller = null!;
    private Image _light = null!;

    protected override Visual BuildUnderlay(UIRect canvas) => _light = canvas.AddBox(Color.White).Fill().Named("Underlay");

    protected override void Build(UIRect page) => _levelsOverviewScroller = page.AddRect("Levels").Fill().Add<LevelsOverviewScroller>();

    protected override void OnShown(bool open)
    {
        if (!open)
            return;
        // On dark landscapes the title is light. Hardly brighten the background behind it, otherwise the title would be hard to read.
        var atTitle = BackgroundsController.Instance is { IsDark: true } ? 0.08f : 0.5f;
        _light.Gradient = new Gradient(Look.Paper.WithAlpha(atTitle), Look.Paper.WithAlpha(0.08f));
        _levelsOverviewScroller.UpdateData();
    }
}
