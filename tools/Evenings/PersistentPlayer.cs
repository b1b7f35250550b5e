using Morvane.Game;

namespace Morvane.Evenings;

/// <summary>Simulated player who never gets stuck: leaves screens that don't respond, and starts the game again if it has ended.</summary>
/// <param name="log">Called with a line for each command: its time in seconds and its text. With these lines, the session can be repeated.</param>
public class PersistentPlayer(Pilot pilot, Action<string> log)
{
    /// <summary>Names of buttons that close windows which the back key doesn't close.</summary>
    private static readonly string[] _closeButtonNames = ["close", "No", "OK", "Collect", "Refuse", "LevelButton", "Accept", "ProceedButton", "LeaveAd"];

    public static bool IsOnHomeScreen => GameManager.CurrentGameState == E_CurrentGameState.dashboard && ScreensManager.IsNothingOpen && ButtonLock.IsOpen;

    public Pilot Pilot => pilot;

    public void WriteLog(string message) => WriteLog(pilot.App.Clock.ElapsedSeconds, message);

    private void WriteLog(double elapsedSeconds, string message) => log($"{elapsedSeconds:0.00} {message}");

    public void Execute(params ReadOnlySpan<string> commands)
    {
        foreach (var command in commands)
        {
            WriteLog(command);
            pilot.Execute(command);
        }
    }

    /// <summary>Runs a command. Returns false if the command isn't possible now, but throws if the game itself fails.</summary>
    public bool TryExecute(string command)
    {
        var startSeconds = pilot.App.Clock.ElapsedSeconds;
        try
        {
            pilot.Execute(command);
            WriteLog(startSeconds, command);
            return true;
        }
        catch (PilotException error) when (error.InnerException is null)
        {
            return false;
        }
    }

    public void Wait(float seconds)
    {
        while (seconds > 0 && !pilot.App.QuitRequested)
        {
            pilot.RunFrame();
            seconds -= 1 / 60f;
        }
    }

    public void RestartGame()
    {
        WriteLog("restart");
        pilot.Restart();
    }

    /// <summary>Starts the game again if it has ended. This happens when a random tap hits the button that confirms quitting.</summary>
    public void RestartGameIfEnded()
    {
        if (!pilot.App.QuitRequested)
            return;
        RestartGame();
        Wait(6);
    }

    /// <summary>Returns to the home screen, with the back key or with buttons that close windows. Returns false if that fails.</summary>
    public bool TryReturnToHomeScreen()
    {
        for (var attempts = 0; attempts < 25; attempts++)
        {
            RestartGameIfEnded();
            if (IsOnHomeScreen)
                return true;
            // Usually press the back key. In every third attempt, tap the first button that is visible.
            var hasTappedButton = attempts % 3 == 2 && Array.Exists(_closeButtonNames, button => TryExecute($"tap {button}"));
            if (!hasTappedButton)
            {
                WriteLog("key escape");
                pilot.App.PressBack();
            }
            Wait(3);
        }
        return IsOnHomeScreen;
    }
}
