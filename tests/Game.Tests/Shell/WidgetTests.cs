/*
 * Checks small animated controls one at a time: loading indicators, a segmented progress bar, a
 * highlighted button, clouds and parallax layers. Each test builds a page with just the controls
 * it needs, lets the time of the game pass with Wait or RunFrame, and then reads positions,
 * visibility or counters. Delays and speeds are chosen together with the waits, so changing one of
 * them may empty a check of its meaning.
 */
namespace Morvane.Game.Tests.Shell;

public class WidgetTests
{
    [Fact]
    public void A_loading_indicator_appears_after_its_delay_and_does_not_affect_others()
    {
        LoaderController first = null!, second = null!;
        using var pilot = TestGame.StartPart(page =>
        {
            first = page.AddRect("First").Centred(621, 600, 700, 120).Add<LoaderController>();
            second = page.AddRect("Second").Centred(621, 1200, 700, 120).Add<LoaderController>();
        });
        first.StartLoader(0.5f);
        second.StartLoader();
        // Starting twice must not require stopping twice: a single StopLoader below has to hide
        // it.
        second.StartLoader();
        pilot.Wait(0.4f);
        Assert.Equal((false, true), (IsVisible(first), IsVisible(second)));
        // Stopped after 0.4 of its 0.5 seconds of delay. The next wait passes the end of the
        // delay, so the indicator would show up if stopping did not cancel the pending start.
        first.StopLoader();
        pilot.Wait(0.5f);
        Assert.Equal((false, true), (IsVisible(first), IsVisible(second)));
        Assert.True(second.Object.GetBehavioursInTree<CanvasGroup>()[0].Alpha > 0.95f);
        Assert.Contains(second.Object.GetBehavioursInTree<Image>(), tile => tile.Object.LocalScale.X > 0.9f);
        second.StopLoader();
        pilot.Wait(0.5f);
        Assert.False(IsVisible(second));

        // Relies on the indicator keeping its visible content in its first child.
        static bool IsVisible(LoaderController loader) => loader.Object.Children[0].Active;
    }

    [Fact]
    public void The_end_of_a_progress_bar_under_the_gift_icon_fills_only_with_the_last_step()
    {
        SegmentedProgressBar bar = null!;
        using var pilot = TestGame.StartPart(page => bar = page.AddRect("Bar").At(0, 0, 300, 64).Add<SegmentedProgressBar>());
        bar.InitializeBar(1, 3);
        // The bar is 300 wide, and the last 29 units lie under the icon. One of three steps fills
        // a third of the other 271, thus 271/900; two steps fill 542/900, about 0.6022. Only the
        // third step fills everything.
        Assert.Equal(271 / 900f, bar.Progress, 0.0001f);
        bar.AnimateBarSize(2, 3);
        pilot.Wait(0.4f);
        Assert.Equal(0.6022f, bar.Progress, 0.0001f);
        bar.AnimateBarSize(3, 3, instant: true);
        pilot.RunFrame();
        Assert.Equal(1, bar.Progress);
        // A bar without steps must stay empty instead of dividing by zero.
        bar.InitializeBar(0, 0);
        bar.AnimateBarSize(0, 0, instant: true);
        pilot.RunFrame();
        Assert.Equal(0, bar.Progress);
    }

    [Fact]
    public void A_highlighted_button_stays_above_the_tutorial_overlay_until_another_screen_opens()
    {
        var taps = 0;
        UIElementHighlighter highlighter = null!;
        using var pilot = TestGame.StartPart(page =>
        {
            page.App.Scenes.Active!.AddMasterCanvas();
            highlighter = page.AddButton(Theme.Jade, "SHOP", () => taps++).Centred(621, 600).Object.Add<UIElementHighlighter>();
            // The box fills a canvas above the button and receives input, so it intercepts taps
            // until the button is highlighted.
            page.App.Scenes.Active!.AddCanvas("Tutorial", "UI", 500).AddBox(Theme.Ink).Fill().ReceivesInput = true;
        });
        Assert.Throws<PilotException>(() => pilot.Execute("tap SHOP"));
        highlighter.HighlightElement();
        highlighter.SuscribeToScreenOpened();
        pilot.Execute("tap SHOP");
        // The tutorial screen itself must not end the highlight, whereas the next screen does.
        // Hence two taps count.
        ScreensManager.Instance!.ShowScreen(E_ScreenName.Tutorial);
        pilot.Execute("tap SHOP");
        ScreensManager.Instance.ShowScreen(E_ScreenName.PiggyBank);
        Assert.Throws<PilotException>(() => pilot.Execute("tap SHOP"));
        Assert.Equal(2, taps);
    }

    [Fact]
    public void Clouds_that_leave_the_sky_reappear_on_the_other_side()
    {
        UIRect cloud = null!, first = null!, second = null!;
        using var pilot = TestGame.StartPart(page =>
        {
            cloud = page.AddRect("Cloud").Centred();
            cloud.Add(new SummerCloudMovement { speed = 400, minxPos = -500, maxPos = 500 });
            first = page.AddRect("First").Centred(0, 0, 1000, 10);
            second = page.AddRect("Second").Centred(1000, 0, 1000, 10);
            page.AddRect("Strip").Add(new WinterCloudsMovements(first, second) { speed = 700 });
        });
        // The loop covers 5 seconds: the cloud travels 2000 units, twice the width of its range,
        // and the strips 3500, so each has to wrap several times.
        for (var i = 0; i < 20; i++)
        {
            pilot.Wait(0.25f);
            Assert.InRange(cloud.LocalPosition.X, -500, 500);
            Assert.Equal(1000, MathF.Abs(first.AnchoredPosition.X - second.AnchoredPosition.X), 1f);
            // The strips are 1000 wide and 1000 apart. With the left one between -1000 and 0,
            // there is neither a gap nor an overlap in view.
            Assert.InRange(MathF.Min(first.AnchoredPosition.X, second.AnchoredPosition.X), -1000, 0);
        }
    }

    [Fact]
    public void Parallax_layers_follow_the_mouse()
    {
        UIRect layer = null!;
        using var pilot = TestGame.StartPart(page =>
        {
            layer = page.AddRect("Layer").Centred();
            page.AddRect("Parallax").Add<ParallaxManager>().AddLayer(layer, 20);
        });
        pilot.Wait(1);
        Assert.Equal(0, layer.LocalPosition.X);
        // The right edge at half height is the largest horizontal deflection, which must move the
        // layer by its full 20 units. The layer follows gradually, hence the long wait.
        pilot.App.Pointer.Move(pilot.App.Camera.ScreenSize * new System.Numerics.Vector2(1, 0.5f));
        pilot.Wait(8);
        Assert.Equal(20, layer.LocalPosition.X, 0.1f);
    }
}
