namespace Morvane.Landscapes;

/// <summary>Paints water, and what it reflects.</summary>
internal sealed class Water(Painter painter)
{
    /// <summary>Paints a landscape, and its reflection in the water below it.</summary>
    /// <param name="waterline">y coordinate of the waterline.</param>
    /// <param name="opacity">Opacity of the reflection.</param>
    /// <param name="farColor">Colour of the water at the waterline.</param>
    /// <param name="nearColor">Colour of the water at the bottom of the picture.</param>
    /// <param name="drawLand">Paints the landscape above the waterline.</param>
    public void DrawWithReflection(double waterline, double opacity, OklabColor farColor, OklabColor nearColor, Action drawLand)
    {
        var land = painter.RecordPicture(drawLand);
        painter.DrawPicture(land, x: 0, y: 0, size: 1);
        var height = Painter.Height - waterline;
        painter.DrawBox(0, waterline, painter.Width, height, Fill.Vertical((0, farColor), (1, nearColor)));
        painter.DrawUpsideDown(land, waterline, opacity);
        // Let the reflection fade out towards the bottom of the picture.
        var fade = Fill.VerticalFade((0, farColor, 0.15), (0.4, nearColor, 0.55), (1, nearColor, 0.95));
        painter.DrawBox(0, waterline, painter.Width, height, fade);
    }

    /// <summary>Paints ripples at random places on the water. The lower ones are nearer, and so larger.</summary>
    public void DrawRipples(double top, double bottom, int count = 26, double opacity = 0.35)
    {
        var ripples = new Outline();
        for (var i = 0; i < painter.ScaleCountToWidth(count); i++)
        {
            var nearness = Math.Pow(painter.GetRandom(0, 1), 1.3);
            var x = painter.GetRandom(-40, painter.Width + 40);
            var y = top + 12 + (bottom - top) * nearness;
            ripples.AddRipple(x, y, (40 + 210 * nearness) * painter.GetRandom(0.6, 1.3), 1.6 + 5 * nearness);
        }
        painter.DrawShape(ripples, painter.LitWhite, opacity);
    }

    /// <summary>Paints the reflection of the sun or moon on the water.</summary>
    /// <param name="x">x coordinate of the sun or moon.</param>
    /// <param name="waterline">y coordinate at which the water begins.</param>
    public void DrawGlitter(double x, double waterline, double opacity = 0.5)
    {
        var glitter = new Outline();
        for (var i = 0; i < 26; i++)
            glitter.AddRipple(x + painter.GetRandom(-60, 60), waterline + 14 + i * i * 1.5, painter.GetRandom(30, 120) * (1 + i / 16.0), 1 + i * 0.13);
        painter.DrawShape(glitter, painter.LightColor, opacity);
    }
}
