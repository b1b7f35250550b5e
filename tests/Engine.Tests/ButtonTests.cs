/*
 * Checks how buttons react to taps, double clicks, the main key, hovering and disabling, and how
 * an icon and a caption share a button. Each test starts its own TestApp, adds a page with
 * buttons, simulates input and then checks counters, states, colours or bounds. Many results
 * depend on elapsed time, so the seconds passed to Run and the order of the calls are part of what
 * is tested. Row, the list row used by one test, reports its taps through a static callback that
 * the test must set first.
 */
using System.Numerics;
using SkiaSharp;

namespace Morvane.Engine.Tests;

public class ButtonTests
{
    /// <summary>
    /// Tap positions follow from this size: half of 300 by 100 puts a corner at (150, 50) from the
    /// centre, so a tap at (149, 49) is just inside. The sprite is static and used by several
    /// tests, so no test may dispose it.
    /// </summary>
    internal static readonly Sprite Plate = Sprite.Create("plate", SKImage.Create(new SKImageInfo(300, 100)));

    [Fact]
    public void A_tap_on_a_covered_button_does_nothing()
    {
        using var app = TestApp.Start();
        var page = app.AddPage();
        var taps = 0;
        var button = page.AddButton(Plate, "PLAY", () => taps++).At(100, 200);
        app.Tap(button.GetPixel());
        Assert.Equal(1, taps);
        var veil = page.AddBox(Color.Black.WithAlpha(0.5f)).Fill();
        veil.ReceivesInput = true;
        app.Tap(button.GetPixel());
        Assert.Equal(1, taps);
        veil.Object.Active = false;
        // The last tap hit the veil at this very spot. Without the wait, the next one could be
        // ignored as the second half of a double click whose target has changed.
        app.Run(Pointer.DoubleClickSeconds);
        app.Tap(button.GetPixel());
        Assert.Equal(2, taps);
    }

    /// <summary>
    /// The cases lie on both sides of two limits. A second click after 0.45 seconds and 8 pixels
    /// away still belongs to the first, whereas 0.55 seconds or 60 pixels make it a click of its
    /// own.
    /// </summary>
    [Theory]
    [InlineData(0.1f, 0, false)]
    [InlineData(0.45f, 8, false)]
    [InlineData(0.55f, 0, true)]
    [InlineData(0.1f, 60, true)]
    public void A_double_click_does_not_press_a_button_that_its_first_click_has_opened(float pauseSeconds, float horizontalOffset, bool isCounted)
    {
        using var app = TestApp.Start();
        var page = app.AddPage();
        var answers = 0;
        // YES is added at the same place as NEXT, so a second click on the unchanged spot would
        // hit a button that the user has not seen yet.
        var next = page.AddButton(Plate, "NEXT", () => page.AddButton(Plate, "YES", () => answers++).At(100, 200)).At(100, 200);
        var spot = next.GetPixel();
        app.Tap(spot);
        app.Run(pauseSeconds - 0.05f);
        app.Tap(spot + new Vector2(horizontalOffset, 0));
        Assert.Equal(isCounted ? 1 : 0, answers);
        // Once the double click time is over, the same spot must work again. The count therefore
        // ends one higher than before in each case.
        app.Run(Pointer.DoubleClickSeconds);
        app.Tap(spot);
        Assert.Equal(isCounted ? 2 : 1, answers);
    }

    [Fact]
    public void Ignored_clicks_do_not_delay_the_first_click_that_counts()
    {
        using var app = TestApp.Start();
        var page = app.AddPage();
        var answers = 0;
        var next = page.AddButton(Plate, "NEXT", () => page.AddButton(Plate, "YES", () => answers++).At(100, 200)).At(100, 200);
        var spot = next.GetPixel();
        app.Tap(spot);
        // Each round takes 0.25 seconds, so the final tap comes about 0.55 seconds after the first
        // one but only 0.05 seconds after the last ignored release. It would be lost if ignored
        // clicks restarted the waiting time.
        for (var i = 0; i < 2; i++)
        {
            app.Run(0.05f);
            app.Pointer.Press(spot);
            app.Run(0.2f);
            app.Pointer.Release(spot);
        }
        Assert.Equal(0, answers);
        app.Run(0.05f);
        app.Tap(spot);
        Assert.Equal(1, answers);
    }

    [Fact]
    public void Every_fast_tap_on_a_button_counts_unless_the_button_has_changed_its_meaning()
    {
        using var app = TestApp.Start();
        var taps = 0;
        var button = app.AddPage().AddButton(Plate, "ACCEPT", () => taps++).At(100, 200);
        for (var i = 0; i < 3; i++)
            app.Tap(button.GetPixel());
        Assert.Equal(3, taps);
        // The first of the next three taps still counts, because only its own handler asks for the
        // second click to be ignored. The other two follow too quickly, which gives 3 + 1 = 4.
        button.Tapped += () => app.Pointer.IgnoreSecondClickOn(button.Object);
        for (var i = 0; i < 3; i++)
            app.Tap(button.GetPixel());
        Assert.Equal(4, taps);
    }

    [Fact]
    public void A_quick_second_click_presses_a_button_that_the_first_just_missed()
    {
        using var app = TestApp.Start();
        var taps = 0;
        var button = app.AddPage().AddButton(Plate, "CLOSE", () => taps++).At(100, 200);
        // The centre minus its distance from the left side gives a point on the left border at the
        // height of the centre, in screen coordinates.
        var edge = button.GetPixel() - new Vector2(button.GetPixel().X - app.Camera.WorldToScreen(button.Rect.WorldBounds.Min).X, 0);
        app.Tap(edge - new Vector2(2, 0));
        Assert.Equal(0, taps);
        // The two taps are only 4 pixels apart and follow at once, yet this one counts because the
        // first did not hit the button.
        app.Tap(edge + new Vector2(2, 0));
        Assert.Equal(1, taps);
    }

    [Fact]
    public void A_double_click_on_a_removed_row_does_not_press_the_row_that_takes_its_place()
    {
        using var app = TestApp.Start();
        List<string> remainingNames = ["Ann", "Ben", "Cem"], removedNames = [];
        var list = app.AddPage().AddList<string, Row>(remainingNames, rowHeight: 200).At(0, 0, 1242, 2000);
        Row.RowTapped = name =>
        {
            removedNames.Add(name);
            remainingNames.Remove(name);
            list.Reload();
        };
        app.Step(0.02f);
        // The position is kept, not the cell: after the reload, the first place in the list shows
        // Ben, and the second tap must land there.
        var spot = list.VisibleCells[0].Rect.GetPixel();
        app.Tap(spot);
        app.Tap(spot);
        Assert.Equal(["Ann"], removedNames);
        app.Run(Pointer.DoubleClickSeconds);
        app.Tap(spot);
        Assert.Equal(["Ann", "Ben"], removedNames);
    }

    private sealed class Row : ListRow<string>
    {
        /// <summary>
        /// The list is given only the row type and creates the rows itself, so the test cannot hand
        /// a callback to each row. It must be set before a row is tapped.
        /// </summary>
        public static Action<string> RowTapped { get; set; } = null!;
        private string _name = "";
        /// <summary>
        /// The handler reads the name when the tap happens, so a row that is shown again with
        /// another name reports the latest one.
        /// </summary>
        protected override void OnCreated() => Rect.AddBox(Color.White).Fill().MakeButton(() => RowTapped(_name));
        public override void Show(string name) => _name = name;
    }

    [Fact]
    public void Enter_presses_the_main_button_unless_it_is_covered_or_disabled()
    {
        using var app = TestApp.Start();
        var taps = new List<string>();
        var page = app.AddPage();
        page.AddButton(Plate, "PLAY", () => taps.Add("play")).At(100, 200).IsMain = true;
        page.AddButton(Plate, "SHOP", () => taps.Add("shop")).At(100, 400);
        // This button is marked as main too, but lies in a scroll area. Its entry is missing from
        // the expected list, so Enter must pass it over in favour of PLAY.
        page.AddScroll().At(0, 600, 1000, 400).Content.AddButton(Plate, "JOIN", () => taps.Add("one of many")).With(button => button.IsMain = true);
        // Holds the key for 0.1 seconds and moves the mouse halfway through, so that press and
        // release happen at different pointer positions.
        void Enter()
        {
            app.PressMainButton();
            app.Run(0.05f);
            // Moving the mouse elsewhere must not affect the key press.
            app.Pointer.Move(new Vector2(5, 5));
            app.Run(0.05f);
            app.ReleaseMainButton();
            app.Run(0.05f);
        }
        app.Pointer.Move(new Vector2(3, 3));
        Enter();
        Assert.Equal(new Vector2(5, 5), app.Pointer.ScreenPosition);

        // The window covers the page and has no main button yet, so Enter must do nothing rather
        // than reach PLAY below. The five calls of Enter give play, nothing, ok, nothing while OK
        // is disabled, and play once the window is gone.
        var window = page.AddBox(Color.White).Fill();
        window.ReceivesInput = true;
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
    public void A_hovered_button_changes_its_colour_and_the_cursor()
    {
        using var app = TestApp.Start();
        var button = app.AddPage().AddButton(Plate, "PLAY", () => { }).At(100, 200);
        // Hover is updated only after a frame has been rendered. The second run gives the tint
        // time to arrive at its final colour, which the checks compare exactly.
        void Show()
        {
            app.Run(0.2f);
            app.RenderToImage().Dispose();
            app.Pointer.UpdateHover();
            app.Run(0.2f);
        }
        // The pointer is already on the button here, but the mouse does not yet count as being
        // over the window, so neither colour nor cursor may change.
        app.Pointer.Move(button.GetPixel());
        Show();
        Assert.Equal((Color.White, Cursor.Arrow), (button.Label!.Tint, app.Pointer.Cursor));
        app.Pointer.IsMouseOverWindow = true;
        Show();
        Assert.Equal((button.ControlFeedback.HoveredColor, Cursor.Hand), (button.Label.Tint, app.Pointer.Cursor));
        // The button moves away while the mouse stands still.
        button.At(100, 900);
        Show();
        Assert.Equal((Color.White, Cursor.Arrow), (button.Label.Tint, app.Pointer.Cursor));
    }

    [Fact]
    public void A_tap_on_the_edge_of_a_button_counts_although_a_pressed_button_shrinks()
    {
        using var app = TestApp.Start();
        var taps = 0;
        var button = app.AddPage().AddButton(Plate, () => taps++).At(100, 200);
        app.Tap(button.GetPixel(149, 49));
        Assert.Equal(1, taps);
        // The scale must be back at exactly one, or later taps would meet a smaller button.
        Assert.Equal(Vector2.One, button.Object.LocalScale);
        // The drag ends 100 units from the centre, beyond the half height of 50, so releasing
        // there is no tap.
        app.Drag(button.GetPixel(), new Vector2(0, 100), 0.1f);
        Assert.Equal(1, taps);

        // When a wide button shrinks, its ends move further than those of a narrow one.
        var wide = app.AddPage().AddButton(Color.White, "", () => taps++).At(0, 200, 1200, 100);
        // The with expression changes a copy, so other buttons keep their feedback. At 0.9 the
        // ends move from 600 to 540 units from the centre, and the tap at -598 is then far outside
        // the shrunken shape.
        wide.ControlFeedback = wide.ControlFeedback with { PressedScale = 0.9f };
        app.Tap(wide.GetPixel(-598));
        Assert.Equal(2, taps);
    }

    [Fact]
    public void Buttons_in_a_disabled_group_look_disabled_and_ignore_taps()
    {
        using var app = TestApp.Start();
        var taps = 0;
        var page = app.AddPage();
        var group = page.Add(new CanvasGroup());
        var button = page.AddButton(Plate, "PLAY", () => taps++).At(100, 200);
        app.Step(0.1f);
        group.Interactable = false;
        app.Run(0.2f);
        Assert.Equal(ControlState.Disabled, button.State);
        Assert.Equal(button.ControlFeedback.DisabledColor, button.Label!.Tint);
        Assert.Matches("plate .*disabled", new ScreenSnapshot(app).Describe());
        app.Tap(button.GetPixel());
        Assert.Equal(0, taps);
        // Tap called from code runs the handler even though the group is disabled; only input from
        // the pointer is held back.
        button.Tap();
        Assert.Equal(1, taps);

        group.Interactable = true;
        app.Run(0.2f);
        Assert.Equal(Color.White, button.Label.Tint);
        // The button's own flag is enough to block taps, even while its group is enabled.
        button.Interactable = false;
        app.Tap(button.GetPixel());
        Assert.Equal(1, taps);
    }

    [Fact]
    public void A_disabled_button_looks_disabled_only_after_its_delay()
    {
        using var app = TestApp.Start();
        var button = app.AddPage().AddButton(Plate, "UNDO", () => { }).At(100, 200);
        button.ControlFeedback = button.ControlFeedback with { DisabledLookDelaySeconds = 2 };
        app.Step(0.1f);
        button.Interactable = false;
        app.Run(0.5f);
        Assert.Equal(Color.White, button.Label!.Tint);
        // Showing the button again in the meantime must not end the delay.
        (button.Object.Active, button.Object.Active) = (false, true);
        // One second has passed since the button was disabled, still less than the delay of 2.
        app.Run(0.5f);
        Assert.Equal(Color.White, button.Label.Tint);
        button.ControlFeedback = button.ControlFeedback with { DisabledLookDelaySeconds = 0 };
        app.Run(0.2f);
        Assert.Equal(button.ControlFeedback.DisabledColor, button.Label.Tint);
    }

    [Fact]
    public void A_tapped_tab_that_must_not_look_disabled_loses_the_colour_of_its_press_at_once()
    {
        using var app = TestApp.Start();
        // Declared before it is assigned because the tap handler refers to the button that is only
        // being created.
        Button tab = null!;
        tab = app.AddPage().AddButton(Plate, "SEARCH", () => tab.Interactable = false).At(100, 200);
        // With a delay of 15 seconds, a button that kept its pressed colour until the disabled
        // look begins would still show it at the check 0.2 seconds after the release.
        tab.ControlFeedback = tab.ControlFeedback with { DisabledColor = Color.White, DisabledLookDelaySeconds = 15 };
        app.Pointer.Press(tab.GetPixel());
        app.Run(0.2f);
        app.Pointer.Release(tab.GetPixel());
        app.Run(0.2f);
        Assert.Equal(Color.White, tab.Label!.Tint);
    }

    [Fact]
    public void An_exception_in_a_tap_handler_is_reported_and_the_button_is_released()
    {
        using var app = TestApp.Start();
        var errors = new List<Exception>();
        // The exception must arrive here and not leave Tap, which would end the test before its
        // checks.
        app.Failed += errors.Add;
        var button = app.AddPage().AddButton(Plate, () => throw new InvalidOperationException()).At(100, 200);
        app.Tap(button.GetPixel());
        Assert.Single(errors);
        Assert.Equal(ControlState.Normal, button.State);
        Assert.False(app.Pointer.IsDown);
    }

    /// <summary>
    /// The second value is a lower bound with a tolerance of 1: the short caption must keep a size
    /// of 59 to 60, while the long word may shrink to 42.
    /// </summary>
    [Theory]
    [InlineData("GO", 60)]
    [InlineData("AUFMERKSAMKEITEN", 43)]
    public void Icon_and_caption_fit_into_their_button(string text, float minFontSize)
    {
        using var app = TestApp.Start();
        var button = app.AddPage().AddButton(Plate, text, () => { }, Sprite.Create("icon", SKImage.Create(new SKImageInfo(60, 60)))).At(100, 200, 560, 160);
        var icon = (UIRect)button.Object.Find("icon")!;
        var label = button.Label!;
        Assert.InRange(label.FittedFontSize, minFontSize - 1, 60);
        Assert.InRange(icon.WorldBounds.Min.X, button.Rect.WorldBounds.Min.X, label.Rect.WorldBounds.Min.X);
        Assert.InRange(label.Rect.WorldBounds.Max.X, icon.WorldBounds.Max.X, button.Rect.WorldBounds.Max.X);
        // Icon and caption are centred as one group: the middle between the icon's left side and
        // the caption's right side must match the button's centre to three decimals.
        Assert.Equal(button.Rect.WorldBounds.Centre.X, (icon.WorldBounds.Min.X + label.Rect.WorldBounds.Max.X) / 2, 3);
    }
}
