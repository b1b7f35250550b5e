namespace Morvane.Game.Tests.Shell;

public class AfterLevelTests
{
    [Theory]
    [InlineData(32, "", "None")]
    [InlineData(35, "", "AskForReview")]
    [InlineData(35, "refused", "None")]
    [InlineData(35, "busy", "Settings")]
    [InlineData(35, "asked", "None")]
    [InlineData(35, "thunder reached", "OutOfThunder", "reached")]
    [InlineData(35, "reached", "PiggyBank")]
    [InlineData(34, "full", "PiggyBank")]
    [InlineData(35, "full", "AskForReview")]
    [InlineData(35, "reached tutorial", "None", "reached")]
    [InlineData(35, "reached offline", "None")]
    [InlineData(35, "thunder offline", "None", "thunder")]
    public void One_window_at_most_follows_a_won_level(int nextLevel, string due, string opened, string stillDue = "")
    {
        using var pilot = Play.Part(page => page.App.Scenes.Active!.AddMasterCanvas());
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

        // The player has opened something himself meanwhile.
        if (due == "busy")
            ScreensManager.Instance!.ShowScreen(E_ScreenName.Settings);
        if (due == "asked")
            popUps.ShowSimpleDialog(E_SimpleDialogType.no_internet_connection);

        popUps.TryTriggerPopupForGameResultFinal();
        pilot.Wait(1);
        server?.Answer("hello");
        Assert.Equal(opened, $"{ScreensManager.Instance!.currentScreenName}");
        Assert.Equal((stillDue == "thunder", stillDue == "reached"),
            (stores.GameplaySO.shouldTriggerOutOfThunderPopUp, stores.Inventory.HasReachedMaxPiggyBankOnThisLevel));
        Assert.True(Gate.IsOpen);
    }

    [Fact]
    public void Nothing_follows_the_last_level_of_a_subchapter()
    {
        using var pilot = Play.Part(page => page.App.Scenes.Active!.AddMasterCanvas());
        Progress.LastAvailableLevel = Progress.CurrentlyPlayingLevel = Morvane.Rules.LevelNumbering.GetFinalSubchapterLevel(3, 1) + 1;
        PopUpsManager.Instance!.TryTriggerPopupForGameResultFinal();
        pilot.Wait(1);
        Assert.Equal(E_ScreenName.None, ScreensManager.Instance!.currentScreenName);
    }
}
