using Morvane.Game;

namespace Morvane.Evenings;

/// <summary>Simulated player who never gets stuck: leaves screens that don't respond, and starts the game again if it has ended.</summary>
/// <param name="log">Called with a line for each command: its time in seconds and its text. With these lines, the session can be repeated.</param>
public class PersistentPlayer(Pilot pilot, Action<string> log)
{
    /// <summary>Names of buttons that close windows which the back key doesn't close.</summary>
    private static readonly string[] _closingButtons = ["close", "No", "OK", "Collect", "Refuse", "LevelButton", "Accept", "ProceedButton", "LeaveAd"];

    public static bool IsAtHome => GameManager.CurrentGameState == E_CurrentGameState.dashboard && ScreensManager.IsNothingOpen && ButtonLock.IsOpen;

    public Pilot Pilot => pilot;

    public void WriteLog(string what) => WriteLog(pilot.App.Clock.ElapsedSeconds, what);

    private void WriteLog(double at, string what) => log($"{at:0.00} {what}");

    public void Execute(params ReadOnlySpan<string> lines)
    {
        foreach (var line in lines)
        {
            WriteLog(line);
            pilot.Execute(line);
        }
    }

    /// <summary>Runs a command. Returns false if the command isn't possible now, but throws if the game itself fails.</summary>
    public bool TryExecute(string line)
    {
        var now = pilot.App.Clock.ElapsedSeconds;
        try
        {
            pilot.Execute(line);
            WriteLog(now, line);
            return true;
        }
        catch (PilotException error) when (error.InnerException is null)
        {
            return false;
        }
    }

    public void Wait(float seconds)
    {
        for (; seconds > 0 && !pilot.App.QuitRequested; seconds -= 1 / 60f)
            pilot.RunFrame();
    }

    public void Restart()
    {
        WriteLog("restart");
        pilot.Restart();
    }

    /// <summary>Starts the game again if it has ended. This happens when a random tap hits the button that confirms quitting.</summary>
    public void RestartIfEnded()
    {
        if (!pilot.App.QuitRequested)
            return;
        Restart();
        Wait(6);
    }

    /// <summary>Returns to the home screen, with the back key or with buttons that close windows. Returns false if that fails.</summary>
    public bool GoHome()
    {
        for (var tries = 0; tries < 25; tries++)
        {
            RestartIfEnded();
            if (IsAtHome)
                return true;
            if (tries % 3 != 2 || !Array.Exists(_closingButtons, button => TryExecute($"tap {button}")))
            {
                WriteLog("key escape");
                pilot.App.PressBack();
            }
            Wait(3);
        }
        return IsAtHome;
    }
}
