using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// Counts the seconds that the player has played in the level. The clock starts with the first triple, and stops whenever the player can't play.
/// </summary>
/// <param name="board">The clock stops when this object is destroyed.</param>
internal sealed class LevelClock(SceneObject board)
{
    private readonly TaskSlot _task = new(board.App);

    private bool ShouldRun => !board.App.IsInBackground && !board.App.IsUnattended
        && Gameplay is { Status: E_GameplayStatus.gameplay, Paused: false, currentLevel.progressStarted: true };

    /// <summary>Starts or stops the clock. Call this whenever the player may have become able or unable to play.</summary>
    public void Update()
    {
        if (!ShouldRun)
            StopGameTimer();
        else if (!_task.IsRunning)
            StartGameTimer();
    }

    private void StartGameTimer()
    {
        _task.Run(C_CountSeconds, owner: board, tag: "MainGame_timer");
        MainGameUIController.Instance!.starsPanel.SetStarsBar(Gameplay.currentLevel);
    }

    private void StopGameTimer()
    {
        _task.Kill();
        MainGameUIController.Instance?.starsPanel.StopBarProgress();
    }

    private static IEnumerator<Wait> C_CountSeconds()
    {
        while (true)
        {
            yield return Wait.Seconds(1);
            Gameplay.ElapsedTime++;
            Gameplay.currentLevel.barProgress = MainGameUIController.Instance!.starsPanel.BarProgress;
        }
    }
}
