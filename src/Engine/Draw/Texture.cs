using SkiaSharp;

namespace Morvane.Engine;

/// <summary>
/// A picture together with ever smaller copies of itself, each half as large as the one before. Drawn from the copy that is
/// nearest above the size needed, it stays crisp at any scale, and looks the same with and without a graphics card.
/// </summary>
public sealed class Texture : IDisposable
{
    /// <summary>Pixels in the memory, as on the finest screens, and in a file: one of some kilobytes can hold any number, all in one colour.</summary>
    private const long Most = 1 << 23, MostInFile = 1 << 27;

    private readonly SKImage?[] _levels;
    private Silhouettes? _silhouettes;

    /// <summary>For one that can give away its full size and read it again: brings its file.</summary>
    private Func<byte[]>? _file;

    /// <summary>It is one of <see cref="Files"/>, which only the main thread may read.</summary>
    private bool _isOwnFile;
    private Task<SKImage>? _reading;

    /// <summary>What was drawn in its full size since the last <see cref="Economize"/>, cut out where the rest is given away.</summary>
    private readonly Dictionary<SKRectI, Part> _parts = [];

    private sealed class Part
    {
        public SKImage? Picture;
        public bool Used;
    }

    /// <summary>Things on a page that are drawn smaller than it can be made as a whole: cut out, each with ever smaller copies of its own.</summary>
    private readonly Dictionary<SKRectI, Small> _small = [];

    private sealed record Small(Texture Picture)
    {
        public bool Used;
    }

    /// <summary>How many of the largest copies belong to <see cref="SharedPages"/>.</summary>
    private int _shared;

    /// <param name="levels">How many copies there may be.</param>
    public Texture(SKImage image, int levels = 5) : this(image, 0, image.Info.Size, levels) { }

    private Texture(SKImage copy, int level, SKSizeI size, int levels)
    {
        _levels = new SKImage?[levels + 1];
        _levels[level] = Native(copy);
        (Width, Height, IsSilhouette) = (size.Width, size.Height, copy.IsAlphaOnly);
    }

    public SKImage Image => _levels[0] ??= _file is null ? throw new ObjectDisposedException(nameof(Texture)) : Read(_file());

    /// <summary>Whether its full size can be drawn at once.</summary>
    internal bool Whole => _levels[0] is not null;

    /// <summary>The copy of half the size.</summary>
    internal SKImage Half => MakeLevel(1);

    public int Width { get; }
    public int Height { get; }

    /// <summary>Without colours of its own: it takes any.</summary>
    internal bool IsSilhouette { get; }
    internal Silhouettes Silhouettes => _silhouettes ??= new Silhouettes();

    /// <summary>Reads a PNG, JPG or WebP. Can run on any thread.</summary>
    /// <param name="scale">Below 1, a JPG is read in no more detail than that, which takes less time and room. Others come whole.</param>
    public static Texture Load(Stream stream, float scale = 1)
    {
        using var data = SKData.Create(stream);
        return Load(data, scale: scale);
    }

    internal static Texture Load(SKData? data, int levels = 5, float scale = 1) => new(Read(data, scale), levels);

    /// <summary>Keeps the copy for a usual size, and the way to its file: with them <see cref="Economize"/> can save the full size.</summary>
    internal static Texture Load(Func<byte[]> file, int levels)
    {
        var texture = new Texture(Read(file()), levels) { _file = file };
        texture.MakeLevel(1);
        return texture;
    }

    /// <summary>Begins with the copy of half the size, and reads the rest when something is drawn that large.</summary>
    internal static Texture LoadHalf(Func<byte[]> file, byte[] half, SKSizeI size, int levels) =>
        new(Read(half), 1, size, levels) { _file = file };

    /// <summary>The same for one that came otherwise, and lies among the program's own files now.</summary>
    internal void ReadAgainFrom(Func<byte[]> ownFile) => (_file, _isOwnFile) = (ownFile, true);

    /// <summary>The same from pages that others draw from, too: it keeps them all.</summary>
    internal static Texture Load(Func<byte[]> file, int levels, SharedPages pages)
    {
        var copies = pages.Get(file(), bytes => Load(() => bytes, levels)._levels[..2]!);
        var texture = new Texture(copies[0], levels) { _shared = copies.Length };
        copies.CopyTo(texture._levels, 0);
        return texture;
    }

    private static SKImage Read(byte[] file)
    {
        using var data = SKData.CreateCopy(file);
        return Read(data, 1);
    }

    private static SKImage Read(SKData? data, float scale)
    {
        using var codec = (data is null ? null : SKCodec.Create(data)) ?? throw new InvalidDataException("This is no picture");
        var size = codec.GetScaledDimensions(scale);
        // A photograph can be read in less detail.
        for (var eighths = 7; Pixels(size) > Most && eighths > 0; eighths--)
            size = codec.GetScaledDimensions(scale * eighths / 8);
        if (Pixels(size) > Most || Pixels(codec.Info.Size) > MostInFile)
            throw new InvalidDataException($"The picture is too large: {size.Width} x {size.Height}");
        var info = new SKImageInfo(size.Width, size.Height);
        using var bitmap = new SKBitmap(info);
        if (codec.GetPixels(info, bitmap.GetPixels()) != SKCodecResult.Success)
            throw new InvalidDataException("The picture is damaged");
        bitmap.SetImmutable();
        return SKImage.FromBitmap(bitmap);
    }

    private static long Pixels(SKSizeI size) => (long)size.Width * size.Height;

    /// <summary>The copy to draw from when a pixel of the picture covers this much of a pixel on the screen.</summary>
    /// <param name="source">A part of the picture; turned into the same part of the copy.</param>
    /// <param name="isWhole">The part is a thing by itself, which may be drawn as small as anybody likes.</param>
    /// <returns>None once disposed.</returns>
    internal SKImage? At(float scale, ref SKRect source, bool isWhole = false)
    {
        var level = 0;
        for (; scale <= 0.5f && level < _levels.Length - 1; scale *= 2)
            level++;
        if (level == 0 && (_file is null ? _levels[0] : Full(ref source)) is { } full)
            return full;
        if (_levels[0] is null && _levels[1] is null)
            return null;
        // While the full size is read again, a frame or two, the next one has to do.
        level = Math.Max(level, 1);
        var copy = MakeLevel(level);
        var (x, y) = (copy.Width / (float)Width, copy.Height / (float)Height);
        source = new SKRect(source.Left * x, source.Top * y, source.Right * x, source.Bottom * y);
        return isWhole && scale <= 0.5f ? CutOut(copy, ref source).At(scale, ref source) : copy;
    }

    private Texture CutOut(SKImage copy, ref SKRect source)
    {
        var place = SKRectI.Ceiling(source, true);
        if (!_small.TryGetValue(place, out var small))
            _small.Add(place, small = new Small(new Texture(Cut(copy, place))));
        small.Used = true;
        source.Offset(-place.Left, -place.Top);
        return small.Picture;
    }

    /// <returns>None while it is read again.</returns>
    private SKImage? Full(ref SKRect source)
    {
        // Sampling looks at the pixels around, too.
        var place = SKRectI.Ceiling(source, true);
        place.Inflate(1, 1);
        place.Intersect(new SKRectI(0, 0, Width, Height));
        if (!_parts.TryGetValue(place, out var part))
            _parts.Add(place, part = new Part());
        part.Used = true;
        if (part.Picture is not { } picture)
            return IsWhole() ? _levels[0] : null;
        source.Offset(-place.Left, -place.Top);
        return picture;
    }

    private bool IsWhole()
    {
        if (_levels[0] is not null)
            return true;
        _reading ??= ReadSoon();
        if (!_reading.IsCompletedSuccessfully)
            return false;
        (_levels[0], _reading) = (_reading.Result, null);
        // They can be sharper now.
        _silhouettes?.Dispose();
        return true;
    }

    /// <summary>A method of its own: what its task takes along would otherwise be made anew for each picture drawn.</summary>
    private Task<SKImage> ReadSoon()
    {
        var file = _file!;
        if (_isOwnFile)
        {
            var bytes = file();
            file = () => bytes;
        }
        return Task.Run(() => Read(file()));
    }

    /// <summary>
    /// Gives away the full size, four fifths of all, unless much of it was drawn since the last call. A little, such as a soft glow that is
    /// drawn small and shown large, is cut out.
    /// </summary>
    internal void Economize()
    {
        foreach (var (place, small) in _small)
            if (small.Used)
                small.Used = false;
            else
            {
                small.Picture.Dispose();
                _small.Remove(place);
            }
        if (_file is null)
            return;
        var used = 0L;
        foreach (var (place, part) in _parts)
            if (part.Used)
            {
                part.Used = false;
                used += (long)place.Width * place.Height;
            }
            else
            {
                part.Picture?.Dispose();
                _parts.Remove(place);
            }
        if (_levels[0] is { } whole && used * 4 <= (long)Width * Height)
        {
            MakeLevel(1);
            foreach (var (place, part) in _parts)
                part.Picture ??= Cut(whole, place);
            whole.Dispose();
            _levels[0] = null;
        }
        if (used == 0)
            DropRead();
    }

    private static SKImage Cut(SKImage whole, SKRectI place)
    {
        using var surface = SKSurface.Create(new SKImageInfo(place.Width, place.Height, whole.ColorType, SKAlphaType.Premul));
        surface.Canvas.DrawImage(whole, -place.Left, -place.Top, SKSamplingOptions.Default);
        return surface.Snapshot();
    }

    /// <summary>Read again, but not asked for since.</summary>
    private void DropRead()
    {
        if (_reading is not { IsCompletedSuccessfully: true })
            return;
        _reading.Result.Dispose();
        _reading = null;
    }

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
            if (i >= _shared)
                _levels[i]?.Dispose();
            _levels[i] = null;
        }
        _file = null;
        foreach (var part in _parts.Values)
            part.Picture?.Dispose();
        _parts.Clear();
        foreach (var small in _small.Values)
            small.Picture.Dispose();
        _small.Clear();
        DropRead();
        _silhouettes?.Dispose();
    }
}
