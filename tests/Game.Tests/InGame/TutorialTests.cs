namespace Morvane.Game.Tests.InGame;

public class TutorialTests
{
    private sealed class Place : ScreenBase
    {
        protected override void Build(UIRect page) => page.AddRibbon("SHOP").At(261, 140);
    }

    private static ScreensManager Screens => ScreensManager.Instance!;

    /// <summary>Starts only the bars around a level, without its board.</summary>
    private static Pilot StartInLevel(int number, bool hasShop = true)
    {
        var pilot = TestGame.StartPart(page => page.App.Scenes.Active!.AddMasterCanvas());
        Progress.LastAvailableLevel = Progress.CurrentlyPlayingLevel = number;
        TutorialSO.MarkSeen(TutorialSO.DailyGift);
        Screens.Add(E_ScreenName.Shop, E_ScreenType.BehindUI, hasShop ? new Place() : null);
        GameManager.Instance.MoveToGameState(E_CurrentGameState.game);
        pilot.Wait(0.5f);
        return pilot;
    }

    [Fact]
    public void A_tutorial_stays_at_the_element_it_explains_when_the_window_is_resized()
    {
        using var pilot = StartInLevel(11);
        Tutorials.TryTriggerTutorialOnStart(11);
        pilot.Execute("wait 1", "size 1280x720", "wait 0.2");
        var tutorial = (TutorialScreenController)Screens.FindOrCreate(E_ScreenName.Tutorial)!;
        var light = tutorial.Object.GetBehavioursInTree<TutorialBubble>()[0].Rect.Children.First();
        Assert.Equal(tutorial.ExplainedElement!.WorldBounds.Centre.X, light.Position.X, 0.01f);
        Assert.Equal(tutorial.ExplainedElement.WorldBounds.Centre.Y, light.Position.Y, 0.01f);
    }

    [Theory]
    [InlineData("key escape", E_ScreenName.None)]
    [InlineData("to the shop", E_ScreenName.Shop)]
    [InlineData("tap BackButton", E_ScreenName.Tutorial)]
    [InlineData("somewhere else", E_ScreenName.None)]
    public void A_tutorial_blocks_other_buttons_and_closes_when_the_player_goes_elsewhere(string action, E_ScreenName finalScreen)
    {
        using var pilot = StartInLevel(11);
        Assert.True(Tutorials.TryTriggerTutorialOnStart(11));
        pilot.Execute("wait 1");
        Assert.True(ButtonLock.IsOpen);
        if (finalScreen == E_ScreenName.Tutorial)
            Assert.Throws<PilotException>(() => pilot.Execute(action));
        else if (action == "to the shop")
            SidebarsManager.Instance!.sidebarTopBarController.ShopButton();
        else if (action == "somewhere else")
            GameManager.Instance.MoveToGameState(E_CurrentGameState.dashboard);
        else
            pilot.Execute(action);
        pilot.Wait(1);
        Assert.Equal((finalScreen, finalScreen == E_ScreenName.None ? 0 : 1), (Screens.currentScreenName, Screens.queuedScreensList.Count));
        if (finalScreen == E_ScreenName.Tutorial)
            return;
        Assert.Null(SidebarsManager.Instance!.sidebarTopBarController.shopAnimationElement.Object.GetBehaviour<SortingGroup>());
        Assert.False(Tutorials.TryTriggerTutorialOnStart(11), "A tutorial appears only once");
    }

    [Fact]
    public void A_tutorial_does_not_start_before_the_screen_it_explains_exists()
    {
        using var pilot = StartInLevel(11, hasShop: false);
        Assert.False(Tutorials.TryTriggerTutorialOnStart(11));
        Assert.False(TutorialSO.IsSeen(TutorialSO.RemoveAds));
        Screens.Add(E_ScreenName.Shop, E_ScreenType.BehindUI, new Place());
        Assert.True(Tutorials.TryTriggerTutorialOnStart(11));
        Assert.False(Tutorials.TryTriggerTutorialOnStart(13), "Only one tutorial may be open");
        Assert.False(TutorialSO.IsSeen(TutorialSO.WelcomeGift));
    }

    [Fact]
    public void Players_who_have_bought_the_removal_of_ads_are_not_sent_to_the_shop_for_it()
    {
        using var pilot = StartInLevel(11);
        Inventory.AreAdsRemoved = true;
        Assert.False(Tutorials.TryTriggerTutorialOnStart(11));
    }

    [Fact]
    public void Leaving_the_dashboard_cancels_a_tutorial_that_is_about_to_appear()
    {
        using var pilot = StartInLevel(11);
        var element = SidebarsManager.Instance!.sidebarTopBarController.shopAnimationElement.Rect;
        Tutorials.All = [new Tutorial(TutorialSO.ZenEvent, TutorialMoment.Home) { FindElement = () => element }];
        GameManager.Instance.MoveToGameState(E_CurrentGameState.dashboard);
        Tutorials.CheckForDashboardButtonTutorial();
        Assert.True(DataStores.Tutorials.ATutorialWillBeShown);
        pilot.Wait(0.1f);
        GameManager.Instance.MoveToGameState(E_CurrentGameState.game);
        pilot.Wait(0.1f);
        Assert.False(DataStores.Tutorials.ATutorialWillBeShown);
        Assert.False(TutorialSO.IsSeen(TutorialSO.ZenEvent));
    }

    [Fact]
    public void A_tutorial_on_the_dashboard_waits_until_a_new_crown_has_arrived_at_the_portrait()
    {
        using var pilot = TestGame.StartOnDashboard();
        pilot.Execute("reach 60", "restart", "wait for dashboard 9", "wait 2");
        var element = SidebarsManager.Instance!.sidebarTopBarController.shopAnimationElement.Rect;
        Tutorials.All = [new Tutorial(TutorialSO.ZenEvent, TutorialMoment.Home) { FindElement = () => element }];
        SidebarsManager.Instance.TriggerCrownToProfileAnimation(MasterCanvasManager.Instance!.canvasCenterTargetTransform.AddPicture(Picture.coin));
        Tutorials.CheckForDashboardButtonTutorial();
        pilot.Wait(0.4f);
        Assert.False(ButtonLock.IsOpen, "The player could start a level before the tutorial");
        while (pilot.Screen.Find("EarnedCrown") is not null)
        {
            Assert.Equal(E_ScreenName.None, Screens.currentScreenName);
            pilot.RunFrame();
        }
        pilot.Wait(1);
        Assert.Equal((E_ScreenName.Tutorial, true), (Screens.currentScreenName, ButtonLock.IsOpen));
    }

    [Fact]
    public void The_tutorial_about_the_shop_can_be_closed_to_continue_the_level()
    {
        using var pilot = TestGame.Start();
        pilot.Execute("level 11", "wait for Tutorial 10", "wait 1", "tap GotIt", "wait 1");
        Assert.Equal((E_ScreenName.None, E_CurrentGameState.game), (Screens.currentScreenName, GameManager.CurrentGameState));
    }

    [Fact]
    public void The_gift_in_level_13_is_not_lost_if_the_game_ends_before_it_appears()
    {
        using var pilot = TestGame.Start();
        pilot.Execute("level 13", "wait 0.3");
        Assert.False(TutorialSO.IsSeen(TutorialSO.WelcomeGift));
        pilot.Execute("restart", "wait 1");
        Assert.Equal(720, Inventory.Coins);
        pilot.Execute("level 13", "wait for Collect 10", "tap Collect", "wait 1");
        Assert.Equal(720, Inventory.Coins);
    }

    [Fact]
    public void The_balance_stays_bright_until_the_window_with_the_gift_in_level_13_has_closed()
    {
        using var pilot = TestGame.Start();
        pilot.Execute("level 13", "wait for Collect 10", "wait 0.7", "tap Collect");
        var coins = SidebarsManager.Instance!.sidebarTopBarController.shopAnimationElement.Object;
        Assert.NotNull(coins.GetBehaviour<SortingGroup>());
        pilot.Wait(1);
        Assert.Null(coins.GetBehaviour<SortingGroup>());
    }

    [Theory]
    [InlineData("tap Collect")]
    [InlineData("key escape")]
    [InlineData("restart")]
    public void The_gift_in_level_13_is_credited_once_however_its_window_is_closed(string action)
    {
        using var pilot = TestGame.Start();
        pilot.Execute("level 13", "wait for Tutorial 10", "wait 0.7", action, "wait 1", "level 13", "wait for playing 10", "wait 1");
        Assert.Equal((720, E_ScreenName.None), (Inventory.Coins, Screens.currentScreenName));
        Assert.True(ButtonLock.IsOpen);
    }
}
