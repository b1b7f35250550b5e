namespace Morvane.Game.Tests.Services;

public sealed class DiagnosisTests : IDisposable
{
    private readonly string _home = Directory.CreateTempSubdirectory("diagnosis-").FullName;

    private string LogText => TestGame.ReadLog(_home + "/logs/morvane.log");
    private string[] ReportFiles => Directory.GetFiles(_home, "*.dat");

    public void Dispose() => Directory.Delete(_home, true);

    private Pilot Start(string? config = null)
    {
        var pilot = TestGame.StartPart(_ => { }, TestGame.Options with { Home = _home });
        if (config is null)
            ANRVigilor.Instance!.Initialize();
        else
            ANRVigilor.Instance!.Initialize(config);
        return pilot;
    }

    [Fact]
    public void A_hang_is_reported_once_at_the_next_start()
    {
        using (var pilot = Start())
        {
            for (var check = 0; check < 10; check++, pilot.RunFrame())
                ANRVigilor.Instance!.CheckForHang();
            Assert.Empty(ReportFiles);
            for (var check = 0; check < 10; check++)
                ANRVigilor.Instance!.CheckForHang();
        }
        Assert.Single(ReportFiles);
        using (Start())
            Assert.Contains("[ANR] \"type\":\"ANR\"", LogText);
        Assert.Empty(ReportFiles);
    }

    [Fact]
    public void Hang_detection_can_be_limited_to_the_time_while_an_ad_is_shown()
    {
        using (Start("{\"a\":3,\"t\":3,\"i\":1,\"d\":1}"))
        {
            CheckForHangs(10);
            Assert.Empty(ReportFiles);
            ANRVigilor.Instance!.ShowAd(E_AdType.rewarded, "revive", "Harbour");
            ANRVigilor.Instance.LogBannerLoaded("Orchard");
            CheckForHangs(10);
        }
        Assert.Contains("[BannerLoaded:Orchard]ShowAd:Type:rewarded|Place:revive:Harbour", File.ReadAllText(Assert.Single(ReportFiles)));

        static void CheckForHangs(int times)
        {
            for (; times > 0; times--)
                ANRVigilor.Instance!.CheckForHang();
        }
    }

    [Fact]
    public void The_number_of_automatic_restarts_after_repeated_crashes_is_limited()
    {
        var starts = "";
        for (var run = 0; run < 5; run++)
            using (var pilot = Start("{\"j\":2,\"e\":3,\"d\":1,\"r\":2}"))
            {
                var restartCount = 0;
                pilot.App.RestartProcess = () => restartCount++;
                pilot.App.ReportCrash(new InvalidOperationException("on purpose"));
                starts += restartCount;
            }
        Assert.Equal("11101", starts);
        Assert.Contains("[ANR] \"retry\":2", LogText);
    }

    [Fact]
    public void A_crash_of_the_main_thread_is_logged_at_once()
    {
        using var pilot = TestGame.StartPart(_ => { }, TestGame.Options with { Home = _home });
        pilot.App.ReportCrash(new InvalidOperationException("on purpose"));
        Assert.Contains("InvalidOperationException: on purpose", LogText);
    }

    [Fact]
    public void Crash_reports_contain_the_processor_architecture()
    {
        File.WriteAllText(_home + "/ue_1.dat", """{"title":"UException Report","device":"X","cpu":"X","type":"SEGV"}""");
        using (Start())
            Assert.Contains($"[ANR] \"cpu\":\"{System.Runtime.InteropServices.RuntimeInformation.ProcessArchitecture}\"", LogText);
        Assert.Empty(ReportFiles);
    }

    [Theory]
    [InlineData("https://play.example/?friend_code=AB%43DEF&referring_user_id=7", "ABCDEF")]
    [InlineData("https://play.example/?friend_code=AB%2BC", null)]
    [InlineData("https://play.example/?friend_code=", null)]
    [InlineData("morvane://join?passthrough=%7B%22friend_code%22%3A%22PASSED%22%7D&friend_code=OTHER", "PASSED")]
    [InlineData("morvane://join?passthrough=nonsense&friend_code=OTHER", null)]
    [InlineData("--friend_code", null)]
    public void The_friend_code_of_the_link_that_started_the_game_is_sent_to_the_server(string link, string? code)
    {
        using var pilot = StartFromLink(link);
        pilot.Execute("wait for GameDashboard 5", "wait 1");
        Assert.Equal(code, FindSentFriendCode(pilot));
        pilot.App.RaiseSecondInstanceStarted(["?friend_code=LATER2"]);
        pilot.Execute("wait 1");
        Assert.Equal("LATER2", FindSentFriendCode(pilot));
    }

    private Pilot StartFromLink(string link)
    {
        var pilot = DevTools.GamePilot.Start(TestGame.Options with { Home = _home, Arguments = [link] });
        pilot.Execute("server frames");
        return pilot;
    }

    private static string? FindSentFriendCode(Pilot pilot) =>
        pilot.Execute("server frames") is { } frames && frames.IndexOf("friend_code=", StringComparison.Ordinal) is >= 0 and var at
        ? frames[(at + 12)..].Split(' ', '\n')[0] : null;
}
