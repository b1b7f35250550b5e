using Morvane.Base;

namespace Morvane.Game.Tests.Data;

public class CredentialsTests
{
    private const string Token = "tok-3f9a", Backup = "files/PlayerCredentials/player_credentials_backup.qdrk",
        Primary = "files/Data/player_credentials.qdrz";

    /// <summary>Damages the stored copies of the credentials as <paramref name="damage"/> says, then restarts the game.</summary>
    [Theory]
    [InlineData("", "")]
    [InlineData("primary gone", "backup file. UserID: 77")]
    [InlineData("primary garbled", "backup file. UserID: 77")]
    [InlineData("primary without token", "backup file. UserID: 77")]
    [InlineData("primary gone, backup gone", "preferences. UserID: 77")]
    [InlineData("primary gone, backup garbled", "preferences. UserID: 77")]
    [InlineData("primary garbled, backup without token", "preferences. UserID: 77")]
    [InlineData("primary plain", "")]
    [InlineData("primary gone, backup plain", "backup file. UserID: 77")]
    public void Credentials_are_recovered_from_any_intact_copy(string damage, string logText)
    {
        using var pilot = TestGame.StartWithEmptyPage();
        DataManager.Instance.SavePlayerCredentials("77", Token);
        pilot.RunFrame();
        var home = pilot.App.Storage.Home;
        foreach (var (what, how) in damage.Split(", ", StringSplitOptions.RemoveEmptyEntries).Select(part => (part.Split(' ')[0], part)))
        {
            var file = $"{home}/{(what == "primary" ? Primary : Backup)}";
            if (how.EndsWith("gone"))
                File.Delete(file);
            else
                File.WriteAllText(file, how.EndsWith("garbled") ? "{\"user_id\":\"7"
                    : how.EndsWith("plain") ? Json.Write(new PlayerCredentials { user_id = "77", access_token = Token }) : "{\"user_id\":\"78\"}");
        }
        pilot.Restart();
        pilot.App.Tasks.Run(DataManager.Instance.LoadPlayerDataAsync());
        pilot.RunFrame();

        Assert.Equal(("77", Token, true), (DataManager.Instance.UserId, DataManager.Instance.AccessToken, DataManager.Instance.IsPlayerRegistered));
        Assert.Equal(logText.StartsWith("pref"), GameManager.Instance.RecoveredCredentialsFromPreferences);
        Assert.Contains(logText, TestGame.ReadLog($"{home}/logs/morvane.log"));
        foreach (var file in new[] { Primary, Backup, "preferences.json" })
        {
            var text = File.ReadAllText($"{home}/{file}");
            Assert.Contains("aes-gcm:", text);
            Assert.DoesNotContain(Token, text);
        }
    }

    [Fact]
    public void Without_a_complete_copy_of_the_credentials_the_player_is_not_registered()
    {
        using var pilot = TestGame.StartWithEmptyPage();
        pilot.App.Preferences.Set(CredentialsStore.PLAYER_PREF_CREDENTIALS_ID, "77");
        pilot.App.Tasks.Run(DataManager.Instance.C_LoadPlayerCredentials());
        pilot.RunFrame();
        Assert.Equal((false, "", false), (DataManager.Instance.IsPlayerRegistered, DataManager.Instance.UserId, DataManager.Instance.PlayerCredentialsExists));
    }

    [Fact]
    public void The_date_of_the_first_session_survives_a_restart()
    {
        using var pilot = TestGame.StartWithEmptyPage();
        Assert.False(DataManager.Instance.PlayerInfoSaved);
        var first = DataManager.Instance.GetPlayerInfoCompleteDate();
        Assert.Equal(0, (pilot.App.Clock.Now - first).TotalSeconds, 1d);
        pilot.Execute("wait 5");
        pilot.Restart();
        Assert.True(DataManager.Instance.PlayerInfoSaved);
        Assert.Equal(first, DataManager.Instance.GetPlayerInfoCompleteDate());
    }
}
