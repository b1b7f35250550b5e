/*
 * Checks the pop-up that announces a new version. The constructor adds it to an otherwise empty
 * page, Open shows it with a callback that counts how often the player continues, and the tests
 * then tap the buttons or the area beside the pop-up.
 */
namespace Morvane.Game.Tests.Shell;

public sealed class UpdateTests : IDisposable
{
    private readonly Pilot _pilot = TestGame.StartPart(_ => { });
    private readonly UpdateAvailable _popUp;
    private int _continueCount;

    public UpdateTests() => _popUp = _pilot.App.Scenes.Active!.Root.AddScreen(new UpdateAvailable());

    public void Dispose() => _pilot.Dispose();

    private void Open(E_UpdateType type)
    {
        _popUp.ShowScreen(true, type, () => _continueCount++);
        _pilot.Wait(0.3f);
    }

    [Theory]
    [InlineData("tap close")]
    [InlineData("tap 600,2600")]
    public void An_optional_update_can_be_skipped(string skipCommand)
    {
        Open(E_UpdateType.NotForced);
        _pilot.Execute("tap UPDATE NOW", "wait 0.1");
        Assert.Equal((0, "update.html"), (_continueCount, Path.GetFileName(_pilot.App.Device.LastOpenedLink)));
        // The second tap hits the same area after the pop-up was dismissed, and must not continue
        // the game a second time.
        _pilot.Execute(skipCommand, "tap 600,2600", "wait 0.3");
        Assert.Equal((1, false), (_continueCount, _popUp.isScreenOpen));
    }

    [Fact]
    public void A_required_update_cannot_be_skipped()
    {
        Open(E_UpdateType.Forced);
        Assert.Null(_pilot.Screen.Find("close"));
        _pilot.Execute("tap 600,2600", "tap UPDATE NOW", "wait 0.3");
        Assert.Equal((0, true), (_continueCount, _popUp.isScreenOpen));
    }
}
