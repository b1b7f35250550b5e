using Morvane.Base;

namespace Morvane.Game.Tests;

/// <summary>Base class for tests of the game's data, on an empty page. The clock starts at <see cref="Noon"/>.</summary>
public abstract class StoreTest : IDisposable
{
    protected static readonly DateTime Noon = new(2026, 6, 15, 12, 0, 0);

    protected StoreTest()
    {
        Pilot = Play.Part(_ => { });
        Clock.LocalTimeZone = TimeZoneInfo.Utc;
        SetTime(Noon);
        Load();
        SetTime(Noon);
    }

    protected Pilot Pilot { get; }
    protected Clock Clock => Pilot.App.Clock;

    protected void SetTime(DateTime time) => Clock.SetUtc(time);

    /// <summary>Loads the player's data, as the start of the game does.</summary>
    protected void Load()
    {
        var load = Pilot.App.Tasks.Run(DataManager.Instance.LoadPlayerDataAsync());
        while (load.IsRunning)
            Pilot.RunFrame();
    }

    /// <summary>Ends the program, starts it again, and loads the player's data.</summary>
    /// <param name="pause">Time between the end and the start.</param>
    protected void Restart(TimeSpan pause = default)
    {
        var then = Clock.UtcNow + pause;
        Pilot.Restart();
        Clock.LocalTimeZone = TimeZoneInfo.Utc;
        SetTime(then);
        Load();
    }

    /// <summary>Sets the time, and lets the game's timer tick once.</summary>
    protected void TickAfter(DateTime time)
    {
        SetTime(time);
        Pilot.Wait(1);
    }

    protected static JsonData Json(string text)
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
