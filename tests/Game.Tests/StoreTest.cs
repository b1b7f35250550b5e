using Morvane.Base;

namespace Morvane.Game.Tests;

/// <summary>Base class for tests of the game's data, on an empty page. The clock starts at <see cref="Noon"/>.</summary>
public abstract class StoreTest : IDisposable
{
    protected static readonly DateTime Noon = new(2026, 6, 15, 12, 0, 0);

    protected StoreTest()
    {
        Pilot = TestGame.StartPart(_ => { });
        Clock.LocalTimeZone = TimeZoneInfo.Utc;
        SetTime(Noon);
        LoadPlayerData();
        SetTime(Noon);
    }

    protected Pilot Pilot { get; }
    protected Clock Clock => Pilot.App.Clock;

    protected void SetTime(DateTime time) => Clock.SetUtcNow(time);

    /// <summary>Loads the player's data, as the start of the game does.</summary>
    protected void LoadPlayerData()
    {
        var load = Pilot.App.Tasks.Run(DataManager.Instance.LoadPlayerDataAsync());
        while (load.IsRunning)
            Pilot.RunFrame();
    }

    /// <summary>Ends the program, starts it again, and loads the player's data.</summary>
    /// <param name="downtime">Time between the end and the start.</param>
    protected void Restart(TimeSpan downtime = default)
    {
        var then = Clock.UtcNow + downtime;
        Pilot.Restart();
        Clock.LocalTimeZone = TimeZoneInfo.Utc;
        SetTime(then);
        LoadPlayerData();
    }

    /// <summary>Sets the time, and lets the game's timer tick once.</summary>
    protected void TickAt(DateTime time)
    {
        SetTime(time);
        Pilot.Wait(1);
    }

    protected static JsonData Parse(string text)
    {
        Assert.True(JsonData.TryParse(text, out var data), text);
        return data;
    }

    public virtual void Dispose()
    {
        Pilot.Dispose();
        GC.SuppressFinalize(this);
    }
}
