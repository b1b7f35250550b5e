using SkiaSharp;

namespace Morvane.Engine;

/// <summary>
/// A picture with smaller copies of itself (mip levels), each half as wide and high as the one before. The smallest copy that is large enough is
/// drawn. This keeps the picture crisp at any scale, and makes it look the same with and without a graphics card.
/// </summary>
public sealed class Texture : IDisposable
{
    /// <summary>
    /// <see cref="MaxPixels"/> limits a decoded picture to the size of a 4K screen. <see cref="MaxPixelsInFile"/> limits the picture in the file, which
    /// may be scaled down while decoding. Limiting the length of the file wouldn't help, because a few kilobytes can hold a huge picture in one colour.
    /// </summary>
    private const long MaxPixels = 1 << 23, MaxPixelsInFile = 1 << 27;

    private readonly SKImage?[] _levels;
    private SilhouetteCache? _silhouettes;

    /// <summary>Reads the file when the full-size picture is needed, but isn't in memory. Null if that picture always stays in memory.</summary>
    private Func<byte[]>? _readFile;

    /// <summary>Whether <see cref="_readFile"/> reads from <see cref="Files"/>, which only the main thread may do.</summary>
    private bool _readsOnMainThread;
    private Task<SKImage>? _readTask;

    /// <summary>Areas that were recently drawn at full size. If the full-size picture is freed, copies of these areas are kept.</summary>
    private readonly Dictionary<SKRectI, UsedPart> _usedParts = [];

    private sealed class UsedPart
    {
        /// <summary>Copy of the area. Null until the full-size picture is freed.</summary>
        public SKImage? Picture;

        /// <summary>Whether the area was drawn since the last call of <see cref="FreeUnusedPixels"/>.</summary>
        public bool IsUsed;
    }

    /// <summary>Sprites drawn smaller than the smallest copy of their atlas page. Each is cut out and has smaller copies of its own.</summary>
    private readonly Dictionary<SKRectI, SmallSprite> _smallSprites = [];

    private sealed record SmallSprite(Texture Picture)
    {
        /// <summary>Whether the sprite was drawn since the last call of <see cref="FreeUnusedPixels"/>.</summary>
        public bool IsUsed;
    }

    /// <summary>Number of copies, counted from the largest, that belong to <see cref="SharedImageCache"/> and must not be disposed here.</summary>
    private int _sharedLevelCount;

    /// <param name="levels">Maximum number of smaller copies (mip levels).</param>
    public Texture(SKImage image, int levels = 5) : this(image, 0, image.Info.Size, levels) { }

    private Texture(SKImage copy, int level, SKSizeI size, int levels)
    {
        _levels = new SKImage?[levels + 1];
        _levels[level] = ToNativeFormat(copy);
        (Width, Height, IsSilhouette) = (size.Width, size.Height, copy.IsAlphaOnly);
    }

    /// <summary>The full-size picture. If it isn't in memory, this reads and decodes the file at once.</summary>
    public SKImage Image => _levels[0] ??= _readFile is null ? throw new ObjectDisposedException(nameof(Texture)) : Decode(_readFile());

    /// <summary>Whether the full-size picture is in memory.</summary>
    internal bool HasFullSize => _levels[0] is not null;

    internal SKImage HalfSizeImage => GetOrCreateLevel(1);

    public int Width { get; }
    public int Height { get; }

    /// <summary>Whether the picture has only an alpha channel, and can be drawn in any colour.</summary>
    internal bool IsSilhouette { get; }
    internal SilhouetteCache Silhouettes => _silhouettes ??= new SilhouetteCache();

    /// <summary>Reads a PNG, JPG or WebP. Can run on any thread.</summary>
    /// <param name="scale">Below 1, a JPG or WebP is decoded at a smaller size, which saves time and memory. Has no effect on a PNG.</param>
    public static Texture Load(Stream stream, float scale = 1)
    {
        using var data = SKData.Create(stream);
        return Load(data, scale: scale);
    }

    internal static Texture Load(SKData? data, int levels = 5, float scale = 1) => new(Decode(data, scale), levels);

    /// <summary>Loads a picture whose full-size version can be freed by <see cref="FreeUnusedPixels"/>.</summary>
    /// <param name="readFile">Reads the file. Called again, on any thread, when the full-size picture is needed after it was freed.</param>
    internal static Texture Load(Func<byte[]> readFile, int levels)
    {
        var texture = new Texture(Decode(readFile()), levels) { _readFile = readFile };
        texture.GetOrCreateLevel(1);
        return texture;
    }

    /// <summary>Loads only the half-size copy. The full-size picture is read when it is first needed for drawing.</summary>
    internal static Texture LoadHalfSize(Func<byte[]> readFile, byte[] halfSizeFile, SKSizeI size, int levels) =>
        new(Decode(halfSizeFile), 1, size, levels) { _readFile = readFile };

    /// <summary>Allows <see cref="FreeUnusedPixels"/> to free the full-size picture, because it can be read again.</summary>
    /// <param name="readFile">Reads the picture from <see cref="Files"/>. Only called on the main thread.</param>
    internal void SetSourceFile(Func<byte[]> readFile) => (_readFile, _readsOnMainThread) = (readFile, true);

    /// <summary>Loads a picture through a cache that several apps share. The full-size picture always stays in memory.</summary>
    internal static Texture Load(Func<byte[]> readFile, int levels, SharedImageCache sharedImages)
    {
        var copies = sharedImages.GetOrDecode(readFile(), bytes => Load(() => bytes, levels)._levels[..2]!);
        var texture = new Texture(copies[0], levels) { _sharedLevelCount = copies.Length };
        copies.CopyTo(texture._levels, 0);
        return texture;
    }

    private static SKImage Decode(byte[] file)
    {
        using var data = SKData.CreateCopy(file);
        return Decode(data, 1);
    }

    private static SKImage Decode(SKData? data, float scale)
    {
        using var codec = (data is null ? null : SKCodec.Create(data)) ?? throw new InvalidDataException("The file isn't a supported picture");
        var size = codec.GetScaledDimensions(scale);
        // If there are too many pixels, decode at a smaller size. This only works for JPG and WebP.
        for (var eighths = 7; CountPixels(size) > MaxPixels && eighths > 0; eighths--)
            size = codec.GetScaledDimensions(scale * eighths / 8);
        if (CountPixels(size) > MaxPixels || CountPixels(codec.Info.Size) > MaxPixelsInFile)
            throw new InvalidDataException($"The picture is too large: {size.Width} x {size.Height}");
        var info = new SKImageInfo(size.Width, size.Height);
        using var bitmap = new SKBitmap(info);
        if (codec.GetPixels(info, bitmap.GetPixels()) != SKCodecResult.Success)
            throw new InvalidDataException("The picture is damaged");
        bitmap.SetImmutable();
        return SKImage.FromBitmap(bitmap);
    }

    private static long CountPixels(SKSizeI size) => (long)size.Width * size.Height;

    /// <summary>Returns the smallest copy that is large enough for drawing.</summary>
    /// <param name="scale">Screen pixels per pixel of the full-size picture.</param>
    /// <param name="source">Area of the full-size picture. Replaced by the corresponding area of the returned copy.</param>
    /// <param name="isSprite">
    /// Whether the area is a complete sprite. If even the smallest copy is much too large, a complete sprite is cut out and scaled down further.
    /// </param>
    /// <returns>Null after the texture was disposed.</returns>
    internal SKImage? GetImage(float scale, ref SKRect source, bool isSprite = false)
    {
        var level = 0;
        for (; scale <= 0.5f && level < _levels.Length - 1; scale *= 2)
            level++;
        if (level == 0 && (_readFile is null ? _levels[0] : GetFullSizePart(ref source)) is { } full)
            return full;
        if (_levels[0] is null && _levels[1] is null)
            return null;
        // Draw the half-size copy while the full-size picture is being read, which takes a frame or two.
        level = Math.Max(level, 1);
        var copy = GetOrCreateLevel(level);
        var (x, y) = (copy.Width / (float)Width, copy.Height / (float)Height);
        source = new SKRect(source.Left * x, source.Top * y, source.Right * x, source.Bottom * y);
        return isSprite && scale <= 0.5f ? GetSmallSprite(copy, ref source).GetImage(scale, ref source) : copy;
    }

    private Texture GetSmallSprite(SKImage copy, ref SKRect source)
    {
        var area = SKRectI.Ceiling(source, true);
        if (!_smallSprites.TryGetValue(area, out var small))
            _smallSprites.Add(area, small = new SmallSprite(new Texture(Crop(copy, area))));
        small.IsUsed = true;
        source.Offset(-area.Left, -area.Top);
        return small.Picture;
    }

    /// <summary>Returns the full-size picture, or a copy of the area if only that is in memory. Null while the file is being read.</summary>
    private SKImage? GetFullSizePart(ref SKRect source)
    {
        // Smooth scaling also reads the pixels next to the area.
        var area = SKRectI.Ceiling(source, true);
        area.Inflate(1, 1);
        area.Intersect(new SKRectI(0, 0, Width, Height));
        if (!_usedParts.TryGetValue(area, out var part))
            _usedParts.Add(area, part = new UsedPart());
        part.IsUsed = true;
        if (part.Picture is not { } picture)
            return TryRestoreFullSize() ? _levels[0] : null;
        source.Offset(-area.Left, -area.Top);
        return picture;
    }

    private bool TryRestoreFullSize()
    {
        if (_levels[0] is not null)
            return true;
        _readTask ??= StartReading();
        if (!_readTask.IsCompletedSuccessfully)
            return false;
        (_levels[0], _readTask) = (_readTask.Result, null);
        // Discard silhouettes made from a smaller copy. New ones are sharper.
        _silhouettes?.Dispose();
        return true;
    }

    /// <summary>Starts to read the full-size picture. This is a separate method, otherwise each picture drawn would allocate a closure.</summary>
    private Task<SKImage> StartReading()
    {
        var file = _readFile!;
        if (_readsOnMainThread)
        {
            var bytes = file();
            file = () => bytes;
        }
        return Task.Run(() => Decode(file()));
    }

    /// <summary>
    /// Frees the full-size picture, which takes about four fifths of the texture's memory, if at most a quarter of its area was drawn at full size since
    /// the last call. Copies of the areas that were drawn, such as an enlarged glow, are kept.
    /// </summary>
    internal void FreeUnusedPixels()
    {
        foreach (var (area, small) in _smallSprites)
            if (small.IsUsed)
                small.IsUsed = false;
            else
            {
                small.Picture.Dispose();
                _smallSprites.Remove(area);
            }
        if (_readFile is null)
            return;
        var usedPixels = 0L;
        foreach (var (area, part) in _usedParts)
            if (part.IsUsed)
            {
                part.IsUsed = false;
                usedPixels += (long)area.Width * area.Height;
            }
            else
            {
                part.Picture?.Dispose();
                _usedParts.Remove(area);
            }
        if (_levels[0] is { } whole && usedPixels * 4 <= (long)Width * Height)
        {
            GetOrCreateLevel(1);
            foreach (var (area, part) in _usedParts)
                part.Picture ??= Crop(whole, area);
            whole.Dispose();
            _levels[0] = null;
        }
        if (usedPixels == 0)
            DiscardReloadedImage();
    }

    private static SKImage Crop(SKImage image, SKRectI area)
    {
        using var surface = SKSurface.Create(new SKImageInfo(area.Width, area.Height, image.ColorType, SKAlphaType.Premul));
        surface.Canvas.DrawImage(image, -area.Left, -area.Top, SKSamplingOptions.Default);
        return surface.Snapshot();
    }

    /// <summary>Discards a full-size picture that was read from its file, but hasn't been drawn since.</summary>
    private void DiscardReloadedImage()
    {
        if (_readTask is not { IsCompletedSuccessfully: true })
            return;
        _readTask.Result.Dispose();
        _readTask = null;
    }

    private SKImage GetOrCreateLevel(int level)
    {
        if (_levels[level] is { } made)
            return made;
        var larger = GetOrCreateLevel(level - 1);
        var info = new SKImageInfo((larger.Width + 1) / 2, (larger.Height + 1) / 2, larger.ColorType, SKAlphaType.Premul);
        using var surface = SKSurface.Create(info);
        using var paint = new SKPaint { BlendMode = SKBlendMode.Src };
        // At half the size, each new pixel becomes the mean of four.
        surface.Canvas.DrawImage(larger, info.Rect, new SKSamplingOptions(SKFilterMode.Linear), paint);
        return _levels[level] = surface.Snapshot();
    }

    /// <summary>Decodes the picture and converts it to the platform's colour order. Otherwise drawing it would be several times slower.</summary>
    private static SKImage ToNativeFormat(SKImage image)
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
            if (i >= _sharedLevelCount)
                _levels[i]?.Dispose();
            _levels[i] = null;
        }
        _readFile = null;
        foreach (var part in _usedParts.Values)
            part.Picture?.Dispose();
        _usedParts.Clear();
        foreach (var small in _smallSprites.Values)
            small.Picture.Dispose();
        _smallSprites.Clear();
        DiscardReloadedImage();
        _silhouettes?.Dispose();
    }
}
