namespace Morvane.Game;

/// <summary>Darkens everything behind a window, especially at the top and bottom.</summary>
public sealed class DimmingOverlay : Visual
{
    private static readonly Color MiddleColor = Color.FromHex("#2C1945"), EdgeColor = Color.FromHex("#150A26");

    public override Box Bounds => Rect.Bounds;

    protected override void Draw(Painter painter)
    {
        var upper = Bounds.SkiaRect;
        var lower = Bounds.SkiaRect;
        // Make the two halves meet exactly between two rows of pixels. If they met within a row, antialiasing would leave a visible line there.
        var pixelRowCount = App.Camera.ScreenSize.Y;
        var middle = upper.Top + upper.Height * MathF.Floor(pixelRowCount / 2) / pixelRowCount;
        upper.Bottom = middle;
        lower.Top = middle;
        painter.DrawBox(upper, new Gradient(EdgeColor, MiddleColor), Color);
        painter.DrawBox(lower, new Gradient(MiddleColor, EdgeColor), Color);
    }
}
