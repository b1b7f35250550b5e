/*
 * Paints floating islands between banks of cloud, from the hazy distance to the foreground. Draw
 * chooses pagoda or cabin once, and both islands read that choice from the field, so they carry
 * the same kind of building. Banks and islands alternate, so each later bank can cover what lies
 * behind it. Sizes inside an island are fractions of its width, and those inside a bank follow the
 * size of its puffs.
 */
namespace Morvane.Landscapes;

/// <summary>A sea of clouds with floating islands.</summary>
internal sealed class Clouds : LandscapeView
{
    private bool _hasPagoda;

    protected override void Draw()
    {
        _hasPagoda = ChooseMotifIndex(2) == 1;
        DrawSky(Height, Width / 2 - LeftDirectionX * GetRandom(120, 330), GetRandom(560, 720), 78, 3);
        var green = GetLitColor(0.74, 0.095, GetRandomForChapter(130, 165));
        DrawBalloon(FlipX(GetRandom(860, 980)), GetRandom(720, 800), 62, AddHaze(GetLitColor(0.80, 0.10, GetRandomForChapter(10, 60)), 0.75));
        DrawCloudBank(1350, 0.30, 90);
        DrawIsland(FlipX(GetRandom(760, 930)), GetRandom(1240, 1300), 330, AddHaze(green, 0.62), 0.62);
        DrawCloudBank(1560, 0.5, 130);
        DrawIsland(FlipX(GetRandom(230, 330)), GetRandom(1560, 1640), 520, AddHaze(green, 0.88), 0.88);
        DrawCloudBank(1830, 0.7, 170);
        DrawCloudBank(2130, 0.85, 210);
        DrawCloudBank(2460, 1, 250);
        DrawBirds(FlipX(560), 960, 5, 24);
    }

    private void DrawCloudBank(double y, double nearness, double puffSize)
    {
        var line = CreateWave(y, puffSize * 0.3, 1.3);
        // Nearer banks are whiter: the share of white is 0.235 at a nearness of 0.30 and 0.55 at
        // 1.
        var tone = Light.SkyMiddle.Mix(LitWhite, 0.10 + 0.45 * nearness);
        // Puffs are gathered into three outlines and painted layer by layer. Painting them singly
        // would let the shade of one puff cover the light on its neighbour, and the 0.7 opacity
        // would add up where puffs overlap.
        var shade = new Outline();
        var body = new Outline();
        var lit = new Outline();
        // The step is at most 0.75 puff sizes while two neighbouring radii add up to at least 1,
        // so the bank has no holes. It starts and ends outside the picture.
        for (var x = -60.0; x < Width + 80; x += puffSize * GetRandom(0.4, 0.75))
        {
            var r = puffSize * GetRandom(0.5, 1);
            var top = GetYAt(line, x);
            shade.AddEllipse(x, top + r * 0.35, r, 0.86);
            body.AddEllipse(x - r * 0.05, top + r * 0.42, r * 0.94, 0.84);
            lit.AddEllipse(x - r * 0.22, top + r * 0.18, r * 0.56, 0.66);
        }
        DrawShape(shade, tone.Lighten(0.03));
        DrawShape(body, tone.Mix(Light.FarMountains, 0.10 * nearness));
        DrawShape(lit, tone.Lighten(0.018), 0.7);
        // Fills the space below the puffs. Its upper colour is the same mix as the puffs' body, so
        // a change to one needs the other, or a seam appears.
        DrawShape(CreateGround([.. line.Select(spot => new Point(spot.X, spot.Y + puffSize * 0.55))], y + 420),
            Fill.Vertical((0, tone.Mix(Light.FarMountains, 0.10 * nearness)), (1, Light.SkyMiddle.Mix(Light.FarMountains, 0.08 + 0.16 * nearness))));
    }

    private void DrawIsland(double x, double y, double width, OklabColor grass, double visibilityInHaze)
    {
        var rock = AddHaze(GetLitColor(0.72, 0.045, 50), visibilityInHaze);
        // The rock hangs to 0.52 of the width below y, which is about 270 for the island of width
        // 520.
        DrawShape(new Outline().AddPolyline([new(x - width * 0.5, y), new(x - width * 0.36, y + width * 0.20), new(x - width * 0.22, y + width * 0.26),
            new(x - width * 0.08, y + width * 0.52), new(x + width * 0.06, y + width * 0.30), new(x + width * 0.24, y + width * 0.24),
            new(x + width * 0.38, y + width * 0.1), new(x + width * 0.5, y)], 22).Add("z"), Fill.Vertical((0, rock), (1, rock.Lighten(-0.09))));
        // The shaded side reuses the right-hand corners of the rock above; both lists must be
        // changed together to keep the shadow inside the rock.
        DrawShape(new Outline().AddPolyline([new(x + width * 0.02, y), new(x - width * 0.08, y + width * 0.52), new(x + width * 0.06, y + width * 0.30),
            new(x + width * 0.24, y + width * 0.24), new(x + width * 0.38, y + width * 0.1), new(x + width * 0.5, y)], 18).Add("z"), rock.Lighten(-0.07),
            0.6);
        if (_hasPagoda)
            DrawPagoda(x + width * 0.14, y - width * 0.03, width * 0.62, AddHaze(GetLitColor(0.70, 0.10, 30), visibilityInHaze),
                AddHaze(GetLitColor(0.93, 0.03, 80), visibilityInHaze), GetLampColor(85));
        else
            DrawCabin(x + width * 0.12, y - width * 0.035, width * 0.24, AddHaze(GetLitColor(0.90, 0.035, 75), visibilityInHaze),
                AddHaze(GetLitColor(0.70, 0.10, 35), visibilityInHaze), GetLampColor(85));
        DrawTree(x - width * 0.16, y - width * 0.03, width * 0.42, grass, AddHaze(GetLitColor(0.5, 0.05, 40), visibilityInHaze));
        DrawTree(x - width * 0.32, y - width * 0.01, width * 0.27, grass.Lighten(0.02), AddHaze(GetLitColor(0.5, 0.05, 40), visibilityInHaze));
        // The grass comes last, because it hides the flat top of the rock and the feet of the
        // trees and the building, which stand slightly above y.
        DrawShape(new Outline().AddEllipse(x, y + width * 0.012, width * 0.51, 0.11), grass.Lighten(-0.04));
        DrawShape(new Outline().AddEllipse(x, y - width * 0.005, width * 0.5, 0.095), Fill.Vertical((0, grass.Lighten(0.05)), (1, grass)));
    }
}
