namespace Morvane.Landscapes;

/// <summary>Hills with rows of round tea bushes.</summary>
internal sealed class Tea : LandscapeView
{
    protected override void Draw()
    {
        DrawSky(1500, GetRandom(260, 980) * Width / PortraitWidth, GetRandom(540, 700), 60);
        var green = GetLitColor(0.72, 0.105, GetRandomForChapter(125, 160));
        DrawMountains(GetRandom(850, 910), 1420, 0.46, width: 1250);
        DrawMist(1300, 300, 0.8);
        for (var i = 0; i < 5; i++)
        {
            var part = i / 4.0;
            var tilt = i % 2 == 1 ? LeftDirectionX : -LeftDirectionX;
            var y = 1290 + 850 * Math.Pow(part, 1.15);
            var near = 0.40 + 0.6 * part;
            var hill = CreateWave(y, 26 + 26 * part, 0.75, tilt * (150 + 160 * part));
            var tone = AddHaze(green, near);
            if (i == 1)
                DrawHouse(hill, green);
            if (i == 2)
                foreach (var (at, height, light) in new[] { (150, 250, -0.02), (250, 300, 0), (350, 210, 0.02) })
                    DrawTree(FlipX(at), GetYAt(hill, FlipX(at)) + 12, height, tone.Lighten(light), AddHaze(GetLitColor(0.5, 0.05, 40), 0.7));
            DrawShape(CreateGround(hill), Fill.Vertical((0, tone.Lighten(0.035)), (0.5, tone.Lighten(-0.03))));
            DrawClipped(CreateGround(hill), () => DrawBushes(hill, tone, part, Width / 2 + tilt * GetRandom(250, 500)));
            if (i < 4)
                DrawMist(y + 270, 300, 0.34 - 0.06 * i);
        }
        var flower = CreateFlower(5, GetLitColor(0.97, 0.02, 90), GetLitColor(0.86, 0.12, 85), 16);
        for (var i = 0; i < ScaleCountToWidth(26); i++)
            DrawPicture(flower, GetRandom(0, Width), GetRandom(2360, Height), GetRandom(0.8, 1.5), GetRandom(0, 70));
    }

    private void DrawHouse(Point[] hill, OklabColor leaves)
    {
        var x = FlipX(GetRandom(720, 940));
        if (ChooseMotifIndex(2) == 0)
            DrawCabin(x, GetYAt(hill, x) + 12, 130, AddHaze(GetLitColor(0.84, 0.04, 70), 0.8), AddHaze(GetLitColor(0.62, 0.08, 40), 0.8), GetLampColor(85));
        else
            DrawPagoda(x, GetYAt(hill, x) + 12, 330, AddHaze(GetLitColor(0.68, 0.10, 30), 0.75), AddHaze(GetLitColor(0.92, 0.03, 80), 0.8),
            Light.HasDarkSky ? GetLampColor(85) : AddHaze(GetLitColor(0.66, 0.06, 50), 0.7));
        DrawTree(x + 130, GetYAt(hill, x + 130) + 10, 190, AddHaze(leaves, 0.7), AddHaze(GetLitColor(0.5, 0.05, 40), 0.6));
    }

    private void DrawBushes(Point[] hill, OklabColor tone, double nearness, double centreX)
    {
        var down = 10 + 10 * nearness;
        var width = 15 + 26 * nearness;
        for (; down < 560; width *= 1.07)
        {
            Point[] row = [.. hill.Select(spot => new Point(spot.X, spot.Y + down + down * 0.34 * Math.Pow((spot.X - centreX) / Width, 2)))];
            DrawStroke(new Outline().AddCurve(row), tone.Lighten(-0.045), width);
            DrawStroke(new Outline().AddCurve(row), tone.Lighten(0.028), width * 0.74, dotDistance: width * 0.66,
                offset: new Point(-width * 0.04, -width * 0.14));
            down += width * 1.42;
        }
    }
}
