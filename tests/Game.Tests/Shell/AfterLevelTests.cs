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
    public void At_most_one_popup_opens_after_a_won_level(int nextLevel, string conditions, string openedScreen, string pendingOffer = "")
    {
        using var pilot = TestGame.StartPart(page => page.App.Scenes.Active!.AddMasterCanvas());
        MorvaneGame.Settings.StorePage = conditions.Contains("unsold") ? "" : "https://example.org/morvane";
        var server = conditions.Contains("offline") ? null : TestSocket.Start();
        APIManager.MessageReceivedHandler("{\"response\":\"user_reload\"}");
        pilot.Wait(0.5f);
        var stores = DataManager.Instance;
        var popUps = PopUpsManager.Instance!;
        IAPManager.Instance.InitializeIAP();
        stores.Progress.LastAvailableLevel = stores.Progress.CurrentlyPlayingLevel = nextLevel;
        stores.GameplaySO.shouldTriggerOutOfThunderPopUp = conditions.Contains("thunder");
        stores.Inventory.HasReachedMaxPiggyBankOnThisLevel = conditions.Contains("reached");
        stores.Inventory.Inventory.piggyBankCoins = conditions.Contains("full") ? stores.Inventory.MaxPiggyBankCoins : 0;
        popUps.ATutorialWillBeShown = conditions.Contains("tutorial");
        if (conditions.Contains("refused"))
            AskForReviewManager.Instance.CloseAskForReviewAction();

        TestGame.GoTo(E_CurrentGameState.game);
        // The player has opened a screen or a dialog in the meantime.
        if (conditions == "busy")
            ScreensManager.Instance!.ShowScreen(E_ScreenName.Settings);
        if (conditions == "asked")
            popUps.ShowSimpleDialog(E_SimpleDialogType.no_internet_connection);

        TestGame.GoTo(E_CurrentGameState.game_result_final);
        pilot.Wait(1);
        server?.AnswerLast("hello");
        Assert.Equal(openedScreen, $"{ScreensManager.Instance!.currentScreenName}");
        Assert.Equal((pendingOffer == "thunder", pendingOffer == "reached"),
            (stores.GameplaySO.shouldTriggerOutOfThunderPopUp, stores.Inventory.HasReachedMaxPiggyBankOnThisLevel));
        Assert.True(ButtonLock.IsOpen);
    }

    [Theory]
    [InlineData(E_CurrentGameState.game, 0.3)]
    [InlineData(E_CurrentGameState.game, 0.8)]
    [InlineData(E_CurrentGameState.dashboard, 0.8)]
    [InlineData(E_CurrentGameState.settings, 0.8)]
    public void No_offer_opens_if_the_player_has_already_left_the_result_screen(E_CurrentGameState destination, float secondsOnResult)
    {
        using var pilot = StartWithFullPiggyBank(out var server);
        TestGame.GoTo(E_CurrentGameState.game_result_final);
        pilot.Wait(secondsOnResult);
        TestGame.GoTo(destination);
        pilot.Wait(0.5f);
        server.AnswerLast("hello");
        Assert.NotEqual(E_ScreenName.PiggyBank, ScreensManager.Instance!.currentScreenName);
    }

    [Fact]
    public void An_offer_opens_only_once_after_the_same_level()
    {
        using var pilot = StartWithFullPiggyBank(out var server);
        TestGame.GoTo(E_CurrentGameState.game_result_final);
        Assert.Equal(E_ScreenName.PiggyBank, GetOpenedScreen());
        ScreensManager.Instance!.CloseAllScreens();
        TestGame.GoTo(E_CurrentGameState.settings);
        Places.Leave();
        Assert.Equal(E_ScreenName.None, GetOpenedScreen());

        E_ScreenName GetOpenedScreen()
        {
            pilot.Wait(1);
            server.AnswerLast("hello");
            return ScreensManager.Instance!.currentScreenName;
        }
    }

    private static Pilot StartWithFullPiggyBank(out TestSocket server)
    {
        var pilot = TestGame.StartPart(page => page.App.Scenes.Active!.AddMasterCanvas());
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
        using var pilot = TestGame.StartPart(page => page.App.Scenes.Active!.AddMasterCanvas());
        Progress.LastAvailableLevel = Progress.CurrentlyPlayingLevel = Morvane.Rules.LevelNumbering.GetFinalSubchapterLevel(3, 1) + 1;
        TestGame.GoTo(E_CurrentGameState.game_result_final);
        pilot.Wait(1);
        Assert.Equal(E_ScreenName.None, ScreensManager.Instance!.currentScreenName);
    }
}
