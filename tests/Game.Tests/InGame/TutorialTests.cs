namespace Morvane.Game.Tests;

public class TutorialTests
{
    private sealed class Place : ScreenBase
    {
        protected override void Build(UIRect page) => page.AddRibbon("SHOP").At(261, 140);
    }

    private static ScreensManager Screens => ScreensManager.Instance!;

    /// <summary>A level in which something is to be explained, with nothing but the bars around it.</summary>
    private static Pilot Level(int number, bool hasShop = true)
    {
        var pilot = Play.Part(page => page.App.Scenes.Active!.AddMasterCanvas());
        Progress.LastAvailableLevel = Progress.CurrentlyPlayingLevel = number;
        TutorialSO.MarkSeen(TutorialSO.DailyGift);
        Screens.Add(E_ScreenName.Shop, E_ScreenType.BehindUI, hasShop ? new Place() : null);
        GameManager.Instance.MoveToGameState(E_CurrentGameState.game);
        pilot.Wait(0.5f);
        return pilot;
    }

    [Fact]
    public void It_stays_beside_its_thing_when_the_window_changes()
    {
        using var pilot = Level(11);
        Tutorials.TryTriggerTutorialOnStart(11);
        pilot.Do("wait 1", "size 1280x720", "wait 0.2");
        var tutorial = (TutorialScreenController)Screens.Find(E_ScreenName.Tutorial)!;
        var light = tutorial.Object.GetAll<TutorialBubble>()[0].Rect.Children.First();
        Assert.Equal(tutorial.Lifted!.WorldBounds.Centre.X, light.Position.X, 0.01f);
        Assert.Equal(tutorial.Lifted.WorldBounds.Centre.Y, light.Position.Y, 0.01f);
    }

    [Theory]
    [InlineData("key escape", E_ScreenName.None)]
    [InlineData("to the shop", E_ScreenName.Shop)]
    [InlineData("tap BackButton", E_ScreenName.Tutorial)]
    [InlineData("somewhere else", E_ScreenName.None)]
    public void Only_what_a_tutorial_speaks_of_can_be_pressed_and_it_never_stays(string deed, E_ScreenName then)
    {
        using var pilot = Level(11);
        Assert.True(Tutorials.TryTriggerTutorialOnStart(11));
        pilot.Do("wait 1");
        Assert.True(Gate.IsOpen);
        if (then == E_ScreenName.Tutorial)
            Assert.Throws<PilotException>(() => pilot.Do(deed));
        else if (deed == "to the shop")
            SidebarsManager.Instance!.sidebarTopBarController.ShopButton();
        else if (deed == "somewhere else")
            GameManager.Instance.MoveToGameState(E_CurrentGameState.dashboard);
        else
            pilot.Do(deed);
        pilot.Wait(1);
        Assert.Equal((then, then == E_ScreenName.None ? 0 : 1), (Screens.currentScreenName, Screens.queuedScreensList.Count));
        if (then == E_ScreenName.Tutorial)
            return;
        Assert.Null(SidebarsManager.Instance!.sidebarTopBarController.shopAnimationElement.Object.Get<SortingGroup>());
        Assert.False(Tutorials.TryTriggerTutorialOnStart(11), "It comes once");
    }

    [Fact]
    public void What_does_not_stand_yet_is_not_explained()
    {
        using var pilot = Level(11, hasShop: false);
        Assert.False(Tutorials.TryTriggerTutorialOnStart(11));
        Assert.False(TutorialSO.IsSeen(TutorialSO.RemoveAds));
        Screens.Add(E_ScreenName.Shop, E_ScreenType.BehindUI, new Place());
        Assert.True(Tutorials.TryTriggerTutorialOnStart(11));
        Assert.False(Tutorials.TryTriggerTutorialOnStart(13), "One at a time, and who calls keeps the gate");
        Assert.False(TutorialSO.IsSeen(TutorialSO.WelcomeGift));
    }

    [Fact]
    public void Who_hears_of_the_shop_in_a_level_can_play_on_without_it()
    {
        using var pilot = Play.Game();
        pilot.Do("level 11", "wait for Tutorial 10", "wait 1", "tap GotIt", "wait 1");
        Assert.Equal((E_ScreenName.None, E_CurrentGameState.game), (Screens.currentScreenName, GameManager.CurrentGameState));
    }

    [Theory]
    [InlineData("tap Collect")]
    [InlineData("key escape")]
    [InlineData("restart")]
    public void The_gift_of_level_13_is_given_once_however_it_is_left(string deed)
    {
        using var pilot = Play.Game();
        pilot.Do("level 13", "wait for Tutorial 10", "wait 0.7", deed, "wait 1", "level 13", "wait for playing 10", "wait 1");
        Assert.Equal((720, E_ScreenName.None), (Inventory.Coins, Screens.currentScreenName));
        Assert.True(Gate.IsOpen);
    }
}
