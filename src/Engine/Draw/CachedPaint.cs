using SkiaSharp;

namespace Morvane.Engine;

/// <summary>An antialiased paint that remembers its values, because setting a value of Skia's paint takes time even if the value stays the same.</summary>
internal sealed class CachedPaint
{
    /// <summary>The paint to draw with. The values below must not be changed here.</summary>
    public SKPaint Skia { get; } = new() { IsAntialias = true };

    /// <summary>Colour of shapes and silhouettes. For pictures, Skia uses only its alpha.</summary>
    public SKColorF Color
    {
        get;
        set
        {
            if (value == field)
                return;
            field = value;
            Skia.ColorF = value;
        }
    } = SKColors.Black;

    public SKColorFilter? Filter
    {
        get;
        set
        {
            if (value == field)
                return;
            field = value;
            Skia.ColorFilter = value;
        }
    }

    public bool IsAntialias
    {
        get;
        set
        {
            if (value == field)
                return;
            field = value;
            Skia.IsAntialias = value;
        }
    } = true;
}
