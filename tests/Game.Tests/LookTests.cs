namespace Morvane.Game.Tests;

public class LookTests
{
    [Fact]
    public void A_window_can_be_used()
    {
        var said = new List<string>();
        Gauge gauge = null!;
        using var pilot = Play.Part(page =>
        {
            var window = page.AddWindow("CLUB", 1030, 1292, () => said.Add("closed"));
            window.AddSwitch(on: true, on => said.Add($"sound {on}")).At(700, 172).Named("Sound");
            window.AddField("Club name").At(60, 400).TypingEnded += _ => said.Add(window.GetAll<InputField>().Single().Text);
            window.AddTabs(["CHAT", "MEMBERS", "SEARCH"], 900, tab => said.Add($"tab {tab}")).At(60, 600);
            window.AddPebble(Look.Jade, "DONE", () => said.Add("done"), Picture.heart).At(60, 1000, 516, 164);
            gauge = window.AddGauge(Picture.filling_jade, 0.01f).At(60, 820, 600, 56);
        });
        pilot.Do("tap Sound", "tap Club name", "type Lotus", "key enter", "tap MEMBERS", "tap DONE", "tap close");
        Assert.Equal(["sound False", "Lotus", "tab 1", "done", "closed"], said);

        // The least bit of a filling is round; all of it fills the groove.
        var filling = pilot.Sight.Find("filling_jade")!;
        Assert.Equal(56, ((UIRect)filling).Size.X, 0.1f);
        gauge.Part = 0.5f;
        Assert.Equal(300, ((UIRect)filling).Size.X, 0.1f);
        gauge.Part = 1;
        Assert.Equal(600, ((UIRect)filling).Size.X, 0.1f);
    }
}
