namespace Morvane.Game;

/// <summary>The page below a row of tabs. It extends to the lower edge of the window.</summary>
public sealed class TabbedPage(Tabs tabs) : Behaviour
{
    public Tabs Tabs => tabs;
}

public static partial class Theme
{
    /// <summary>
    /// Adds a row of tabs and a single page, which all tabs share: <c>page.AddTabbedPage(596, ["THIS MONTH", "ALL TIME"], ChangeContent)</c>. Positions
    /// on the new page are relative to its upper edge.
    /// </summary>
    /// <param name="y">Distance of the tabs from the top of the parent. The page begins 128 further down.</param>
    public static TabbedPage AddTabbedPage(this UIRect page, float y, IReadOnlyList<string> tabTitles, Action<int> onTabSelected)
    {
        // The page covers the lower ends of its tabs.
        const float tabOverlap = 4;
        var width = page.App.Options.DesignSize.Width;
        var top = y + Tabs.Height - tabOverlap;
        // Add the paper's shadow first, so that it doesn't fall on the tabs, which look like a part of the paper.
        var shade = page.AddBox(Paper).Fill(new Edges(8, top, 8, 0));
        shade.Shadow = new Shadow(Ink.WithAlpha(0.3f), new(0, 6), 22);
        var paper = page.AddBox(Color.White).Fill(new Edges(0, top, 0, 0));
        paper.Gradient = new Gradient(Paper, Color.FromHex("#FBEFD8"));
        var tabs = page.AddTabs(tabTitles, width - 48, onTabSelected).At(24, y);
        return paper.Rect.Add(new TabbedPage(tabs));
    }
}
