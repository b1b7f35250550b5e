using System.Globalization;

namespace Morvane.Engine;

/// <summary>A window or a screen, in the units of the desktop: upper left corner and size.</summary>
/// <param name="Percent">How large its user sees things there, where that takes more units: on Windows and X, they are pixels. 0 if nobody knows.</param>
internal readonly record struct WindowPlace(int X, int Y, int Width, int Height, int Percent = 100)
{
    /// <summary>Width by height of a phone, and of a broader one that draws all things larger at the same height.</summary>
    private const double Tall = 9 / 19.5, Broad = 9 / 16.0;

    /// <summary>From here on a screen is high enough for the tall shape: lower ones, as laptops have them, would show a strip.</summary>
    private const int High = 1200;

    /// <summary>Room that a window's title needs above it.</summary>
    private const int Title = 32;

    /// <summary>Smaller windows are of no use.</summary>
    public const int Least = 200;

    /// <summary>What a length of 100 percent takes here.</summary>
    public int Units(int length) => length * Percent / 100;

    /// <summary>As high as the screen allows with some air around, in its middle.</summary>
    public static WindowPlace In(WindowPlace screen)
    {
        var height = screen.Height * 9 / 10;
        var width = Math.Min((int)Math.Round(height * (screen.Height < screen.Units(High) ? Broad : Tall)), screen.Width);
        return new WindowPlace(screen.X + (screen.Width - width) / 2, screen.Y + (screen.Height - height) / 2, width, height, screen.Percent);
    }

    /// <summary>As it is if this screen has room for it and its title, or else smaller: with air for the desktop's bar, which Wayland doesn't tell.</summary>
    public WindowPlace On(WindowPlace screen)
    {
        var height = screen.Height - screen.Units(Title);
        return Width <= screen.Width && Height <= height ? this : (this with { X = screen.X, Y = screen.Y }).Within([screen with { Height = height }]);
    }

    /// <summary>Back where it was, but wholly on one of the screens that are there now.</summary>
    public WindowPlace Within(IReadOnlyList<WindowPlace> screens)
    {
        var place = this;
        var screen = screens.MaxBy(place.Shared);
        // As large to the eye as it was.
        var scale = Percent > 0 ? screen.Percent / (double)Percent : 1;
        if (place.Shared(screen) == 0 || Math.Min(Width, Height) * scale < screen.Units(Least))
            return In(screens[0]);
        // Too large for this screen: smaller, but of the same shape.
        var title = screen.Units(Title);
        scale = Math.Min(scale, Math.Min(screen.Width / (double)Width, (screen.Height - title) / (double)Height));
        var width = (int)(Width * scale);
        var height = (int)(Height * scale);
        return new WindowPlace(
            Math.Clamp(X, screen.X, screen.X + screen.Width - width),
            Math.Clamp(Y, screen.Y + title, screen.Y + screen.Height - height), width, height, screen.Percent);
    }

    private long Shared(WindowPlace other) =>
        Math.Max(0L, Math.Min(X + Width, other.X + other.Width) - Math.Max(X, other.X))
        * Math.Max(0L, Math.Min(Y + Height, other.Y + other.Height) - Math.Max(Y, other.Y));

    public override string ToString() => string.Create(CultureInfo.InvariantCulture, $"{X} {Y} {Width} {Height} {Percent}");

    public static WindowPlace? Parse(string text)
    {
        var parts = text.Split(' ');
        // Earlier versions did not keep the last.
        Span<int> numbers = stackalloc int[5];
        if (parts.Length is not (4 or 5))
            return null;
        for (var i = 0; i < parts.Length; i++)
            if (!int.TryParse(parts[i], NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out numbers[i]))
                return null;
        return new WindowPlace(numbers[0], numbers[1], numbers[2], numbers[3], numbers[4]);
    }
}
