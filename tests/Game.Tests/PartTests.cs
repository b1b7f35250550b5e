namespace Morvane.Game.Tests;

public class PartTests
{
    [Fact]
    public void A_tap_on_a_covered_button_does_nothing()
    {
        var taps = 0;
        using var pilot = TestGame.StartPart(page =>
        {
            page.AddButton(Color.White, "PLAY", () => taps++).At(300, 1000, 600, 200);
            page.AddBox(Color.Black.WithAlpha(0.5f)).Fill().Named("Veil").With(veil => veil.ReceivesInput = true);
        });
        Assert.Contains("covered by Empty/Canvas/Page/Veil", Assert.Throws<PilotException>(() => pilot.Execute("tap PLAY")).Message);
        pilot.Execute("tap 600,1588");
        Assert.Equal(0, taps);

        pilot.Screen.Find("Veil")!.Destroy();
        pilot.Execute("wait 0.5", "tap 600,1588", "tap PLAY");
        Assert.Equal(2, taps);
    }

    [Fact]
    public void A_killed_task_runs_its_finally_block()
    {
        using var pilot = TestGame.StartPart(page =>
        {
            var lamp = page.AddLabel("off").At(100, 100);
            var light = new TaskSlot(page.App);
            IEnumerator<Wait> Shine()
            {
                lamp.Text = "on";
                try
                {
                    yield return Wait.Seconds(1000);
                }
                finally
                {
                    lamp.Text = "out";
                }
            }
            page.AddButton(Color.Black, "SWITCH", () =>
            {
                if (light.IsRunning)
                    light.Kill();
                else
                    light.Run(Shine);
            }).At(100, 400, 600, 200);
        });
        pilot.Execute("wait for off 0", "tap SWITCH", "wait for on 0", "wait 5", "wait for on 0", "tap SWITCH", "wait for out 0");
    }
}
