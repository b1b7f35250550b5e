namespace Morvane.Game;

/// <summary>Darkens everything behind a window, most at the top and at the bottom.</summary>
public sealed class Veil : Visual
{
    private static readonly Color Middle = Color.Hex("#2C1945"), Edge = Color.Hex("#150A26");

    public override Box Bounds => Rect.Bounds;

    protected override void Draw(Painter painter)
    {
        var (upper, lower) = (Bounds.Drawn, Bounds.Drawn);
        // Let the two halves meet exactly between two rows of pixels. If they met within a row, both would be half transparent there, and leave a
        // visible line.
        var rows = App.Camera.Screen.Y;
        upper.Bottom = lower.Top = upper.Top + upper.Height * MathF.Floor(rows / 2) / rows;
        painter.DrawBox(upper, new Gradient(Edge, Middle), Color);
        painter.DrawBox(lower, new Gradient(Middle, Edge), Color);
    }
}
