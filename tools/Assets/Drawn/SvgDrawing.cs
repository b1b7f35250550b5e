using System.Globalization;
using System.Numerics;
using System.Text.RegularExpressions;
using System.Xml;
using Morvane.Engine;
using SkiaSharp;
using Svg.Skia;

namespace Morvane.Assets;

/// <summary>An SVG file, ready to be drawn at any size.</summary>
internal sealed partial class SvgDrawing : IDisposable
{
    /// <summary>
    /// Resolution at which the build draws pictures, in pixels per unit of the screen design. A window that is 1080 pixels wide only shows 0.87 pixels per
    /// unit. But with a higher resolution, pictures stay sharp even if they aren't aligned to whole pixels.
    /// </summary>
    public const float PixelsPerUnit = 1.25f;

    /// <summary>
    /// Pixels up to this alpha value, from 0 to 255, are cropped at the edges of a picture. This removes the faint edges of soft shadows, which aren't worth
    /// their space in the atlas.
    /// </summary>
    private const byte MaxInvisibleAlpha = 3;

    private readonly SKSvg _svg = new();
    private readonly SKPicture _picture;

    public SvgDrawing(string file)
    {
        ViewBox = ReadViewBox(file);
        // Check for missing pictures first, as the SVG library would silently leave them out.
        if (FindIncludedPictures(file).FirstOrDefault(link => !File.Exists(link)) is { } missing)
            throw new AssetException(file, $"The included picture {missing} does not exist");
        try
        {
            _picture = _svg.Load(file) ?? throw new InvalidDataException("it contains no picture");
        }
        catch (Exception error)
        {
            throw new AssetException(file, $"This can't be read as SVG: {error.Message}");
        }
    }

    /// <summary>The file's viewBox. Everything outside of it is cut off.</summary>
    public SKRect ViewBox { get; }

    /// <summary>
    /// The viewBox without its margins, which leave room for a shadow or a glow. Everything left of and above the point 0,0 is a margin. The margins on the
    /// opposite sides are equally wide.
    /// </summary>
    public SKRect SpriteBounds => GetSpriteBounds(ViewBox);

    /// <summary>Size of <see cref="SpriteBounds"/>. Only reads the beginning of the file.</summary>
    public static SKSize ReadSize(string file) => GetSpriteBounds(ReadViewBox(file)).Size;

    private static SKRect GetSpriteBounds(SKRect viewBox) => new(0, 0, viewBox.Right + viewBox.Left, viewBox.Bottom + viewBox.Top);

    /// <summary>Returns the paths of other pictures that an SVG file includes with image elements.</summary>
    public static IEnumerable<string> FindIncludedPictures(string file) => IncludedPicturePattern().Matches(File.ReadAllText(file))
        .Select(link => Path.GetFullPath(Path.Combine(Path.GetDirectoryName(file)!, link.Groups[1].Value)));

    [GeneratedRegex("""<image\b[^>]*?\bhref="(?!data:)([^"]*)""")]
    private static partial Regex IncludedPicturePattern();

    private static SKRect ReadViewBox(string file)
    {
        try
        {
            using var xml = XmlReader.Create(file);
            xml.MoveToContent();
            var numbers = (xml.GetAttribute("viewBox") ?? "").Split(' ').Select(number => float.Parse(number, CultureInfo.InvariantCulture));
            if (numbers.ToArray() is [var x, var y, > 0 and var width, > 0 and var height])
                return SKRect.Create(x, y, width, height);
        }
        catch (Exception error) when (error is XmlException or FormatException)
        {
            throw new AssetException(file, $"This can't be read as SVG: {error.Message}");
        }
        throw new AssetException(file, "This SVG has no viewBox of four numbers");
    }

    public void DrawOn(SKCanvas canvas)
    {
        canvas.Save();
        canvas.ClipRect(ViewBox);
        canvas.Translate(ViewBox.Left, ViewBox.Top);
        canvas.DrawPicture(_picture);
        canvas.Restore();
    }

    public byte[] ToPng(float pixelsPerUnit)
    {
        using var surface = SKSurface.Create(new SKImageInfo((int)(ViewBox.Width * pixelsPerUnit), (int)(ViewBox.Height * pixelsPerUnit)));
        surface.Canvas.Scale(pixelsPerUnit);
        surface.Canvas.Translate(-ViewBox.Left, -ViewBox.Top);
        DrawOn(surface.Canvas);
        using var image = surface.Snapshot();
        return image.ToPng();
    }

    public void Dispose() => _svg.Dispose();

    /// <summary>Draws a sprite, and crops the transparent space around it.</summary>
    /// <param name="drawnArea">Area to draw, in units. Includes the space for a shadow or a glow.</param>
    /// <param name="spriteBounds">The part of the area that counts as the sprite's size. The rest becomes the sprite's overhang.</param>
    public static Sprite CreateSprite(string name, SKRect drawnArea, SKRect spriteBounds, float pixelsPerUnit, Action<SKCanvas> draw)
    {
        using var surface = SKSurface.Create(new SKImageInfo((int)MathF.Ceiling(drawnArea.Width * pixelsPerUnit),
            (int)MathF.Ceiling(drawnArea.Height * pixelsPerUnit)));
        surface.Canvas.Scale(pixelsPerUnit);
        surface.Canvas.Translate(-drawnArea.Left, -drawnArea.Top);
        draw(surface.Canvas);
        var image = surface.Snapshot();
        var used = GetVisibleBounds(image);
        var left = drawnArea.Left + used.Left / pixelsPerUnit;
        var top = drawnArea.Top + used.Top / pixelsPerUnit;
        return new Sprite(name, image, used, pixelsPerUnit)
        {
            Overhang = new Edges(spriteBounds.Left - left, spriteBounds.Top - top, left + used.Width / pixelsPerUnit - spriteBounds.Right,
                top + used.Height / pixelsPerUnit - spriteBounds.Bottom),
        };
    }

    private static SKRectI GetVisibleBounds(SKImage image)
    {
        using var pixels = image.PeekPixels();
        var bytes = pixels.GetPixelSpan();
        var min = new Vector2(image.Width, image.Height);
        var max = Vector2.Zero;
        for (var y = 0; y < image.Height; y++)
            for (var x = 0; x < image.Width; x++)
                if (bytes[y * pixels.RowBytes + 4 * x + 3] > MaxInvisibleAlpha)
                {
                    min = Vector2.Min(min, new Vector2(x, y));
                    max = Vector2.Max(max, new Vector2(x + 1, y + 1));
                }
        return max == Vector2.Zero ? new SKRectI(0, 0, 1, 1) : new SKRectI((int)min.X, (int)min.Y, (int)max.X, (int)max.Y);
    }
}
