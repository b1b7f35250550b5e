using SkiaSharp;

namespace Morvane.Landscapes;

/// <summary>A field with rows of flowers that meet at the horizon.</summary>
/// <param name="lightness">Lightness of the flowers.</param>
/// <param name="chroma">Intensity of the flowers' colour.</param>
/// <param name="hue">Approximate hue of the flowers.</param>
internal sealed class Field(Painting painting, double lightness, double chroma, double hue) : Landscape(painting)
{
    public override void Draw()
    {
        var horizon = GetRandom(1230, 1310);
        Sky.Draw(horizon + 40, sunX: GetRandom(300, 940), sunY: GetRandom(600, 760), sunRadius: 66, cloudCount: 4);
        var flowers = GetLitColor(lightness, chroma, GetRandomForChapter(hue - 14, hue + 14));
        var green = GetLitColor(0.77, 0.07, GetRandomForChapter(118, 150));
        DrawHills(horizon, green);
        DrawFlowerRows(horizon + 4, flowers, GetLitColor(0.835, 0.055, GetRandomForChapter(118, 140)));
        Sky.DrawMist(horizon + 40, height: 300);
        DrawNearFlowers(CreateTallFlower(flowers, green));
    }

    private void DrawHills(double horizon, OklabColor grass)
    {
        var bottom = horizon + 60;
        foreach (var (distanceAboveHorizon, height, waveCount, visibility) in new[] { (190, 70, 1.1, 0.30), (100, 52, 1.3, 0.45) })
        {
            var hill = CreateWave(horizon - distanceAboveHorizon, height, waveCount);
            var bottomColor = AddHaze(Light.FarMountains, visibility - 0.12);
            DrawHill(hill, AddHaze(Light.FarMountains, visibility), bottomColor, bottom, edgeLightness: 0.025);
        }
        var nearestHill = CreateWave(horizon - 30, height: 34, waveCount: 1.5);
        DrawFarm(nearestHill);
        DrawHill(nearestHill, AddHaze(grass, 0.6), AddHaze(grass, 0.48), bottom, edgeLightness: 0.025);
    }

    /// <summary>Paints a house between four cypresses.</summary>
    private void DrawFarm(Point[] hill)
    {
        var houseX = FlipX(GetRandom(820, 960));
        var wall = AddHaze(GetLitColor(0.88, 0.04, 75), 0.9);
        var roof = AddHaze(GetLitColor(0.70, 0.085, 40), 0.85);
        var window = Light.HasDarkSky ? GetLampColor() : AddHaze(GetLitColor(0.66, 0.05, 240), 0.8);
        Buildings.DrawCabin(houseX, hill.GetYAt(houseX) + 16, width: 190, wall, roof, window);

        var leaves = AddHaze(GetLitColor(0.62, 0.07, 155), 0.72);
        foreach (var (offsetX, height) in new[] { (-160, 230), (-118, 290), (138, 260), (182, 200) })
        {
            var x = houseX + offsetX;
            var cypress = Outline.Around(x, hill.GetYAt(x) + 14, height)
                .MoveTo(0, 0)
                .CurveTo((-0.17, -0.1), (-0.1, -0.8), (0, -1))
                .CurveTo((0.1, -0.8), (0.17, -0.1), (0, 0))
                .Close();
            DrawShape(cypress, Fill.Horizontal((0, leaves.Lighten(0.05)), (1, leaves.Lighten(-0.04))));
        }
    }

    /// <summary>Paints the field from far to near. Each flower is a disc in three shades.</summary>
    private void DrawFlowerRows(double top, OklabColor flowers, OklabColor soil)
    {
        var vanishingPointX = FlipX(GetRandom(330, 520));
        var soilFill = Fill.Vertical((0, AddHaze(soil, 0.4)), (0.3, AddHaze(soil, 0.66)), (1, soil.Lighten(-0.02)));
        DrawBox(0, top, Width, Height, soilFill);
        // Rows on each side of the vanishing point. A wide picture needs more, so that the far flowers also reach its sides.
        const int SideRowsInPortrait = 11;
        var sideRows = Width > PortraitWidth ? 120 : SideRowsInPortrait;
        // The nearer the flowers, the larger they are, and the greater their distances.
        for (var nearness = 0.004; nearness < 1.10; nearness += 0.005 + 0.038 * nearness)
        {
            var y = top + (Height - top) * nearness;
            var averageRadius = 9 + 112 * nearness;
            var edges = new Outline();
            var bodies = new Outline();
            var highlights = new Outline();
            for (var row = -sideRows; row <= sideRows; row++)
            {
                var x = vanishingPointX + row * (26 + 318 * nearness);
                if (x < -averageRadius * 1.4 || x > Width + averageRadius * 1.4)
                    continue;
                if (Math.Abs(row) <= SideRowsInPortrait)
                    AddFlower(x + GetRandom(-0.04, 0.04) * averageRadius, GetRandom(0.9, 1.1) * averageRadius);
                else
                    // Wider flowers hide the soil between these rows, which are seen from the side.
                    AddFlower(x, averageRadius, stretch: 1.8);
            }
            var color = AddHaze(flowers, Math.Min(1, 0.38 + 0.66 * Math.Pow(nearness, 0.75)));
            DrawShape(edges, color.Lighten(-0.021));
            DrawShape(bodies, color);
            if (nearness > 0.05)
                DrawShape(highlights, color.Lighten(0.017), opacity: 0.8);

            void AddFlower(double x, double radius, double stretch = 1)
            {
                var halfWidth = radius * stretch;
                edges.AddEllipse(x, y, halfWidth, 0.72 / stretch);
                bodies.AddEllipse(x - halfWidth * 0.07, y - radius * 0.10, halfWidth * 0.88, 0.66 / stretch);
                highlights.AddEllipse(x - halfWidth * 0.26, y - radius * 0.24, halfWidth * 0.46, 0.46 / stretch);
            }
        }
    }

    /// <summary>Creates a picture of a stalk with many small blossoms, which stands on the origin.</summary>
    private SKPicture CreateTallFlower(OklabColor flowers, OklabColor green) => RecordPicture(() =>
    {
        DrawShape(new Outline().MoveTo(-1.6, 0).LineTo(0, -60).LineTo(1.6, 0).Close(), green.Lighten(-0.08));
        var shadedBlossoms = new Outline()
            .AddEllipse(4, -58, 6)
            .AddEllipse(4, -70, 6.4)
            .AddEllipse(3, -82, 6)
            .AddEllipse(2, -94, 4.6);
        DrawShape(shadedBlossoms, flowers.Lighten(-0.08));
        var litBlossoms = new Outline()
            .AddEllipse(-4, -54, 6)
            .AddEllipse(-4, -66, 6.4)
            .AddEllipse(-3.4, -78, 6)
            .AddEllipse(-2, -90, 5)
            .AddEllipse(0, -101, 3.4);
        DrawShape(litBlossoms, flowers.Lighten(-0.015));
    });

    /// <summary>Paints flowers in the lower corners of the picture. They are highest at the sides.</summary>
    private void DrawNearFlowers(SKPicture flower)
    {
        for (var i = 0; i < 40; i++)
        {
            var x = PickRandom(GetRandom(-10, 420), GetRandom(Width - 420, Width + 10));
            var y = Height + 20 + GetRandom(-40, 60) - 90 * Math.Abs(x / Width - 0.5);
            DrawPicture(flower, x, y, GetRandom(1.6, 2.9), GetRandom(-12, 12));
        }
    }
}
