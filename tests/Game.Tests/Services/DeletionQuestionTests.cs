namespace Morvane.Game.Tests.Services;

public sealed class DeletionQuestionTests : IDisposable
{
    private readonly Pilot _pilot = TestGame.StartOnDashboard();

    private static bool IsQuestionOpen =>
        PopUpsManager.Instance!.simpleDialog is { isScreenOpen: true, CurrentDialogType: E_SimpleDialogType.deletion_planned };

    public void Dispose() => _pilot.Dispose();

    /// <summary>Simulates a login, at which the server reports whether the account is going to be deleted.</summary>
    private bool LogInAndCheckQuestion(bool isDeletionPlanned = true)
    {
        Accounts.DeletionDay = isDeletionPlanned ? _pilot.App.Clock.Now.AddDays(6) : null;
        APIManager.OnGameGotConnected.Raise();
        _pilot.Wait(1);
        return IsQuestionOpen;
    }

    [Theory]
    [InlineData("key escape", true)]
    [InlineData("tap DELETE IT", false)]
    [InlineData("tap KEEP IT", false)]
    public void The_deletion_question_appears_once_per_start_and_only_once_a_day_if_answered(string command, bool isAskedAgain)
    {
        _pilot.Wait(2);
        Assert.True(LogInAndCheckQuestion());
        _pilot.Execute(command, "wait 1");
        Assert.False(IsQuestionOpen);
        Assert.False(LogInAndCheckQuestion());
        _pilot.Execute("restart", "wait for dashboard 9", "wait 2");
        Assert.Equal(isAskedAgain, LogInAndCheckQuestion());
    }

    [Fact]
    public void The_deletion_question_is_skipped_if_the_deletion_was_cancelled_in_the_browser()
    {
        _pilot.Execute("wait 2", "tap SettingsButton", "wait 1");
        LogInAndCheckQuestion();
        LogInAndCheckQuestion(isDeletionPlanned: false);
        _pilot.Execute("tap BackButton", "wait 2");
        Assert.False(IsQuestionOpen);
    }
}
