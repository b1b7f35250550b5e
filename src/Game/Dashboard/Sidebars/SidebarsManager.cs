using System.Numerics;
using static Morvane.Player.E_CurrentGameState;

namespace Morvane.Game;

/// <summary>
/// Creates the bars around the dashboard. The top bar is drawn in front of full-page screens such as the shop, and the other bars behind them.
/// </summary>
public sealed class SidebarsManager : Behaviour
{
    /// <summary>Null while the dashboard's scene isn't loaded.</summary>
    public static SidebarsManager? Instance { get; private set; }

    public SidebarCenterController sidebarCenterGroupController { get; private set; } = null!;
    public SidebarTopController sidebarTopBarController { get; private set; } = null!;
    public SidebarBottomController sidebarBottomGroupController { get; private set; } = null!;
    public SidebarMiddleLeftController sidebarMiddleLeftController { get; private set; } = null!;
    public SidebarMiddleRightController sidebarMiddleRightController { get; private set; } = null!;

    /// <summary>
    /// Element that determines the vertical position and scale of the side columns. Belongs to the dashboard or to the last result screen. Not used in wide
    /// windows.
    /// </summary>
    private UIRect _sideColumnAnchor = null!;

    protected override void OnCreated()
    {
        Instance = this;
        sidebarCenterGroupController = Object.AddCanvas("Centre", "UI").AddPage().Add<SidebarCenterController>();
        _sideColumnAnchor = sidebarCenterGroupController.sunReferenceDashboard;
        var canvas = Object.AddCanvas("Sides", "UI", SortOrders.Sidebars);
        var sides = canvas.AddPage();
        sidebarBottomGroupController = canvas.AddRect("Bottom").Fill().Add<SidebarBottomController>();
        sidebarMiddleLeftController = sides.AddCornerContainer(Side.Left).AddRect("Left").Centred(127, 1030, 200, 100).Add<SidebarMiddleLeftController>();
        sidebarMiddleRightController = sides.AddCornerContainer(Side.Right).AddRect("Right").Centred(1115, 1030, 200, 100).Add<SidebarMiddleRightController>();
        sidebarTopBarController = Object.AddCanvas("TopBar", "UI", SortOrders.TopBar).AddPage().Add<SidebarTopController>();
    }

    protected override void OnEnabled()
    {
        Listen(GameManager.GameStateChanged, GetSunYPosition);
        Listen(PlayerProgressSO.NextLevelChanged, RefreshDashboard);
        App.Camera.Changed += AlignSideColumns;
    }

    /// <summary>Updates the dashboard after the server has reported that the player is at another level.</summary>
    private void RefreshDashboard() => App.Tasks.RunSingle(nameof(C_RefreshDashboard), C_RefreshDashboard, OverlapMode.Drop, Object);

    private static IEnumerator<Wait> C_RefreshDashboard()
    {
        yield return Wait.Until(static () => APIManager.playerUpdated && PopUpsManager.CanOpenAutomatically(dashboard));
        GameManager.Instance.MoveToGameState(dashboard);
    }

    protected override void OnDisabled() => App.Camera.Changed -= AlignSideColumns;

    protected override void OnDestroyed()
    {
        if (Instance == this)
            Instance = null;
    }

    /// <summary>Selects the anchor of the side columns for the new game state, and aligns them with it.</summary>
    private void GetSunYPosition(E_CurrentGameState previousGameState, E_CurrentGameState currentGameState)
    {
        if (currentGameState == dashboard)
            _sideColumnAnchor = sidebarCenterGroupController.sunReferenceDashboard;
        else if (currentGameState == game_result)
            _sideColumnAnchor = sidebarCenterGroupController.CurrentResultScreen.SideColumnAnchor;
        AlignSideColumns();
    }

    public void TriggerCrownToProfileAnimation(Image p_originImage) =>
        sidebarBottomGroupController.TriggerGoldenTileTournamentEarnedCrownAnimation(p_originImage);

    /// <summary>
    /// Positions the side columns. In wide windows, they are centred vertically. In other windows, they follow an anchor on the dashboard or the result
    /// screen. When that screen shrinks to fit a short window, the columns shrink, too.
    /// </summary>
    private void AlignSideColumns()
    {
        var y = App.Camera.Position.Y;
        var scale = Vector2.One;
        if (!WideLayout.IsActive(App))
        {
            y = _sideColumnAnchor.Position.Y;
            scale = _sideColumnAnchor.LocalScale * _sideColumnAnchor.Parent!.LocalScale;
        }
        AlignColumn(sidebarMiddleLeftController.Object);
        AlignColumn(sidebarMiddleRightController.Object);

        void AlignColumn(SceneObject column)
        {
            column.Position = new Vector2(column.Position.X, y);
            column.LocalScale = scale;
        }
    }
}
