using System.Numerics;
using SkiaSharp;

namespace Morvane.Engine.Tests;

public class ButtonTests
{
    internal static readonly Sprite Plate = Sprite.Of("plate", SKImage.Create(new SKImageInfo(300, 100)));

    [Fact]
    public void A_tap_on_a_covered_button_does_nothing()
    {
        using var app = TestApp.Start();
        var page = app.Page();
        var taps = 0;
        var button = page.AddButton(Plate, "PLAY", () => taps++).At(100, 200);
        app.Tap(button.Pixel());
        Assert.Equal(1, taps);
        var veil = page.AddBox(Color.Black.WithAlpha(0.5f)).Fill();
        veil.TakesTouch = true;
        app.Tap(button.Pixel());
        Assert.Equal(1, taps);
        veil.Object.Active = false;
        app.Run(Pointer.DoubleClick);
        app.Tap(button.Pixel());
        Assert.Equal(2, taps);
    }

    [Theory]
    [InlineData(0.1f, 0, false)]
    [InlineData(0.45f, 8, false)]
    [InlineData(0.55f, 0, true)]
    [InlineData(0.1f, 60, true)]
    public void A_double_click_does_not_answer_what_came_by_its_first_click(float pause, float aside, bool counts)
    {
        using var app = TestApp.Start();
        var page = app.Page();
        var answers = 0;
        var next = page.AddButton(Plate, "NEXT", () => page.AddButton(Plate, "YES", () => answers++).At(100, 200)).At(100, 200);
        var spot = next.Pixel();
        app.Tap(spot);
        app.Run(pause - 0.05f);
        app.Tap(spot + new Vector2(aside, 0));
        Assert.Equal(counts ? 1 : 0, answers);
        app.Run(Pointer.DoubleClick);
        app.Tap(spot);
        Assert.Equal(counts ? 2 : 1, answers);
    }

    [Fact]
    public void A_button_is_pressed_as_fast_as_one_can_unless_it_stands_for_something_else_by_then()
    {
        using var app = TestApp.Start();
        var taps = 0;
        var button = app.Page().AddButton(Plate, "ACCEPT", () => taps++).At(100, 200);
        for (var i = 0; i < 3; i++)
            app.Tap(button.Pixel());
        Assert.Equal(3, taps);
        button.Tapped += () => app.Pointer.Renew(button.Object);
        for (var i = 0; i < 3; i++)
            app.Tap(button.Pixel());
        Assert.Equal(4, taps);
    }

    [Fact]
    public void Whoever_just_misses_a_button_and_clicks_again_at_once_presses_it()
    {
        using var app = TestApp.Start();
        var taps = 0;
        var button = app.Page().AddButton(Plate, "CLOSE", () => taps++).At(100, 200);
        var edge = button.Pixel() - new Vector2(button.Pixel().X - app.Camera.WorldToScreen(button.Rect.WorldBounds.Min).X, 0);
        app.Tap(edge - new Vector2(2, 0));
        Assert.Equal(0, taps);
        app.Tap(edge + new Vector2(2, 0));
        Assert.Equal(1, taps);
    }

    [Fact]
    public void A_double_click_on_a_row_does_not_reach_the_one_that_moves_up_there()
    {
        using var app = TestApp.Start();
        List<string> left = ["Ann", "Ben", "Cem"], taken = [];
        var list = app.Page().AddList<string, Row>(left, rowHeight: 200).At(0, 0, 1242, 2000);
        Row.Taken = name =>
        {
            taken.Add(name);
            left.Remove(name);
            list.Reload();
        };
        app.Step(0.02f);
        var spot = list.Cells[0].Rect.Pixel();
        app.Tap(spot);
        app.Tap(spot);
        Assert.Equal(["Ann"], taken);
        app.Run(Pointer.DoubleClick);
        app.Tap(spot);
        Assert.Equal(["Ann", "Ben"], taken);
    }

    private sealed class Row : ListRow<string>
    {
        public static Action<string> Taken { get; set; } = null!;
        private string _name = "";
        protected override void OnCreated() => Rect.AddBox(Color.White).Fill().OnTap(() => Taken(_name));
        public override void Show(string name) => _name = name;
    }

    [Fact]
    public void Enter_presses_the_main_button_that_lies_on_top()
    {
        using var app = TestApp.Start();
        var taps = new List<string>();
        var page = app.Page();
        page.AddButton(Plate, "PLAY", () => taps.Add("play")).At(100, 200).IsMain = true;
        page.AddButton(Plate, "SHOP", () => taps.Add("shop")).At(100, 400);
        page.AddScroll().At(0, 600, 1000, 400).Content.AddButton(Plate, "JOIN", () => taps.Add("one of many")).With(button => button.IsMain = true);
        void Enter()
        {
            app.PressMain();
            app.Run(0.05f);
            // The mouse is elsewhere, and has no part in it.
            app.Pointer.Move(new Vector2(5, 5));
            app.Run(0.05f);
            app.ReleaseMain();
            app.Run(0.05f);
        }
        app.Pointer.Move(new Vector2(3, 3));
        Enter();
        Assert.Equal(new Vector2(5, 5), app.Pointer.Screen);

        var window = page.AddBox(Color.White).Fill();
        window.TakesTouch = true;
        Enter();
        var okay = window.AddButton(Plate, "OK", () => taps.Add("ok")).At(100, 700).With(button => button.IsMain = true);
        Enter();
        okay.Interactable = false;
        Enter();
        window.Object.Destroy();
        Enter();
        Assert.Equal(["play", "ok", "play"], taps);
    }

    [Fact]
    public void A_button_answers_the_mouse_before_it_is_pressed()
    {
        using var app = TestApp.Start();
        var button = app.Page().AddButton(Plate, "PLAY", () => { }).At(100, 200);
        void Show()
        {
            app.Run(0.2f);
            app.Picture().Dispose();
            app.Pointer.Hover();
            app.Run(0.2f);
        }
        app.Pointer.Move(button.Pixel());
        Show();
        Assert.Equal((Color.White, Cursor.Arrow), (button.Label!.Tint, app.Pointer.Cursor));
        app.Pointer.Hovers = true;
        Show();
        Assert.Equal((button.Feel.Hovered, Cursor.Hand), (button.Label.Tint, app.Pointer.Cursor));
        // It goes away under a resting mouse.
        button.At(100, 900);
        Show();
        Assert.Equal((Color.White, Cursor.Arrow), (button.Label.Tint, app.Pointer.Cursor));
    }

    [Fact]
    public void A_press_counts_to_the_very_edge_though_the_button_shrinks_under_it()
    {
        using var app = TestApp.Start();
        var taps = 0;
        var button = app.Page().AddButton(Plate, () => taps++).At(100, 200);
        app.Tap(button.Pixel(149, 49));
        Assert.Equal(1, taps);
        Assert.Equal(Vector2.One, button.Object.LocalScale);
        app.Drag(button.Pixel(), new Vector2(0, 100), 0.1f);
        Assert.Equal(1, taps);

        // The ends of a wide one move furthest.
        var wide = app.Page().AddButton(Color.White, "", () => taps++).At(0, 200, 1200, 100);
        wide.Feel = wide.Feel with { PressedScale = 0.9f };
        app.Tap(wide.Pixel(-598));
        Assert.Equal(2, taps);
    }

    [Fact]
    public void A_group_switches_its_buttons_off_and_shows_it()
    {
        using var app = TestApp.Start();
        var taps = 0;
        var page = app.Page();
        var group = page.Add(new CanvasGroup());
        var button = page.AddButton(Plate, "PLAY", () => taps++).At(100, 200);
        app.Step(0.1f);
        group.Interactable = false;
        app.Run(0.2f);
        Assert.Equal(ControlState.Disabled, button.State);
        Assert.Equal(button.Feel.Disabled, button.Label!.Tint);
        Assert.Matches("plate .*disabled", new Sight(app).Describe());
        app.Tap(button.Pixel());
        Assert.Equal(0, taps);
        button.Tap();
        Assert.Equal(1, taps);

        group.Interactable = true;
        app.Run(0.2f);
        Assert.Equal(Color.White, button.Label.Tint);
        button.Interactable = false;
        app.Tap(button.Pixel());
        Assert.Equal(1, taps);
    }

    [Fact]
    public void A_short_break_is_not_shown_until_it_turns_out_to_be_none()
    {
        using var app = TestApp.Start();
        var button = app.Page().AddButton(Plate, "UNDO", () => { }).At(100, 200);
        button.Feel = button.Feel with { Patience = 2 };
        app.Step(0.1f);
        button.Interactable = false;
        app.Run(0.5f);
        Assert.Equal(Color.White, button.Label!.Tint);
        // Also where it appears meanwhile.
        (button.Object.Active, button.Object.Active) = (false, true);
        app.Run(0.5f);
        Assert.Equal(Color.White, button.Label.Tint);
        button.Feel = button.Feel with { Patience = 0 };
        app.Run(0.2f);
        Assert.Equal(button.Feel.Disabled, button.Label.Tint);
    }

    [Fact]
    public void A_failing_tap_is_reported_and_ends_like_any_other()
    {
        using var app = TestApp.Start();
        var errors = new List<Exception>();
        app.Failed += errors.Add;
        var button = app.Page().AddButton(Plate, () => throw new InvalidOperationException()).At(100, 200);
        app.Tap(button.Pixel());
        Assert.Single(errors);
        Assert.Equal(ControlState.Normal, button.State);
        Assert.False(app.Pointer.Down);
    }

    [Theory]
    [InlineData("GO", 60)]
    [InlineData("AUFMERKSAMKEITEN", 43)]
    public void A_caption_stays_within_its_button(string text, float smallest)
    {
        using var app = TestApp.Start();
        var button = app.Page().AddButton(Plate, text, () => { }, Sprite.Of("icon", SKImage.Create(new SKImageInfo(60, 60)))).At(100, 200, 560, 160);
        var icon = (UIRect)button.Object.Find("icon")!;
        var label = button.Label!;
        Assert.InRange(label.FittedSize, smallest - 1, 60);
        Assert.InRange(icon.WorldBounds.Min.X, button.Rect.WorldBounds.Min.X, label.Rect.WorldBounds.Min.X);
        Assert.InRange(label.Rect.WorldBounds.Max.X, icon.WorldBounds.Max.X, button.Rect.WorldBounds.Max.X);
        Assert.Equal(button.Rect.WorldBounds.Centre.X, (icon.WorldBounds.Min.X + label.Rect.WorldBounds.Max.X) / 2, 3);
    }
}
