using System.Numerics;
using SkiaSharp;

namespace Morvane.Engine;

public sealed partial class Painter
{
    private readonly SKShader _fadeShader = SKShader.CreateLinearGradient(SKPoint.Empty, new SKPoint(0, 1),
        [SKColors.Transparent, SKColors.Black], SKShaderTileMode.Clamp);

    /// <summary>Makes everything drawn so far on the current layer fade out towards the edges of a box.</summary>
    internal void FadeOutEdges(SKRect box, in Edges widths)
    {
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
        var canvas = OpenCanvas();
        AddToHash(corner);
        AddToHash(side);
        AddToHash(inwards);
        var count = canvas.Save();
        canvas.Concat(new SKMatrix(side.X, inwards.X, corner.X, side.Y, inwards.Y, corner.Y, 0, 0, 1));
        Paint.Shader = _fadeShader;
        Paint.BlendMode = SKBlendMode.DstIn;
        // Draw beyond the edge, otherwise the outermost pixels would not fade completely.
        canvas.DrawRect(new SKRect(-0.01f, -0.5f, 1.01f, 1), Paint);
        canvas.RestoreToCount(count);
    }
}
