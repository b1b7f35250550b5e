using System.Runtime.CompilerServices;

namespace Morvane.Game.Tests;

public class ReadmeTests
{
    [Fact]
    public void The_example_screen_of_the_README_works()
    {
        using var pilot = TestGame.StartPart(page => page.App.Scenes.Active!.AddMasterCanvas());
        ScreensManager.Instance!.Add(E_ScreenName.AfterShop, E_ScreenType.AboveUI, new ThankYouScreen());
        pilot.App.Clock.SetUtcNow(GameManager.Instance.FirstSessionDateTime.AddDays(99.5).ToUniversalTime());
        ScreensManager.Instance.ShowScreen(E_ScreenName.AfterShop);
        pilot.Execute("wait 0.3", "wait for 100 0", "tap CLAIM", "wait 0.3");
        Assert.Equal(("thank_you", true), (Requests.LastQueued, ScreensManager.Instance.AreAllScreensClosed));
        var response = $$"""{"gift":{"item":"coins","amount":500},"response":"thank_you","request_id":{{Requests.Queued[^1].request_id}}}""";
        for (var times = 0; times < 2; times++)
            APIManager.MessageReceivedHandler(response);
        Assert.Equal(500, Inventory.Coins);
    }

    [Fact]
    public void A_PlaceRow_turns_the_example_screen_into_a_place_with_a_back_button()
    {
        using var pilot = TestGame.StartOnDashboard();
        Places.Rows.Add(PlaceRow.Create<ThankYouScreen>());
        foreach (var back in new[] { "key escape", "tap BackButton" })
        {
            Places.Enter<ThankYouScreen>();
            pilot.Execute("wait for CLAIM 1", "wait 1");
            Assert.Throws<PilotException>(() => pilot.Execute("tap SettingsButton"));
            pilot.Execute(back, "wait 1");
            Assert.Equal((E_CurrentGameState.dashboard, true), (GameManager.CurrentGameState, ScreensManager.Instance!.AreAllScreensClosed));
        }
    }

    [Fact]
    public void The_README_contains_the_code_of_the_tested_example_screen()
    {
        var here = Path.GetDirectoryName(GetSourcePath())!;
        var code = File.ReadAllText(Path.Combine(here, "ThankYouScreen.cs")).ReplaceLineEndings("\n");
        var readme = File.ReadAllText(Path.Combine(here, "../../../src/Game/Shell/Screens/README.md")).ReplaceLineEndings("\n");
        Assert.Contains($"```csharp\n{code[code.IndexOf("///", StringComparison.Ordinal)..]}```\n", readme);
    }

    private static string GetSourcePath([CallerFilePath] string file = "") => file;
}
