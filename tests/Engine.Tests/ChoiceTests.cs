namespace Morvane.Engine.Tests;

public class ChoiceTests
{
    [Fact]
    public void A_toggle_reports_only_changes_by_taps()
    {
        using var app = TestApp.Start();
        var told = new List<bool>();
        var toggle = app.Page().AddToggle(ButtonTests.Plate, ButtonTests.Plate, told.Add, ButtonTests.Plate, knobDistance: 73).At(100, 100);
        toggle.IsOn = true;
        app.Tap(toggle.Pixel());
        app.Tap(toggle.Pixel());
        app.Tap(toggle.Pixel());
        Assert.Equal([false, true, false], told);
        Assert.Equal((false, -73), (toggle.OnStateRect!.Active, toggle.Knob!.AnchoredPosition.X));
    }

    [Fact]
    public void A_dropdown_opens_where_it_fits_and_closes_by_choice_back_key_or_outside_tap()
    {
        using var app = TestApp.Start();
        var told = new List<int>();
        var backs = 0;
        app.BackPressed += () => backs++;
        var options = Enumerable.Range(0, 40).Select(i => $"Option {i}").ToArray();
        var dropdown = app.Page().AddDropdown(options, told.Add).At(100, 2400);
        dropdown.SelectedIndex = 20;
        app.Tap(dropdown.Pixel());
        app.Tap(dropdown.Pixel(up: 300));
        Assert.Single(told);
        Assert.Equal(options[told[0]], dropdown.Label!.Text);
        Assert.InRange(told[0], 25, 39);

        app.Tap(dropdown.Pixel());
        app.PressBack();
        Assert.False(dropdown.IsOpen);
        app.Tap(dropdown.Pixel());
        app.Tap(dropdown.Pixel(right: 500));
        Assert.False(dropdown.IsOpen);
        app.PressBack();
        Assert.Equal((1, 1), (backs, told.Count));
    }
}
