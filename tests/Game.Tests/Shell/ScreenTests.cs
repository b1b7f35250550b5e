namespace Morvane.Game.Tests.Shell;

public sealed class ScreenTests : IDisposable
{
    private readonly Pilot _pilot = TestGame.StartPart(page => page.App.Scenes.Active!.AddMasterCanvas());

    private static ScreensManager Screens => ScreensManager.Instance!;

    /// <summary>Names under which the tests register windows of their own.</summary>
    private const E_ScreenName Lower = E_ScreenName.Shop, Middle = E_ScreenName.Settings, Upper = E_ScreenName.PiggyBank;

    public void Dispose() => _pilot.Dispose();

    private sealed class Window(string title) : ScreenBase
    {
        protected override void Build(UIRect page) =>
            page.AddWindow(title, 900, 900, CloseScreen).AddButton(Theme.Jade, "COLLECT", () => CloseIn(1.2f)).At(200, 600, 500, 180);
    }

    private static Window Add(E_ScreenName name, E_ScreenType type)
    {
        var window = new Window($"THE {name}");
        Screens.Add(name, type, window);
        return window;
    }

    private bool IsVisible(E_ScreenName name) => _pilot.Screen.Find($"THE {name}") is not null;

    /// <summary>
    /// When the lower of two screens is hidden: H immediately, l a second later. The rows are the types of the lower screen, and the columns those of
    /// the upper one, both in the order None, AboveUI, BehindUI, FullScreen, BehindFull.
    /// </summary>
    private static readonly string[] HidingTable = ["-----", "--H-H", "--HlH", "--H--", "--H-H"];

    /// <summary>Whether the lower screen appears again when the upper one closes (S). Has the same rows and columns as <see cref="HidingTable"/>.</summary>
    private static readonly string[] ReopeningTable = ["---S-", "SSSSS", "-SSSS", "--SS-", "-SSSS"];

    public static TheoryData<E_ScreenType, E_ScreenType> Pairs()
    {
        var pairs = new TheoryData<E_ScreenType, E_ScreenType>();
        foreach (var below in Enum.GetValues<E_ScreenType>())
            foreach (var above in Enum.GetValues<E_ScreenType>())
                pairs.Add(below, above);
        return pairs;
    }

    [Theory]
    [MemberData(nameof(Pairs))]
    public void Screen_types_decide_whether_a_covered_screen_is_hidden_and_shown_again(E_ScreenType below, E_ScreenType above)
    {
        var lower = Add(Lower, below);
        Add(Upper, above);
        Screens.ShowScreen(Lower);
        _pilot.Wait(0.3f);
        Screens.ShowScreen(Upper);
        var hidden = HidingTable[(int)below][(int)above];
        Assert.Equal(hidden != 'H', lower.isScreenOpen);
        _pilot.Wait(1.3f);
        Assert.Equal(hidden == '-', lower.isScreenOpen);

        lower.ShowScreen(false);
        Screens.CloseCurrentScreen();
        Assert.Equal(ReopeningTable[(int)below][(int)above] == 'S', lower.isScreenOpen);
        _pilot.Wait(0.3f);
        Assert.Equal((lower.isScreenOpen, false), (IsVisible(Lower), IsVisible(Upper)));
    }

    [Fact]
    public void A_full_screen_that_closes_early_does_not_hide_the_screen_below_it()
    {
        var lower = Add(Lower, E_ScreenType.BehindUI);
        Add(Middle, E_ScreenType.FullScreen);
        Add(Upper, E_ScreenType.AboveUI);
        Screens.ShowScreen(Lower);
        Screens.ShowScreen(Middle);
        _pilot.Wait(0.5f);
        Screens.CloseCurrentScreen();
        Screens.ShowScreen(Upper);
        _pilot.Wait(1);
        Assert.True(lower.isScreenOpen);
    }

    [Fact]
    public void Windows_are_hidden_while_a_place_that_was_entered_from_them_is_open()
    {
        Window[] windows = [Add(E_ScreenName.TimerChallenge, E_ScreenType.FullScreen), Add(E_ScreenName.AfterShop, E_ScreenType.AboveUI)];
        var shop = Add(E_ScreenName.Shop, E_ScreenType.BehindUI);
        foreach (var name in new[] { E_ScreenName.TimerChallenge, E_ScreenName.AfterShop, E_ScreenName.Shop })
            Screens.ShowScreen(name);
        Assert.Equal([shop], ScreenBase.OpenScreens);
        Screens.CloseCurrentScreen();
        Assert.Equal(windows, ScreenBase.OpenScreens);
    }

    [Fact]
    public void A_window_that_is_about_to_close_does_not_open_again_after_a_visit_to_the_shop()
    {
        Add(E_ScreenName.DailyReward, E_ScreenType.AboveUI);
        Add(E_ScreenName.Shop, E_ScreenType.BehindUI);
        Screens.ShowScreen(E_ScreenName.DailyReward);
        _pilot.Execute("wait 0.5", "tap COLLECT");
        Screens.ShowScreen(E_ScreenName.Shop);
        Screens.CloseCurrentScreen();
        Assert.Empty(ScreenBase.OpenScreens);
    }

    [Fact]
    public void Opening_a_lower_screen_closes_those_above_it()
    {
        foreach (var name in new[] { Lower, Middle, Upper })
        {
            Add(name, E_ScreenType.AboveUI);
            Screens.ShowScreen(name);
        }
        var closed = 0;
        ScreensManager.OnCurrentScreenClosed.Add(_ => closed++);
        Screens.ShowScreen(Lower);
        Assert.Equal((Lower, 1), (Screens.currentScreenName, Screens.queuedScreensList.Count));
        Assert.Equal((false, true), (Screens.FindOrCreate(Middle)!.isScreenOpen, Screens.FindOrCreate(Upper)!.isScreenOpen));
        _pilot.RunFrame();
        Assert.False(Screens.FindOrCreate(Upper)!.isScreenOpen);
        Assert.Equal(0, closed);
    }

    [Theory]
    [InlineData(false, 0.25f)]
    [InlineData(true, 0.7f)]
    public void A_press_right_after_a_window_has_opened_does_not_close_it(bool opensAutomatically, float seconds)
    {
        Add(Lower, E_ScreenType.AboveUI);
        Screens.ShowScreen(Lower);
        _pilot.Execute("wait 0.5");
        var closePoint = _pilot.Screen.GetTapPoint("close");
        _pilot.Execute("tap close", "wait 1");
        if (opensAutomatically)
            Assert.True(PopUpsManager.TryOpenAutomatically(Lower, GameManager.CurrentGameState));
        else
            Screens.ShowScreen(Lower);
        _pilot.Wait(seconds);
        _pilot.App.Pointer.Press(closePoint);
        _pilot.Wait(0.2f);
        _pilot.App.Pointer.Release(closePoint);
        Assert.Equal(Lower, Screens.currentScreenName);
        if (opensAutomatically)
        {
            _pilot.Wait(0.1f);
            _pilot.App.Pointer.Press(closePoint);
            _pilot.App.Pointer.Release(closePoint);
            Assert.Equal(Lower, Screens.currentScreenName);
        }
        _pilot.Execute("tap close");
        Assert.True(Screens.AreAllScreensClosed);
    }

    [Fact]
    public void A_double_click_on_close_closes_only_one_window_and_closed_screens_keep_running()
    {
        Add(Lower, E_ScreenType.AboveUI);
        Add(Upper, E_ScreenType.AboveUI);
        Screens.ShowScreen(Lower);
        Screens.ShowScreen(Upper);
        _pilot.Execute("wait 0.3");
        var closePoint = _pilot.Screen.GetTapPoint("close");
        for (var i = 0; i < 2; i++)
        {
            _pilot.App.Pointer.Press(closePoint);
            _pilot.RunFrame();
            _pilot.App.Pointer.Release(closePoint);
        }
        Assert.Equal(Lower, Screens.currentScreenName);
        _pilot.Execute("wait 0.3", "tap close", "wait 0.3");
        Assert.True(Screens.AreAllScreensClosed);
        Assert.Equal((E_ScreenName.None, true), (Screens.currentScreenName, Screens.CurrentScreen!.IsActiveAndEnabled));
        Assert.False(IsVisible(Upper));
    }

    [Fact]
    public void Pressing_again_does_not_keep_a_window_from_closing_after_its_delay()
    {
        Add(Lower, E_ScreenType.AboveUI);
        Screens.ShowScreen(Lower);
        _pilot.Execute("wait 0.5", "tap COLLECT", "wait 0.8", "tap COLLECT", "wait 0.5");
        Assert.True(Screens.AreAllScreensClosed);
    }

    [Fact]
    public void A_window_does_not_open_with_the_particles_of_its_last_visit()
    {
        var window = Add(Lower, E_ScreenType.AboveUI);
        Screens.ShowScreen(Lower);
        var effect = ((UIRect)window.Object.Find("close")!).AddEffect(Emissions.Confetti);
        effect.Emit(20);
        _pilot.Execute("wait 0.5", "tap close", "wait 0.5");
        Screens.ShowScreen(Lower);
        Assert.Equal(0, effect.Count);
    }
}
