using Morvane.Game.DevTools;

namespace Morvane.Game.Tests.Services;

public sealed class PrivacyTests : IDisposable
{
    private readonly string _home = Directory.CreateTempSubdirectory("privacy-").FullName;

    public void Dispose() => Directory.Delete(_home, true);

    private Pilot Start() => GamePilot.Start(TestGame.Options with { Home = _home });

    [Theory]
    [InlineData("tap ACCEPT ALL", true)]
    [InlineData("key escape; key enter; tap DENY ALL", false)]
    [InlineData("tap CHOOSE; tap OK", false)]
    public void The_answer_to_the_consent_question_still_applies_after_a_restart(string taps, bool isDataCollected)
    {
        using (var pilot = Start())
        {
            pilot.Execute("wait for GameDashboard 5", "wait 1");
            pilot.App.Preferences.SetFlag("terms_accepted", true);
            UsercentricsManager.Instance.AskForConsent();
            Assert.False(Settings.CanCollectData);
            pilot.Execute("wait 0.5");
            pilot.Execute(taps.Split("; "));
            pilot.Execute("wait 1");
        }
        using (var pilot = Start())
        {
            pilot.Execute("wait for GameDashboard 5");
            EventsManager.LogRetentionEvent("came_back");
        }
        Assert.Equal(isDataCollected, File.Exists(_home + "/logs/events.log") && TestGame.ReadLog(_home + "/logs/events.log").Contains("came_back"));
    }

    [Theory]
    [InlineData("tap OK")]
    [InlineData("key escape")]
    public void Changing_personalised_ads_restarts_the_game_however_the_message_is_closed(string command)
    {
        using var pilot = Start();
        pilot.Execute("wait for GameDashboard 5", "wait 1");
        Settings.CMPValueOn1 = true;
        Settings.CMPPersonalized = true;
        var restartCount = 0;
        GameManager.GameRestarting.Add(() => restartCount++);
        pilot.Execute("open PrivacyPolicyImproved", "wait 0.5", "tap ad_switch", "wait 0.5", command, "wait 0.5");
        Assert.Equal(1, restartCount);
    }

    /// <summary>The dialog must show both answers when it opens again, otherwise OK would change them.</summary>
    [Theory]
    [InlineData("tap DENY ALL", false, false)]
    [InlineData("tap CHOOSE; tap gear_switch; tap OK", true, false)]
    [InlineData("tap CHOOSE; tap ad_switch; tap OK", false, true)]
    public void The_consent_dialog_remembers_the_answers_to_both_questions(string taps, bool allowsImprovement, bool allowsPersonalizedAds)
    {
        using var pilot = Start();
        pilot.Execute("wait for GameDashboard 5", "wait 1");
        pilot.App.Preferences.SetFlag("terms_accepted", true);
        UsercentricsManager.Instance.AskForConsent();
        pilot.Execute("wait 0.5");
        pilot.Execute(taps.Split("; "));
        pilot.Execute("wait 1");
        Assert.Equal((allowsImprovement, allowsPersonalizedAds), (Settings.AllowDataForGameImprovement, Settings.AllowPersonalizedAds));
        Settings.LastOpenedPromotedGame = "tessivar";
        Assert.Equal(allowsPersonalizedAds, Settings.LastOpenedPromotedGame.Length > 0);

        UsercentricsManager.Instance.ShowConsentDialog();
        pilot.Execute("wait 0.5", "tap CHOOSE", "wait 0.6", "tap OK", "wait 0.5");
        Assert.Equal((allowsImprovement, allowsPersonalizedAds), (Settings.AllowDataForGameImprovement, Settings.AllowPersonalizedAds));
    }

    [Fact]
    public void New_players_accept_the_terms_of_service_before_the_consent_question_appears()
    {
        using var pilot = Start();
        pilot.Execute("wait for GameDashboard 5", "wait 1");
        UsercentricsManager.Instance.AskForConsent();
        pilot.Execute("wait 0.5", "tap ACCEPT AND PLAY", "wait 0.5", "tap ACCEPT ALL", "wait 0.5");
        Assert.True(Settings.usercentricsResponse);
    }

    [Theory]
    [InlineData(0.32f)]
    [InlineData(0.48f)]
    public void A_slow_double_click_on_the_terms_does_not_answer_the_consent_question(float pause)
    {
        using var pilot = Start();
        pilot.Execute("wait for GameDashboard 5", "wait 1");
        UsercentricsManager.Instance.AskForConsent();
        pilot.Execute("wait 0.5");
        pilot.ClickTwice("ACCEPT AND PLAY", pause);
        pilot.Execute("wait 0.5", "wait for ACCEPT ALL 0");
        Assert.False(Settings.usercentricsResponse);
    }

    [Theory]
    [InlineData("", true)]
    [InlineData("no address", false)]
    public void The_game_quits_for_the_account_deletion_page_only_if_that_page_opens(string address, bool quits)
    {
        using var pilot = Start();
        pilot.Execute("wait for GameDashboard 5", "wait 1", "open PrivacyPolicyImproved", "wait 0.5");
        MorvaneGame.Settings.DeletionPage = address;
        pilot.Execute("tap Delete my account");
        Assert.Equal(quits, pilot.WaitFor(() => pilot.App.QuitRequested, 0.5f));
    }

    /// <summary>With the built-in server, the page is a file. Neither this file nor the log may contain the access token.</summary>
    [Fact]
    public void The_data_page_shows_the_players_data_but_not_the_access_token()
    {
        using var pilot = Start();
        pilot.Execute("wait for GameDashboard 5", "wait 1", "open PrivacyPolicyImproved", "wait 0.5", "tap See my data", "wait 1");
        var page = File.ReadAllText(_home + "/pages/data.html");
        Assert.Contains($"<th>id<td>{DataManager.Instance.UserId}", page);
        Assert.DoesNotContain(DataManager.Instance.AccessToken.Split('-')[^1], page + TestGame.ReadLog(_home + "/logs/morvane.log"));
    }
}
