using Morvane.Game.DevTools;

namespace Morvane.Game.Tests.Services;

public sealed class PrivacyTests : IDisposable
{
    private readonly string _home = Directory.CreateTempSubdirectory("privacy-").FullName;

    public void Dispose() => Directory.Delete(_home, true);

    private Pilot Start() => GamePilot.Start(Play.Options with { Home = _home });

    [Theory]
    [InlineData("tap ACCEPT ALL", true)]
    [InlineData("key escape; key enter; tap DENY ALL", false)]
    [InlineData("tap CHOOSE; tap OK", false)]
    public void An_answer_about_consent_holds_at_later_starts(string taps, bool collects)
    {
        using (var pilot = Start())
        {
            pilot.Do("wait for GameDashboard 5", "wait 1");
            pilot.App.Preferences.Mark("terms_accepted", true);
            UsercentricsManager.Instance.AskForConsent();
            Assert.False(Settings.MayCollectData);
            pilot.Do("wait 0.5");
            pilot.Do(taps.Split("; "));
            pilot.Do("wait 1");
        }
        using (var pilot = Start())
        {
            pilot.Do("wait for GameDashboard 5");
            EventsManager.LogRetentionEvent("came_back");
        }
        Assert.Equal(collects, File.Exists(_home + "/logs/events.log") && Play.Read(_home + "/logs/events.log").Contains("came_back"));
    }

    [Theory]
    [InlineData("tap OK")]
    [InlineData("key escape")]
    public void A_choice_about_ads_holds_at_once_however_its_message_is_closed(string way)
    {
        using var pilot = Start();
        pilot.Do("wait for GameDashboard 5", "wait 1");
        (Settings.CMPValueOn1, Settings.CMPPersonalized) = (true, true);
        var starts = 0;
        GameManager.GameRestarting.Add(() => starts++);
        pilot.Do("open PrivacyPolicyImproved", "wait 0.5", "tap ad_switch", "wait 0.5", way, "wait 0.5");
        Assert.Equal(1, starts);
    }

    /// <summary>Each of the two questions has its own answer, which the next opening and the privacy window show.</summary>
    [Theory]
    [InlineData("tap DENY ALL", false, false)]
    [InlineData("tap CHOOSE; tap gear_switch; tap OK", true, false)]
    [InlineData("tap CHOOSE; tap ad_switch; tap OK", false, true)]
    public void The_question_of_consent_remembers_its_answers(string taps, bool improves, bool personalAds)
    {
        using var pilot = Start();
        pilot.Do("wait for GameDashboard 5", "wait 1");
        pilot.App.Preferences.Mark("terms_accepted", true);
        UsercentricsManager.Instance.AskForConsent();
        pilot.Do("wait 0.5");
        pilot.Do(taps.Split("; "));
        pilot.Do("wait 1");
        Assert.Equal((improves, personalAds), (Settings.MayImproveGame, Settings.AllowPersonalizedAds));
        Settings.AdInterest = "tessivar";
        Assert.Equal(personalAds, Settings.AdInterest.Length > 0);

        UsercentricsManager.Instance.ShowFirstLayer();
        pilot.Do("wait 0.5", "tap CHOOSE", "wait 0.6", "tap OK", "wait 0.5");
        Assert.Equal((improves, personalAds), (Settings.MayImproveGame, Settings.AllowPersonalizedAds));
    }

    [Fact]
    public void A_new_player_of_a_shared_server_reads_its_terms_before_the_question()
    {
        using var pilot = Start();
        pilot.Do("wait for GameDashboard 5", "wait 1");
        UsercentricsManager.Instance.AskForConsent();
        pilot.Do("wait 0.5", "tap ACCEPT AND PLAY", "wait 0.5", "tap ACCEPT ALL", "wait 0.5");
        Assert.True(Settings.usercentricsResponse);
    }

    [Theory]
    [InlineData(0.32f)]
    [InlineData(0.48f)]
    public void A_slow_double_click_on_the_terms_answers_no_question(float pause)
    {
        using var pilot = Start();
        pilot.Do("wait for GameDashboard 5", "wait 1");
        UsercentricsManager.Instance.AskForConsent();
        pilot.Do("wait 0.5");
        pilot.ClickTwice("ACCEPT AND PLAY", pause);
        pilot.Do("wait 0.5", "wait for ACCEPT ALL 0");
        Assert.False(Settings.usercentricsResponse);
    }

    [Theory]
    [InlineData("", true)]
    [InlineData("no address", false)]
    public void The_game_makes_way_for_the_page_of_deletion_only_if_that_opens(string address, bool ends)
    {
        using var pilot = Start();
        pilot.Do("wait for GameDashboard 5", "wait 1", "open PrivacyPolicyImproved", "wait 0.5");
        MorvaneGame.Settings.DeletionPage = address;
        pilot.Do("tap Delete my account");
        Assert.Equal(ends, pilot.WaitFor(() => pilot.App.QuitAsked, 0.5f));
    }

    /// <summary>At home the page is a file, which tells how it was asked for only by its name.</summary>
    [Fact]
    public void Players_see_what_the_world_knows_of_them()
    {
        using var pilot = Start();
        pilot.Do("wait for GameDashboard 5", "wait 1", "open PrivacyPolicyImproved", "wait 0.5", "tap See my data", "wait 1");
        var page = File.ReadAllText(_home + "/pages/data.html");
        Assert.Contains($"<th>id<td>{DataManager.Instance.UserId}", page);
        Assert.DoesNotContain(DataManager.Instance.AccessToken.Split('-')[^1], page + Play.Read(_home + "/logs/morvane.log"));
    }
}
