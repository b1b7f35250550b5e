namespace Morvane.Game;

/// <summary>A state that lies above another belongs to a screen. Where the screen is gone, the player must not be left in the state.</summary>
public sealed class StateWatchdog : Behaviour
{
    private TaskSlot _look = null!;

    protected override void OnCreated() => _look = new TaskSlot(App);
    protected override void OnEnabled() => Hear(GameManager.GameStateChanged, CheckGamestateMissmatch);

    private static bool IsRoot(E_CurrentGameState state) => state is E_CurrentGameState.dashboard or E_CurrentGameState.game
        or E_CurrentGameState.game_result or E_CurrentGameState.game_result_final or E_CurrentGameState.subchapterChange;

    /// <summary>Looks in a moment whether the state and the screens agree. Only the newest look counts.</summary>
    private void CheckGamestateMissmatch(E_CurrentGameState last, E_CurrentGameState newState) =>
        _look.Run(() => C_CheckGameStateMissmatch(newState), bound: Object);

    private static IEnumerator<Wait> C_CheckGameStateMissmatch(E_CurrentGameState newState)
    {
        yield return Wait.Seconds(0.3f);
        if (ScreensManager.Instance is { AreAllScreensClosed: false } || IsRoot(GameManager.CurrentGameState))
        {
            if (newState is not (E_CurrentGameState.game_result or E_CurrentGameState.game_result_final))
                yield break;
            // Results are shown in the level's scene.
            yield return Wait.Seconds(0.7f);
            if (GameSceneManager.Instance.currentScene == E_GameScenes.GameDashboard)
                GoHome(E_CurrentGameState.dashboard);
            yield break;
        }
        var (scene, isPlaying) = (GameSceneManager.Instance.currentScene, Gameplay.playerIsInGameplay);
        Log.Warning("[CheckGameStateMissmatch] All screens and closed but game stat is not in a root state " +
            $"currentGamestate: {GameManager.CurrentGameState}  currentScene: {scene} isAtGameFlow: {isPlaying}");
        if (scene == E_GameScenes.GameDashboard)
            GoHome(E_CurrentGameState.dashboard);
        else if (scene == E_GameScenes.MainGame)
            GoHome(isPlaying ? E_CurrentGameState.game : E_CurrentGameState.game_result_final);
    }

    private static void GoHome(E_CurrentGameState root)
    {
        ScreensManager.Instance?.CloseAllScreens();
        GameManager.Instance.ForgetWay();
        GameManager.Instance.MoveToGameState(root);
    }
}
