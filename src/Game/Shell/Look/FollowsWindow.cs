namespace Morvane.Game;

/// <summary>Base class of layouts that are updated when they are enabled, and whenever the window changes its size.</summary>
public abstract class FollowsWindow : Behaviour
{
    protected override void OnEnabled()
    {
        App.Camera.Changed += Fit;
        Fit();
    }

    protected override void OnDisabled() => App.Camera.Changed -= Fit;

    protected abstract void Fit();
}

public static class FollowWindow
{
    /// <summary>Calls a method that arranges a page, immediately and whenever the window changes its size.</summary>
    public static void FitBy(this UIRect page, Action fit) => page.Add(new Follower(fit));

    private sealed class Follower(Action fit) : FollowsWindow
    {
        protected override void Fit() => fit();
    }
}
