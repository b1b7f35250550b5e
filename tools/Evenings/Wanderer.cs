using Morvane.Game;

namespace Morvane.Evenings;

/// <summary>Somebody at the game who goes on whatever comes: leaves what doesn't answer, and starts again what has ended.</summary>
/// <param name="pilot">His hands and eyes.</param>
/// <param name="tell">Hears of all that he does, to do it again.</param>
public class Wanderer(Pilot pilot, Action<string> tell)
{
    /// <summary>What leads out of windows that the back key doesn't close.</summary>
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

    /// <summary>Does it if that can be done now. What fails in the game is no obstacle, but a fault.</summary>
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

    /// <summary>He may have agreed to leave.</summary>
    public void StartAgainIfEnded()
    {
        if (!pilot.App.QuitAsked)
            return;
        Restart();
        Wait(6);
    }

    /// <summary>Looks for the way home, by the back key and by whatever answers in place of it. False if there is none.</summary>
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
