namespace Morvane.Game;

/// <summary>
/// Base class of windows about an event, a gift or news. The content is rebuilt each time the window opens, because its text and height can change.
/// </summary>
public abstract class EventWindow : ScreenBase
{
    private UIRect _page = null!;
    private UIRect? _content;

    protected sealed override void Build(UIRect page) => _page = page;

    protected abstract void BuildWindow(UIRect page);

    /// <summary>Builds the content again, e.g. when more data has arrived.</summary>
    protected void Rebuild()
    {
        _content?.Destroy();
        _content = _page.AddRect("Window").Fill();
        BuildWindow(_content);
    }

    /// <summary>Called when the window closes for any reason.</summary>
    protected virtual void OnWindowClosed() { }

    public override void ShowScreen(bool open)
    {
        if (open == isScreenOpen)
            return;
        if (open)
            Rebuild();
        base.ShowScreen(open);
        if (!open)
            OnWindowClosed();
    }
}
