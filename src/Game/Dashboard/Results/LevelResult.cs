using Morvane.Engine;

namespace Morvane.Game;

/// <summary>The result of a level on the map, and the way into the next one.</summary>
public sealed class LevelResult : ResultScreen
{
    public GeneralLevelButton resultScreenLevelButton { get; private set; } = null!;

    protected override void OnCreated()
    {
        base.OnCreated();
        resultScreenLevelButton = Rect.AddLevelButton(E_LevelButtonLocation.ResultScreen, () => SidebarCenterController.Instance!.LoadLevelButtonPressed())
            .At(221, 2170, 800, 218).Pin(Side.Bottom);
        resultScreenLevelButton.Button.Named("LevelButton");
    }

    public override IEnumerator<Wait> C_RunResultScreenAnimations()
    {
        InstantShowResultScreen();
        yield break;
    }

    public override void InstantShowResultScreen()
    {
        resultScreenLevelButton.SetLevel(DataManager.Instance.Progress.CurrentlyPlayingLevel);
        MasterCanvasManager.Instance?.EnableCanvasInteraction(true);
        GameManager.Instance.MoveToGameState(E_CurrentGameState.game_result_final);
    }
}
