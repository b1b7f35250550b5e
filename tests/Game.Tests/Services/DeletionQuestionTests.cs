namespace Morvane.Game.Tests.Services;

public sealed class DeletionQuestionTests : IDisposable
{
    private readonly Pilot _pilot = Play.Home();

    private static bool IsAsked =>
        PopUpsManager.Instance!.simpleDialog is { isScreenOpen: true, CurrentDialogType: E_SimpleDialogType.deletion_planned };

    public void Dispose() => _pilot.Dispose();

    /// <summary>The server tells of the plan at each login.</summary>
    private bool AsksAfterLogin(bool planned = true)
    {
        Accounts.DeletionDay = planned ? _pilot.App.Clock.Now.AddDays(6) : null;
        APIManager.OnGameGotConnected.Raise();
        _pilot.Wait(1);
        return IsAsked;
    }

    [Theory]
    [InlineData("key escape", true)]
    [InlineData("tap DELETE IT", false)]
    [InlineData("tap KEEP IT", false)]
    public void It_comes_once_at_a_start_and_only_an_answer_holds_for_the_day(string deed, bool comesAgain)
    {
        _pilot.Wait(2);
        Assert.True(AsksAfterLogin());
        _pilot.Do(deed, "wait 1");
        Assert.False(IsAsked);
        Assert.False(AsksAfterLogin());
        _pilot.Do("restart", "wait for dashboard 9", "wait 2");
        Assert.Equal(comesAgain, AsksAfterLogin());
    }

    [Fact]
    public void Who_has_kept_the_account_in_the_browser_is_not_asked_on_the_way_home()
    {
        _pilot.Do("wait 2", "tap SettingsButton", "wait 1");
        AsksAfterLogin();
        AsksAfterLogin(planned: false);
        _pilot.Do("tap BackButton", "wait 2");
        Assert.False(IsAsked);
    }
}
