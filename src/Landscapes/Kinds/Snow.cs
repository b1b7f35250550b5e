using SkiaSharp;

namespace Morvane.Landscapes;

/// <summary>Snowy hills with pines, and a hut with a lit window.</summary>
internal sealed class Snow : Landscape
{
    private readonly OklabColor _snowColor, _shadedSnowColor, _pineColor;

    public Snow(Painting painting) : base(painting)
    {
        _snowColor = GetLitColor(0.93, 0.022, 240);
        _shadedSnowColor = Light.HasDarkSky
            ? _snowColor.Mix(Light.FarMountains, 0.5)
            : Light.FarMountains.Mix(Light.SkyMiddle, 0.62).Lighten(0.02, 1.1);
        _pineColor = GetLitColor(0.57, 0.06, GetRandomForChapter(185, 225));
    }

    public override void Draw()
    {
        Sky.Draw(horizon: 1500, sunX: GetRandom(350, 900), sunY: GetRandom(540, 660), sunRadius: 60);
        Mountains.DrawRange(GetRandom(790, 850), bottom: 1440, visibilityInHaze: 0.50, LitWhite, mainX: FlipX(GetRandom(330, 460)));
        Sky.DrawMist(1340, height: 260);

        DrawHillWithPines(0, y: 1330, visibilityInHaze: 0.36, pineCount: 26, pineSize: 0.6);
        DrawHillWithPines(1, y: 1500, visibilityInHaze: 0.54, pineCount: 15, pineSize: 1.1);
        DrawHillWithPines(2, y: 1740, visibilityInHaze: 0.72, pineCount: 8, pineSize: 2);
        DrawHillWithPines(3, y: 2020, visibilityInHaze: 0.88, pineCount: 0, pineSize: 0);
        DrawForeground();
        DrawSnowflakes();
    }

    /// <summary>Paints a hill with pines.</summary>
    /// <param name="index">Index of the hill. 0 is the farthest one. A cabin stands on the next one.</param>
    private void DrawHillWithPines(int index, double y, double visibilityInHaze, int pineCount, double pineSize)
    {
        var hill = CreateWave(y, 50 + 12 * index, 0.9 + 0.1 * index, tilt: GetRandom(-90, 90) + (index % 2 == 1 ? 110 : -110));
        var pine = CreatePineInHaze(visibilityInHaze);
        for (var i = 0; i < ScaleCountToWidth(pineCount); i++)
        {
            var x = GetRandom(-20, Width + 20);
            // Keep the middle of the near hills free.
            if (index < 2 || x is < 330 or > 910)
                DrawPicture(pine, x, hill.GetYAt(x) + 8, GetRandom(0.75, 1.25) * pineSize);
        }
        if (index == 1)
        {
            var x = FlipX(GetRandom(680, 820));
            Buildings.DrawCabin(x, hill.GetYAt(x) + 14, width: 160, AddHaze(GetLitColor(0.55, 0.06, 45), 0.8), roof: _snowColor, GetLampColor(80));
        }
        var topColor = _snowColor.Mix(Light.SkyMiddle, 0.42 * (1 - visibilityInHaze));
        var bottomColor = _shadedSnowColor.Mix(Light.SkyMiddle, 0.5 * (1 - visibilityInHaze));
        DrawHill(hill, topColor, bottomColor, bottom: y + 620, edgeLightness: 0.02);
    }

    private SKPicture CreatePineInHaze(double visibilityInHaze)
    {
        var color = AddHaze(_pineColor, visibilityInHaze);
        return CreateSnowyPine(color.Lighten(0.02), color.Lighten(-0.035), _snowColor.Mix(Haze, 0.35 * (1 - visibilityInHaze)));
    }

    /// <summary>Creates a picture of a snow-covered pine that is about 100 units high and stands on the origin.</summary>
    private SKPicture CreateSnowyPine(OklabColor lit, OklabColor dark, OklabColor snow) => RecordPicture(() =>
    {
        DrawBox(-3, -8, 6, 8, dark.Lighten(-0.05));
        foreach (var (top, bottom, width) in new[] { (-44, -4, 34), (-66, -24, 28), (-86, -46, 21), (-102, -66, 14.0) })
        {
            var middle = (top + bottom) / 2 + 5;
            var layer = new Outline()
                .MoveTo(0, top)
                .CurveTo((-width * 0.3, middle), (-width, bottom))
                .CurveTo((0, bottom + 7), (width, bottom))
                .CurveTo((width * 0.3, middle), (0, top))
                .Close();
            DrawShape(layer, lit);
            var shadedHalf = new Outline()
                .MoveTo(0, top)
                .CurveTo((width * 0.3, middle), (width, bottom))
                .CurveTo((width * 0.5, bottom + 3.6), (0, bottom + 3.5))
                .Close();
            DrawShape(shadedHalf, dark);
            DrawShape(CreateSnowOnLayer(top, middle, bottom, width), snow);
        }
    });

    /// <summary>Creates the outline of the snow on a layer of branches. It covers the upper three quarters of the layer, and has a zigzag lower edge.</summary>
    private static Outline CreateSnowOnLayer(double top, double middle, double bottom, double width)
    {
        var right = Point.GetPointOnCurve(new Point(0, top), new Point(width * 0.3, middle), new Point(width, bottom), 0.74);
        var controlX = width * 0.22;
        var controlY = (top + right.Y) / 2 + 2;
        var snow = new Outline()
            .MoveTo(0, top - 1.5)
            .CurveTo((controlX, controlY), (right.X + 1, right.Y));
        foreach (var (partOfWidth, down) in new[] { (0.62, 5), (0.30, -2), (-0.02, 6), (-0.36, -1), (-0.68, 4) })
            snow.LineTo(right.X * partOfWidth, right.Y + down * width / 30);
        return snow
            .LineTo(-right.X - 1, right.Y)
            .CurveTo((-controlX, controlY), (0, top - 1.5))
            .Close();
    }

    /// <summary>Paints two slopes with large pines, and in some pictures a snowman.</summary>
    private void DrawForeground()
    {
        var slope = CreateWave(2290, height: 40, waveCount: 0.8, tilt: LeftDirectionX * 140);
        var pine = CreatePineInHaze(0.88);
        foreach (var (averageX, size) in new[] { (Width - 60, 4.6), (250, 5.4), (70, 7.8) })
        {
            var x = FlipX(averageX);
            DrawPicture(pine, x, slope.GetYAt(x) + 34, size * GetRandom(0.93, 1.06));
        }
        DrawHill(slope, _snowColor, _snowColor.Mix(_shadedSnowColor, 0.62), edgeLightness: 0.02);
        var nearSlope = CreateWave(2500, height: 34, waveCount: 1, tilt: -LeftDirectionX * 90);
        DrawHill(nearSlope, _snowColor.Lighten(0.01), _snowColor.Mix(_shadedSnowColor, 0.7), edgeLightness: 0.02);
        if (ChooseMotifIndex(2) == 1)
            DrawSnowman(FlipX(GetRandom(640, 820)), slope.GetYAt(FlipX(720)) + 150, height: 250);
    }

    private void DrawSnowman(double x, double y, double height)
    {
        var black = GetLitColor(0.42, 0.05, 300);
        var scarf = GetLitColor(0.72, 0.12, GetRandomForChapter(15, 45));
        var shade = _snowColor.Lighten(-0.08);
        DrawDisc(x, y + height * 0.02, height * 0.36, shade.Lighten(-0.08), opacity: 0.5, heightRatio: 0.2);
        foreach (var (ballY, radius) in new[] { (0.22, 0.27), (0.60, 0.19), (0.88, 0.13) })
        {
            var ball = Fill.Diagonal(0.8, 1, (0, _snowColor.Lighten(0.03)), (0.6, _snowColor), (1, shade));
            DrawDisc(x, y - ballY * height, radius * height, ball);
        }
        // The scarf around the neck and its end, and the brim and the top of the hat.
        DrawBox(x - height * 0.14, y - height * 0.79, height * 0.28, height * 0.055, scarf, cornerRadius: height * 0.03);
        DrawBox(x + height * 0.04, y - height * 0.77, height * 0.06, height * 0.2, scarf.Lighten(-0.04), cornerRadius: height * 0.02);
        DrawBox(x - height * 0.15, y - height * 1.01, height * 0.30, height * 0.035, black, cornerRadius: height * 0.015);
        DrawBox(x - height * 0.09, y - height * 1.14, height * 0.18, height * 0.15, black, cornerRadius: height * 0.015);
        // Two eyes and two buttons.
        foreach (var (dotX, dotY) in new[] { (-0.045, 0.91), (0.045, 0.91), (0, 0.64), (0, 0.55) })
            DrawDisc(x + dotX * height, y - dotY * height, height * 0.014, black);
        var nose = Outline.Around(x, y, height).MoveTo(0, -0.885).LineTo(0.11, -0.86).LineTo(0, -0.85).Close();
        DrawShape(nose, GetLitColor(0.76, 0.14, 55));
    }

    private void DrawSnowflakes()
    {
        var flakes = new Outline();
        for (var i = 0; i < ScaleCountToWidth(110); i++)
            flakes.AddEllipse(GetRandom(0, Width), GetRandom(0, Height), GetRandom(3, 9));
        DrawShape(flakes, LitWhite, opacity: 0.75);
    }
}
