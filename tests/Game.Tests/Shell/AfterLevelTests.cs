namespace Morvane.Game.Tests.Shell;

public class AfterLevelTests
{
    [Theory]
    [InlineData(32, "", "None")]
    [InlineData(35, "", "AskForReview")]
    [InlineData(35, "refused", "None")]
    [InlineData(35, "unsold", "None")]
    [InlineData(35, "busy", "Settings")]
    [InlineData(35, "asked", "None")]
    [InlineData(35, "thunder reached", "OutOfThunder", "reached")]
    [InlineData(35, "reached", "PiggyBank")]
    [InlineData(34, "full", "PiggyBank")]
    [InlineData(35, "full", "AskForReview")]
    [InlineData(35, "reached tutorial", "None", "reached")]
    [InlineData(35, "reached offline", "None")]
    [InlineData(35, "thunder offline", "None", "thunder")]
    public void At_most_one_popup_opens_after_a_won_level(int nextLevel, string due, string opened, string stillDue = "")
    {
        using var pilot = Play.Part(page => page.App.Scenes.Active!.AddMasterCanvas());
        MorvaneGame.Settings.StorePage = due.Contains("unsold") ? "" : "https://example.org/morvane";
        var server = due.Contains("offline") ? null : TestSocket.Start();
        APIManager.MessageReceivedHandler("{\"response\":\"user_reload\"}");
        pilot.Wait(0.5f);
        var (stores, popUps) = (DataManager.Instance, PopUpsManager.Instance!);
        IAPManager.Instance.InitializeIAP();
        stores.Progress.LastAvailableLevel = stores.Progress.CurrentlyPlayingLevel = nextLevel;
        stores.GameplaySO.shouldTriggerOutOfThunderPopUp = due.Contains("thunder");
        stores.Inventory.HasReachedMaxPiggyBankOnThisLevel = due.Contains("reached");
        stores.Inventory.Inventory.piggyBankCoins = due.Contains("full") ? stores.Inventory.MaxPiggyBankCoins : 0;
        popUps.ATutorialWillBeShown = due.Contains("tutorial");
        if (due.Contains("refused"))
            AskForReviewManager.Instance.CloseAskForReviewAction();

        Play.GoTo(E_CurrentGameState.game);
        // The player has opened a screen or a dialog in the meantime.
        if (due == "busy")
            ScreensManager.Instance!.ShowScreen(E_ScreenName.Settings);
        if (due == "asked")
            popUps.ShowSimpleDialog(E_SimpleDialogType.no_internet_connection);

        Play.GoTo(E_CurrentGameState.game_result_final);
        pilot.Wait(1);
        server?.Answer("hello");
        Assert.Equal(opened, $"{ScreensManager.Instance!.currentScreenName}");
        Assert.Equal((stillDue == "thunder", stillDue == "reached"),
            (stores.GameplaySO.shouldTriggerOutOfThunderPopUp, stores.Inventory.HasReachedMaxPiggyBankOnThisLevel));
        Assert.True(ButtonLock.IsOpen);
    }

    [Theory]
    [InlineData(E_CurrentGameState.game, 0.3)]
    [InlineData(E_CurrentGameState.game, 0.8)]
    [InlineData(E_CurrentGameState.dashboard, 0.8)]
    [InlineData(E_CurrentGameState.settings, 0.8)]
    public void No_offer_opens_if_the_player_has_already_left_the_result_screen(E_CurrentGameState place, float after)
    {
        using var pilot = FullPiggyBank(out var server);
        Play.GoTo(E_CurrentGameState.game_result_final);
        pilot.Wait(after);
        Play.GoTo(place);
        pilot.Wait(0.5f);
        server.Answer("hello");
        Assert.NotEqual(E_ScreenName.PiggyBank, ScreensManager.Instance!.currentScreenName);
    }

    [Fact]
    public void An_offer_opens_only_once_after_the_same_level()
    {
        using var pilot = FullPiggyBank(out var server);
        Play.GoTo(E_CurrentGameState.game_result_final);
        Assert.Equal(E_ScreenName.PiggyBank, Offered());
        ScreensManager.Instance!.CloseAllScreens();
        Play.GoTo(E_CurrentGameState.settings);
        Places.Leave();
        Assert.Equal(E_ScreenName.None, Offered());

        E_ScreenName Offered()
        {
            pilot.Wait(1);
            server.Answer("hello");
            return ScreensManager.Instance!.currentScreenName;
        }
    }

    private static Pilot FullPiggyBank(out TestSocket server)
    {
        var pilot = Play.Part(page => page.App.Scenes.Active!.AddMasterCanvas());
        server = TestSocket.Start();
        APIManager.MessageReceivedHandler("{\"response\":\"user_reload\"}");
        pilot.Wait(0.5f);
        IAPManager.Instance.InitializeIAP();
        Progress.LastAvailableLevel = Progress.CurrentlyPlayingLevel = 34;
        Inventory.Inventory.piggyBankCoins = Inventory.MaxPiggyBankCoins;
        return pilot;
    }

    [Fact]
    public void No_popup_opens_after_the_last_level_of_a_subchapter()
    {
        using var pilot = Play.Part(page => page.App.Scenes.Active!.AddMasterCanvas());
        Progress.LastAvailableLevel = Progress.CurrentlyPlayingLevel = Morvane.Rules.LevelNumbering.GetFinalSubchapterLevel(3, 1) + 1;
        Play.GoTo(E_CurrentGameState.game_result_final);
        pilot.Wait(1);
        Assert.Equal(E_ScreenName.None, ScreensManager.Instance!.currentScreenName);
    }
}
