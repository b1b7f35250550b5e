using SkiaSharp;

namespace Morvane.Engine;

/// <summary>Named sprites packed onto a few textures (pages) and stored in one file. Written by <see cref="AtlasWriter"/>.</summary>
public sealed class Atlas : IDisposable
{
    internal const int Signature = 0x324C5441;

    /// <summary>Signature of an older format without half-size pages. Players may still have content packs in this format.</summary>
    private const int OldSignature = 0x314C5441;

    /// <summary>
    /// Number of smaller copies of a page, each half as wide and high as the one before. In even smaller copies, neighbouring sprites would bleed into each
    /// other.
    /// </summary>
    internal const int MipLevelCount = 2;
    private readonly Texture[] _pages;
    private readonly Dictionary<string, Sprite> _sprites = [];

    private Atlas(Texture[] pages) => _pages = pages;

    public IReadOnlyCollection<Sprite> Sprites => _sprites.Values;

    /// <summary>The sprite with exactly this name, or null.</summary>
    public Sprite? this[string name] => _sprites.GetValueOrDefault(name);

    /// <summary>Reads an atlas file. Can run on any thread.</summary>
    /// <param name="sharedImages">Cache for the decoded pages, if any.</param>
    /// <param name="scale">
    /// Screen pixels per unit. Pages with at least twice this resolution are loaded at half size, and in full only when needed. Ignored if there is a cache.
    /// </param>
    public static Atlas Load(Stream stream, SharedImageCache? sharedImages = null, float scale = float.PositiveInfinity)
    {
        using var reader = new BinaryReader(stream);
        var signature = reader.ReadInt32();
        if (signature is not (Signature or OldSignature))
            throw new InvalidDataException("The file isn't an atlas");
        var pageFiles = new Page[reader.ReadByte()];
        for (var i = 0; i < pageFiles.Length; i++)
            pageFiles[i] = signature == Signature
                ? new Page(new SKSizeI(reader.ReadUInt16(), reader.ReadUInt16()), reader.ReadSingle(),
                    CreateDeferredReader(reader), CreateDeferredReader(reader))
                : new Page(default, 0, CreateDeferredReader(reader), CreateMemoryReader([]));
        var pages = new Texture[pageFiles.Length];
        Parallel.For(0, pageFiles.Length, i =>
        {
            var page = pageFiles[i];
            pages[i] = sharedImages is not null ? Texture.Load(page.ReadFullSize, MipLevelCount, sharedImages)
                : scale <= page.PixelsPerUnit / 2 ? Texture.LoadHalfSize(page.ReadFullSize, page.ReadHalfSize(), page.Size, MipLevelCount)
                : Texture.Load(page.ReadFullSize, MipLevelCount);
        });
        var atlas = new Atlas(pages);
        for (var count = reader.ReadInt32(); count > 0; count--)
        {
            var name = reader.ReadString();
            var page = pages[reader.ReadByte()];
            var source = SKRect.Create(reader.ReadUInt16(), reader.ReadUInt16(), reader.ReadUInt16(), reader.ReadUInt16());
            atlas._sprites[name] = new Sprite(name, page, source, reader.ReadSingle()) { SliceBorders = ReadEdges(), Overhang = ReadEdges() };
        }
        return atlas;

        Edges ReadEdges() => new(reader.ReadSingle(), reader.ReadSingle(), reader.ReadSingle(), reader.ReadSingle());
    }

    /// <param name="PixelsPerUnit">Lowest <see cref="Sprite.PixelsPerUnit"/> of the sprites on the page.</param>
    private readonly record struct Page(SKSizeI Size, float PixelsPerUnit, Func<byte[]> ReadFullSize, Func<byte[]> ReadHalfSize);

    /// <summary>
    /// Returns a function that reads the next picture. If the atlas is a file, the picture is skipped now and only read when the function is called,
    /// because most pictures are needed once or never.
    /// </summary>
    private static Func<byte[]> CreateDeferredReader(BinaryReader reader)
    {
        var length = reader.ReadInt32();
        if (reader.BaseStream is not FileStream { Name: var path } stream)
            return CreateMemoryReader(reader.ReadBytes(length));
        var position = stream.Position;
        stream.Position += length;
        return () =>
        {
            using var file = File.OpenRead(path);
            file.Position = position;
            var bytes = new byte[length];
            file.ReadExactly(bytes);
            return bytes;
        };
    }

    private static Func<byte[]> CreateMemoryReader(byte[] picture) => () => picture;

    /// <summary>Called periodically to free the pictures that aren't needed any more; see <see cref="Texture.FreeUnusedPixels"/>.</summary>
    internal void FreeUnusedPages() => Array.ForEach(_pages, static page => page.FreeUnusedPixels());

    public void Dispose()
    {
        foreach (var page in _pages)
            page.Dispose();
    }
}
