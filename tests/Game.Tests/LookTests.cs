namespace Morvane.Game.Tests;

public class LookTests
{
    [Fact]
    public void The_controls_of_a_window_respond_and_its_progress_bar_shows_its_value()
    {
        var events = new List<string>();
        ProgressBar progressBar = null!;
        using var pilot = TestGame.StartPart(page =>
        {
            var window = page.AddWindow("CLUB", 1030, 1292, () => events.Add("closed"));
            window.AddSwitch(isOn: true, on => events.Add($"sound {on}")).At(700, 172).Named("Sound");
            window.AddInputField("Club name").At(60, 400).TypingEnded += _ => events.Add(window.GetBehavioursInTree<InputField>().Single().Text);
            window.AddTabs(["CHAT", "MEMBERS", "SEARCH"], 900, tab => events.Add($"tab {tab}")).At(60, 600);
            window.AddButton(Theme.Jade, "DONE", () => events.Add("done"), Picture.heart).At(60, 1000, 516, 164);
            progressBar = window.AddProgressBar(Picture.filling_jade, 0.01f).At(60, 820, 600, 56);
        });
        pilot.Execute("tap Sound", "tap Club name", "type Lotus", "key enter", "tap MEMBERS", "tap DONE", "tap close");
        Assert.Equal(["sound False", "Lotus", "tab 1", "done", "closed"], events);

        // The filling is never shorter than its round ends.
        var filling = pilot.Screen.Find("filling_jade")!;
        Assert.Equal(56, ((UIRect)filling).Size.X, 0.1f);
        progressBar.Progress = 0.5f;
        Assert.Equal(300, ((UIRect)filling).Size.X, 0.1f);
        progressBar.Progress = 1;
        Assert.Equal(600, ((UIRect)filling).Size.X, 0.1f);
    }
}
