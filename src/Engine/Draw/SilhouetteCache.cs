using SkiaSharp;

namespace Morvane.Engine;

/// <summary>Cache of a texture's blurred silhouettes, from which soft shadows are drawn. Blurring in each frame would be slow.</summary>
internal sealed class SilhouetteCache : IDisposable
{
    private readonly Dictionary<(SKRect Source, float Blur), Sprite> _silhouettes = [];

    /// <param name="blur">Softness of the edge in the sprite's units. 0 is sharp.</param>
    public Sprite Get(Sprite sprite, float blur)
    {
        // Round the blur, otherwise a growing picture would need a new silhouette in each frame. A difference of up to 20% isn't visible.
        if (blur > 0)
            blur = MathF.Pow(2, MathF.Round(MathF.Log2(blur) * 2) / 2);
        if (!_silhouettes.TryGetValue((sprite.Source, blur), out var silhouette))
            _silhouettes[(sprite.Source, blur)] = silhouette = CreateSilhouette(sprite, blur);
        return silhouette;
    }

    private static Sprite CreateSilhouette(Sprite sprite, float blur)
    {
        var sigma = blur / 2 * sprite.PixelsPerUnit;
        var margin = MathF.Ceiling(sigma * 3);
        // The softer the shadow, the fewer pixels it needs.
        var scale = MathF.Min(1, 3 / MathF.Max(sigma, 1));
        var source = sprite.Source;
        var width = source.Width + 2 * margin;
        var height = source.Height + 2 * margin;
        var info = new SKImageInfo((int)MathF.Ceiling(width * scale), (int)MathF.Ceiling(height * scale), SKColorType.Alpha8);
        using var surface = SKSurface.Create(info);
        using var filter = sigma > 0 ? SKImageFilter.CreateBlur(sigma, sigma) : null;
        using var paint = new SKPaint { ImageFilter = filter };
        surface.Canvas.Scale(info.Width / width, info.Height / height);
        var target = SKRect.Create(margin, margin, source.Width, source.Height);
        // If the full-size picture isn't in memory, use a smaller copy. It isn't worth reading the file again just for a shadow.
        if (sprite.Texture.GetImage(sprite.Texture.IsFullSizeInMemory ? scale : MathF.Min(scale, 0.5f), ref source) is { } image)
            surface.Canvas.DrawImage(image, source, target, Painter.SmoothSampling, paint);
        var margins = new Edges(margin / sprite.PixelsPerUnit);
        return new Sprite(sprite.Name, new Texture(surface.Snapshot()), info.Rect, sprite.PixelsPerUnit * info.Width / width)
        {
            SliceBorders = sprite.SliceBorders == default ? default : sprite.SliceBorders + margins,
            Overhang = sprite.Overhang + margins,
        };
    }

    public void Dispose()
    {
        foreach (var sprite in _silhouettes.Values)
            sprite.Texture.Dispose();
        _silhouettes.Clear();
    }
}
