namespace Morvane.Game;

/// <summary>A number whose digits roll like those of an odometer, each on a small stone. It is as wide as its digits.</summary>
public sealed class RollingNumber : Behaviour
{
    public const float Height = 184;

    private const float StoneWidth = 120, Step = 130, GroupGap = 22, TextSize = 164;

    /// <summary>Distance between two digits on a roll.</summary>
    private const float Turn = 0.92f * TextSize;

    /// <summary>Digits from right to left.</summary>
    private readonly List<Digit> _digits = [];

    private sealed record Digit(UIRect Stone, Label Leaving, Label Arriving);

    /// <summary>Number to show. If it isn't an integer, digits are partly turned.</summary>
    public double Value
    {
        get;
        set
        {
            field = value;
            Show();
        }
    }

    protected override void OnCreated() => Show();

    private void Show()
    {
        var count = 1;
        for (var rest = (long)Math.Ceiling(Value) / 10; rest > 0; rest /= 10)
            count++;
        Arrange(count);
        var unit = 1L;
        foreach (var digit in _digits.Take(count))
        {
            var whole = (long)(Value / unit);
            // A digit only turns while all digits to its right turn from 9 to 0.
            var turned = (float)Math.Clamp(Value - whole * unit - (unit - 1), 0, 1);
            digit.Leaving.Text = whole == 0 && unit > 1 ? "" : $"{whole % 10}";
            digit.Arriving.Text = turned > 0 ? $"{(whole + 1) % 10}" : "";
            digit.Leaving.At(0, -turned * Turn, StoneWidth, Height);
            digit.Arriving.At(0, (1 - turned) * Turn, StoneWidth, Height);
            unit *= 10;
        }
    }

    private void Arrange(int count)
    {
        while (_digits.Count < count)
            _digits.Add(AddDigit());
        var width = FromRight(count - 1, count) + StoneWidth;
        Rect.Sized(width, Height);
        for (var i = 0; i < _digits.Count; i++)
        {
            _digits[i].Stone.Active = i < count;
            _digits[i].Stone.At(width - StoneWidth - FromRight(i, count), 0);
        }
    }

    /// <summary>Distance of a digit from the right end. Numbers with more than four digits have gaps between groups of three.</summary>
    private static float FromRight(int place, int count) => place * Step + (count > 4 ? place / 3 * GroupGap : 0);

    private Digit AddDigit()
    {
        var stone = Rect.AddPicture(Picture.digit).Rect;
        var roll = stone.AddRect("Roll").At(0, 0, StoneWidth, Height);
        roll.Add(new Mask { Corner = 24 });
        var digit = new Digit(stone, roll.AddLabel("", Figure), roll.AddLabel("", Figure));
        stone.AddPicture(Picture.digit_shade).At(0, 0);
        return digit;
    }

    private static void Figure(Label label) => (label.Size, label.Weight, label.Color) = (TextSize, Weight.Black, Look.Ink);
}
