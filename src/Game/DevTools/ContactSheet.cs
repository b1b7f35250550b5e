using SkiaSharp;

namespace Morvane.Game.DevTools;

/// <summary>Arranges many pictures in a grid on a single sheet, so that faulty ones can be found at a glance.</summary>
public sealed class ContactSheet(int columns)
{
    private readonly List<SKImage> _pictures = [];

    /// <param name="picture">Picture to add. The sheet disposes of it.</param>
    /// <param name="visibleHeight">Height of the part to show, cut from the middle of the picture; 0 for the whole picture.</param>
    public void Add(SKImage picture, int visibleHeight = 0)
    {
        if (visibleHeight > 0)
            using (picture)
                _pictures.Add(picture.Subset(SKRectI.Create(0, (picture.Height - visibleHeight) / 2, picture.Width, visibleHeight)));
        else
            _pictures.Add(picture);
    }

    public static SKImage ShrinkToHalf(SKImage picture)
    {
        using var surface = SKSurface.Create(new SKImageInfo(picture.Width / 2, picture.Height / 2));
        surface.Canvas.Scale(0.5f);
        surface.Canvas.DrawImage(picture, 0, 0, Painter.SmoothSampling);
        return surface.Snapshot();
    }

    public SKImage Draw()
    {
        var width = _pictures[0].Width;
        var height = _pictures[0].Height;
        var rows = (_pictures.Count + columns - 1) / columns;
        using var surface = SKSurface.Create(new SKImageInfo(columns * width, rows * height));
        for (var i = 0; i < _pictures.Count; i++)
            using (_pictures[i])
                surface.Canvas.DrawImage(_pictures[i], i % columns * width, i / columns * height, SKSamplingOptions.Default);
        _pictures.Clear();
        return surface.Snapshot();
    }
}
