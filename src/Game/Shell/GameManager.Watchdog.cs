using Morvane.Engine;

namespace Morvane.Game;

// A state that lies above another belongs to a screen. Where the screen is gone, the player must not be left in the state.
public sealed partial class GameManager
{
    private TaskSlot _watchdog = null!;

    private static bool IsRoot(E_CurrentGameState state) => state is E_CurrentGameState.dashboard or E_CurrentGameState.game
        or E_CurrentGameState.game_result or E_CurrentGameState.game_result_final or E_CurrentGameState.subchapterChange;

    /// <summary>Looks in a moment whether the state and the screens agree. Only the newest look counts.</summary>
    public void CheckGamestateMissmatch(E_CurrentGameState newState) => _watchdog.Run(() => C_CheckGameStateMissmatch(newState), bound: Object);

    private IEnumerator<Wait> C_CheckGameStateMissmatch(E_CurrentGameState newState)
    {
        yield return Wait.Seconds(0.3f);
        if (ScreensManager.Instance is { AreAllScreensClosed: false } || IsRoot(CurrentGameState))
        {
            if (newState is not (E_CurrentGameState.game_result or E_CurrentGameState.game_result_final))
                yield break;
            // Results are shown in the level's scene.
            yield return Wait.Seconds(0.7f);
            if (GameSceneManager.Instance.currentScene == E_GameScenes.GameDashboard)
                GoHome(E_CurrentGameState.dashboard);
            yield break;
        }
        var scene = GameSceneManager.Instance.currentScene;
        Log.Warning("[CheckGameStateMissmatch] All screens and closed but game stat is not in a root state " +
            $"currentGamestate: {CurrentGameState}  currentScene: {scene} isAtGameFlow: {Gameplay.playerIsInGameplay}");
        if (scene == E_GameScenes.GameDashboard)
            GoHome(E_CurrentGameState.dashboard);
        else if (scene == E_GameScenes.MainGame)
            GoHome(Gameplay.playerIsInGameplay ? E_CurrentGameState.game : E_CurrentGameState.game_result_final);
    }

    private void GoHome(E_CurrentGameState root)
    {
        ScreensManager.Instance?.CloseAllScreens();
        _currentGameStateQueue.Clear();
        MoveToGameState(root);
        MasterCanvasManager.Instance?.EnableCanvasInteraction(true);
    }
}
