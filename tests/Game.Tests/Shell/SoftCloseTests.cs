/*
 * Checks what happens when the app comes back from the background. The tests start on the
 * dashboard, send the app away, shift its clock instead of really waiting, and bring it back.
 * Callbacks and the requests sent in the meantime then tell whether the game just returned,
 * connected again or restarted.
 */
namespace Morvane.Game.Tests.Shell;

public sealed class SoftCloseTests : IDisposable
{
    private readonly Pilot _pilot = TestGame.StartOnDashboard();

    public void Dispose() => _pilot.Dispose();

    [Theory]
    [InlineData(40, "leaves returns")]
    [InlineData(4 * 60, "leaves returns hello")]
    [InlineData(29 * 60 + 58, "leaves returns disconnects hello")]
    [InlineData(30 * 60, "leaves restarts disconnects")]
    public void Returning_to_the_game_reconnects_or_restarts_it_depending_on_the_time_away(int seconds, string expected)
    {
        var events = new List<string>();
        SoftHardCloseManager.OnBeforeSoftClose.Add(_ => events.Add("leaves"));
        SoftHardCloseManager.OnAfterSoftClose.Add(_ => events.Add("returns"));
        GameManager.GameRestarting.Add(() => events.Add("restarts"));
        APIManager.OnGameGotDisconnected.Add(() => events.Add("disconnects"));
        var sentBefore = Requests.Sent.Count();
        _pilot.App.SetBackground(true);
        _pilot.App.Clock.Shift(TimeSpan.FromSeconds(seconds));
        _pilot.App.SetBackground(false);
        _pilot.Execute("wait 1");
        // Appended after the callbacks have run, so the place of "hello" in the expected text does
        // not tell when the request was sent.
        if (Requests.Sent.Skip(sentBefore).Contains("hello"))
            events.Add("hello");
        Assert.Equal(expected, string.Join(' ', events));
        _pilot.Execute("wait for dashboard 3");
    }

    [Fact]
    public void Time_in_the_background_while_the_game_loads_does_not_restart_it()
    {
        GameManager.Instance.RestartGame();
        _pilot.Execute("wait 0.1");
        _pilot.App.SetBackground(true);
        _pilot.App.Clock.Shift(TimeSpan.FromHours(1));
        _pilot.App.SetBackground(false);
        _pilot.Execute("wait for dashboard 3");
        // A second restart, caused by the hour away, would raise this number further.
        Assert.Equal(3, GameManager.Instance.CurrentGameSessions);
    }
}
