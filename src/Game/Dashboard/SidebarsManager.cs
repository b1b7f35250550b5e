using Morvane.Engine;

namespace Morvane.Game;

/// <summary>The bars around the dashboard, which lie above the game's places and below its windows.</summary>
public sealed class SidebarsManager : Behaviour
{
    /// <summary>None outside of the dashboard's scene.</summary>
    public static SidebarsManager? Instance { get; private set; }

    public SidebarTopController sidebarTopBarController { get; private set; } = null!;
    public SidebarCenterController sidebarCenterGroupController { get; private set; } = null!;

    protected override void OnCreated()
    {
        Instance = this;
        sidebarCenterGroupController = Object.AddCanvas("Centre", "UI").AddPage().Add<SidebarCenterController>();
        sidebarTopBarController = Object.AddCanvas("TopBar", "UI", Heights.TopBar).AddPage().Add<SidebarTopController>();
    }

    protected override void OnDestroyed()
    {
        if (Instance == this)
            Instance = null;
    }
}
