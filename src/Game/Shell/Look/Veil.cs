namespace Morvane.Game;

/// <summary>Dims what lies behind a window, most at the top and at the bottom.</summary>
public sealed class Veil : Visual
{
    private static readonly Color Middle = Color.Hex("#2C1945"), Edge = Color.Hex("#150A26");

    public override Box Bounds => Rect.Bounds;

    protected override void Draw(Painter painter)
    {
        var (upper, lower) = (Bounds.Drawn, Bounds.Drawn);
        // They meet between two rows of the window: within one both would be half there, and a line would shine through.
        var rows = App.Camera.Screen.Y;
        upper.Bottom = lower.Top = upper.Top + upper.Height * MathF.Floor(rows / 2) / rows;
        painter.DrawBox(upper, new Gradient(Edge, Middle), Color);
        painter.DrawBox(lower, new Gradient(Middle, Edge), Color);
    }
}
