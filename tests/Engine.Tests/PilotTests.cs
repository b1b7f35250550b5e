using System.Numerics;

namespace Morvane.Engine.Tests;

public class PilotTests
{
    private sealed class Counter : Behaviour, IPointerTarget
    {
        public int TapCount { get; private set; }
        public void OnTap(in Touch touch) => TapCount++;
    }

    /// <summary>Loads a scene with two plates of 400 by 200 units. The upper plate covers the right half of the lower one.</summary>
    private static void BuildTable(App app)
    {
        app.Scenes.Register("Table", scene =>
        {
            var canvas = scene.AddCanvas("Plates", "UI");
            foreach (var (name, x) in ((string, float)[])[("Lower", 0), ("Upper", 200)])
            {
                var plate = canvas.AddRect(name);
                plate.Size = new Vector2(400, 200);
                plate.AnchoredPosition = new Vector2(x, 0);
                plate.Add(new Image { ReceivesInput = true });
                plate.Add(new Counter());
            }
        });
        app.Scenes.Load("Table");
    }

    private static Pilot Start() => new(new AppOptions { Name = "test", Layers = ["Default", "UI"] }, BuildTable);

    private static int GetTapCount(Pilot pilot, string name) => pilot.Screen.Find(name)!.GetBehaviour<Counter>()!.TapCount;

    [Fact]
    public void The_tap_command_hits_the_visible_part_of_an_object_and_fails_if_it_is_covered()
    {
        using var pilot = Start();
        pilot.Execute("tap Lower", "tap Plates/Upper", "tap upper");
        Assert.Equal((1, 2), (GetTapCount(pilot, "Lower"), GetTapCount(pilot, "Upper")));

        ((UIRect)pilot.Screen.Find("Upper")!).Width = 1000;
        Assert.Equal("Lower is covered by Table/Plates/Upper", Assert.Throws<PilotException>(() => pilot.Execute("tap Lower")).Message);
        Assert.Equal(1, GetTapCount(pilot, "Lower"));
    }

    [Fact]
    public void The_tap_command_finds_objects_by_their_visible_text()
    {
        using var pilot = Start();
        pilot.Screen.Find("Upper")!.AddRect("Caption").Add(new Label { Text = "Play <b>now</b>" });
        pilot.Execute("tap play now");
        Assert.Equal(1, GetTapCount(pilot, "Upper"));
    }

    [Fact]
    public void A_script_stops_at_the_first_failing_line_and_reports_the_reason()
    {
        using var pilot = Start();
        using var output = new StringWriter { NewLine = "\n" };
        Assert.False(pilot.RunScript(new StringReader("# the next day\nclock +1d2h\n\nwait for Dessert 1.5\nclock +1d"), output));
        Assert.Equal("2026-01-02 10:00:00\nLine 4, wait for Dessert 1.5: Dessert did not appear within 1.5 s\n", output.ToString());
        Assert.Equal(1.5, pilot.App.Clock.ElapsedSeconds, 0.05);
    }

    [Fact]
    public void A_command_fails_if_the_program_reports_an_exception()
    {
        using var pilot = Start();
        using var output = new StringWriter { NewLine = "\n" };
        pilot.App.Jobs.Post(() => throw new InvalidOperationException("Out of plates"));
        Assert.False(pilot.RunScript(new StringReader("wait 1"), output));
        Assert.EndsWith("\nLine 1, wait 1: The program failed: Out of plates\n", output.ToString());
        pilot.Execute("wait 1");
    }

    [Fact]
    public void The_type_command_fills_the_tapped_field()
    {
        using var pilot = Start();
        var field = ((UIRect)pilot.Screen.Find("Plates")!).AddInput("Your name").At(100, 100, 800, 100);
        Assert.Equal("No text field is focused. Tap one first", Assert.Throws<PilotException>(() => pilot.Execute("type Lumi")).Message);
        pilot.Execute("tap Your name", "type Lumix", "key backspace", "key enter");
        Assert.Equal("Lumi", field.Text);
    }

    [Fact]
    public void The_tree_command_lists_visible_objects_with_position_and_size()
    {
        using var pilot = Start();
        pilot.Execute("size 621x1104");
        pilot.Screen.Find("Lower")!.Add(new CanvasGroup { Alpha = 0 });
        Assert.Equal("Table  821,1104  400x200\n  Plates  821,1104  400x200\n    Upper  821,1104  400x200", pilot.Execute("tree")!.ReplaceLineEndings("\n"));
    }

    [Fact]
    public void The_restart_command_keeps_clock_window_size_and_home_folder()
    {
        using var pilot = Start();
        var home = pilot.App.Options.Home;
        pilot.Execute("size 600x800", "clock 2026-05-04 12:30", "restart");
        Assert.Equal((home, new Vector2(600, 800)), (pilot.App.Options.Home, pilot.App.Camera.ScreenSize));
        Assert.StartsWith("2026-05-04 12:30", pilot.Execute("clock"));
    }
}
