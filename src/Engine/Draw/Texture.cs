using SkiaSharp;

namespace Morvane.Engine;

/// <summary>
/// A picture with smaller copies of itself (mip levels), each half as wide and high as the one before. The smallest copy that is large enough is
/// drawn. This keeps the picture crisp at any scale, and makes it look the same with and without a graphics card.
/// </summary>
public sealed class Texture : IDisposable
{
    private readonly SKImage?[] _mipLevels;
    private SilhouetteCache? _silhouettes;

    /// <summary>Reads the file when the full-size picture is needed, but isn't in memory. Null if that picture always stays in memory.</summary>
    private Func<byte[]>? _readFile;

    /// <summary>Whether <see cref="_readFile"/> reads from <see cref="Files"/>, which only the main thread may do.</summary>
    private bool _mustReadOnMainThread;
    private Task<SKImage>? _readTask;

    /// <summary>Areas that were recently drawn at full size. If the full-size picture is freed, copies of these areas are kept.</summary>
    private readonly Dictionary<SKRectI, UsedArea> _usedAreas = [];

    private sealed class UsedArea
    {
        /// <summary>Copy of the area. Null until the full-size picture is freed.</summary>
        public SKImage? Picture;

        /// <summary>Whether the area was drawn since the last call of <see cref="FreeUnusedPixels"/>.</summary>
        public bool WasRecentlyDrawn;
    }

    /// <summary>
    /// Sprites that are drawn at half the size of the smallest mip level or less. Each has a texture of its own, with even smaller mip levels. The
    /// key is the sprite's rectangle in the smallest mip level.
    /// </summary>
    private readonly Dictionary<SKRectI, CroppedSprite> _croppedSprites = [];

    private sealed record CroppedSprite(Texture Texture)
    {
        /// <summary>Whether the sprite was drawn since the last call of <see cref="FreeUnusedPixels"/>.</summary>
        public bool WasRecentlyDrawn;
    }

    /// <summary>Number of mip levels, starting with the largest, that belong to a <see cref="SharedImageCache"/> and must not be disposed here.</summary>
    private int _mipLevelCountInSharedCache;

    /// <param name="mipLevelCount">Maximum number of smaller copies (mip levels).</param>
    public Texture(SKImage image, int mipLevelCount = 5) : this(image, 0, image.Info.Size, mipLevelCount) { }

    private Texture(SKImage copy, int mipLevel, SKSizeI size, int mipLevelCount)
    {
        _mipLevels = new SKImage?[mipLevelCount + 1];
        _mipLevels[mipLevel] = ToNativeFormat(copy);
        Width = size.Width;
        Height = size.Height;
        IsSilhouette = copy.IsAlphaOnly;
    }

    /// <summary>The full-size picture. If it isn't in memory, the caller waits until the file has been read and decoded.</summary>
    public SKImage Image => _mipLevels[0] ??= _readFile is null ? throw new ObjectDisposedException(nameof(Texture)) : PictureDecoder.Decode(_readFile());

    /// <summary>Whether the full-size picture is in memory.</summary>
    internal bool IsFullSizeInMemory => _mipLevels[0] is not null;

    internal SKImage HalfSizeImage => GetOrCreateMipLevel(1);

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

    internal static Texture Load(SKData? data, int mipLevelCount = 5, float scale = 1) => new(PictureDecoder.Decode(data, scale), mipLevelCount);

    /// <summary>Loads a picture whose full-size version can be freed by <see cref="FreeUnusedPixels"/>.</summary>
    /// <param name="readFile">Reads the file. Called again, on any thread, when the full-size picture is needed after it was freed.</param>
    internal static Texture Load(Func<byte[]> readFile, int mipLevelCount)
    {
        var texture = new Texture(PictureDecoder.Decode(readFile()), mipLevelCount) { _readFile = readFile };
        texture.GetOrCreateMipLevel(1);
        return texture;
    }

    /// <summary>Loads only the half-size copy. The full-size picture is read when it is first needed for drawing.</summary>
    internal static Texture LoadHalfSize(Func<byte[]> readFile, byte[] halfSizeFile, SKSizeI fullSize, int mipLevelCount) =>
        new(PictureDecoder.Decode(halfSizeFile), 1, fullSize, mipLevelCount) { _readFile = readFile };

    /// <summary>Allows <see cref="FreeUnusedPixels"/> to free the full-size picture, because it can be read again.</summary>
    /// <param name="readFile">Reads the picture from <see cref="Files"/>. Only called on the main thread.</param>
    internal void SetFileReader(Func<byte[]> readFile)
    {
        _readFile = readFile;
        _mustReadOnMainThread = true;
    }

    /// <summary>Loads a picture through a cache that several apps share. The full-size picture always stays in memory.</summary>
    internal static Texture Load(Func<byte[]> readFile, int mipLevelCount, SharedImageCache sharedImages)
    {
        var copies = sharedImages.GetOrDecode(readFile(), bytes => Load(() => bytes, mipLevelCount)._mipLevels[..2]!);
        var texture = new Texture(copies[0], mipLevelCount) { _mipLevelCountInSharedCache = copies.Length };
        copies.CopyTo(texture._mipLevels, 0);
        return texture;
    }

    /// <summary>Returns the smallest copy that is large enough for drawing.</summary>
    /// <param name="scale">Screen pixels per pixel of the full-size picture.</param>
    /// <param name="source">Area of the full-size picture. Replaced by the corresponding area of the returned copy.</param>
    /// <param name="isSprite">Whether the area is a complete sprite. Only for complete sprites are there copies below the smallest mip level.</param>
    /// <returns>Null after the texture was disposed.</returns>
    internal SKImage? GetImage(float scale, ref SKRect source, bool isSprite = false)
    {
        var mipLevel = 0;
        for (; scale <= 0.5f && mipLevel < _mipLevels.Length - 1; scale *= 2)
            mipLevel++;
        if (mipLevel == 0 && (_readFile is null ? _mipLevels[0] : GetFullSizePicture(ref source)) is { } full)
            return full;
        if (_mipLevels[0] is null && _mipLevels[1] is null)
            return null;
        // Draw the half-size copy while the full-size picture is being read, which takes a frame or two.
        mipLevel = Math.Max(mipLevel, 1);
        var copy = GetOrCreateMipLevel(mipLevel);
        var x = copy.Width / (float)Width;
        var y = copy.Height / (float)Height;
        source = new SKRect(source.Left * x, source.Top * y, source.Right * x, source.Bottom * y);
        return isSprite && scale <= 0.5f ? GetOrCropSprite(copy, ref source).GetImage(scale, ref source) : copy;
    }

    private Texture GetOrCropSprite(SKImage smallestMipLevel, ref SKRect source)
    {
        var area = SKRectI.Ceiling(source, true);
        if (!_croppedSprites.TryGetValue(area, out var cropped))
            _croppedSprites.Add(area, cropped = new CroppedSprite(new Texture(Crop(smallestMipLevel, area))));
        cropped.WasRecentlyDrawn = true;
        source.Offset(-area.Left, -area.Top);
        return cropped.Texture;
    }

    /// <summary>
    /// Returns the full-size picture, or a copy of the source area that was kept when the picture was freed. For a copy, <paramref name="source"/> is converted
    /// to the copy's coordinates. Returns null while the file is being read.
    /// </summary>
    private SKImage? GetFullSizePicture(ref SKRect source)
    {
        // Smooth scaling also reads the pixels next to the area.
        var area = SKRectI.Ceiling(source, true);
        area.Inflate(1, 1);
        area.Intersect(new SKRectI(0, 0, Width, Height));
        if (!_usedAreas.TryGetValue(area, out var part))
            _usedAreas.Add(area, part = new UsedArea());
        part.WasRecentlyDrawn = true;
        if (part.Picture is not { } picture)
            return TryRestoreFullSize() ? _mipLevels[0] : null;
        source.Offset(-area.Left, -area.Top);
        return picture;
    }

    private bool TryRestoreFullSize()
    {
        if (_mipLevels[0] is not null)
            return true;
        _readTask ??= StartReading();
        // The file is still being read, or reading has failed, e.g. because its pack was replaced. After a failure, the half-size copy is drawn from
        // now on.
        if (!_readTask.IsCompletedSuccessfully)
            return false;
        _mipLevels[0] = _readTask.Result;
        _readTask = null;
        // Discard silhouettes made from a smaller copy. New ones are sharper.
        _silhouettes?.Dispose();
        return true;
    }

    /// <summary>Starts to read the full-size picture. A separate method, because a lambda in the caller would allocate a closure at every draw.</summary>
    private Task<SKImage> StartReading()
    {
        var file = _readFile!;
        if (_mustReadOnMainThread)
        {
            var bytes = file();
            file = () => bytes;
        }
        return Task.Run(() => PictureDecoder.Decode(file()));
    }

    /// <summary>
    /// Frees the full-size picture if at most a quarter of its area was drawn at full size since the last call. This saves about four fifths of the
    /// texture's memory. The smaller copies are kept, and so are full-size copies of the areas that were drawn, such as an enlarged glow.
    /// </summary>
    internal void FreeUnusedPixels()
    {
        foreach (var (area, cropped) in _croppedSprites)
            if (cropped.WasRecentlyDrawn)
                cropped.WasRecentlyDrawn = false;
            else
            {
                cropped.Texture.Dispose();
                _croppedSprites.Remove(area);
            }
        if (_readFile is null)
            return;
        var usedPixels = 0L;
        foreach (var (area, part) in _usedAreas)
            if (part.WasRecentlyDrawn)
            {
                part.WasRecentlyDrawn = false;
                usedPixels += (long)area.Width * area.Height;
            }
            else
            {
                part.Picture?.Dispose();
                _usedAreas.Remove(area);
            }
        if (_mipLevels[0] is { } whole && usedPixels * 4 <= (long)Width * Height)
        {
            GetOrCreateMipLevel(1);
            foreach (var (area, part) in _usedAreas)
                part.Picture ??= Crop(whole, area);
            whole.Dispose();
            _mipLevels[0] = null;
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

    private SKImage GetOrCreateMipLevel(int mipLevel)
    {
        if (_mipLevels[mipLevel] is { } made)
            return made;
        var larger = GetOrCreateMipLevel(mipLevel - 1);
        var info = new SKImageInfo((larger.Width + 1) / 2, (larger.Height + 1) / 2, larger.ColorType, SKAlphaType.Premul);
        using var surface = SKSurface.Create(info);
        using var paint = new SKPaint { BlendMode = SKBlendMode.Src };
        // At half the size, each new pixel becomes the mean of four.
        surface.Canvas.DrawImage(larger, info.Rect, new SKSamplingOptions(SKFilterMode.Linear), paint);
        return _mipLevels[mipLevel] = surface.Snapshot();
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
        for (var i = 0; i < _mipLevels.Length; i++)
        {
            if (i >= _mipLevelCountInSharedCache)
                _mipLevels[i]?.Dispose();
            _mipLevels[i] = null;
        }
        _readFile = null;
        foreach (var part in _usedAreas.Values)
            part.Picture?.Dispose();
        _usedAreas.Clear();
        foreach (var cropped in _croppedSprites.Values)
            cropped.Texture.Dispose();
        _croppedSprites.Clear();
        DiscardReloadedImage();
        _silhouettes?.Dispose();
    }
}
