/*
 * Checks that toggles and dropdowns report only choices made by taps, and how a dropdown opens and
 * closes. Both tests collect the reported values in a list and compare it after a series of taps
 * and back presses.
 */
namespace Morvane.Engine.Tests;

public class ChoiceTests
{
    [Fact]
    public void A_toggle_reports_only_changes_by_taps()
    {
        using var app = TestApp.Start();
        var reportedValues = new List<bool>();
        var toggle = app.AddPage().AddToggle(ButtonTests.Plate, ButtonTests.Plate, reportedValues.Add, ButtonTests.Plate, knobDistance: 73).At(100, 100);
        // Setting the value from code is not reported. The three taps then start from on and give
        // off, on, off.
        toggle.IsOn = true;
        app.Tap(toggle.GetPixel());
        app.Tap(toggle.GetPixel());
        app.Tap(toggle.GetPixel());
        Assert.Equal([false, true, false], reportedValues);
        Assert.Equal((false, -73), (toggle.RectWhenOn!.Active, toggle.Knob!.AnchoredPosition.X));
    }

    [Fact]
    public void A_dropdown_opens_where_it_fits_and_closes_by_choice_back_key_or_outside_tap()
    {
        using var app = TestApp.Start();
        var reportedValues = new List<int>();
        var backPressCount = 0;
        app.BackPressed += () => backPressCount++;
        var options = Enumerable.Range(0, 40).Select(i => $"Option {i}").ToArray();
        var dropdown = app.AddPage().AddDropdown(options, reportedValues.Add).At(100, 2400);
        dropdown.SelectedIndex = 20;
        app.Tap(dropdown.GetPixel());
        // The tap lands above the dropdown, so the list must have opened upwards from its low
        // position.
        app.Tap(dropdown.GetPixel(up: 300));
        Assert.Single(reportedValues);
        Assert.Equal(options[reportedValues[0]], dropdown.Label!.Text);
        Assert.InRange(reportedValues[0], 25, 39);

        app.Tap(dropdown.GetPixel());
        app.PressBack();
        Assert.False(dropdown.IsOpen);
        app.Tap(dropdown.GetPixel());
        app.Tap(dropdown.GetPixel(right: 500));
        Assert.False(dropdown.IsOpen);
        // The earlier back press only closed the list. With nothing open, this one reaches the
        // app, so the count is 1.
        app.PressBack();
        Assert.Equal((1, 1), (backPressCount, reportedValues.Count));
    }
}
