namespace Morvane.Landscapes;

/// <summary>A still lake that reflects the mountains behind it.</summary>
internal sealed class Lake : LandscapeView
{
    protected override void Draw()
    {
        var water = GetRandom(1330, 1430);
        var green = GetLitColor(0.64, 0.07, GetRandomForChapter(150, 178));
        DrawSky(water, Width / 2 + LeftDirectionX * GetRandom(120, 330), GetRandom(560, 720), 62);
        var far = Light.Horizon.Mix(Light.SkyMiddle, 0.5);
        var near = Light.SkyTop.Mix(Light.FarMountains, 0.35).Lighten(-0.01);
        DrawWithReflection(water, 0.5, far, near, () =>
        {
            var snow = LitWhite.Mix(Haze, 0.12);
            var middle = Width / 2 - LeftDirectionX * GetRandom(60, 210);
            DrawMountains(GetRandom(740, 800), water, 0.55, snow, middle, GetRandom(1180, 1320));
            DrawPeak(middle - LeftDirectionX * GetRandom(300, 380), GetRandom(1110, 1150), water, 720, AddHaze(Light.FarMountains, 0.78));
            DrawPeak(middle + LeftDirectionX * GetRandom(330, 430), GetRandom(1070, 1110), water, 860, AddHaze(Light.FarMountains, 0.78));
            var shore = CreateWave(water - 46, 26, 1.3);
            var tone = AddHaze(green, 0.72);
            DrawHill(shore, tone.Lighten(0.03), tone, water, 0.02);
            DrawPines(shore, 46, 50, 110, tone.Lighten(-0.02), tone.Lighten(-0.065));
        });
        DrawMist(water, 90, 0.5);
        DrawRipples(water, 2400, 30, 0.3);
        var wood = GetLitColor(0.62, 0.07, 55);
        if (Chance(0.6))
            DrawBoat(Width / 2 - LeftDirectionX * GetRandom(120, 260), GetRandom(1640, 1720), AddHaze(wood, 0.8));
        switch (ChooseMotifIndex(3))
        {
            case 0:
                DrawShore(green.Lighten(-0.03));
                break;
            case 1:
                DrawIsland(FlipX(GetRandom(330, 480)), GetRandom(1800, 1900), GetRandom(300, 400), AddHaze(green, 0.92));
                DrawJetty(wood.Lighten(0.08));
                break;
            default:
                foreach (var (x, y, w) in new[] { (1050, 1760, 190), (180, 2080, 330), (1130, 2440, 420) })
                    DrawIsland(FlipX(x + GetRandom(-40, 40)), y, w, AddHaze(green, 0.7 + (y - 1760) / 2400.0));
                break;
        }
    }

    private void DrawIsland(double x, double y, double width, OklabColor plants)
    {
        DrawDisc(x, y + width * 0.06, width * 0.58, plants.Lighten(-0.14), 0.35, 0.13);
        var pine = CreatePine(plants.Lighten(-0.02), plants.Lighten(-0.07));
        for (var i = 0; i < 7; i++)
            DrawPicture(pine, x + (i - 3) * width * 0.12 + GetRandom(-0.03, 0.03) * width, y + GetRandom(-6, 8),
                width * (0.95 - 0.17 * Math.Abs(i - 3)) * GetRandom(0.8, 1.1) / 100);
        DrawDisc(x, y + width * 0.02, width * 0.5, Fill.Vertical((0, plants.Lighten(0.07)), (1, plants.Lighten(-0.03))), 1, 0.11);
        DrawShape(AddRipple(new Outline(), x, y + width * 0.085, width * 0.6, 5), LitWhite, 0.4);
    }

    private void DrawJetty(OklabColor wood)
    {
        var from = FlipX(760);
        var to = FlipX(640);
        double Middle(double part) => from + (to - from) * part;
        double Half(double part) => 190 - 120 * part;
        for (var i = 0; i < 5; i++)
            foreach (var side in new[] { -1, 1 })
                if (i / 4.5 is var part && Middle(part) + side * Half(part) is var x)
                    DrawBox(x - 14 + part * 6, Height - 40 - 640 * part, 28 - part * 12, 130 - 60 * part, wood.Lighten(-0.14), 1, 6);
        for (var i = 22; i >= 0; i--)
        {
            var part = Math.Pow(i / 22.0, 0.8);
            var x = Middle(part);
            var y = Height + 30 - 700 * part;
            var half = Half(part);
            var thick = 44 - 26 * part;
            DrawBox(x - half, y - thick, half * 2, thick * 0.92,
                Fill.Horizontal((0, wood.Lighten(0.03 + GetRandom(-0.012, 0.012))), (1, wood.Lighten(-0.03))), 1, 4);
        }
    }

    private void DrawBoat(double x, double y, OklabColor wood)
    {
        DrawShape(new Outline("Mqqhqz", x - 110, y - 26, 110, 22, 220, 0, -16, 46, -60, 48, -100, -46, -2, -60, -48), wood);
        DrawShape(new Outline("Mqqqqz", x - 110, y - 26, 110, 22, 220, 0, -6, 14, -12, 20, -98, 14, -196, 0, -8, -8, -12, -20),
            wood.Lighten(0.08));
        DrawShape(new Outline("Mqqz", x - 100, y + 26, 110, 20, 200, 0, -100, 26, -200, 0), LitWhite, 0.35);
    }

    private void DrawShore(OklabColor plants)
    {
        Point[] bank = [FlipPoint(-30, 2230), FlipPoint(200, 2250), FlipPoint(480, 2360), FlipPoint(780, 2500), FlipPoint(Width + 30, 2600)];
        if (LeftDirectionX > 0)
            Array.Reverse(bank);
        var pine = CreatePine(plants.Lighten(-0.02), plants.Lighten(-0.07));
        foreach (var (at, size) in new[] { (40, 8.4), (170, 6.2), (290, 4.6), (400, 3.1) })
        {
            var x = FlipX(at + GetRandom(-25, 25));
            DrawPicture(pine, x, GetYAt(bank, x) + 26, size * GetRandom(0.93, 1.07));
        }
        DrawHill(bank, plants.Lighten(0.07), plants.Lighten(-0.02));
        for (var i = 0; i < 5; i++)
        {
            var x = FlipX(GetRandom(380, 1000));
            DrawGrass(x, GetYAt(bank, x) + 20, 9, GetRandom(90, 170), plants.Lighten(-0.05 + 0.02 * i), 50);
        }
    }
}
