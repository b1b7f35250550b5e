/*
 * Paints a cabin, a pagoda and a windmill by stacking flat shapes from back to front, so the order
 * of the calls to the painter decides what covers what. Each public method takes a point on the
 * ground and one size, from which nearly all other measures follow as fractions, so that a
 * building scales as a whole. y grows downwards, so heights are subtracted from it. The pagoda
 * calls one private method per floor.
 */
namespace Morvane.Landscapes;

/// <summary>Paints buildings of several landscapes.</summary>
internal sealed class Buildings(Painter painter)
{
    /// <summary>Paints a small house with a bright window. x and y are the centre of its bottom edge.</summary>
    public void DrawCabin(double x, double y, double width, OklabColor wood, OklabColor roof, OklabColor window)
    {
        var wallHeight = width * 0.5;
        var wallTop = y - wallHeight;
        var wall = Fill.Horizontal((0, wood.Lighten(0.05)), (1, wood.Lighten(-0.04)));
        painter.DrawBox(x - width * 0.42, wallTop, width * 0.84, wallHeight, wall);
        // The gable starts 1 below the top of the wall, so that no seam shows between the two
        // shapes.
        var gable = new Outline()
            .MoveTo(x - width * 0.42, wallTop + 1)
            .LineTo(x, wallTop - width * 0.36)
            .LineTo(x + width * 0.42, wallTop + 1)
            .Close();
        painter.DrawShape(gable, wall);

        // The glow comes before the window, so that it doesn't blur the window's edges.
        painter.DrawGlow(x - width * 0.17, y - wallHeight * 0.5, width * (painter.Light.HasDarkSky ? 0.9 : 0.5), window, opacity: 0.6);
        painter.DrawBox(x - width * 0.26, y - wallHeight * 0.72, width * 0.18, wallHeight * 0.4, window, cornerRadius: 3);
        var door = wood.Lighten(-0.12);
        painter.DrawBox(x + width * 0.08, y - wallHeight * 0.72, width * 0.18, wallHeight * 0.72, door, cornerRadius: 3);
        var chimney = wood.Lighten(-0.06);
        // The chimney must come before the roof stroke, which crosses it, so that it seems to rise
        // from behind the slope.
        painter.DrawBox(x + width * 0.16, wallTop - width * 0.36, width * 0.10, width * 0.26, chimney);

        var roofLine = new Outline()
            .MoveTo(x - width * 0.54, wallTop + width * 0.08)
            .LineTo(x, wallTop - width * 0.38)
            .LineTo(x + width * 0.54, wallTop + width * 0.08);
        painter.DrawStroke(roofLine, roof, width * 0.11);
    }

    /// <summary>Paints a tower with curved roofs. x and y are the centre of its bottom edge.</summary>
    public void DrawPagoda(double x, double y, double height, OklabColor roof, OklabColor wall, OklabColor window, int floorCount = 3)
    {
        // The floors take 0.80 of the height and the spire another 0.17. For a height of 300 and 3
        // floors, each floor is 80 high and the tip is 291 above y.
        var floorHeight = height * 0.80 / floorCount;
        // Goes from the ground up, because the walls of a floor reach slightly into the roof below
        // and must cover its top edge. The width factor is 0 at i = 5, so floorCount must be from
        // 1 to 5.
        for (var i = 0; i < floorCount; i++)
        {
            // Each floor is narrower than the one below.
            var floorWidth = height * 0.30 * (1 - 0.2 * i);
            DrawPagodaFloor(x, y - i * floorHeight, floorWidth, floorHeight, roof, wall, window);
        }
        // Begins 4 below the top of the last roof, so that there is no gap.
        var spireBottom = y - floorCount * floorHeight + 4;
        var spire = new Outline()
            .MoveTo(x - height * 0.012, spireBottom)
            .LineTo(x, y - floorCount * floorHeight - height * 0.17)
            .LineTo(x + height * 0.012, spireBottom)
            .Close();
        painter.DrawShape(spire, roof);
    }

    /// <summary>
    /// The roof's flat top lies at bottom - height, where the next floor begins. It is 0.77 times
    /// as wide as the walls, close to the next floor's width: 0.8 times for the second floor.
    /// </summary>
    private void DrawPagodaFloor(double x, double bottom, double width, double height, OklabColor roof, OklabColor wall, OklabColor window)
    {
        var halfWidth = width * 0.5;
        painter.DrawBox(x - halfWidth, bottom - height * 0.62, width, height * 0.64, Fill.Horizontal((0, wall.Lighten(0.03)), (1, wall.Lighten(-0.05))));
        foreach (var windowIndex in new[] { -1, 0, 1 })
        {
            var windowLeft = x + windowIndex * halfWidth * 0.58 - halfWidth * 0.15;
            painter.DrawBox(windowLeft, bottom - height * 0.44, halfWidth * 0.30, height * 0.34, window, opacity: 0.9, cornerRadius: halfWidth * 0.08);
        }

        // The roof is nearly twice as wide as the walls, and its corners bend upwards.
        var eave = width * 0.92;
        var eaveY = bottom - height * 0.62;
        var roofOutline = new Outline()
            .MoveTo(x - eave, eaveY)
            .CurveTo((x - eave * 0.6, bottom - height * 0.68), (x - eave * 0.42, bottom - height))
            .LineTo(x + eave * 0.42, bottom - height)
            .CurveTo((x + eave * 0.6, bottom - height * 0.68), (x + eave, eaveY))
            .CurveTo((x, bottom - height * 0.48), (x - eave, eaveY))
            .Close();
        painter.DrawShape(roofOutline, Fill.Horizontal((0, roof.Lighten(0.05)), (1, roof.Lighten(-0.04))));
    }

    /// <summary>Paints a windmill. x and y are the centre of its bottom edge.</summary>
    public void DrawWindmill(double x, double y, double height, OklabColor wall, OklabColor roof)
    {
        // The points are fractions of the height, relative to (x, y): for a height of 200, (-0.10,
        // -0.72) is 20 to the left and 144 up.
        var tower = Outline.Around(x, y, height)
            .MoveTo(-0.17, 0)
            .LineTo(-0.10, -0.72)
            .LineTo(0.10, -0.72)
            .LineTo(0.17, 0)
            .Close();
        painter.DrawShape(tower, Fill.Horizontal((0, wall), (1, wall.Lighten(-0.1))));
        var roofOutline = Outline.Around(x, y, height)
            .MoveTo(-0.125, -0.71)
            .CurveTo((0, -1.02), (0.125, -0.71))
            .Close();
        painter.DrawShape(roofOutline, roof);
        var door = Outline.Around(x, y, height)
            .MoveTo(-0.045, 0)
            .LineTo(-0.045, -0.15)
            .CurveTo((0, -0.2), (0.045, -0.15))
            .LineTo(0.045, 0)
            .Close();
        painter.DrawShape(door, roof.Lighten(-0.05));

        var hubY = y - height * 0.74;
        // Each blade is painted upright and turned around the hub, to 22, 112, 202 and 292
        // degrees. Its arm ends at the hub, as 1.32 - 0.58 = 0.74. The blades reach up to about
        // 1.28 times the height, so they need room above the tower.
        for (var i = 0; i < 4; i++)
            painter.DrawRotated(22 + 90 * i, x, hubY, () =>
            {
                painter.DrawBox(x - 3, y - height * 1.32, 6, height * 0.58, roof.Lighten(-0.05));
                painter.DrawBox(x + 3, y - height * 1.30, height * 0.12, height * 0.42, wall);
            });
        // Comes last to cover the inner ends of the arms.
        painter.DrawDisc(x, hubY, radius: 9, roof.Lighten(-0.08));
    }
}
