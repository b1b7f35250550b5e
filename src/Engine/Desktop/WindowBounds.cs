using System.Globalization;

namespace Morvane.Engine;

/// <summary>Upper left corner and size of a window or screen, in desktop units.</summary>
/// <param name="ScalePercent">
/// Display scale in percent on systems where desktop units are pixels (Windows and X11), otherwise 100. 0 if unknown.
/// </param>
internal readonly record struct WindowBounds(int X, int Y, int Width, int Height, int ScalePercent = 100)
{
    /// <summary>
    /// Width of a new window divided by its height. A tall window has the shape of a phone. A broad window of the same height shows everything larger.
    /// </summary>
    private const double TallAspectRatio = 9 / 19.5, BroadAspectRatio = 9 / 16.0;

    /// <summary>
    /// New windows have the shape of a phone if the screen has at least this height, at a display scale of 100%. On smaller screens, e.g. of laptops,
    /// such a window would be too narrow, so a broader one is opened.
    /// </summary>
    private const int MinScreenHeightForTallWindow = 1200;

    /// <summary>Height of a window's title bar, at a display scale of 100%.</summary>
    private const int TitleBarHeight = 32;

    /// <summary>Minimum width and height of a window, at a display scale of 100%.</summary>
    public const int MinSize = 200;

    /// <summary>Converts a length at a display scale of 100% to desktop units.</summary>
    public int ToDesktopUnits(int length) => length * ScalePercent / 100;

    /// <summary>Default bounds of a window: in the centre of the screen, with 90% of the screen's height.</summary>
    public static WindowBounds GetDefault(WindowBounds screen)
    {
        var height = screen.Height * 9 / 10;
        var width = Math.Min(
            (int)Math.Round(height * (screen.Height < screen.ToDesktopUnits(MinScreenHeightForTallWindow) ? BroadAspectRatio : TallAspectRatio)),
            screen.Width);
        return new WindowBounds(screen.X + (screen.Width - width) / 2, screen.Y + (screen.Height - height) / 2, width, height, screen.ScalePercent);
    }

    /// <summary>
    /// Returns these bounds unchanged if the window and its title bar fit on the screen. Otherwise, returns smaller bounds, which also leave space
    /// for the desktop's panel, because Wayland doesn't report the panel's size.
    /// </summary>
    public WindowBounds ShrinkToScreen(WindowBounds screen)
    {
        var availableHeight = screen.Height - screen.ToDesktopUnits(TitleBarHeight);
        return Width <= screen.Width && Height <= availableHeight
            ? this
            : (this with { X = screen.X, Y = screen.Y }).FitToAnyScreen([screen with { Height = availableHeight }]);
    }

    /// <summary>Moves and scales the window so that it lies completely on one of the current screens.</summary>
    public WindowBounds FitToAnyScreen(IReadOnlyList<WindowBounds> screens)
    {
        var bounds = this;
        var screen = screens.MaxBy(bounds.GetOverlapArea);
        // If the screen's display scale isn't the one for which the size was saved, convert the size, so that the window looks as large as before.
        var scale = ScalePercent > 0 ? screen.ScalePercent / (double)ScalePercent : 1;
        if (bounds.GetOverlapArea(screen) == 0 || Math.Min(Width, Height) * scale < screen.ToDesktopUnits(MinSize))
            return GetDefault(screens[0]);
        // If the window is too large for the screen, shrink it in proportion.
        var titleBarHeight = screen.ToDesktopUnits(TitleBarHeight);
        scale = Math.Min(scale, Math.Min(screen.Width / (double)Width, (screen.Height - titleBarHeight) / (double)Height));
        var width = (int)(Width * scale);
        var height = (int)(Height * scale);
        return new WindowBounds(
            Math.Clamp(X, screen.X, screen.X + screen.Width - width),
            Math.Clamp(Y, screen.Y + titleBarHeight, screen.Y + screen.Height - height), width, height, screen.ScalePercent);
    }

    private long GetOverlapArea(WindowBounds other) =>
        Math.Max(0L, Math.Min(X + Width, other.X + other.Width) - Math.Max(X, other.X))
        * Math.Max(0L, Math.Min(Y + Height, other.Y + other.Height) - Math.Max(Y, other.Y));

    public override string ToString() => string.Create(CultureInfo.InvariantCulture, $"{X} {Y} {Width} {Height} {ScalePercent}");

    public static WindowBounds? Parse(string text)
    {
        var parts = text.Split(' ');
        // Earlier versions didn't store the display scale.
        Span<int> numbers = stackalloc int[5];
        if (parts.Length is not (4 or 5))
            return null;
        for (var i = 0; i < parts.Length; i++)
            if (!int.TryParse(parts[i], NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out numbers[i]))
                return null;
        return new WindowBounds(numbers[0], numbers[1], numbers[2], numbers[3], numbers[4]);
    }
}
