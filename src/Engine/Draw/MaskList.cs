using System.Numerics;
using SkiaSharp;

namespace Morvane.Engine;

/// <summary>
/// The masks of a frame. While the frame is drawn, clips the canvas to the masks around each visual. If a mask has soft edges or translucent content, its
/// content is drawn on a separate layer, and faded as a whole.
/// </summary>
internal sealed class MaskList(Painter painter)
{
    /// <summary>Index that stands for no mask.</summary>
    public const int None = -1;

    /// <param name="OuterIndex">Index of the mask around this one.</param>
    private readonly record struct Entry(Mask Mask, int OuterIndex);

    private readonly List<Entry> _entries = [];
    private readonly SKShader _fadeShader = SKShader.CreateLinearGradient(SKPoint.Empty, new SKPoint(0, 1),
        [SKColors.Transparent, SKColors.Black], SKShaderTileMode.Clamp);

    private SKCanvas _canvas = null!;
    private Matrix3x2 _toScreen;

    /// <summary>Innermost mask to which the canvas is clipped, and the hash of this mask and of those around it.</summary>
    private (int Index, ulong Hash) _current;

    /// <summary>Index of the mask whose content is being drawn on a separate layer, or <see cref="None"/>.</summary>
    private int _layerIndex;

    /// <summary>Save count of the canvas without any clip or layer.</summary>
    private int _initialSaveCount;

    /// <summary>Save count of the canvas inside the current layer, before any visual's clip was added. The initial count if there is no layer.</summary>
    private int _layerSaveCount;

    public void Clear() => _entries.Clear();

    /// <param name="outerIndex">Index of the mask around this one.</param>
    /// <returns>Index of the new mask.</returns>
    public int Add(Mask mask, int outerIndex)
    {
        _entries.Add(new Entry(mask, outerIndex));
        return _entries.Count - 1;
    }

    /// <summary>Whether a point in the world lies inside a mask and all those around it.</summary>
    public bool Contains(int index, Vector2 worldPosition)
    {
        for (; index >= 0; index = _entries[index].OuterIndex)
            if (!_entries[index].Mask.Bounds.Contains(_entries[index].Mask.Object.WorldToLocal(worldPosition)))
                return false;
        return true;
    }

    /// <summary>Returns the part of a box in the world that lies inside a mask and all those around it.</summary>
    public Box Intersect(int index, Box box)
    {
        for (; index >= 0; index = _entries[index].OuterIndex)
            box = box.Intersect(((UIRect)_entries[index].Mask.Object).WorldBounds);
        return box;
    }

    /// <param name="toScreen">Transforms world space to screen pixels.</param>
    public void BeginDrawing(SKCanvas canvas, in Matrix3x2 toScreen)
    {
        _canvas = canvas;
        _toScreen = toScreen;
        _current = (None, 0);
        _layerIndex = None;
        _initialSaveCount = canvas.Save();
        _layerSaveCount = _initialSaveCount;
    }

    /// <summary>Clips the canvas for the next visual.</summary>
    /// <param name="index">Index of the innermost mask around the visual.</param>
    /// <returns>Hash of all masks around the visual.</returns>
    public ulong ClipTo(int index)
    {
        if (index == _current.Index)
            return _current.Hash;
        var layerIndex = FindOutermostFadingMask(index);
        if (layerIndex != _layerIndex)
        {
            EndLayer();
            BeginLayer(layerIndex);
        }
        _canvas.RestoreToCount(_layerSaveCount);
        _canvas.Save();
        painter.InvalidateMatrix();
        painter.GetAndResetPartialFrameHash();
        AddClips(index);
        _current = (index, painter.GetAndResetPartialFrameHash());
        return _current.Hash;
    }

    public void EndDrawing() => EndLayer();

    /// <summary>
    /// Returns the outermost mask with soft edges or translucent content, starting from <paramref name="index"/>. Only this mask fades its content. Masks
    /// inside it are drawn with hard edges and opaque content.
    /// </summary>
    private int FindOutermostFadingMask(int index)
    {
        var found = None;
        for (; index >= 0; index = _entries[index].OuterIndex)
            if (_entries[index].Mask.NeedsLayer)
                found = index;
        return found;
    }

    private void BeginLayer(int index)
    {
        _layerIndex = index;
        _layerSaveCount = _initialSaveCount;
        if (index < 0)
            return;
        _canvas.Save();
        painter.InvalidateMatrix();
        AddClips(index);
        using var paint = new SKPaint { ColorF = new SKColorF(1, 1, 1, _entries[index].Mask.Alpha) };
        // SaveLayer returns the save count from before the layer. Add 1, so that restoring the canvas to this count doesn't remove the layer itself.
        _layerSaveCount = _canvas.SaveLayer(paint) + 1;
    }

    /// <summary>Fades the edges of the current layer, if there is one. Then removes the layer and all clips.</summary>
    private void EndLayer()
    {
        _canvas.RestoreToCount(_layerSaveCount);
        if (_layerIndex >= 0)
            FadeOutEdges(_entries[_layerIndex].Mask);
        _canvas.RestoreToCount(_initialSaveCount);
    }

    /// <summary>Clips the canvas to a mask and all those around it.</summary>
    private void AddClips(int index)
    {
        if (index < 0)
            return;
        AddClips(_entries[index].OuterIndex);
        var mask = _entries[index].Mask;
        painter.BeginVisual(mask.Object.WorldMatrix * _toScreen, 1, Color.White);
        var box = mask.Bounds.SkiaRect;
        var canvas = painter.OpenCanvas();
        painter.AddToHash(box);
        painter.AddToHash(mask.CornerRadius);
        painter.AddToHash(mask.FadeWidths);
        painter.AddToHash(mask.Alpha);
        if (mask.CornerRadius <= 0)
            canvas.ClipRect(box, SKClipOperation.Intersect, true);
        else
        {
            mask.RoundedRect.SetRect(box, mask.CornerRadius, mask.CornerRadius);
            canvas.ClipRoundRect(mask.RoundedRect, SKClipOperation.Intersect, true);
        }
    }

    /// <summary>Makes everything drawn so far on the current layer fade out towards the edges of a mask.</summary>
    private void FadeOutEdges(Mask mask)
    {
        var widths = mask.FadeWidths;
        if (widths == default)
            return;
        painter.InvalidateMatrix();
        painter.BeginVisual(mask.Object.WorldMatrix * _toScreen, 1, Color.White);
        var box = mask.Bounds.SkiaRect;
        var width = new Vector2(box.Width, 0);
        var height = new Vector2(0, box.Height);
        var corner = new Vector2(box.Left, box.Top);
        var opposite = new Vector2(box.Right, box.Bottom);
        FadeOutEdge(corner, width, new Vector2(0, widths.Top));
        FadeOutEdge(opposite, -width, new Vector2(0, -widths.Bottom));
        FadeOutEdge(corner, height, new Vector2(widths.Left, 0));
        FadeOutEdge(opposite, -height, new Vector2(-widths.Right, 0));
    }

    /// <summary>Fades out one side of a box.</summary>
    /// <param name="corner">One end of the side.</param>
    /// <param name="side">Vector from the corner to the other end of the side.</param>
    /// <param name="inwards">Vector from the corner to the point where the content is fully visible.</param>
    private void FadeOutEdge(Vector2 corner, Vector2 side, Vector2 inwards)
    {
        if (inwards == Vector2.Zero)
            return;
        var canvas = painter.OpenCanvas();
        painter.AddToHash(corner);
        painter.AddToHash(side);
        painter.AddToHash(inwards);
        var count = canvas.Save();
        canvas.Concat(new SKMatrix(side.X, inwards.X, corner.X, side.Y, inwards.Y, corner.Y, 0, 0, 1));
        painter.Paint.Shader = _fadeShader;
        painter.Paint.BlendMode = SKBlendMode.DstIn;
        // Draw beyond the edge, otherwise the outermost pixels would not fade completely.
        canvas.DrawRect(new SKRect(-0.01f, -0.5f, 1.01f, 1), painter.Paint);
        canvas.RestoreToCount(count);
    }
}
