/*
 * Paints a sea of clouds from far to near: sky and balloon first, then banks of clouds with two
 * floating islands between them. Draw sets positions, sizes and colours; DrawCloudBank paints one
 * bank, and DrawIsland one island, with DrawRock for the stone below it. Nothing is sorted by
 * depth, so the order of the calls in Draw alone decides which bank covers the lower part of an
 * island.
 */
namespace Morvane.Landscapes;

/// <summary>A sea of clouds with floating islands.</summary>
internal sealed class Clouds(Painting painting) : Landscape(painting)
{
    public override void Draw()
    {
        // Chosen once and passed to both islands, so that they carry the same kind of building.
        var hasPagoda = ChooseMotifIndex(2) == 1;
        Sky.Draw(Height, sunX: Width / 2 - LeftDirectionX * GetRandom(120, 330), sunY: GetRandom(560, 720), sunRadius: 78, cloudCount: 3);
        var green = GetLitColor(0.74, 0.095, GetRandomForChapter(130, 165));
        var balloon = GetLitColor(0.80, 0.10, GetRandomForChapter(10, 60));
        Sky.DrawBalloon(FlipX(GetRandom(860, 980)), GetRandom(720, 800), radius: 62, AddHaze(balloon, 0.75));

        DrawCloudBank(1350, nearness: 0.30, puffSize: 90);
        // The grass gets its haze here, while DrawIsland applies visibilityInHaze to rock,
        // building and bark. The two numbers must change together.
        DrawIsland(FlipX(GetRandom(760, 930)), GetRandom(1240, 1300), width: 330, AddHaze(green, 0.62), visibilityInHaze: 0.62, hasPagoda);
        DrawCloudBank(1560, nearness: 0.5, puffSize: 130);
        DrawIsland(FlipX(GetRandom(230, 330)), GetRandom(1560, 1640), width: 520, AddHaze(green, 0.88), visibilityInHaze: 0.88, hasPagoda);
        DrawCloudBank(1830, nearness: 0.7, puffSize: 170);
        DrawCloudBank(2130, nearness: 0.85, puffSize: 210);
        DrawCloudBank(2460, nearness: 1, puffSize: 250);
        Sky.DrawBirds(FlipX(560), 960, count: 5, size: 24);
    }

    /// <summary>Paints a layer of clouds across the picture. Its upper edge consists of round puffs in three shades.</summary>
    private void DrawCloudBank(double y, double nearness, double puffSize)
    {
        var crest = CreateWave(y, puffSize * 0.3, waveCount: 1.3);
        // The puffs are gathered by shade and painted shade by shade. Painted one by one, the edge
        // of a puff would cut into the body of its neighbour.
        var edges = new Outline();
        var bodies = new Outline();
        var highlights = new Outline();
        // Steps are at most 0.75 of puffSize and radii at least 0.5 of it, so neighbouring puffs
        // overlap. With 250, steps are 100 to 187.5 and radii 125 to 250.
        for (var x = -60.0; x < Width + 80; x += puffSize * GetRandom(0.4, 0.75))
        {
            var radius = puffSize * GetRandom(0.5, 1);
            var top = crest.GetYAt(x);
            edges.AddEllipse(x, top + radius * 0.35, radius, 0.86);
            bodies.AddEllipse(x - radius * 0.05, top + radius * 0.42, radius * 0.94, 0.84);
            highlights.AddEllipse(x - radius * 0.22, top + radius * 0.18, radius * 0.56, 0.66);
        }
        var color = Light.SkyMiddle.Mix(LitWhite, 0.10 + 0.45 * nearness);
        var bodyColor = color.Mix(Light.FarMountains, 0.10 * nearness);
        DrawShape(edges, color.Lighten(0.03));
        DrawShape(bodies, bodyColor);
        DrawShape(highlights, color.Lighten(0.018), opacity: 0.7);
        var bottomColor = Light.SkyMiddle.Mix(Light.FarMountains, 0.08 + 0.16 * nearness);
        // The body ends 420 below y. The banks in Draw are 210 to 330 apart, so the next one
        // begins before this one ends.
        DrawShape(Outline.Below(crest.MoveDown(puffSize * 0.55), bottom: y + 420), Fill.Vertical((0, bodyColor), (1, bottomColor)));
    }

    /// <summary>Paints a floating island with two trees, and a pagoda or a cabin.</summary>
    private void DrawIsland(double x, double y, double width, OklabColor grass, double visibilityInHaze, bool hasPagoda)
    {
        DrawRock(x, y, width, AddHaze(GetLitColor(0.72, 0.045, 50), visibilityInHaze));
        if (hasPagoda)
        {
            var roof = AddHaze(GetLitColor(0.70, 0.10, 30), visibilityInHaze);
            var wall = AddHaze(GetLitColor(0.93, 0.03, 80), visibilityInHaze);
            Buildings.DrawPagoda(x + width * 0.14, y - width * 0.03, width * 0.62, roof, wall, window: GetLampColor(85));
        }
        else
        {
            var wood = AddHaze(GetLitColor(0.90, 0.035, 75), visibilityInHaze);
            var roof = AddHaze(GetLitColor(0.70, 0.10, 35), visibilityInHaze);
            Buildings.DrawCabin(x + width * 0.12, y - width * 0.035, width * 0.24, wood, roof, window: GetLampColor(85));
        }
        var bark = AddHaze(GetLitColor(0.5, 0.05, 40), visibilityInHaze);
        Plants.DrawTree(x - width * 0.16, y - width * 0.03, width * 0.42, grass, bark);
        Plants.DrawTree(x - width * 0.32, y - width * 0.01, width * 0.27, grass.Lighten(0.02), bark);
        // The grass comes last, to cover the top of the rock and the feet of building and trees.
        // Its radius of half the width matches the rock: 260 to each side for a width of 520. The
        // darker disc lies lower and shows as a rim.
        DrawDisc(x, y + width * 0.012, width * 0.51, grass.Lighten(-0.04), heightRatio: 0.11);
        DrawDisc(x, y - width * 0.005, width * 0.5, Fill.Vertical((0, grass.Lighten(0.05)), (1, grass)), heightRatio: 0.095);
    }

    /// <summary>Paints the rock below an island. It has a flat top, and ends in a point at the bottom.</summary>
    private void DrawRock(double x, double y, double width, OklabColor color)
    {
        var lowestPoint = GetPoint(-0.08, 0.52);
        Point[] leftEdge = [GetPoint(-0.5, 0), GetPoint(-0.36, 0.20), GetPoint(-0.22, 0.26)];
        Point[] rightEdge = [GetPoint(0.06, 0.30), GetPoint(0.24, 0.24), GetPoint(0.38, 0.1), GetPoint(0.5, 0)];
        DrawPolygon([.. leftEdge, lowestPoint, .. rightEdge], cornerRadius: 22, Fill.Vertical((0, color), (1, color.Lighten(-0.09))));
        // Shares the lowest point and the right edge with the whole rock, so both shapes stay
        // aligned when those points change.
        Point[] shadedSide = [GetPoint(0.02, 0), lowestPoint, .. rightEdge];
        DrawPolygon(shadedSide, cornerRadius: 18, color.Lighten(-0.07), opacity: 0.6);

        // Returns a point in multiples of the width. 0, 0 is the middle of the top.
        Point GetPoint(double right, double down) => new(x + width * right, y + width * down);
    }
}
