using System.Globalization;

namespace Morvane.Engine;

/// <summary>A window or a screen, in the units of the desktop: upper left corner and size.</summary>
internal readonly record struct WindowPlace(int X, int Y, int Width, int Height)
{
    /// <summary>Width by height of a phone, and of a broader one that draws all things larger at the same height.</summary>
    private const double Tall = 9 / 19.5, Broad = 9 / 16.0;

    /// <summary>Units from which on a screen is high enough for the tall shape: lower ones, as laptops have them, would show a strip.</summary>
    private const int High = 1200;

    /// <summary>Room that a window's title needs above it.</summary>
    private const int Title = 32;

    /// <summary>Smaller windows are of no use.</summary>
    public const int Least = 200;

    /// <summary>As high as the screen allows with some air around, in its middle.</summary>
    public static WindowPlace In(WindowPlace screen)
    {
        var height = screen.Height * 9 / 10;
        var width = Math.Min((int)Math.Round(height * (screen.Height < High ? Broad : Tall)), screen.Width);
        return new WindowPlace(screen.X + (screen.Width - width) / 2, screen.Y + (screen.Height - height) / 2, width, height);
    }

    /// <summary>Back where it was, but wholly on one of the screens that are there now.</summary>
    public WindowPlace Within(IReadOnlyList<WindowPlace> screens)
    {
        var place = this;
        var screen = screens.MaxBy(place.Shared);
        if (place.Shared(screen) == 0 || Width < Least || Height < Least)
            return In(screens[0]);
        // Too large for this screen: smaller, but of the same shape.
        var scale = Math.Min(1, Math.Min(screen.Width / (double)Width, (screen.Height - Title) / (double)Height));
        var width = (int)(Width * scale);
        var height = (int)(Height * scale);
        return new WindowPlace(
            Math.Clamp(X, screen.X, screen.X + screen.Width - width),
            Math.Clamp(Y, screen.Y + Title, screen.Y + screen.Height - height), width, height);
    }

    private long Shared(WindowPlace other) =>
        Math.Max(0L, Math.Min(X + Width, other.X + other.Width) - Math.Max(X, other.X))
        * Math.Max(0L, Math.Min(Y + Height, other.Y + other.Height) - Math.Max(Y, other.Y));

    public override string ToString() => string.Create(CultureInfo.InvariantCulture, $"{X} {Y} {Width} {Height}");

    public static WindowPlace? Parse(string text)
    {
        var parts = text.Split(' ');
        Span<int> numbers = stackalloc int[4];
        if (parts.Length != numbers.Length)
            return null;
        for (var i = 0; i < numbers.Length; i++)
            if (!int.TryParse(parts[i], NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out numbers[i]))
                return null;
        return new WindowPlace(numbers[0], numbers[1], numbers[2], numbers[3]);
    }
}
