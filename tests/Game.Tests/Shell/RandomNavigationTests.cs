using Morvane.Base;

namespace Morvane.Game.Tests.Shell;

public class RandomNavigationTests
{
    private sealed class Window(E_ScreenName name) : ScreenBase
    {
        protected override void Build(UIRect page)
        {
            var window = page.AddWindow($"{name}", 900, 900, CloseScreen);
            window.AddButton(Theme.Jade, $"OK {name}", CloseScreen).Centred(450, 450);
            window.AddPicture(Picture.trophy_3).Centred(450, 700);
        }
    }

    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    public void Random_navigation_leaks_nothing_and_leaves_all_screens_usable(int seed)
    {
        using var pilot = TestGame.StartOnDashboard();
        var app = pilot.App;
        var screens = ScreensManager.Instance!;
        var popUps = PopUpsManager.Instance!;
        var names = Enum.GetValues<E_ScreenName>().Where(name => name > E_ScreenName.SimpleDialog).ToArray();
        E_CurrentGameState[] places = [E_CurrentGameState.shop, E_CurrentGameState.leaderboard, E_CurrentGameState.profile, E_CurrentGameState.settings];
        foreach (var name in names)
            screens.Add(name, ScreenTable.GetScreenType(name), new Window(name));
        foreach (var name in names.Append(names[0]))
            screens.ShowScreen(name);
        GoHome();
        var countsBefore = (app.Tasks.RunningCount, app.Tweens.RunningCount);
        var memoryBefore = GC.GetTotalMemory(true);

        var random = new RandomSource(seed);
        for (var i = 0; i < 500; i++)
        {
            switch (random.Range(0, 9))
            {
                case 0 or 1 or 2: screens.ShowScreen(names[random.Range(0, names.Length)]); break;
                case 3: screens.CloseCurrentScreen(); break;
                case 4: popUps.ShowSimpleDialog((E_SimpleDialogType)random.Range(0, 48)); break;
                case 5: ButtonLock.HoldFor(0.3f, "wanderer"); break;
                case 6: screens.ShowLoadingOverlay(!screens.loadingOverlayScreen.isScreenOpen); break;
                case 7: Places.Enter(places[random.Range(0, places.Length)]); break;
                default: app.PressBack(); break;
            }
            pilot.Wait(random.Range(0f, 0.4f));
        }
        GoHome();
        Assert.Equal(countsBefore, (app.Tasks.RunningCount, app.Tweens.RunningCount));
        Assert.InRange(GC.GetTotalMemory(true), 0, memoryBefore + 200_000);
        foreach (var name in names)
        {
            screens.ShowScreen(name);
            pilot.Execute("wait 0.3", $"tap OK {name}", "wait 0.3");
            Assert.True(screens.AreAllScreensClosed);
        }

        void GoHome()
        {
            screens.ShowLoadingOverlay(false);
            popUps.CloseSimpleDialog();
            GameManager.Instance.MoveToGameState(E_CurrentGameState.dashboard);
            pilot.Wait(30);
        }
    }
}
