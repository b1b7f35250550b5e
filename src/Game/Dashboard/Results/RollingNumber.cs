namespace Morvane.Game;

/// <summary>A number whose digits roll like those of an odometer, each on a small stone. The width depends on the number of digits.</summary>
public sealed class RollingNumber : Behaviour
{
    public const float Height = 184;

    private const float DigitWidth = 120;

    /// <summary>Horizontal distance between the left edges of two digits.</summary>
    private const float DigitSpacing = 130;

    /// <summary>Additional distance between two groups of three digits.</summary>
    private const float GroupGap = 22;

    private const float TextSize = 164;

    /// <summary>Vertical distance between two digits on a roll.</summary>
    private const float DigitDistance = 0.92f * TextSize;

    /// <summary>Digits from right to left.</summary>
    private readonly List<Digit> _digits = [];

    /// <param name="NextLabel">The digit that follows on the roll. Only visible while the roll turns.</param>
    private sealed record Digit(UIRect Container, Label CurrentLabel, Label NextLabel);

    /// <summary>Number to show. A fraction turns the last digit part of the way to the next one, like on an odometer.</summary>
    public double Value
    {
        get;
        set
        {
            field = value;
            UpdateDigits();
        }
    }

    /// <summary>
    /// Number for which there is always enough space, even while <see cref="Value"/> is shorter. The visible digits are then at the right end, and stay
    /// there when another digit appears.
    /// </summary>
    public long MaxExpectedValue
    {
        get;
        set
        {
            field = value;
            UpdateDigits();
        }
    }

    protected override void OnCreated() => UpdateDigits();

    private void UpdateDigits()
    {
        var count = GetDigitCount((long)Math.Ceiling(Value));
        ArrangeDigits(count);
        var placeValue = 1L;
        foreach (var digit in _digits.Take(count))
        {
            var quotient = (long)(Value / placeValue);
            // A digit only turns while all digits to its right turn from 9 to 0.
            var rollProgress = (float)Math.Clamp(Value - quotient * placeValue - (placeValue - 1), 0, 1);
            var isLeadingZero = quotient == 0 && placeValue > 1;
            digit.CurrentLabel.Text = isLeadingZero ? "" : $"{quotient % 10}";
            digit.NextLabel.Text = rollProgress > 0 ? $"{(quotient + 1) % 10}" : "";
            digit.CurrentLabel.At(0, -rollProgress * DigitDistance, DigitWidth, Height);
            digit.NextLabel.At(0, (1 - rollProgress) * DigitDistance, DigitWidth, Height);
            placeValue *= 10;
        }
    }

    private static int GetDigitCount(long number)
    {
        var count = 1;
        while (number >= 10)
        {
            number /= 10;
            count++;
        }
        return count;
    }

    /// <summary>Shows so many digits, and hides the others.</summary>
    private void ArrangeDigits(int count)
    {
        while (_digits.Count < count)
            _digits.Add(AddDigit());
        var maxCount = Math.Max(count, GetDigitCount(MaxExpectedValue));
        var width = GetOffsetFromRight(maxCount - 1, maxCount) + DigitWidth;
        Rect.Sized(width, Height);
        for (var i = 0; i < _digits.Count; i++)
        {
            _digits[i].Container.Active = i < count;
            _digits[i].Container.At(width - DigitWidth - GetOffsetFromRight(i, count), 0);
        }
    }

    /// <summary>Distance of a digit from the right end. Numbers with more than four digits have gaps between groups of three.</summary>
    private static float GetOffsetFromRight(int index, int count)
    {
        var gapCount = count > 4 ? index / 3 : 0;
        return index * DigitSpacing + gapCount * GroupGap;
    }

    private Digit AddDigit()
    {
        var container = Rect.AddPicture(Picture.digit).Rect;
        var roll = container.AddRect("Roll").At(0, 0, DigitWidth, Height);
        roll.Add(new Mask { CornerRadius = 24 });
        var digit = new Digit(container, roll.AddLabel("", StyleDigit), roll.AddLabel("", StyleDigit));
        container.AddPicture(Picture.digit_shade).At(0, 0);
        return digit;
    }

    private static void StyleDigit(Label label)
    {
        label.FontSize = TextSize;
        label.Weight = FontWeight.Black;
        label.Color = Theme.Ink;
    }
}
