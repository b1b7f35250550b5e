using Morvane.Engine;

namespace Morvane.Game;

/// <summary>Takes the game from one scene to the next. A level lies over the dashboard, which stays.</summary>
public sealed class GameSceneManager : Behaviour
{
    public static GameSceneManager Instance { get; private set; } = null!;

    /// <summary>Somebody asked for this scene; the way there begins now.</summary>
    public static event Action<E_GameScenes>? MovingToGameScene;

    public E_GameScenes currentScene;

    protected override void OnCreated() => (Instance, MovingToGameScene) = (this, null);

    public void MoveToScene(E_GameScenes target) => MovingToGameScene?.Invoke(target);
}
