namespace Morvane.Game;

/// <summary>Gives things the places that suit the window: at once, and whenever it changes.</summary>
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
    /// <summary>Lets a method place the parts of a page anew whenever the window changes, and once at the start.</summary>
    public static void FitBy(this UIRect page, Action fit) => page.Add(new Follower(fit));

    private sealed class Follower(Action fit) : FollowsWindow
    {
        protected override void Fit() => fit();
    }
}
