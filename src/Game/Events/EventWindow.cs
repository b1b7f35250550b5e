namespace Morvane.Game;

/// <summary>A window about an event, a gift or news. What it says and how high it is depends on the moment, so it is made anew whenever it opens.</summary>
public abstract class EventWindow : ScreenBase
{
    private UIRect _page = null!;
    private UIRect? _content;

    protected sealed override void Build(UIRect page) => _page = page;

    protected abstract void BuildWindow(UIRect page);

    /// <summary>There is more to say now.</summary>
    protected void Rebuild()
    {
        _content?.Destroy();
        _content = _page.AddRect("Window").Fill();
        BuildWindow(_content);
    }

    /// <summary>It closes, by whatever way.</summary>
    protected virtual void Closed() { }

    public override void ShowScreen(bool open)
    {
        if (open == isScreenOpen)
            return;
        if (open)
            Rebuild();
        base.ShowScreen(open);
        if (!open)
            Closed();
    }
}
