/*
 * Paints a cabin, a pagoda, a hot-air balloon and a windmill in flat layers from back to front, so
 * the order of the drawing calls decides which part hides which. y grows downwards, and parts are
 * sized as fractions of the caller's width, height or radius, apart from a few fixed widths.
 * Neighbouring parts overlap slightly so that no gaps show between them. The pagoda calls a helper
 * once per floor, and the others are each painted by a single method.
 */
namespace Morvane.Landscapes;

internal abstract partial class LandscapeView
{
    /// <summary>Returns the colour of lamps and lit windows. Unlike most colours, it is as bright at night as by day.</summary>
    protected static OklabColor GetLampColor(double hue = 78) => OklabColor.FromLch(0.86, 0.125, hue);

    /// <summary>Paints a small house with a bright window. x and y are the centre of its bottom edge.</summary>
    protected void DrawCabin(double x, double y, double width, OklabColor wood, OklabColor roof, OklabColor window)
    {
        var wallHeight = width * 0.5;
        var wallTop = y - wallHeight;
        var wall = Fill.Horizontal((0, wood.Lighten(0.05)), (1, wood.Lighten(-0.04)));
        DrawBox(x - width * 0.42, wallTop, width * 0.84, wallHeight, wall);
        // The gable is as wide as the wall and starts 1 below the wall's top, so the two shapes
        // overlap without a seam.
        var gable = new Outline()
            .MoveTo(x - width * 0.42, wallTop + 1)
            .LineTo(x, wallTop - width * 0.36)
            .LineTo(x + width * 0.42, wallTop + 1)
            .Close();
        DrawShape(gable, wall);

        // The glow is centred on the window (0.26 - 0.18 / 2 = 0.17 of the width left of x) and
        // painted first, so the pane stays clear on top of it.
        DrawGlow(x - width * 0.17, y - wallHeight * 0.5, width * (Light.HasDarkSky ? 0.9 : 0.5), window, opacity: 0.6);
        DrawBox(x - width * 0.26, y - wallHeight * 0.72, width * 0.18, wallHeight * 0.4, window, cornerRadius: 3);
        var door = wood.Lighten(-0.12);
        DrawBox(x + width * 0.08, y - wallHeight * 0.72, width * 0.18, wallHeight * 0.72, door, cornerRadius: 3);
        var chimney = wood.Lighten(-0.06);
        DrawBox(x + width * 0.16, wallTop - width * 0.36, width * 0.10, width * 0.26, chimney);

        // An open line along both slopes, painted last so that its thick stroke covers the gable's
        // edges and crosses the chimney. It ends 0.12 of the width beyond each wall.
        var roofLine = new Outline()
            .MoveTo(x - width * 0.54, wallTop + width * 0.08)
            .LineTo(x, wallTop - width * 0.38)
            .LineTo(x + width * 0.54, wallTop + width * 0.08);
        DrawStroke(roofLine, roof, width * 0.11);
    }

    /// <summary>Paints a tower with curved roofs. x and y are the centre of its bottom edge.</summary>
    protected void DrawPagoda(double x, double y, double height, OklabColor roof, OklabColor wall, OklabColor window, int floorCount = 3)
    {
        // The floors share 80% of the height, and the spire rises 17% above them. With a height of
        // 300 and 3 floors, each floor is 80 high, and the walls are 90, 72 and 54 wide.
        // floorCount must be from 1 to 5: 0 divides by zero, and a sixth floor would have no
        // width.
        var floorHeight = height * 0.80 / floorCount;
        for (var i = 0; i < floorCount; i++)
        {
            // Each floor is narrower than the one below.
            var floorWidth = height * 0.30 * (1 - 0.2 * i);
            DrawPagodaFloor(x, y - i * floorHeight, floorWidth, floorHeight, roof, wall, window);
        }
        var spireBottom = y - floorCount * floorHeight + 4;
        var spire = new Outline()
            .MoveTo(x - height * 0.012, spireBottom)
            .LineTo(x, y - floorCount * floorHeight - height * 0.17)
            .LineTo(x + height * 0.012, spireBottom)
            .Close();
        DrawShape(spire, roof);
    }

    /// <summary>
    /// Paints walls, then windows, then the roof over the top of the walls. The walls reach 2% of
    /// the height below bottom, into the roof of the floor underneath, so floors must be painted
    /// from the lowest up.
    /// </summary>
    private void DrawPagodaFloor(double x, double bottom, double width, double height, OklabColor roof, OklabColor wall, OklabColor window)
    {
        var halfWidth = width * 0.5;
        DrawBox(x - halfWidth, bottom - height * 0.62, width, height * 0.64, Fill.Horizontal((0, wall.Lighten(0.03)), (1, wall.Lighten(-0.05))));
        foreach (var windowIndex in new[] { -1, 0, 1 })
        {
            // Window centres are at -0.58, 0 and 0.58 of the half width. Subtracting 0.15, half a
            // window, gives the left edge.
            var windowLeft = x + windowIndex * halfWidth * 0.58 - halfWidth * 0.15;
            DrawBox(windowLeft, bottom - height * 0.44, halfWidth * 0.30, height * 0.34, window, opacity: 0.9, cornerRadius: halfWidth * 0.08);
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
        DrawShape(roofOutline, Fill.Horizontal((0, roof.Lighten(0.05)), (1, roof.Lighten(-0.04))));
    }

    /// <summary>Paints a hot-air balloon.</summary>
    /// <param name="x">x coordinate of the balloon's centre.</param>
    /// <param name="y">y coordinate of the balloon's widest part.</param>
    /// <param name="radius">Half the width of the balloon.</param>
    /// <param name="color">Colour of the balloon.</param>
    protected void DrawBalloon(double x, double y, double radius, OklabColor color)
    {
        // Points are in units of the radius around the centre. The control points at -1.33 lift
        // the curve only to 0.75 * -1.33, about -1, which is where the stripe starts.
        var balloon = Outline.Around(x, y, radius)
            .MoveTo(-1, 0)
            .CurveTo((-1, -1.33), (1, -1.33), (1, 0))
            .CurveTo((1, 0.55), (0.32, 0.9), (0.17, 1.22))
            .LineTo(-0.17, 1.22)
            .CurveTo((-0.32, 0.9), (-1, 0.55), (-1, 0))
            .Close();
        DrawShape(balloon, Fill.Horizontal((0, color.Lighten(0.05)), (1, color.Lighten(-0.05))));
        var stripe = Outline.Around(x, y, radius)
            .MoveTo(0, -1)
            .CurveTo((0.62, -0.7), (0.5, 0.5), (0, 1.25))
            .CurveTo((-0.5, 0.5), (-0.62, -0.7), (0, -1))
            .Close();
        DrawShape(stripe, LitWhite, opacity: 0.6);
        var ropes = Outline.Around(x, y, radius)
            .MoveTo(-0.14, 1.15)
            .LineTo(-0.12, 1.5)
            .MoveTo(0.14, 1.15)
            .LineTo(0.12, 1.5);
        DrawStroke(ropes, GetLitColor(0.6, 0.05, 50), width: 2, opacity: 0.7);
        var basket = AddHaze(GetLitColor(0.62, 0.07, 50), 0.85);
        DrawBox(x - radius * 0.16, y + radius * 1.48, radius * 0.32, radius * 0.24, basket, cornerRadius: radius * 0.05);
    }

    /// <summary>Paints a windmill. x and y are the centre of its bottom edge.</summary>
    protected void DrawWindmill(double x, double y, double height, OklabColor wall, OklabColor roof)
    {
        var tower = Outline.Around(x, y, height)
            .MoveTo(-0.17, 0)
            .LineTo(-0.10, -0.72)
            .LineTo(0.10, -0.72)
            .LineTo(0.17, 0)
            .Close();
        DrawShape(tower, Fill.Horizontal((0, wall), (1, wall.Lighten(-0.1))));
        var roofOutline = Outline.Around(x, y, height)
            .MoveTo(-0.125, -0.71)
            .CurveTo((0, -1.02), (0.125, -0.71))
            .Close();
        DrawShape(roofOutline, roof);
        var door = Outline.Around(x, y, height)
            .MoveTo(-0.045, 0)
            .LineTo(-0.045, -0.15)
            .CurveTo((0, -0.2), (0.045, -0.15))
            .LineTo(0.045, 0)
            .Close();
        DrawShape(door, roof.Lighten(-0.05));

        var hubY = y - height * 0.74;
        // Each sail is laid out upright above the hub and then turned around it, to 22, 112, 202
        // and 292 degrees. The arm runs from 1.32 of the height down to 0.74, exactly the hub. The
        // turned sails reach almost 1.3 times the height, so the windmill needs room above its
        // roof.
        for (var i = 0; i < 4; i++)
            DrawRotated(22 + 90 * i, x, hubY, () =>
            {
                DrawBox(x - 3, y - height * 1.32, 6, height * 0.58, roof.Lighten(-0.05));
                // The panel lies on one side of the arm, starting at the arm's edge, so all four
                // sails face the same way round.
                DrawBox(x + 3, y - height * 1.30, height * 0.12, height * 0.42, wall);
            });
        DrawDisc(x, hubY, radius: 9, roof.Lighten(-0.08));
    }
}
