namespace Morvane.Game;

/// <summary>A row of tabs on the upper edge of a page. Initially, the leftmost tab is selected.</summary>
public sealed class Tabs : Behaviour
{
    internal const float Spacing = 14, Height = 132;

    private readonly List<ToggleButton> _tabs = [];

    /// <summary>Index of the selected tab. Setting this property doesn't raise <see cref="SelectionChanged"/>.</summary>
    public int SelectedIndex
    {
        get;
        set
        {
            field = value;
            for (var i = 0; i < _tabs.Count; i++)
                _tabs[i].Toggle(i == value);
        }
    }

    public event Action<int>? SelectionChanged;

    /// <summary>Shows some of the tabs, and hides the others. The visible tabs share the whole width.</summary>
    /// <param name="areTabsVisible">Whether each tab is visible, from left to right.</param>
    public void Show(params ReadOnlySpan<bool> areTabsVisible)
    {
        var visibleCount = 0;
        for (var i = 0; i < _tabs.Count; i++)
        {
            _tabs[i].Object.Active = areTabsVisible[i];
            if (areTabsVisible[i])
                visibleCount++;
        }
        foreach (var tab in _tabs)
            tab.Rect.Width = GetTabWidth(Rect.Width, visibleCount);
    }

    internal static float GetTabWidth(float width, int count) => (width + Spacing) / count - Spacing;

    /// <param name="toggle">Picture of the tab, which shows whether the tab is selected.</param>
    /// <param name="button">Button that selects the tab. It is on the same object as <paramref name="toggle"/>.</param>
    internal void AddTab(ToggleButton toggle, Button button)
    {
        var index = _tabs.Count;
        _tabs.Add(toggle);
        toggle.Toggle(index == SelectedIndex);
        button.Tapped += () =>
        {
            if (index == SelectedIndex)
                return;
            SelectedIndex = index;
            SelectionChanged?.Invoke(index);
        };
    }
}

public static partial class Theme
{
    /// <summary>Adds a row of tabs, 132 high. All titles have the same font size.</summary>
    public static Tabs AddTabs(this IRect parent, IReadOnlyList<string> titles, float width, Action<int> onTabSelected)
    {
        var row = parent.AddRow(Tabs.Spacing).Sized(width, Tabs.Height).Named("Tabs");
        var tabs = row.Object.Add<Tabs>();
        var tabWidth = Tabs.GetTabWidth(width, titles.Count);
        var labels = new List<Label>();
        foreach (var title in titles)
            labels.Add(tabs.AddTabWithTitle(row, title, tabWidth));
        ShrinkTabTitles(labels, tabWidth);
        tabs.SelectionChanged += onTabSelected;
        return tabs;
    }

    /// <returns>The label with the title.</returns>
    private static Label AddTabWithTitle(this Tabs tabs, Row row, string title, float width)
    {
        var face = row.AddPicture(Picture.tab_off).Sized(width, Tabs.Height);
        var label = face.AddLabel(title);
        label.Weight = FontWeight.Black;
        label.WordWrap = false;
        // Tabs.AddTab sets the action of the button.
        var button = face.MakeButton(static () => { });
        // The selected tab is disabled, but must not look disabled.
        button.ControlFeedback = button.ControlFeedback with { DisabledColor = Color.White };
        var tab = new ToggleButton { activeSprite = Picture.tab_on, inactiveSprite = Picture.tab_off };
        tab.Switched += isSelected =>
        {
            label.Fill(new Edges(0, isSelected ? 8 : 24, 0, 0));
            label.Color = isSelected ? Ink : DarkPaper;
        };
        tabs.AddTab(face.Object.Add(tab), button);
        return label;
    }

    /// <summary>Sets the largest font size with which all titles fit on their tabs.</summary>
    private static void ShrinkTabTitles(List<Label> labels, float tabWidth)
    {
        const float margin = 38, maxFontSize = 54;
        labels.ForEach(static label => label.FontSize = maxFontSize);
        var widestTitle = labels.Max(static label => label.Measure(float.PositiveInfinity).X);
        var fontSize = maxFontSize * Math.Min(1, (tabWidth - 2 * margin) / widestTitle);
        labels.ForEach(label => label.FontSize = fontSize);
    }
}
