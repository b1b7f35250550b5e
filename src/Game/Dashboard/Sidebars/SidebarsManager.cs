using System.Numerics;
using static Morvane.Player.E_CurrentGameState;

namespace Morvane.Game;

/// <summary>The bars around the dashboard, which lie above the game's places and below its windows.</summary>
public sealed class SidebarsManager : Behaviour
{
    /// <summary>None outside of the dashboard's scene.</summary>
    public static SidebarsManager? Instance { get; private set; }

    public SidebarCenterController sidebarCenterGroupController { get; private set; } = null!;
    public SidebarTopController sidebarTopBarController { get; private set; } = null!;
    public SidebarBottomController sidebarBottomGroupController { get; private set; } = null!;
    public SidebarMiddleLeftController sidebarMiddleLeftController { get; private set; } = null!;
    public SidebarMiddleRightController sidebarMiddleRightController { get; private set; } = null!;

    /// <summary>What the two columns stand beside.</summary>
    private UIRect _sun = null!;

    protected override void OnCreated()
    {
        Instance = this;
        sidebarCenterGroupController = Object.AddCanvas("Centre", "UI").AddPage().Add<SidebarCenterController>();
        _sun = sidebarCenterGroupController.sunReferenceDashboard;
        var canvas = Object.AddCanvas("Sides", "UI", Heights.Sides);
        var sides = canvas.AddPage();
        sidebarBottomGroupController = canvas.AddRect("Bottom").Fill().Add<SidebarBottomController>();
        sidebarMiddleLeftController = sides.AddCorner(Side.Left).AddRect("Left").Centred(127, 1030, 200, 100).Add<SidebarMiddleLeftController>();
        sidebarMiddleRightController = sides.AddCorner(Side.Right).AddRect("Right").Centred(1115, 1030, 200, 100).Add<SidebarMiddleRightController>();
        sidebarTopBarController = Object.AddCanvas("TopBar", "UI", Heights.TopBar).AddPage().Add<SidebarTopController>();
    }

    protected override void OnEnabled()
    {
        Hear(GameManager.GameStateChanged, GetSunYPosition);
        Hear(PlayerProgressSO.LevelTaken, () => App.Tasks.RunSingle(nameof(C_ShowOtherLevel), C_ShowOtherLevel, Busy.Drop, Object));
        App.Camera.Changed += Align;
    }

    /// <summary>The server has told only now how far the player is: all that stands at home goes by that.</summary>
    private static IEnumerator<Wait> C_ShowOtherLevel()
    {
        yield return Wait.Until(static () => APIManager.playerUpdated && PopUpsManager.MayOpenByItself(dashboard));
        GameManager.Instance.MoveToGameState(dashboard);
    }

    protected override void OnDisabled() => App.Camera.Changed -= Align;

    protected override void OnDestroyed()
    {
        if (Instance == this)
            Instance = null;
    }

    private void GetSunYPosition(E_CurrentGameState previousGameState, E_CurrentGameState currentGameState)
    {
        if (currentGameState == dashboard)
            _sun = sidebarCenterGroupController.sunReferenceDashboard;
        else if (currentGameState == game_result)
            _sun = sidebarCenterGroupController.ResultOfThisLevel.Sun;
        Align();
    }

    /// <summary>A crown that was just won flies to its player.</summary>
    public void TriggerCrownToProfileAnimation(Image p_originImage) =>
        sidebarBottomGroupController.TriggerGoldenTileTournamentEarnedCrownAnimation(p_originImage);

    /// <summary>
    /// In wide windows they have the edges for themselves, and stand in the middle of them. Beside a result that a low window shows smaller
    /// they are smaller, too.
    /// </summary>
    private void Align()
    {
        var (height, scale) = Wide.Is(App) ? (App.Camera.Position.Y, Vector2.One) : (_sun.Position.Y, _sun.LocalScale * _sun.Parent!.LocalScale);
        foreach (var column in (SceneObject[])[sidebarMiddleLeftController.Object, sidebarMiddleRightController.Object])
            (column.Position, column.LocalScale) = (new Vector2(column.Position.X, height), scale);
    }
}
