namespace Morvane.Landscapes;

/// <summary>A coral reef under water, with rays of light, corals along the edges, and shoals of fish.</summary>
internal sealed class Reef(Painting painting) : Landscape(painting)
{
    public override double OverlayOpacity => 0.18;

    public override void Draw()
    {
        var hue = GetRandomForChapter(195, 225);
        var brightWater = GetLitColor(0.90, 0.055, hue - 20);
        var deepWater = GetLitColor(0.66, 0.085, hue + 14);
        Haze = brightWater.Mix(deepWater, 0.45);
        DrawBox(0, 0, Width, Height, Fill.Vertical((0, brightWater), (0.4, Haze), (1, deepWater)));
        DrawGlow(FlipX(420), -40, radius: 1100, LightColor, opacity: Light.HasDarkSky ? 0.1 : 0.55, heightRatio: 0.8);
        DrawSunbeams();

        OklabColor[] colors = [GetLitColor(0.78, 0.11, 15), GetLitColor(0.83, 0.10, 65), GetLitColor(0.74, 0.09, 320), GetLitColor(0.80, 0.08, 170)];
        DrawSeabed(1900, visibilityInHaze: 0.30, coralSize: 0.55, colors, deepWater);
        DrawSeabed(2180, visibilityInHaze: 0.55, coralSize: 0.8, colors, deepWater);
        DrawSeabed(2460, visibilityInHaze: 0.9, coralSize: 1.2, colors, deepWater);
        foreach (var (x, y, size, count) in new[] { (380, 820, 0.9, 9), (840, 1330, 1.3, 7), (520, 1720, 0.7, 10) })
            DrawShoal(FlipX(x), y + GetRandom(-90, 90), size, count, PickRandom(colors).Mix(Haze, 0.3));
        DrawBubbles();
    }

    private void DrawSunbeams()
    {
        for (var i = 0; i < 6; i++)
        {
            var x = FlipX(120 + i * 170 + GetRandom(-50, 50));
            var width = GetRandom(50, 130);
            var bottomX = x + width * 2.4 - LeftDirectionX * 420;
            Sky.DrawSunbeam(x, width, bottomX, width * 3.2, bottom: 2100, opacity: Light.HasDarkSky ? 0.1 : 0.28);
        }
    }

    /// <summary>Paints a strip of sand with corals behind it. Most of them stand near the sides of the picture.</summary>
    private void DrawSeabed(double y, double visibilityInHaze, double coralSize, OklabColor[] coralColors, OklabColor deepWater)
    {
        var seabed = CreateWave(y, height: 50, waveCount: 1.1);
        for (var i = 0; i < 9; i++)
        {
            var x = PickRandom(GetRandom(-20, 420), GetRandom(Width - 420, Width + 20), GetRandom(0, Width));
            var distanceFromSide = Math.Min(x, Width - x);
            var height = coralSize * GetRandom(170, 300) * (1.25 - distanceFromSide / Width);
            DrawCoral(x, seabed.GetYAt(x) + 30, height, AddHaze(PickRandom(coralColors), visibilityInHaze));
        }
        var sand = GetLitColor(0.88, 0.045, 85);
        DrawHill(seabed, AddHaze(sand, visibilityInHaze * 0.8), AddHaze(deepWater, visibilityInHaze), edgeLightness: 0.02);
    }

    /// <summary>Paints a round coral, a bundle of tubes, or a branching coral.</summary>
    private void DrawCoral(double x, double y, double height, OklabColor color)
    {
        switch (PickRandom(0, 1, 2))
        {
            case 0:
                Plants.DrawFoliage(x, y - height * 0.3, height * 0.5, color, discCount: 9, contrast: 0.035);
                break;
            case 1:
                for (var i = -2; i <= 2; i++)
                {
                    var tubeHeight = height * GetRandom(0.55, 1.05);
                    DrawRotated(i * 13, x, y, () => DrawTube(x, y, height * 0.15, tubeHeight, color));
                }
                break;
            default:
                DrawBranch(x, y, height * 0.42, degrees: -90, height * 0.085, color, remainingDepth: 4);
                break;
        }
    }

    private void DrawTube(double x, double bottom, double width, double height, OklabColor color)
    {
        var tube = Fill.Horizontal((0, color.Lighten(0.04)), (1, color.Lighten(-0.05)));
        DrawBox(x - width / 2, bottom - height, width, height, tube, cornerRadius: width / 2);
        DrawDisc(x, bottom - height + width * 0.45, width * 0.3, color.Lighten(-0.09), heightRatio: 0.6);
    }

    /// <summary>Paints a branch, and two smaller ones at its end.</summary>
    /// <param name="degrees">Direction of the branch: 0 is to the right, and -90 up.</param>
    /// <param name="remainingDepth">How many times the coral still branches, including this branch.</param>
    private void DrawBranch(double x, double y, double length, double degrees, double width, OklabColor color, int remainingDepth)
    {
        var (sin, cos) = Math.SinCos(degrees * Math.PI / 180);
        var endX = x + cos * length;
        var endY = y + sin * length;
        DrawStroke(new Outline().MoveTo(x, y).LineTo(endX, endY), color, width);
        if (remainingDepth == 1)
            return;
        foreach (var side in new[] { -1, 1 })
        {
            var nextLength = length * GetRandom(0.62, 0.8);
            var nextDegrees = degrees + side * GetRandom(17, 36);
            DrawBranch(endX, endY, nextLength, nextDegrees, width * 0.78, color.Lighten(0.012), remainingDepth - 1);
        }
    }

    private void DrawShoal(double x, double y, double size, int count, OklabColor color)
    {
        var fish = RecordPicture(() =>
        {
            var tail = new Outline().MoveTo(24, 0).LineTo(58, -22).LineTo(58, 22).Close();
            DrawShape(tail, color.Lighten(-0.04));
            var body = new Outline()
                .MoveTo(-44, 0)
                .CurveTo((-8, -34), (34, 0))
                .CurveTo((-8, 34), (-44, 0))
                .Close();
            DrawShape(body, Fill.Vertical((0, color.Lighten(0.05)), (1, color.Lighten(-0.03))));
            var stripe = new Outline()
                .MoveTo(-8, -17)
                .CurveTo((2, 0), (-8, 17))
                .CurveTo((8, 0), (-8, -17))
                .Close();
            DrawShape(stripe, LitWhite, opacity: 0.7);
            var eye = GetLitColor(0.4, 0.04, 300);
            DrawDisc(-28, -4, radius: 4, eye);
        });
        for (var i = 0; i < count; i++)
        {
            var fishX = x + GetRandom(-210, 210);
            var fishY = y + GetRandom(-110, 110);
            DrawPicture(fish, fishX, fishY, size * GetRandom(0.75, 1.15), GetRandom(-10, 10), isMirrored: LeftDirectionX > 0);
        }
    }

    private void DrawBubbles()
    {
        for (var i = 0; i < 36; i++)
        {
            var x = PickRandom(GetRandom(100, 220), GetRandom(Width - 260, Width - 120), GetRandom(0, Width));
            var radius = GetRandom(5, 17);
            var y = GetRandom(300, 2300);
            DrawDisc(x, y, radius, LightColor, opacity: 0.28);
            DrawDisc(x - radius * 0.3, y - radius * 0.3, radius * 0.35, LightColor, opacity: 0.5);
        }
    }
}
