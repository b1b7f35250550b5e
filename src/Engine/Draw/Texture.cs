using SkiaSharp;

namespace Morvane.Engine;

/// <summary>
/// A picture together with ever smaller copies of itself, each half as large as the one before. Drawn from the copy that is
/// nearest above the size needed, it stays crisp at any scale, and looks the same with and without a graphics card.
/// </summary>
/// <param name="levels">How many copies there may be.</param>
public sealed class Texture(SKImage image, int levels = 5) : IDisposable
{
    private readonly SKImage?[] _levels = [Native(image), .. new SKImage?[levels]];
    private Silhouettes? _silhouettes;

    public SKImage Image => _levels[0] ?? throw new ObjectDisposedException(nameof(Texture));

    public int Width { get; } = image.Width;
    public int Height { get; } = image.Height;

    /// <summary>Without colours of its own: it takes any.</summary>
    internal bool IsSilhouette { get; } = image.IsAlphaOnly;
    internal Silhouettes Silhouettes => _silhouettes ??= new Silhouettes();

    /// <summary>Reads a PNG, JPG or WebP. Can run on any thread.</summary>
    /// <param name="scale">Below 1, a JPG is read in no more detail than that, which takes less time and room. Others come whole.</param>
    public static Texture Load(Stream stream, float scale = 1)
    {
        using var data = SKData.Create(stream);
        return Load(data, scale: scale);
    }

    internal static Texture Load(SKData? data, int levels = 5, float scale = 1)
    {
        using var codec = data is null ? null : SKCodec.Create(data);
        if (codec is null)
            throw new InvalidDataException("This is no picture");
        var size = codec.GetScaledDimensions(scale);
        var info = new SKImageInfo(size.Width, size.Height);
        using var bitmap = new SKBitmap(info);
        if (codec.GetPixels(info, bitmap.GetPixels()) != SKCodecResult.Success)
            throw new InvalidDataException("The picture is damaged");
        bitmap.SetImmutable();
        return new Texture(SKImage.FromBitmap(bitmap), levels);
    }

    /// <summary>The copy to draw from when a pixel of the picture covers this much of a pixel on the screen.</summary>
    /// <param name="source">A part of the picture; turned into the same part of the copy.</param>
    /// <returns>None once disposed.</returns>
    internal SKImage? At(float scale, ref SKRect source)
    {
        var level = 0;
        for (; scale <= 0.5f && level < levels; scale *= 2)
            level++;
        if (level == 0 || _levels[0] is null)
            return _levels[0];
        var copy = MakeLevel(level);
        var (x, y) = (copy.Width / (float)Width, copy.Height / (float)Height);
        source = new SKRect(source.Left * x, source.Top * y, source.Right * x, source.Bottom * y);
        return copy;
    }

    /// <summary>Makes the copy for a usual size ahead of its first use. Can run on any thread.</summary>
    internal void Prepare() => MakeLevel(1);

    private SKImage MakeLevel(int level)
    {
        if (_levels[level] is { } made)
            return made;
        var larger = MakeLevel(level - 1);
        var info = new SKImageInfo((larger.Width + 1) / 2, (larger.Height + 1) / 2, larger.ColorType, SKAlphaType.Premul);
        using var surface = SKSurface.Create(info);
        using var paint = new SKPaint { BlendMode = SKBlendMode.Src };
        // At exactly half the size, each new pixel is the mean of four.
        surface.Canvas.DrawImage(larger, info.Rect, new SKSamplingOptions(SKFilterMode.Linear), paint);
        return _levels[level] = surface.Snapshot();
    }

    /// <summary>Decoded, and with its colours in the machine's own order: drawing is several times slower otherwise.</summary>
    private static SKImage Native(SKImage image)
    {
        if (image.IsTextureBacked || image.IsAlphaOnly || !image.IsLazyGenerated && image.ColorType == SKImageInfo.PlatformColorType)
            return image;
        using var surface = SKSurface.Create(new SKImageInfo(image.Width, image.Height));
        surface.Canvas.DrawImage(image, 0, 0, SKSamplingOptions.Default);
        return surface.Snapshot();
    }

    public void Dispose()
    {
        for (var i = 0; i < _levels.Length; i++)
        {
            _levels[i]?.Dispose();
            _levels[i] = null;
        }
        _silhouettes?.Dispose();
    }
}
