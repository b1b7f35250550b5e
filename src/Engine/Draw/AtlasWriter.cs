using SkiaSharp;

namespace Morvane.Engine;

/// <summary>Packs sprites into an <see cref="Atlas"/> file. The order in which the sprites are added doesn't affect the file.</summary>
public sealed class AtlasWriter(int pageSize = 2048)
{
    /// <summary>
    /// Sprites are aligned to multiples of this many pixels, and have a margin of the same width that repeats their edges. This way a page
    /// can be scaled down to a quarter without sprites bleeding into each other.
    /// </summary>
    private const int Step = 1 << Atlas.Levels;
    private readonly SortedDictionary<string, Sprite> _sprites = new(StringComparer.Ordinal);

    /// <summary>Adds a sprite, or replaces the one of the same name.</summary>
    public void Add(Sprite sprite) => _sprites[sprite.Name] = sprite;

    /// <param name="quality">WebP quality from 0 to 100. 100 is lossless.</param>
    public void Save(Stream stream, int quality = 100)
    {
        var pages = new List<(SKSurface Surface, Skyline Free)>();
        var places = new Dictionary<Sprite, (int Page, SKPointI At)>();
        foreach (var sprite in _sprites.Values.OrderByDescending(sprite => sprite.Source.Height).ThenByDescending(sprite => sprite.Source.Width))
            places[sprite] = Place(sprite, pages);

        using var writer = new BinaryWriter(stream, System.Text.Encoding.UTF8, leaveOpen: true);
        writer.Write(Atlas.Mark);
        writer.Write((byte)pages.Count);
        for (var i = 0; i < pages.Count; i++)
        {
            var (surface, free) = pages[i];
            using var page = new Texture(surface.Snapshot(new SKRectI(0, 0, free.Width, free.Height)));
            writer.Write((ushort)page.Width);
            writer.Write((ushort)page.Height);
            writer.Write(places.Where(place => place.Value.Page == i).Min(place => place.Key.PixelsPerUnit));
            Write(page.Image);
            Write(page.Half);
            surface.Dispose();
        }
        writer.Write(places.Count);
        foreach (var (name, sprite) in _sprites)
        {
            var (page, at) = places[sprite];
            writer.Write(name);
            writer.Write((byte)page);
            foreach (var number in (ReadOnlySpan<int>)[at.X, at.Y, (int)sprite.Source.Width, (int)sprite.Source.Height])
                writer.Write((ushort)number);
            writer.Write(sprite.PixelsPerUnit);
            foreach (var edges in (ReadOnlySpan<Edges>)[sprite.Slices, sprite.Overhang])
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

    private (int Page, SKPointI At) Place(Sprite sprite, List<(SKSurface Surface, Skyline Free)> pages)
    {
        var width = RoundUp((int)sprite.Source.Width) + 2 * Step;
        var height = RoundUp((int)sprite.Source.Height) + 2 * Step;
        if (width > pageSize || height > pageSize)
            throw new ArgumentException($"The sprite {sprite.Name} is larger than a page of the atlas");
        for (var page = 0; ; page++)
        {
            if (page == pages.Count)
                pages.Add((SKSurface.Create(new SKImageInfo(pageSize, pageSize)), new Skyline(pageSize)));
            if (pages[page].Free.Take(width, height) is not { } corner)
                continue;
            var at = new SKPointI(corner.X + Step, corner.Y + Step);
            Draw(sprite, pages[page].Surface.Canvas, at);
            return (page, at);
        }
    }

    private static void Draw(Sprite sprite, SKCanvas canvas, SKPointI at)
    {
        using var picture = sprite.Image.Subset(SKRectI.Round(sprite.Source));
        using var shader = picture.ToShader(SKShaderTileMode.Clamp, SKShaderTileMode.Clamp, SKSamplingOptions.Default,
            SKMatrix.CreateTranslation(at.X, at.Y));
        using var paint = new SKPaint { Shader = shader, BlendMode = SKBlendMode.Src };
        canvas.DrawRect(at.X - Step, at.Y - Step, RoundUp(picture.Width) + 2 * Step, RoundUp(picture.Height) + 2 * Step, paint);
    }

    private static int RoundUp(int length) => (length + Step - 1) / Step * Step;

    /// <summary>Tracks the free space on a page. In each column of pixels, everything below the lowest sprite is free.</summary>
    private sealed class Skyline(int size)
    {
        private readonly List<(int X, int Top)> _steps = [(0, 0)];

        /// <summary>Size of the used area.</summary>
        public int Width { get; private set; }
        public int Height { get; private set; }

        /// <summary>Reserves the free area nearest to the top of the page, and returns its upper left corner. Null if there is none.</summary>
        public SKPointI? Take(int width, int height)
        {
            var (best, bestTop) = (-1, size - height + 1);
            for (var i = 0; i < _steps.Count && _steps[i].X + width <= size; i++)
            {
                var top = 0;
                for (var j = i; j < _steps.Count && _steps[j].X < _steps[i].X + width; j++)
                    top = Math.Max(top, _steps[j].Top);
                if (top < bestTop)
                    (best, bestTop) = (i, top);
            }
            if (best < 0)
                return null;
            var (left, right) = (_steps[best].X, _steps[best].X + width);
            var end = best;
            var rest = 0;
            for (; end < _steps.Count && _steps[end].X < right; end++)
                rest = _steps[end].Top;
            var next = end < _steps.Count ? _steps[end].X : size;
            _steps.RemoveRange(best, end - best);
            _steps.Insert(best, (left, bestTop + height));
            if (right < next)
                _steps.Insert(best + 1, (right, rest));
            Width = Math.Max(Width, right);
            Height = Math.Max(Height, bestTop + height);
            return new SKPointI(left, bestTop);
        }
    }
}
