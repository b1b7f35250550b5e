namespace Morvane.Landscapes;

/// <summary>A still lake that reflects the mountains behind it.</summary>
internal sealed class Lake : LandscapeView
{
    protected override void Draw()
    {
        var (water, green) = (Random(1330, 1430), GetLitColor(0.64, 0.07, ChapterRandom(150, 178)));
        DrawSky(water, Width / 2 + MirrorSign * Random(120, 330), Random(560, 720), 62);
        var (far, near) = (Light.Horizon.Mix(Light.SkyMiddle, 0.5), Light.SkyTop.Mix(Light.FarMountains, 0.35).Lighten(-0.01));
        DrawWithReflection(water, 0.5, far, near, () =>
        {
            var (snow, middle) = (LitWhite.Mix(Haze, 0.12), Width / 2 - MirrorSign * Random(60, 210));
            DrawMountains(Random(740, 800), water, 0.55, snow, middle, Random(1180, 1320));
            DrawPeak(middle - MirrorSign * Random(300, 380), Random(1110, 1150), water, 720, AddHaze(Light.FarMountains, 0.78));
            DrawPeak(middle + MirrorSign * Random(330, 430), Random(1070, 1110), water, 860, AddHaze(Light.FarMountains, 0.78));
            var (shore, tone) = (CreateWave(water - 46, 26, 1.3), AddHaze(green, 0.72));
            DrawHill(shore, tone.Lighten(0.03), tone, water, 0.02);
            DrawPines(shore, 46, 50, 110, tone.Lighten(-0.02), tone.Lighten(-0.065));
        });
        DrawMist(water, 90, 0.5);
        DrawRipples(water, 2400, 30, 0.3);
        var wood = GetLitColor(0.62, 0.07, 55);
        if (Chance(0.6))
            DrawBoat(Width / 2 - MirrorSign * Random(120, 260), Random(1640, 1720), AddHaze(wood, 0.8));
        switch (ChooseMotif(3))
        {
            case 0:
                DrawShore(green.Lighten(-0.03));
                break;
            case 1:
                DrawIsland(FlipX(Random(330, 480)), Random(1800, 1900), Random(300, 400), AddHaze(green, 0.92));
                DrawJetty(wood.Lighten(0.08));
                break;
            default:
                foreach (var (x, y, w) in new[] { (1050, 1760, 190), (180, 2080, 330), (1130, 2440, 420) })
                    DrawIsland(FlipX(x + Random(-40, 40)), y, w, AddHaze(green, 0.7 + (y - 1760) / 2400.0));
                break;
        }
    }

    private void DrawIsland(double x, double y, double w, OklabColor green)
    {
        DrawDisc(x, y + w * 0.06, w * 0.58, green.Lighten(-0.14), 0.35, 0.13);
        var pine = CreatePine(green.Lighten(-0.02), green.Lighten(-0.07));
        for (var i = 0; i < 7; i++)
            DrawStamp(pine, x + (i - 3) * w * 0.12 + Random(-0.03, 0.03) * w, y + Random(-6, 8),
                w * (0.95 - 0.17 * Math.Abs(i - 3)) * Random(0.8, 1.1) / 100);
        DrawDisc(x, y + w * 0.02, w * 0.5, Fill.Vertical((0, green.Lighten(0.07)), (1, green.Lighten(-0.03))), 1, 0.11);
        DrawShape(AddRipple(new Outline(), x, y + w * 0.085, w * 0.6, 5), LitWhite, 0.4);
    }

    private void DrawJetty(OklabColor wood)
    {
        var (from, to) = (FlipX(760), FlipX(640));
        double Middle(double part) => from + (to - from) * part;
        double Half(double part) => 190 - 120 * part;
        for (var i = 0; i < 5; i++)
            foreach (var side in new[] { -1, 1 })
                if (i / 4.5 is var part && Middle(part) + side * Half(part) is var x)
                    DrawBox(x - 14 + part * 6, Height - 40 - 640 * part, 28 - part * 12, 130 - 60 * part, wood.Lighten(-0.14), 1, 6);
        for (var i = 22; i >= 0; i--)
        {
            var part = Math.Pow(i / 22.0, 0.8);
            var (x, y, half, thick) = (Middle(part), Height + 30 - 700 * part, Half(part), 44 - 26 * part);
            DrawBox(x - half, y - thick, half * 2, thick * 0.92,
                Fill.Horizontal((0, wood.Lighten(0.03 + Random(-0.012, 0.012))), (1, wood.Lighten(-0.03))), 1, 4);
        }
    }

    private void DrawBoat(double x, double y, OklabColor wood)
    {
        DrawShape(new Outline("Mqqhqz", x - 110, y - 26, 110, 22, 220, 0, -16, 46, -60, 48, -100, -46, -2, -60, -48), wood);
        DrawShape(new Outline("Mqqqqz", x - 110, y - 26, 110, 22, 220, 0, -6, 14, -12, 20, -98, 14, -196, 0, -8, -8, -12, -20),
            wood.Lighten(0.08));
        DrawShape(new Outline("Mqqz", x - 100, y + 26, 110, 20, 200, 0, -100, 26, -200, 0), LitWhite, 0.35);
    }

    private void DrawShore(OklabColor green)
    {
        Point[] bank = [PointAt(-30, 2230), PointAt(200, 2250), PointAt(480, 2360), PointAt(780, 2500), PointAt(Width + 30, 2600)];
        if (MirrorSign > 0)
            Array.Reverse(bank);
        var pine = CreatePine(green.Lighten(-0.02), green.Lighten(-0.07));
        foreach (var (at, size) in new[] { (40, 8.4), (170, 6.2), (290, 4.6), (400, 3.1) })
        {
            var x = FlipX(at + Random(-25, 25));
            DrawStamp(pine, x, GetYAt(bank, x) + 26, size * Random(0.93, 1.07));
        }
        DrawHill(bank, green.Lighten(0.07), green.Lighten(-0.02));
        for (var i = 0; i < 5; i++)
        {
            var x = FlipX(Random(380, 1000));
            DrawGrass(x, GetYAt(bank, x) + 20, 9, Random(90, 170), green.Lighten(-0.05 + 0.02 * i), 50);
        }
    }
}
