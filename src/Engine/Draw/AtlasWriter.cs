using SkiaSharp;

namespace Morvane.Engine;

/// <summary>Packs sprites into an <see cref="Atlas"/> file. The order in which the sprites are added doesn't affect the file.</summary>
public sealed class AtlasWriter(int pageSize = 2048)
{
    /// <summary>
    /// Alignment of sprites on a page, in pixels. Also the width of the margin around each sprite, which repeats the sprite's edge pixels.
    /// Both prevent neighbouring sprites from bleeding into each other when a page is scaled down to a quarter.
    /// </summary>
    private const int PixelAlignment = 1 << Atlas.MipLevelCount;
    private readonly SortedDictionary<string, Sprite> _sprites = new(StringComparer.Ordinal);

    /// <summary>Adds a sprite, or replaces the one of the same name.</summary>
    public void Add(Sprite sprite) => _sprites[sprite.Name] = sprite;

    /// <param name="quality">WebP quality from 0 to 100. 100 is lossless.</param>
    public void Save(Stream stream, int quality = 100)
    {
        var pages = new List<(SKSurface Surface, Skyline Free)>();
        var placements = new Dictionary<Sprite, (int PageIndex, SKPointI Position)>();
        foreach (var sprite in _sprites.Values.OrderByDescending(sprite => sprite.Source.Height).ThenByDescending(sprite => sprite.Source.Width))
            placements[sprite] = PlaceSprite(sprite, pages);

        using var writer = new BinaryWriter(stream, System.Text.Encoding.UTF8, leaveOpen: true);
        writer.Write(Atlas.Signature);
        writer.Write((byte)pages.Count);
        for (var i = 0; i < pages.Count; i++)
        {
            var (surface, free) = pages[i];
            using var page = new Texture(surface.Snapshot(new SKRectI(0, 0, free.UsedWidth, free.UsedHeight)));
            writer.Write((ushort)page.Width);
            writer.Write((ushort)page.Height);
            writer.Write(placements.Where(place => place.Value.PageIndex == i).Min(place => place.Key.PixelsPerUnit));
            Write(page.Image);
            Write(page.HalfSizeImage);
            surface.Dispose();
        }
        writer.Write(placements.Count);
        foreach (var (name, sprite) in _sprites)
        {
            var (page, at) = placements[sprite];
            writer.Write(name);
            writer.Write((byte)page);
            foreach (var number in (ReadOnlySpan<int>)[at.X, at.Y, (int)sprite.Source.Width, (int)sprite.Source.Height])
                writer.Write((ushort)number);
            writer.Write(sprite.PixelsPerUnit);
            foreach (var edges in (ReadOnlySpan<Edges>)[sprite.SliceBorders, sprite.Overhang])
                foreach (var edge in (ReadOnlySpan<float>)[edges.Left, edges.Top, edges.Right, edges.Bottom])
                    writer.Write(edge);
        }

        void Write(SKImage image)
        {
            using var file = image.Encode(SKEncodedImageFormat.Webp, quality);
            writer.Write((int)file.Size);
            writer.Write(file.Span);
        }
    }

    private (int PageIndex, SKPointI Position) PlaceSprite(Sprite sprite, List<(SKSurface Surface, Skyline Free)> pages)
    {
        var width = AlignUp((int)sprite.Source.Width) + 2 * PixelAlignment;
        var height = AlignUp((int)sprite.Source.Height) + 2 * PixelAlignment;
        if (width > pageSize || height > pageSize)
            throw new ArgumentException($"The sprite {sprite.Name} is larger than a page of the atlas");
        for (var page = 0; ; page++)
        {
            if (page == pages.Count)
                pages.Add((SKSurface.Create(new SKImageInfo(pageSize, pageSize)), new Skyline(pageSize)));
            if (pages[page].Free.ReserveArea(width, height) is not { } corner)
                continue;
            var at = new SKPointI(corner.X + PixelAlignment, corner.Y + PixelAlignment);
            Draw(sprite, pages[page].Surface.Canvas, at);
            return (page, at);
        }
    }

    private static void Draw(Sprite sprite, SKCanvas canvas, SKPointI position)
    {
        using var picture = sprite.Image.Subset(SKRectI.Round(sprite.Source));
        using var shader = picture.ToShader(SKShaderTileMode.Clamp, SKShaderTileMode.Clamp, SKSamplingOptions.Default,
            SKMatrix.CreateTranslation(position.X, position.Y));
        using var paint = new SKPaint { Shader = shader, BlendMode = SKBlendMode.Src };
        canvas.DrawRect(position.X - PixelAlignment, position.Y - PixelAlignment,
            AlignUp(picture.Width) + 2 * PixelAlignment, AlignUp(picture.Height) + 2 * PixelAlignment, paint);
    }

    private static int AlignUp(int length) => (length + PixelAlignment - 1) / PixelAlignment * PixelAlignment;

    /// <summary>Tracks the free space on a page. In each column of pixels, everything below the lowest sprite is free.</summary>
    private sealed class Skyline(int size)
    {
        private readonly List<(int X, int Top)> _skylineSegments = [(0, 0)];

        /// <summary>Right edge of the used area. The page is cropped there.</summary>
        public int UsedWidth { get; private set; }

        /// <summary>Lower edge of the used area. The page is cropped there.</summary>
        public int UsedHeight { get; private set; }

        /// <summary>Reserves the free area nearest to the top of the page, and returns its upper left corner. Null if no area is large enough.</summary>
        public SKPointI? ReserveArea(int width, int height)
        {
            var bestIndex = -1;
            var bestTop = size - height + 1;
            for (var i = 0; i < _skylineSegments.Count && _skylineSegments[i].X + width <= size; i++)
            {
                var top = 0;
                for (var j = i; j < _skylineSegments.Count && _skylineSegments[j].X < _skylineSegments[i].X + width; j++)
                    top = Math.Max(top, _skylineSegments[j].Top);
                if (top < bestTop)
                {
                    bestIndex = i;
                    bestTop = top;
                }
            }
            if (bestIndex < 0)
                return null;
            var left = _skylineSegments[bestIndex].X;
            var right = _skylineSegments[bestIndex].X + width;
            var end = bestIndex;
            var lastTop = 0;
            for (; end < _skylineSegments.Count && _skylineSegments[end].X < right; end++)
                lastTop = _skylineSegments[end].Top;
            var next = end < _skylineSegments.Count ? _skylineSegments[end].X : size;
            _skylineSegments.RemoveRange(bestIndex, end - bestIndex);
            _skylineSegments.Insert(bestIndex, (left, bestTop + height));
            if (right < next)
                _skylineSegments.Insert(bestIndex + 1, (right, lastTop));
            UsedWidth = Math.Max(UsedWidth, right);
            UsedHeight = Math.Max(UsedHeight, bestTop + height);
            return new SKPointI(left, bestTop);
        }
    }
}
