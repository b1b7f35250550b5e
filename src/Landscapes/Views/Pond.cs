namespace Morvane.Landscapes;

/// <summary>A pond, seen from above, with carp in the water and lily pads along the edges.</summary>
internal sealed class Pond : LandscapeView
{
    private OklabColor _brightWaterColor, _deepWaterColor;

    public override double OverlayOpacity => 0.22;

    protected override void Draw()
    {
        var hue = GetRandomForChapter(165, 215);
        (_brightWaterColor, _deepWaterColor) = (GetLitColor(0.84, 0.055, hue), GetLitColor(0.74, 0.065, hue + 12));
        DrawBox(0, 0, Width, Height, Fill.Diagonal(0.6, 1, (0, _brightWaterColor.Lighten(0.03)), (0.5, _brightWaterColor), (1, _deepWaterColor)));
        DrawGlow(250, 500, 1000, LightColor, Light.HasDarkSky ? 0.2 : 0.5, 1.3);
        for (var i = 0; i < ScaleCountToWidth(26); i++)
        {
            var y = GetRandom(0, Height);
            DrawShape(CreateBlob(GetRandom(0, Width), y, GetRandom(40, 130), 7, 0.7), _brightWaterColor.Mix(_deepWaterColor, y / Height).Lighten(-0.025), 0.38);
        }
        for (var i = 0; i < ScaleCountToWidth(13); i++)
            DrawStroke(CreateBlob(GetRandom(0, Width), GetRandom(0, Height), GetRandom(130, 330), 8, 0.62), LightColor, GetRandom(4, 10), 0.16);
        DrawCarp();
        DrawLilyPads(GetLitColor(0.745, 0.095, hue - 45).Mix(_brightWaterColor, 0.16), GetLitColor(0.87, 0.075, GetRandomForChapter(-25, 15)));
    }

    private Outline CreateBlob(double x, double y, double radius, int cornerCount, double heightRatio) =>
        new Outline().AddClosedCurve([.. Enumerable.Range(0, cornerCount).Select(i =>
        {
            var (sin, cos) = Math.SinCos(Math.Tau * i / cornerCount);
            return new Point(x + cos * radius * GetRandom(0.8, 1.1), y + sin * radius * heightRatio * GetRandom(0.8, 1.1));
        })]);

    private void DrawCarp()
    {
        OklabColor[] coats = [GetLitColor(0.78, 0.12, GetRandom(35, 60)), GetLitColor(0.96, 0.02, 80), GetLitColor(0.86, 0.09, 75)];
        for (var i = 0; i < ScaleCountToWidth(5); i++)
        {
            var coat = coats[i % 3];
            var spots = i % 3;
            var x = GetRandom(180, Width - 180);
            var y = 420 + i * 430 + GetRandom(-120, 120);
            var turn = GetRandom(0, 360);
            var size = GetRandom(1.2, 1.9);
            DrawPicture(RecordPicture(() => DrawShape(Fins(Body()), _deepWaterColor.Lighten(-0.10), 0.28)), x + 22, y + 46, size, turn);
            DrawPicture(RecordPicture(() =>
            {
                DrawShape(Fins(new Outline()), coat.Mix(_brightWaterColor, 0.6));
                DrawShape(Body(), coat.Mix(_brightWaterColor, 0.28));
                if (spots > 0)
                    DrawShape(new Outline("MQQzMQQz", -8, -46, 10, -54, 14, -30, 4, -14, -10, -22, -12, 2, 8, -6, 14, 12, 4, 30, -8, 24),
                        (spots == 1 ? coats[0] : coat.Lighten(-0.08)).Mix(_brightWaterColor, 0.28));
            }), x, y, size, turn);
        }

        static Outline Body() => new("MCCCCz", 0, -60, 20, -56, 24, -20, 18, 8, 14, 34, 5, 52, 0, 62, -5, 52, -14, 34, -18, 8, -24,
            -20, -20, -56, 0, -60);

        static Outline Fins(Outline outline) => outline.Add("MQQzMQQzMQQQQz", 16, -18, 44, -8, 40, 14, 26, 6, 16, 2, -16, -18, -44, -8, -40,
            14, -26, 6, -16, 2, 0, 54, 22, 74, 18, 104, 6, 92, 0, 86, -6, 92, -18, 104, -22, 74, 0, 54);
    }

    private void DrawLilyPads(OklabColor leaves, OklabColor lotus)
    {
        // Place many lily pads along the edges, and leave the middle free.
        var pads = new List<(Point At, double R)>();
        for (var i = 0; i < ScaleCountToWidth(900); i++)
        {
            var at = new Point(GetRandom(-40, Width + 40), GetRandom(-40, Height + 40));
            var rim = Math.Min(at.X, Width - at.X);
            var far = at.Y is > 420 and < 2060 ? rim / 330 : Math.Min(rim / 520, (at.Y < 1300 ? at.Y : Height - at.Y) / 430);
            var r = GetRandom(60, 150) * (1.08 - 0.5 * Math.Clamp(far, 0, 1));
            if (far <= 0.62 && pads.TrueForAll(pad => at.DistanceTo(pad.At) >= (r + pad.R) * 0.86))
                pads.Add((at, r));
        }
        foreach (var (at, r) in pads.OrderBy(pad => pad.R))
            DrawLilyPad(at.X, at.Y, r, GetRandom(0, Math.Tau), leaves.Lighten(GetRandom(-0.03, 0.03)));
        var flowers = new List<Point>();
        foreach (var (at, r) in pads.OrderByDescending(pad => pad.R))
            if (flowers.Count < 6 && at.X > 60 && at.X < Width - 60 && at.Y is > 60 and < Height - 60
                && !(at.X > 230 && at.X < Width - 230 && at.Y is < 440 or > 2280) && flowers.TrueForAll(flower => flower.DistanceTo(at) > 420))
            {
                flowers.Add(at);
                DrawLotus(at.X + r * 0.3, at.Y - r * 0.25, GetRandom(0.86, 1.2), lotus);
            }
    }

    private void DrawLilyPad(double x, double y, double radius, double rotation, OklabColor tone)
    {
        const double Gap = 0.23;
        Point Rim(double part, double size = 1)
        {
            var (sin, cos) = Math.SinCos(rotation + Gap + part * (Math.Tau - 2 * Gap));
            return new Point(x + cos * radius * size, y + sin * radius * size * 0.92);
        }
        Outline Leaf() => new Outline().AddPolyline([new(x, y), .. Enumerable.Range(0, 41).Select(i => Rim(i / 40.0))]).Add("z");
        DrawShape(Leaf(), _deepWaterColor.Lighten(-0.16), 0.28, radius * 0.20);
        DrawShape(Leaf(), tone.Lighten(-0.05), offsetY: radius * 0.045);
        DrawShape(Leaf(), Fill.Diagonal(0.7, 1, (0, tone.Lighten(0.055)), (1, tone.Lighten(-0.02))));
        var veins = new Outline();
        for (var i = 1; i < 10; i++)
            veins.Add("ML", Rim(i / 10.0, 0.12).X, Rim(i / 10.0, 0.12).Y, Rim(i / 10.0, 0.84).X, Rim(i / 10.0, 0.84).Y);
        DrawStroke(veins, tone.Lighten(0.075), Math.Max(2, radius * 0.018), 0.55);
    }

    private void DrawLotus(double x, double y, double size, OklabColor blossom) => DrawPicture(RecordPicture(() =>
    {
        DrawDisc(10, 26, 92, _deepWaterColor.Lighten(-0.16), 0.22, 0.8);
        foreach (var (ring, petals, l, w, light) in new[] { (0, 9, 100, 30, -0.05), (1, 8, 78, 27, 0), (2, 6, 54, 22, 0.045) })
            for (var i = 0; i < petals; i++)
            {
                var turn = 360 * (i + 0.5 * ring) / petals + 8;
                DrawRotated(turn, 0, 0, () => DrawShape(new Outline("MCCz", 0, 0, w, -l * 0.25, w * 0.9, -l * 0.72, 0, -l, -w * 0.9, -l * 0.72,
                    -w, -l * 0.25, 0, 0), blossom.Lighten(light + (turn is > 180 and < 360 ? 0.02 : -0.01))));
            }
        DrawDisc(0, 0, 20, GetLitColor(0.88, 0.12, 88), heightRatio: 0.9);
        DrawDisc(0, -2, 11, GetLitColor(0.80, 0.12, 75), heightRatio: 0.9);
    }), x, y, size);
}
