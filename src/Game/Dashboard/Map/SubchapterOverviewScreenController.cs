namespace Morvane.Game;

/// <summary>
/// Screen with the levels of a subchapter, and a preview of each board. The background is the same as in these levels, e.g. the subchapter's landscape.
/// </summary>
public sealed class SubchapterOverviewScreenController : ScreenBase
{
    private LevelsOverviewScroller _levelsOverviewScroller = null!;
    private Image _underlay = null!;

    protected override Visual BuildUnderlay(UIRect canvas) => _underlay = canvas.AddBox(Color.White).Fill().Named("Underlay");

    protected override void Build(UIRect page) => _levelsOverviewScroller = page.AddRect("Levels").Fill().Add<LevelsOverviewScroller>();

    protected override void OnVisibilityChanged(bool open)
    {
        if (!open)
            return;
        // On dark landscapes the title is light, so brighten the background behind it only slightly. Otherwise the title would be hard to read.
        var opacityBehindTitle = BackgroundsController.Instance is { IsDark: true } ? 0.08f : 0.5f;
        _underlay.Gradient = new Gradient(Theme.Paper.WithAlpha(opacityBehindTitle), Theme.Paper.WithAlpha(0.08f));
        _levelsOverviewScroller.UpdateData();
    }
}
