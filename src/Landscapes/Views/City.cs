/*
 * Paints a desert city from back to front: sky, far hill, three rows of houses with minarets, then
 * three dunes with palms and plants. Draw first stores the clay, dome and plant tones in fields,
 * which the house and minaret methods read, so the tones must be set before the rows are painted.
 * Both methods can hand a roof to DrawDome, with a tone already faded by haze. Later shapes cover
 * earlier ones, so the order of calls shapes the picture.
 */
namespace Morvane.Landscapes;

/// <summary>A desert city with clay houses and blue domes.</summary>
internal sealed class City : LandscapeView
{
    private OklabColor _clayColor, _domeColor, _plantColor;

    protected override void Draw()
    {
        DrawSky(1500, Width / 2 - LeftDirectionX * GetRandom(130, 320), GetRandom(560, 720), 88, 2);
        var hue = GetRandomForChapter(55, 78);
        (_clayColor, _domeColor, _plantColor) =
            (GetLitColor(0.86, 0.055, hue), GetLitColor(0.72, 0.085, GetRandomForChapter(190, 240)), GetLitColor(0.64, 0.085, 150));
        DrawHill(CreateWave(1180, 60, 1), AddHaze(Light.FarMountains, 0.35), Haze, 1500, 0.02);
        DrawBox(0, 1300, Width, 700, Fill.Vertical((0, Haze), (1, AddHaze(_clayColor, 0.8))));
        DrawMist(1260, 260, 0.7);
        // Rows run from far to near: size grows from 130 to 250, count falls from 10 to 6, and a
        // higher near means less haze. A row and its mist are finished before the next row covers
        // them.
        foreach (var (y, near, size, count) in new[] { (1390, 0.42, 130, 10), (1540, 0.62, 180, 7), (1740, 0.82, 250, 6) })
        {
            foreach (var x in GetXCoordinatesInRow(count, 0.4))
                DrawHouse(x, y + 30, size * GetRandom(0.85, 1.3), size * GetRandom(0.8, 1.9), near);
            // The farthest row (0.42) gets no minaret. The other two rows use different x ranges
            // before flipping, so their towers don't line up; the heights are 180 * 3.1 = 558 and
            // 775.
            if (near > 0.5)
                DrawMinaret(FlipX(near > 0.7 ? GetRandom(180, 300) : GetRandom(820, 960)), y, size * 3.1, near);
            DrawMist(y + 20, 170, 0.35);
        }
        var sand = GetLitColor(0.88, 0.062, hue + 6);
        foreach (var (i, y) in new[] { (0, 1760), (1, 2010), (2, 2300) })
        {
            var dune = CreateWave(y, 36, 0.8, (i % 2 == 1 ? -LeftDirectionX : LeftDirectionX) * 170);
            // Palms go in before their own dune is painted, with their feet 20 below its crest, so
            // the sand hides the ends of the trunks. The crest must be looked up at the flipped x,
            // where the palm really stands.
            if (i == 1)
                foreach (var (x, h, lean) in ChooseMotifIndex(2) == 0 ? new[] { (130, 560, 0.06), (250, 430, -0.08),
                    (Width - 130, 500, -0.07) } : [(Width - 180, 640, -0.06), (Width - 60, 470, 0.05)])
                    DrawPalm(FlipX(x), GetYAt(dune, FlipX(x)) + 20, h * GetRandom(0.9, 1.1), _plantColor, GetLitColor(0.60, 0.06, 55), lean * -LeftDirectionX);
            DrawHill(dune, sand.Lighten(0.01 - 0.015 * i), sand.Lighten(-0.05 - 0.01 * i), edgeLightness: 0.025);
        }
        // PickRandom chooses between a value near the left edge and one near the right, which
        // keeps the middle of the foreground open.
        for (var i = 0; i < 9; i++)
            DrawFoliage(PickRandom(GetRandom(-20, 280), GetRandom(Width - 260, Width + 20)), GetRandom(2440, 2670), GetRandom(44, 88),
                _plantColor.Lighten(GetRandom(0, 0.06)), 6, 0.03);
        DrawBirds(FlipX(640), 800, 5, 22);
    }

    private void DrawHouse(double x, double bottom, double width, double height, double visibilityInHaze)
    {
        var clay = AddHaze(_clayColor.Lighten(GetRandom(-0.035, 0.025)), visibilityInHaze);
        // The wall reaches 60 below bottom, so no gap shows at the foot when mist, nearer houses
        // or dunes are painted over it.
        DrawBox(x - width / 2, bottom - height, width, height + 60, Fill.Horizontal((0, clay.Lighten(0.03)), (0.6, clay), (1, clay.Lighten(-0.07))), 1,
            width * 0.03);
        if (Chance(0.42))
            DrawDome(x, bottom - height + 2, width * 0.40, AddHaze(_domeColor, visibilityInHaze));
        else
            DrawBox(x - width * 0.54, bottom - height - width * 0.04, width * 1.08, width * 0.08, clay.Lighten(0.045), 1, width * 0.03);
        var window = Light.HasDarkSky ? GetLampColor(75) : clay.Lighten(-0.16);
        // Each window is left out with a chance of 0.2, so a house has none to three. Their left
        // edges lie at -0.30, -0.04 and 0.22 of the width from the centre, and each is 0.10 wide,
        // so the last ends at 0.32, inside the wall.
        for (var i = 0; i < 3; i++)
            if (Chance(0.8))
                DrawShape(new Outline("MVQQVz", x - width * 0.3 + i * width * 0.26, bottom - height * 0.55, bottom - height * 0.55 - width * 0.12,
                    x - width * 0.3 + i * width * 0.26, bottom - height * 0.55 - width * 0.19, x - width * 0.25 + i * width * 0.26,
                    bottom - height * 0.55 - width * 0.2, x - width * 0.2 + i * width * 0.26, bottom - height * 0.55 - width * 0.19,
                    x - width * 0.2 + i * width * 0.26, bottom - height * 0.55 - width * 0.12, bottom - height * 0.55), window, Light.HasDarkSky ? 0.95 : 0.6);
    }

    private void DrawDome(double x, double y, double radius, OklabColor tone)
    {
        DrawBox(x - radius * 1.04, y - radius * 0.10, radius * 2.08, radius * 0.18, tone.Lighten(0.10), 1, radius * 0.05);
        // The outer control points lie at 1.14 radii, beyond the foot at 1 radius, which makes the
        // dome bulge before both curves meet in a tip 1.5 radii above y.
        DrawShape(new Outline("MCCz", x - radius, y - radius * 0.05, x - radius * 1.14, y - radius * 0.95, x - radius * 0.28, y - radius * 1.05, x,
            y - radius * 1.5, x + radius * 0.28, y - radius * 1.05, x + radius * 1.14, y - radius * 0.95, x + radius, y - radius * 0.05),
            Fill.Horizontal((0, tone.Lighten(0.06)), (0.5, tone), (1, tone.Lighten(-0.06))));
        // The spike starts at 1.45 radii, just below the tip, so it joins the dome without a gap.
        DrawStroke(new Outline("MV", x, y - radius * 1.45, y - radius * 1.75), GetLitColor(0.85, 0.11, 85), radius * 0.07);
    }

    private void DrawMinaret(double x, double bottom, double height, double visibilityInHaze)
    {
        var clay = AddHaze(_clayColor.Lighten(0.03), visibilityInHaze);
        DrawShape(new Outline("MLHLz", x - height * 0.062, bottom + 60, x - height * 0.042, bottom - height * 0.8, x + height * 0.042, x + height * 0.062,
            bottom + 60), Fill.Horizontal((0, clay.Lighten(0.02)), (1, clay.Lighten(-0.08))));
        DrawBox(x - height * 0.068, bottom - height * 0.66, height * 0.136, height * 0.028, clay.Lighten(0.05), 1, 4);
        // This band spans 0.782 to 0.81 of the height, hiding the shaft's upper end at 0.8 and
        // giving the dome its base. With the spike, the tower ends near 0.89 of the given height.
        DrawBox(x - height * 0.058, bottom - height * 0.81, height * 0.116, height * 0.028, clay.Lighten(0.05), 1, 4);
        DrawDome(x, bottom - height * 0.81, height * 0.045, AddHaze(_domeColor, visibilityInHaze));
    }
}
