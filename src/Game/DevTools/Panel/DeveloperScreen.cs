namespace Morvane.Game.DevTools;

/// <summary>
/// Base class of screens for developers. They are only in English, and only available if <see cref="GameSettings.Development"/> is set.
/// </summary>
public abstract class DeveloperScreen(string title) : ScreenBase
{
    protected sealed override float UnderlayOpacity => 1;

    protected sealed override Visual BuildUnderlay(UIRect canvas) => canvas.AddBox(Color.FromHex("#5E4580")).Fill();

    protected sealed override void Build(UIRect page)
    {
        page.AddRoundButton(Picture.back, CloseScreen).Centred(108, 112).Pin(Side.Top);
        page.AddLabel(title, Theme.StyleHeading).Centred(621, 112).Pin(Side.Top).Color = Color.White;
        BuildContent(page);
    }

    protected abstract void BuildContent(UIRect page);

    protected static Image AddContentPanel(UIRect page, float height)
    {
        var panel = page.AddBox(Theme.Paper, 44).At(30, 232, 1182, height);
        panel.BorderWidth = 4;
        panel.BorderColor = Color.FromHex("#D9C29A");
        return panel;
    }

    protected static void AddDivider(UIRect row) => row.AddBox(Color.FromHex("#E6CFA6"), 1.5f).At(48, row.Height - 3, row.Width - 96, 3);
}
