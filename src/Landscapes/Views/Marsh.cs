namespace Morvane.Landscapes;

/// <summary>A marsh with still water between islands of reeds. Shows herons or water lilies.</summary>
internal sealed class Marsh : LandscapeView
{
    protected override void Draw()
    {
        var water = GetRandom(1330, 1400);
        var sunX = FlipX(GetRandom(640, 900));
        DrawSky(water, sunX, water - GetRandom(380, 560), 84, 4);
        var green = GetLitColor(0.70, 0.085, GetRandomForChapter(115, 150));
        var reed = GetLitColor(0.76, 0.08, GetRandomForChapter(85, 110));
        var far = Light.Horizon.Mix(Light.SkyMiddle, 0.4);
        var near = Light.SkyMiddle.Mix(Light.SkyTop, 0.8).Mix(green, 0.12);
        DrawWithReflection(water, 0.45, far, near, () =>
        {
            DrawHill(CreateWave(water - 190, 46, 1.1), AddHaze(Light.FarMountains, 0.32), Haze, water, 0.02);
            var shore = CreateWave(water - 60, 26, 1.3);
            var tone = AddHaze(green, 0.5);
            for (var i = 0; i < ScaleCountToWidth(22); i++)
                if (GetRandom(-20, Width + 20) is var x)
                    DrawFoliage(x, GetYAt(shore, x) - 10, GetRandom(26, 64), tone.Lighten(GetRandom(-0.02, 0.02)), 6, 0.025);
            DrawHill(shore, tone, tone.Lighten(-0.02), water, 0.02);
        });
        DrawMist(water, 150, 0.6);
        DrawGlitter(sunX, water, 0.35);
        var motif = ChooseMotifIndex(3);
        foreach (var (y, w, clear) in new[] { (1490, 220, 0.55), (1590, 290, 0.66), (1780, 330, 0.8), (1980, 370, 0.9) })
            DrawIsland(GetRandom(120, Width - 120), y + GetRandom(-30, 30), w, AddHaze(green, clear), AddHaze(reed, clear));
        DrawRipples(water + 60, 2500, 30, 0.32);
        if (motif == 0)
            DrawHeron(FlipX(GetRandom(620, 820)), GetRandom(2130, 2190), 330, AddHaze(GetLitColor(0.84, 0.025, 250), 0.95));
        else if (motif == 1)
            for (var i = 0; i < 4; i++)
                DrawHeron(FlipX(420 + i * 170 + GetRandom(-40, 40)), GetRandom(2030, 2290), GetRandom(170, 230), AddHaze(GetLitColor(0.84, 0.085, 10), 0.95));
        else
            DrawLilies(AddHaze(green.Lighten(0.03), 0.95), GetLitColor(0.90, 0.055, GetRandomForChapter(-20, 60)));
        foreach (var (x, height) in new[] { (70, 1050), (210, 760), (Width - 60, 620) })
            DrawReeds(FlipX(x), Height + 20, height, 11, green.Lighten(-0.04), GetLitColor(0.55, 0.06, 45));
    }

    private void DrawIsland(double x, double y, double width, OklabColor grass, OklabColor reed)
    {
        DrawDisc(x, y + width * 0.05, width * 0.62, grass.Lighten(-0.10), 0.35, 0.12);
        DrawGrass(x, y + 6, 26, width * 0.75, reed.Lighten(-0.03), width * 0.44, 0.12);
        DrawGrass(x - width * 0.06, y + 10, 22, width * 0.55, reed.Lighten(0.03), width * 0.42, 0.14);
        DrawDisc(x, y + 4, width * 0.52, Fill.Vertical((0, grass.Lighten(0.03)), (1, grass.Lighten(-0.04))), 1, 0.10);
    }

    private void DrawReeds(double x, double y, double height, int count, OklabColor leaf, OklabColor head)
    {
        DrawGrass(x, y, count * 2, height * 0.85, leaf, 130, 0.16);
        for (var i = 0; i < count / 2; i++)
        {
            var foot = x + GetRandom(-110, 110);
            var h = height * GetRandom(0.75, 1.05);
            var lean = GetRandom(-0.07, 0.07);
            DrawStroke(new Outline("MQ", foot, y, foot, y - h * 0.5, foot + lean * h, y - h), leaf.Lighten(0.03), 7);
            DrawStroke(new Outline("ML", foot + lean * h * 0.97, y - h * 0.99, foot + lean * h * 0.80, y - h * 0.85), head, 26);
        }
    }

    private void DrawLilies(OklabColor leaves, OklabColor flower)
    {
        for (var i = 0; i < ScaleCountToWidth(17); i++)
        {
            var x = GetRandom(180, Width - 180);
            var y = 2020 + 26 * i + GetRandom(-20, 20);
            var r = 44 + (y - 2000) * 0.075;
            DrawDisc(x, y + r * 0.08, r, leaves.Lighten(-0.10), 0.8, 0.32);
            DrawDisc(x, y, r, Fill.Vertical((0, leaves.Lighten(0.05)), (1, leaves)), 1, 0.30);
            if (i % 3 == 0)
                foreach (var (dx, h) in new[] { (-0.34, 0.30), (0.34, 0.30), (-0.18, 0.44), (0.18, 0.44), (0.0, 0.52) })
                    DrawShape(new Outline("MQQz", x, y, x + dx * r - r * 0.12, y - h * r * 0.5, x + dx * r, y - h * r,
                        x + dx * r + r * 0.12, y - h * r * 0.5, x, y), flower.Lighten(-dx * 0.08));
        }
    }

    private void DrawHeron(double x, double y, double height, OklabColor tone) => DrawPicture(RecordPicture(() =>
    {
        var dark = tone.Lighten(-0.16);
        DrawShape(AddRipple(AddRipple(new Outline(), 0, 0, 70, 5), 10, 8, 46, 3), LitWhite, 0.5);
        DrawStroke(new Outline("MLMLL", -6, -40, -6, 0, 10, -42, 14, -22, 8, 0), GetLitColor(0.72, 0.07, 70), 3);
        DrawShape(new Outline("MCCz", -48, -34, -30, -62, 10, -68, 26, -56, 22, -36, -10, -28, -48, -34),
            Fill.Vertical((0, tone.Lighten(0.03)), (1, tone.Lighten(-0.07))));
        DrawStroke(new Outline("MC", 20, -54, 42, -66, 4, -78, 22, -94), tone, 7);
        DrawDisc(25, -95, 6.5, tone);
        DrawShape(new Outline("MLLz", 28, -98, 52, -92, 28, -91), GetLitColor(0.82, 0.12, 75));
        DrawStroke(new Outline("MQ", 24, -99, 14, -101, 4, -93), dark, 2.4);
    }), x, y, height / 100, isMirrored: LeftDirectionX > 0);
}
