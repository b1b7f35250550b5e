namespace Morvane.Game;

/// <summary>A sheet of paper that reaches from its tabs to the foot of the window.</summary>
public sealed class TabbedPage(Tabs tabs) : Behaviour
{
    public Tabs Tabs => tabs;
}

public static partial class Look
{
    private const float TabHeight = 132, Overlap = 4;

    /// <summary>
    /// Tabs and the page below them, on which all else is put: <c>page.AddTabbedPage(596, ["THIS MONTH", "ALL TIME"], Choose)</c>.
    /// Places on it count from its upper edge.
    /// </summary>
    /// <param name="y">Where the tabs begin; the paper does so 128 lower.</param>
    public static TabbedPage AddTabbedPage(this UIRect page, float y, IReadOnlyList<string> texts, Action<int> changed)
    {
        var (width, top) = (page.App.Options.Design.Width, y + TabHeight - Overlap);
        // The tabs stand before the paper, which they flow into; its shadow must not fall on them.
        var shade = page.AddBox(Paper).Fill(new Edges(8, top, 8, 0));
        shade.Shadow = new Shadow(Ink.WithAlpha(0.3f), new(0, 6), 22);
        var paper = page.AddBox(Color.White).Fill(new Edges(0, top, 0, 0));
        paper.Gradient = new Gradient(Paper, Color.Hex("#FBEFD8"));
        var tabs = page.AddTabs(texts, width - 48, changed).At(24, y);
        return paper.Rect.Add(new TabbedPage(tabs));
    }
}
