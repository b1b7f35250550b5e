using Morvane.Engine;

namespace Morvane.Game;

/// <summary>The result of a level on the map, and the way into the next one.</summary>
public sealed class LevelResult : ResultScreen
{
    private Button _next = null!;

    protected override void OnCreated()
    {
        base.OnCreated();
        _next = Rect.AddPebble(Look.Jade, "", () => SidebarCenterController.Instance!.LoadLevelButtonPressed(), size: 110)
            .At(221, 2170, 800, 218).Pin(Side.Bottom).Named("LevelButton");
    }

    public override IEnumerator<Wait> C_RunResultScreenAnimations()
    {
        InstantShowResultScreen();
        yield break;
    }

    public override void InstantShowResultScreen()
    {
        _next.Label!.Text = SidebarCenterController.LevelToPlay;
        MasterCanvasManager.Instance?.EnableCanvasInteraction(true);
        GameManager.Instance.MoveToGameState(E_CurrentGameState.game_result_final);
    }
}
