using Morvane.Game;

namespace Morvane.Evenings;

/// <summary>Simulated player who never gets stuck: leaves screens that don't respond, and starts the game again if it has ended.</summary>
/// <param name="tell">Called with the time and text of each command, so that the session can be repeated.</param>
public class Wanderer(Pilot pilot, Action<string> tell)
{
    /// <summary>Buttons that close windows if the back key doesn't.</summary>
    private static readonly string[] _waysOut = ["close", "No", "OK", "Collect", "Refuse", "LevelButton", "Accept", "ProceedButton", "LeaveAd"];

    public static bool IsAtHome => GameManager.CurrentGameState == E_CurrentGameState.dashboard && ScreensManager.IsFree && Gate.IsOpen;

    public Pilot Pilot => pilot;

    public void Note(string what) => Note(pilot.App.Clock.Seconds, what);

    private void Note(double at, string what) => tell($"{at:0.00} {what}");

    public void Do(params ReadOnlySpan<string> lines)
    {
        foreach (var line in lines)
        {
            Note(line);
            pilot.Do(line);
        }
    }

    /// <summary>Runs a command. Returns false if the command isn't possible now, but throws if the game itself fails.</summary>
    public bool Try(string line)
    {
        var now = pilot.App.Clock.Seconds;
        try
        {
            pilot.Do(line);
            Note(now, line);
            return true;
        }
        catch (PilotException obstacle) when (obstacle.InnerException is null)
        {
            return false;
        }
    }

    public void Wait(float seconds)
    {
        for (; seconds > 0 && !pilot.App.QuitAsked; seconds -= 1 / 60f)
            pilot.Frame();
    }

    public void Restart()
    {
        Note("restart");
        pilot.Restart();
    }

    /// <summary>Starts the game again if it has ended, because a random tap has confirmed the question whether to quit.</summary>
    public void StartAgainIfEnded()
    {
        if (!pilot.App.QuitAsked)
            return;
        Restart();
        Wait(6);
    }

    /// <summary>Returns to the home screen, with the back key or with buttons that close windows. False if that fails.</summary>
    public bool GoHome()
    {
        for (var tries = 0; tries < 25; tries++)
        {
            StartAgainIfEnded();
            if (IsAtHome)
                return true;
            if (tries % 3 != 2 || !Array.Exists(_waysOut, way => Try($"tap {way}")))
            {
                Note("key escape");
                pilot.App.PressBack();
            }
            Wait(3);
        }
        return IsAtHome;
    }
}
