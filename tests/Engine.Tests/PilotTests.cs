using System.Numerics;

namespace Morvane.Engine.Tests;

public class PilotTests
{
    private sealed class Counter : Behaviour, IPointerTarget
    {
        public int Taps { get; private set; }
        public void Tap(in Touch touch) => Taps++;
    }

    /// <summary>Two plates of 400 by 200, the upper one over the right half of the lower one.</summary>
    private static void Build(App app)
    {
        app.Scenes.Register("Table", scene =>
        {
            var canvas = scene.AddCanvas("Plates", "UI");
            foreach (var (name, x) in ((string, float)[])[("Lower", 0), ("Upper", 200)])
            {
                var plate = canvas.AddRect(name);
                plate.Size = new Vector2(400, 200);
                plate.AnchoredPosition = new Vector2(x, 0);
                plate.Add(new Image { TakesTouch = true });
                plate.Add(new Counter());
            }
        });
        app.Scenes.Load("Table");
    }

    private static Pilot Start() => new(new AppOptions { Name = "test", Layers = ["Default", "UI"] }, Build);

    private static int Taps(Pilot pilot, string name) => pilot.Sight.Find(name)!.Get<Counter>()!.Taps;

    [Fact]
    public void A_tap_finds_the_part_that_shows_and_fails_when_nothing_does()
    {
        using var pilot = Start();
        pilot.Do("tap Lower", "tap Plates/Upper", "tap upper");
        Assert.Equal((1, 2), (Taps(pilot, "Lower"), Taps(pilot, "Upper")));

        ((UIRect)pilot.Sight.Find("Upper")!).Width = 1000;
        Assert.Equal("Lower is covered by Table/Plates/Upper", Assert.Throws<PilotException>(() => pilot.Do("tap Lower")).Message);
        Assert.Equal(1, Taps(pilot, "Lower"));
    }

    [Fact]
    public void A_text_is_tapped_as_it_is_read()
    {
        using var pilot = Start();
        pilot.Sight.Find("Upper")!.AddRect("Caption").Add(new Label { Text = "Play <b>now</b>" });
        pilot.Do("tap play now");
        Assert.Equal(1, Taps(pilot, "Upper"));
    }

    [Fact]
    public void A_run_ends_at_the_first_line_that_fails_and_says_why()
    {
        using var pilot = Start();
        using var answers = new StringWriter { NewLine = "\n" };
        Assert.False(pilot.Run(new StringReader("# the next day\nclock +1d2h\n\nwait for Dessert 1.5\nclock +1d"), answers));
        Assert.Equal("2026-01-02 10:00:00\nLine 4, wait for Dessert 1.5: Dessert did not come within 1.5 s\n", answers.ToString());
        Assert.Equal(1.5, pilot.App.Clock.Seconds, 0.05);
    }

    [Fact]
    public void What_the_program_survives_still_fails_the_line()
    {
        using var pilot = Start();
        using var answers = new StringWriter { NewLine = "\n" };
        pilot.App.Jobs.Post(() => throw new InvalidOperationException("Out of plates"));
        Assert.False(pilot.Run(new StringReader("wait 1"), answers));
        Assert.EndsWith("\nLine 1, wait 1: The program failed: Out of plates\n", answers.ToString());
        pilot.Do("wait 1");
    }

    [Fact]
    public void A_name_is_typed_into_the_field_that_was_tapped()
    {
        using var pilot = Start();
        var field = ((UIRect)pilot.Sight.Find("Plates")!).AddInput("Your name").At(100, 100, 800, 100);
        Assert.Equal("No field has the keyboard", Assert.Throws<PilotException>(() => pilot.Do("type Lumi")).Message);
        pilot.Do("tap Your name", "type Lumix", "key backspace", "key enter");
        Assert.Equal("Lumi", field.Text);
    }

    [Fact]
    public void The_tree_lists_what_is_in_sight_with_its_place_on_the_canvas()
    {
        using var pilot = Start();
        pilot.Do("size 621x1104");
        pilot.Sight.Find("Lower")!.Add(new CanvasGroup { Alpha = 0 });
        Assert.Equal("Table  821,1104  400x200\n  Plates  821,1104  400x200\n    Upper  821,1104  400x200", pilot.Do("tree")!.ReplaceLineEndings("\n"));
    }

    [Fact]
    public void A_restart_keeps_the_time_of_day_the_size_and_the_folder()
    {
        using var pilot = Start();
        var home = pilot.App.Options.Home;
        pilot.Do("size 600x800", "clock 2026-05-04 12:30", "restart");
        Assert.Equal((home, new Vector2(600, 800)), (pilot.App.Options.Home, pilot.App.Camera.Screen));
        Assert.StartsWith("2026-05-04 12:30", pilot.Do("clock"));
    }
}
