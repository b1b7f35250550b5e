/*
 * Paints a coast from back to front: sky and sea, three headlands, an arch or a sailing boat, then
 * a flowering meadow. Draw picks the motif first and keeps it in a field, because DrawHeadland
 * also needs it to decide on the lighthouse. Headland shapes are worked out as if the land began
 * at the left edge, and points are flipped only when they enter an outline. The horizon and the
 * sun's x are drawn once and shared, so sky, sea, glitter and the farthest headland fit together.
 */
namespace Morvane.Landscapes;

/// <summary>Cliffs by the sea, either with a lighthouse and a sailing boat, or with a rock arch.</summary>
internal sealed class Cliffs : LandscapeView
{
    /// <summary>
    /// Must be set before the headlands are painted: the middle one carries a lighthouse only when
    /// this is false.
    /// </summary>
    private bool _hasRockArch;

    protected override void Draw()
    {
        _hasRockArch = ChooseMotifIndex(2) == 1;
        var horizon = GetRandom(1090, 1160);
        var sunX = FlipX(GetRandom(760, 960));
        DrawSky(horizon, sunX, horizon - GetRandom(330, 430), 66, 4);
        var sea = GetLitColor(0.70, 0.075, GetRandomForChapter(195, 235));
        DrawBox(0, horizon, Width, Height - horizon, Fill.Vertical((0, GetLitColor(0.885, 0.045, sea.Hue - 12).Mix(Light.Horizon, 0.18)),
            (1, sea.Lighten(-0.02))));
        DrawGlitter(sunX, horizon);
        DrawRipples(horizon, 2300, 34, 0.28);
        var rock = GetLitColor(0.86, 0.045, GetRandomForChapter(55, 85));
        var green = GetLitColor(0.74, 0.10, GetRandomForChapter(134, 158));
        // From far to near the headlands get narrower, their waterlines move down and their
        // colours lose haze (0.40, 0.62, 0.84). The nearer ones are painted later and cover the
        // farther ones.
        DrawHeadland(640, 960, horizon + 26, 0, AddHaze(green, 0.40), AddHaze(rock, 0.40));
        DrawHeadland(500, 860, 1330, 1, AddHaze(green, 0.62), AddHaze(rock, 0.62));
        DrawHeadland(360, 720, 1640, 2, AddHaze(green, 0.84), AddHaze(rock, 0.84));
        if (_hasRockArch)
            DrawArch(FlipX(GetRandom(880, 960)), horizon + 330, 300, AddHaze(green, 0.7), AddHaze(rock, 0.7));
        else
            DrawSailboat(FlipX(GetRandom(700, 860)), GetRandom(horizon + 130, horizon + 210));
        DrawBirds(FlipX(620), 700, 5, 24);

        Point[] meadow = CreateWave(2290, 36, 0.8, -LeftDirectionX * 240), front = CreateWave(2480, 30, 1, LeftDirectionX * 120);
        DrawHill(meadow, green.Lighten(0.03), green.Lighten(-0.06));
        DrawHill(front, green.Lighten(-0.01), green.Lighten(-0.09));
        var flower = CreateFlower(6, GetLitColor(0.88, 0.07, GetRandomForChapter(-20, 20)), GetLitColor(0.88, 0.11, 90), 19);
        // Flowers start at least 24 below the meadow's crest, so none float in front of the sea.
        // The scale grows with y to suggest depth: 0.45 at y = 2250 and 0.95 at y = 2510.
        for (var i = 0; i < 46; i++)
        {
            var x = GetRandom(0, Width);
            var y = GetRandom(GetYAt(meadow, x) + 24, Height);
            DrawPicture(flower, x, y, 0.45 + (y - 2250) / 520, GetRandom(0, 60));
        }
        for (var i = 0; i < 7; i++)
        {
            var x = GetRandom(0, Width);
            DrawGrass(x, GetYAt(front, x) + 24, 9, GetRandom(60, 120), green.Lighten(-0.07));
        }
    }

    /// <summary>Paints a headland: a cliff with a meadow on top.</summary>
    /// <param name="width">How far the headland extends into the sea.</param>
    /// <param name="top">y coordinate of the meadow on top.</param>
    /// <param name="waterline">y coordinate of the waterline.</param>
    /// <param name="index">Index of the headland. 0 is the farthest one.</param>
    /// <param name="grass">Colour of the meadow.</param>
    /// <param name="rock">Colour of the cliff.</param>
    private void DrawHeadland(double width, double top, double waterline, int index, OklabColor grass, OklabColor rock)
    {
        // The width is varied before anything is derived from it, so cliff, turf, foam and
        // lighthouse agree on the same value.
        width *= GetRandom(0.92, 1.1);
        // The top edge sinks with the square of the distance from land, by 16 % of the cliff's
        // height at the tip. With top 860 and waterline 1330 that is 75 at the tip but only 19
        // halfway.
        double Lip(double part) => top + part * part * (waterline - top) * 0.16;
        List<Point> lip = [new(-40, top)];
        for (var i = 1; i <= 7; i++)
            lip.Add(new Point(width * i / 7, Lip(i / 7.0) + GetRandom(-8, 8)));
        // The tip includes its random offset, so it is read back from the list; computing it again
        // from Lip would miss the edge.
        var tip = lip[^1];
        DrawShape(new Outline().AddPolyline([.. lip.Select(spot => FlipPoint(spot.X, spot.Y)), FlipPoint(tip.X + width * 0.03, tip.Y + 30),
            FlipPoint(width * 1.07, waterline), FlipPoint(-40, waterline)], 18).Add("z"), Fill.Vertical((0, rock.Lighten(0.02)), (1, rock.Lighten(-0.05))));
        // Paints slanted faces of rock across the cliff. The step is at least 1.1 * w and w is
        // above 12, so the loop ends for any width. The feet shift more on nearer headlands, by up
        // to 18 * 3 = 54 for index 2.
        for (var x = 20.0; x < width;)
        {
            var w = GetRandom(0.045, 0.11) * width + 12;
            var y = Lip(x / width) + 26;
            var b = x + GetRandom(-8, 18) * (1 + index);
            DrawShape(new Outline().AddPolyline([FlipPoint(x, y), FlipPoint(x + w * 0.55, y + 8), FlipPoint(b + w, waterline - GetRandom(0, 12)),
                FlipPoint(b + w * 0.1, waterline)], 4).Add("z"), rock.Lighten(Chance(0.7) ? -0.055 : 0.02), 0.75);
            x += w * GetRandom(1.1, 1.7);
        }
        // The turf's ragged lower edge runs from the tip back to land, because it continues the
        // upper edge, which ends at the tip. Odd points hang 30 and even ones 62, scaled by 0.5,
        // 0.8 or 1.1 for index 0 to 2.
        var turf = new List<Point>();
        for (var i = 21; i >= 0; i--)
            turf.Add(FlipPoint(-40 + (tip.X + 46) * i / 21, Lip(i / 21.0) + (i % 2 == 1 ? 30 : 62) * (0.5 + 0.3 * index)));
        // The upper edge is raised by 10, so the grass covers the cliff's own top edge.
        DrawShape(new Outline().AddCurve([.. lip.Select(spot => FlipPoint(spot.X, spot.Y - 10))]).AddCurve(turf, continuesOutline: true).Add("z"),
            Fill.Vertical((0, grass.Lighten(0.05)), (1, grass.Lighten(-0.02))));
        // Three lines of foam, 7 apart, reach farther out as they fade. Absolute x values go
        // through FlipX, but the curve's offset is relative and so needs only the sign from
        // LeftDirectionX.
        foreach (var (i, opacity) in new[] { (0, 0.85), (1, 0.4), (2, 0.22) })
            DrawShape(new Outline("MHqHz", FlipX(-40), waterline - 5 + i * 7, FlipX(width * 1.07 + 16 + i * 30 * (1 + index * 0.4)), -20 * LeftDirectionX, 5, 0,
                8 + index * 2, FlipX(-40)), LitWhite, opacity);
        if (index == 1 && !_hasRockArch)
            DrawLighthouse(FlipX(width * 0.62), top + 14, 250, AddHaze(GetLitColor(0.96, 0.015, 80), 0.9), AddHaze(GetLitColor(0.72, 0.12, 30), 0.8));
    }

    /// <summary>Paints a natural arch of rock in the sea.</summary>
    private void DrawArch(double x, double waterline, double width, OklabColor grass, OklabColor rock)
    {
        // The outline runs over the outside and back along the inside, which leaves the opening
        // unpainted, so the sea behind stays visible. For a width of 300 the opening is 165 wide
        // at the water and 198 high.
        DrawShape(new Outline("MCCLCCz", x - width * 0.62, waterline, x - width * 0.56, waterline - width * 0.9, x - width * 0.5, waterline - width * 1.12,
            x - width * 0.2, waterline - width * 1.15, x + width * 0.3, waterline - width * 1.2, x + width * 0.5, waterline - width * 0.9, x + width * 0.6,
            waterline, x + width * 0.28, waterline, x + width * 0.27, waterline - width * 0.4, x + width * 0.16, waterline - width * 0.66, x,
            waterline - width * 0.66, x - width * 0.17, waterline - width * 0.66, x - width * 0.25, waterline - width * 0.4, x - width * 0.27, waterline),
            Fill.Horizontal((0, rock.Lighten(0.02)), (1, rock.Lighten(-0.08))));
        // The lower edge returns in two sagging curves, so the grass seems to hang over the rock
        // painted just before.
        DrawShape(new Outline("MCQQz", x - width * 0.53, waterline - width * 0.95, x - width * 0.4, waterline - width * 1.27, x + width * 0.4,
            waterline - width * 1.27, x + width * 0.48, waterline - width * 0.9, x + width * 0.2, waterline - width * 1.05, x, waterline - width * 0.98,
            x - width * 0.3, waterline - width * 1.06, x - width * 0.53, waterline - width * 0.95), grass);
        // The offset of 0.44 puts a ripple under the middle of each leg.
        foreach (var side in new[] { -1, 1 })
            DrawShape(AddRipple(new Outline(), x + side * width * 0.44, waterline, width * 0.25, 7), LitWhite, 0.8);
    }

    private void DrawSailboat(double x, double y)
    {
        // All offsets are fixed, so the boat has one size and one heading; x marks the gap between
        // the sails and y lies near the top of the hull.
        DrawShape(new Outline("MQLz", x, y - 110, x + 74, y - 50, x + 62, y - 12, x, y - 12), LitWhite, 0.95);
        DrawShape(new Outline("MQLz", x - 7, y - 96, x - 40, y - 40, x - 44, y - 14, x - 7, y - 14), LitWhite.Lighten(-0.05), 0.95);
        DrawShape(new Outline("Mhqhqz", x - 56, y - 6, 124, -16, 24, -34, 24, -62, -20, 0, -28, -24), AddHaze(GetLitColor(0.62, 0.09, 40), 0.8));
    }
}
