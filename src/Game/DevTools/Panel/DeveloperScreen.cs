namespace Morvane.Game.DevTools;

/// <summary>Base class of screens for developers. They have a plain look, are in English only, and exist only in development builds.</summary>
public abstract class DeveloperScreen(string title) : ScreenBase
{
    protected sealed override float Cover => 1;

    protected sealed override Visual BuildUnderlay(UIRect canvas) => canvas.AddBox(Color.Hex("#5E4580")).Fill();

    protected sealed override void Build(UIRect page)
    {
        page.AddRoundButton(Picture.back, CloseScreen).Centred(108, 112).Pin(Side.Top);
        page.AddLabel(title, Look.Heading).Centred(621, 112).Pin(Side.Top).Color = Color.White;
        BuildPaper(page);
    }

    protected abstract void BuildPaper(UIRect page);

    protected static Image AddPaper(UIRect page, float height) =>
        page.AddBox(Look.Paper, 44).At(30, 232, 1182, height).With(paper => (paper.Border, paper.BorderColor) = (4, Color.Hex("#D9C29A")));

    protected static void AddRule(UIRect row) => row.AddBox(Color.Hex("#E6CFA6"), 1.5f).At(48, row.Height - 3, row.Width - 96, 3);
}
