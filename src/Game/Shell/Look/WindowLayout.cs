namespace Morvane.Game;

/// <summary>Base class of layouts that depend on the size of the window.</summary>
public abstract class WindowLayout : Behaviour
{
    protected override void OnEnabled()
    {
        App.Camera.Changed += UpdateLayout;
        UpdateLayout();
    }

    protected override void OnDisabled() => App.Camera.Changed -= UpdateLayout;

    protected abstract void UpdateLayout();
}

public static class WindowLayoutExtensions
{
    /// <summary>Calls a method that arranges a page: immediately, and whenever the size of the window changes.</summary>
    public static void AddWindowLayout(this UIRect page, Action updateLayout) => page.Add(new CallbackLayout(updateLayout));

    private sealed class CallbackLayout(Action updateLayout) : WindowLayout
    {
        protected override void UpdateLayout() => updateLayout();
    }
}
