namespace Morvane.Game;

/// <summary>The levels of a subchapter, each with a picture of its board, in front of the landscape that they are played in.</summary>
public sealed class SubchapterOverviewScreenController : ScreenBase
{
    private LevelsOverviewScroller _levelsOverviewScroller = null!;

    protected override Visual BuildUnderlay(UIRect canvas) => canvas.AddBox(Color.White).Fill().Named("Underlay")
        .With(light => light.Gradient = new Gradient(Look.Paper.WithAlpha(0.5f), Look.Paper.WithAlpha(0.08f)));

    protected override void Build(UIRect page) => _levelsOverviewScroller = page.AddRect("Levels").Fill().Add<LevelsOverviewScroller>();

    protected override void OnShown(bool open)
    {
        if (open)
            _levelsOverviewScroller.UpdateData();
    }
}
