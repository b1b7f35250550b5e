/*
 * Checks how Notation writes durations, numbers and angles, and how DateTimeTimer reports the time
 * left. Most expectations are lines of the table in Cases, which the first test parses and runs by
 * reflection, so a new case needs only a new line. Tests that need translated texts or the clock
 * start an empty page first; the one for directions is pure arithmetic. Plural forms are checked
 * separately by switching the language.
 */
using System.Globalization;
using System.Numerics;
using System.Text.RegularExpressions;
using Morvane.Game.DevTools;
using Morvane.Rules;

namespace Morvane.Game.Tests.Shell;

public class NotationTests
{
    /// <summary>Calls of methods of <see cref="Notation"/>, and their results. Words in square brackets are keys of translated texts.</summary>
    private const string Cases = """
        ShortDate 90061 = 1[days_short] 1[hours_short]
        ShortDate 86400 = 24[hours_short] 0[minutes_short]
        ShortDate 3601 = 1[hours_short] 0[minutes_short]
        ShortDate 3600 = 60[minutes_short] 0[seconds_short]
        ShortDate 61 = 1[minutes_short] 1[seconds_short]
        ShortDate 60 = 60[seconds_short]
        ShortDate 0 =
        ShortDate -7 =
        SingleShortDate 90061 = 1[days_short]
        SingleShortDate 5400 = 2[hours_short]
        SingleShortDate 9000 = 2[hours_short]
        SingleShortDate 86399 = 24[hours_short]
        SingleShortDate 119 = 1[minutes_short]
        SingleShortDate 59 = 59[seconds_short]
        SingleShortDate -7 = -7[seconds_short]
        ShortDateDigitalClock 5 = 0:05
        ShortDateDigitalClock 60 = 1:00
        ShortDateDigitalClock 3725 = 62:05
        ShortDateDigitalClock -7 =
        LongDate 86400 = 1 [day], 0 [hours]
        LongDate 172800 = 2 [days], 0 [hours]
        LongDate 3660 = 1 [hour], 1 [minute]
        LongDate 7200 = 2 [hours], 0 [minutes]
        LongDate 125 = 2 [minutes], 5 [seconds]
        LongDate 61 = 1 [minute], 1 [second]
        LongDate 0 = 0 [seconds]
        LongDate -7 = -7 [seconds]
        SingleLongDate 172799 = 1 [day]
        SingleLongDate 7200 = 2 [hours]
        SingleLongDate 119 = 1 [minute]
        SingleLongDate 1 = 1 [second]
        MinutesLongDate 1440 = 1 [day]
        MinutesLongDate 2000 = 1 [day]
        MinutesLongDate 3000 = 2 [days]
        MinutesLongDate 90 = 1 [hour]
        MinutesLongDate 0 = 0 [minutes]
        HoursShortDate 23 = 23[hours_short]
        HoursShortDate 49 = 2[days_short]
        HoursLongDate 1 = 1 [hour]
        HoursLongDate 47 = 1 [day]
        HoursLongDate 48 = 2 [days]
        TrimNumber 1000 Over1k = 1K
        TrimNumber 1250 Over1k = 1.2[thousand_short]
        TrimNumber 12000 Over10k = 12[thousand_short]
        TrimNumber 9999 Over10k = 9 999
        TrimNumber 100000 Over100k = 100K
        TrimNumber 99999 Over100k = 99 999
        TrimNumber 1999999 Over1k = 1.9[million_short]
        TrimNumber 2350000 Over1M = 2.3[million_short]
        TrimNumber 999999 Over1M = 999 999
        TrimNumber 2000000 None = 2 000 000
        SpacedNumber 1234 = 1 234
        SpacedNumber 100000 = 100 000
        SpacedNumber 1234567 = 1 234 567
        SpacedNumber 1234567890 = 1234 567 890
        SpacedNumber -1234 = -1 234
        SpacedNumber -5000 = -5 000
        SpacedNumber -999 = -999
        SpacedNumber 0 = 0
        SpacedNumberOverMillon -5000 = -5000
        """;

    /// <summary>
    /// The table pins down edge cases. ShortDate moves to a larger unit only above its length, so
    /// 86400 s are 24 hours, while LongDate writes 1 day. SingleShortDate rounds hours, with halves
    /// going to the even number: 5400 s are 1.5 h and 9000 s are 2.5 h, and both give 2; minutes
    /// are cut off, so 119 s give 1. TrimNumber cuts off too: 1999999 becomes 1.9 million.
    /// </summary>
    [Fact]
    public void Durations_and_numbers_are_formatted_as_expected()
    {
        using var pilot = TestGame.StartWithEmptyPage();
        foreach (var line in Cases.Split('\n', StringSplitOptions.TrimEntries))
        {
            var call = line.Split(" =")[0].Split(' ');
            // Empty for a line that ends in "=", such as "ShortDate 0 =", which expects an empty
            // text.
            var expected = line.Split(" =")[1].Trim();
            var value = int.Parse(call[1], CultureInfo.InvariantCulture);
            object[] arguments = call.Length > 2 ? [value, Enum.Parse<E_ValueTrimType>(call[2])] : [value];
            // The method is found by its name at run time, so renaming it in Notation breaks this
            // test without a compile error, and a second public overload would make the lookup
            // ambiguous.
            var written = typeof(Notation).GetMethod(call[0])!.Invoke(null, arguments);
            // Both sides begin with the line of the table, so that a failure shows which case it
            // was. Keys in brackets are replaced by their current translation, which keeps the
            // table independent of the language.
            Assert.Equal($"{line} -> {Regex.Replace(expected, @"\[(\w+)\]", key => Text(key.Groups[1].Value))}",
                $"{line} -> {written}");
        }
    }

    /// <summary>
    /// The counts sit where the form changes: Romanian inserts "de" at 20 but not at 19 or 101, and
    /// Latvian uses the singular for 21 but not for 11.
    /// </summary>
    [Theory]
    [InlineData(E_GameLanguage.Chinese, 26, "26天13小时", "26天13小时")]
    [InlineData(E_GameLanguage.Japanese, 26, "26日13時間", "26日13時間")]
    [InlineData(E_GameLanguage.Korean, 26, "26일 13시간", "26일 13시간")]
    [InlineData(E_GameLanguage.Romanian, 19, "19 zile, 13 ore", "19z 13h")]
    [InlineData(E_GameLanguage.Romanian, 20, "20 de zile, 13 ore", "20z 13h")]
    [InlineData(E_GameLanguage.Romanian, 101, "101 zile, 13 ore", "101z 13h")]
    [InlineData(E_GameLanguage.Latvian, 11, "11 dienas, 13 stundas", "11d 13h")]
    [InlineData(E_GameLanguage.Latvian, 21, "21 diena, 13 stundas", "21d 13h")]
    [InlineData(E_GameLanguage.SerboCroatian, 21, "21 dan, 13 h", "21d 13h")]
    public void Durations_use_the_plural_forms_and_spacing_of_each_language(E_GameLanguage language, int days, string longText, string shortText)
    {
        using var pilot = TestGame.StartWithEmptyPage();
        DialogSheet.SetLanguage(language);
        pilot.Wait(1);
        // For 19 days this is (456 + 13) * 3600 = 1688400 s, so the two largest units are always
        // the days and 13 hours.
        var seconds = (days * 24 + 13) * 3600;
        Assert.Equal((longText, shortText), (Notation.LongDate(seconds), Notation.ShortDate(seconds)));
    }

    /// <summary>
    /// Angles run from 0 up to 360, so straight down is 270 and not -90. The zero vector has no
    /// direction and gives 0.
    /// </summary>
    [Theory]
    [InlineData(1, 0, 0)]
    [InlineData(0, 1, 90)]
    [InlineData(-1, 0, 180)]
    [InlineData(0, -1, 270)]
    [InlineData(0, 0, 0)]
    public void Directions_are_converted_to_counterclockwise_degrees(float x, float y, float degrees) =>
        Assert.Equal(degrees, Notation.DirectionAngle(new Vector2(x, y)), 0.001);

    [Fact]
    public void The_time_left_of_a_timer_stops_at_zero_unless_it_is_read_unclamped()
    {
        using var pilot = TestGame.StartWithEmptyPage();
        var timer = new DateTimeTimer();
        // A timer that has not been set holds -1, which the clamped reading turns into 0.
        Assert.Equal((-1, 0), (timer.timerValue, timer.AccurateTimeLeft));
        timer.SetTimerValue = 10;
        pilot.App.Clock.Shift(TimeSpan.FromSeconds(10.5));
        // Unclamped time is rounded to whole seconds: 10 - 10.5 = -0.5 gives 0, and one second
        // later -1.5 gives -2. Shifting the clock avoids a real wait.
        Assert.Equal((0, 0), (timer.AccurateTimeLeft, timer.AccurateTimeLeftNotClamped));
        pilot.App.Clock.Shift(TimeSpan.FromSeconds(1));
        Assert.Equal((0, -2), (timer.AccurateTimeLeft, timer.AccurateTimeLeftNotClamped));
    }
}
