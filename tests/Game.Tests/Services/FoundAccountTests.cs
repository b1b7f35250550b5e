using Morvane.Game.DevTools;

namespace Morvane.Game.Tests.Services;

public sealed class FoundAccountTests : IDisposable
{
    private readonly string _home = Directory.CreateTempSubdirectory("found-account-").FullName;

    public void Dispose() => Directory.Delete(_home, true);

    private Pilot Start() => GamePilot.Start(TestGame.Options with { Home = _home });

    /// <summary>Wins a level, and then deletes the player's files. The server only offers an account to players who have lost theirs.</summary>
    private void LoseAccountWithProgress()
    {
        using (var pilot = Start())
            pilot.Execute("wait for playing 20", "win 3", "wait 4");
        Directory.Delete($"{_home}/files", true);
        File.Delete($"{_home}/preferences.json");
    }

    [Fact]
    public void Escape_returns_from_the_confirmation_of_a_new_account_to_the_question_about_the_old_one()
    {
        LoseAccountWithProgress();
        using (var pilot = Start())
        {
            pilot.Execute("wait for LoadFoundAccount 20", "wait 0.5", "tap KeepNewAccount", "wait 0.5");
            Assert.True(IsConfirmationOpen());
            pilot.Execute("key escape", "wait 0.5");
            Assert.False(IsConfirmationOpen());
            pilot.Execute("key escape", "wait 0.5", "tap LoadFoundAccount", "wait for dashboard 20");
            Assert.Equal(2, Progress.LastAvailableLevel);
        }

        static bool IsConfirmationOpen() => ScreenBase.OpenScreens.OfType<SimpleDialog>().Any();
    }

    [Fact]
    public void Players_who_return_to_their_account_see_its_progress_at_once_even_if_the_server_is_slow()
    {
        LoseAccountWithProgress();
        using var pilot = Start();
        pilot.Execute("wait for LoadFoundAccount 20", "wait 0.5", "server slow 4", "tap LoadFoundAccount", "wait for dashboard 30");
        Assert.Equal(2, Progress.LastAvailableLevel);
    }
}
