namespace Morvane.Game.Tests.Shell;

public sealed class UpdateTests : IDisposable
{
    private readonly Pilot _pilot = Play.Part(_ => { });
    private readonly UpdateAvailable _popUp;
    private int _goneOn;

    public UpdateTests() => _popUp = _pilot.App.Scenes.Active!.Root.AddScreen(new UpdateAvailable());

    public void Dispose() => _pilot.Dispose();

    private void Open(E_UpdateType type)
    {
        _popUp.ShowScreen(true, type, () => _goneOn++);
        _pilot.Wait(0.3f);
    }

    [Theory]
    [InlineData("tap close")]
    [InlineData("tap 600,2600")]
    public void The_player_can_go_on_with_the_old_version(string way)
    {
        Open(E_UpdateType.NotForced);
        _pilot.Do("tap UPDATE NOW", "wait 0.1");
        Assert.Equal((0, "update.html"), (_goneOn, Path.GetFileName(_pilot.App.Device.OpenedLink)));
        _pilot.Do(way, "tap 600,2600", "wait 0.3");
        Assert.Equal((1, false), (_goneOn, _popUp.isScreenOpen));
    }

    [Fact]
    public void There_is_no_way_past_a_version_that_is_needed()
    {
        Open(E_UpdateType.Forced);
        Assert.Null(_pilot.Sight.Find("close"));
        _pilot.Do("tap 600,2600", "tap UPDATE NOW", "wait 0.3");
        Assert.Equal((0, true), (_goneOn, _popUp.isScreenOpen));
    }
}
