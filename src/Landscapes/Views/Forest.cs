namespace Morvane.Landscapes;

/// <summary>A dense forest with mossy trunks, ferns and small lights, and with mushrooms or a brook.</summary>
internal sealed class Forest : LandscapeView
{
    public override double VeilOpacity => 0.18;

    protected override void Draw()
    {
        var hue = ChapterRandom(135, 178);
        var (glow, green, bark) = (GetLitColor(0.95, 0.055, hue - 40), GetLitColor(0.64, 0.085, hue), GetLitColor(0.56, 0.045, ChapterRandom(35, 65)));
        var middle = Width / 2 + MirrorSign * Random(60, 200);
        DrawBox(0, 0, Width, Height, Fill.Vertical((0, green.Lighten(0.10)), (0.38, glow), (0.72, glow.Mix(green, 0.2)), (1, green)));
        DrawGlow(middle, 980, 900, LightColor, Light.IsDark ? 0.3 : 0.8, 1.25);
        Haze = glow.Mix(green, 0.15);
        foreach (var (count, near, thin, thick, floor, crowns) in new[] { (9, 0.26, 34, 54, 1720, 300),
            (5, 0.5, 70, 100, 1960, 210) })
        {
            var ground = CreateWave(floor, 34, 1);
            foreach (var x in GetRowPositions(count, 0.35))
                DrawTrunk(x, Random(thin, thick), GetYAt(ground, x) + 30, AddHaze(bark, near), AddHaze(green, near));
            for (var i = 0; i < ScaleCount(12); i++)
                DrawCrown(Random(-40, Width + 40), crowns * Random(-0.1, 1), 170 * Random(0.8, 1.2),
                    AddHaze(green, near).Lighten(Random(-0.02, 0.03)), 9, 0.025);
            for (var i = 0; i < ScaleCount(16); i++)
                if (Random(-20, Width + 20) is var x)
                    DrawCrown(x, GetYAt(ground, x) - 4, Random(40, 84) * (0.6 + near), AddHaze(green, near).Lighten(Random(-0.01, 0.05)), 6, 0.03);
            DrawHill(ground, AddHaze(green, near).Lighten(0.05), AddHaze(green, near - 0.12), floor + 500, 0.02);
            DrawMist(floor + 40, 420, 0.5, glow);
        }
        for (var i = 0; i < 4; i++)
        {
            var (x, w) = (middle - 420 + i * 240 + Random(-50, 50), Random(60, 140));
            DrawShape(new Outline("MhLhz", x + 380, -20, w, x + w * 2.2 - 160, 2150, -w * 2.4),
                Fill.VerticalFade((0, LightColor, Light.IsDark ? 0.10 : 0.32), (1, LightColor, 0)));
        }
        DrawForeground(green, bark);
    }

    private void DrawTrunk(double x, double w, double foot, OklabColor bark, OklabColor moss)
    {
        var trunk = Fill.Horizontal((0, bark.Lighten(0.05)), (0.5, bark), (1, bark.Lighten(-0.05)));
        DrawShape(new Outline("MCHCz", x - w * 0.4, -40, x - w * 0.5, foot * 0.5, x - w * 0.5, foot - w * 1.6, x - w * 1.2, foot,
            x + w * 1.2, x + w * 0.5, foot - w * 1.6, x + w * 0.5, foot * 0.5, x + w * 0.4, -40), trunk);
        DrawShape(new Outline("MCLCz", x - w * 0.49, foot - w * 6, x - w * 0.1, foot - w * 5, x - w * 0.1, foot - w * 2,
            x + w * 0.1, foot, x - w * 1.2, foot, x - w * 0.5, foot - w * 1.6, x - w * 0.5, foot - w * 4, x - w * 0.49,
            foot - w * 6), moss.Lighten(0.02), 0.8);
    }

    private void DrawForeground(OklabColor green, OklabColor bark)
    {
        DrawTrunk(FlipX(60), 190, 2420, bark, green);
        DrawTrunk(FlipX(Width - 10), 130, 2300, bark.Lighten(0.03), green);
        var floor = CreateWave(2260, 40, 0.9, MirrorSign * 110);
        DrawHill(floor, green.Lighten(0.07), green.Lighten(-0.05));
        DrawMotif(floor);
        foreach (var x in new[] { 30, 190, Width - 210, Width - 60 })
            DrawFern(x + Random(-30, 30), Height + 30, Random(280, 400), green.Lighten(Random(-0.06, 0)));
        for (var i = 0; i < ScaleCount(26); i++)
            DrawGlow(Random(30, Width - 30), Random(900, 2500), Random(14, 32), OklabColor.FromLch(0.93, 0.11, 100), Light.IsDark ? 0.85 : 0.6);
    }

    private void DrawMotif(Point[] floor)
    {
        var (cap, stem) = (GetLitColor(0.72, 0.12, ChapterRandom(15, 45)), GetLitColor(0.94, 0.03, 85));
        if (ChooseMotif(2) == 1)
        {
            DrawBrook(floor);
            return;
        }
        foreach (var (x, y, size) in new[] { (300, 2350, 1.4), (380, 2390, 0.9), (235, 2400, 0.8), (900, 2480, 1.1),
            (980, 2520, 0.75), (830, 2540, 0.6) })
            DrawMushroom(FlipX(x + Random(-30, 30)), y, size * 66, cap, stem);
    }

    /// <summary>Paints a brook between mossy stones.</summary>
    private void DrawBrook(Point[] floor)
    {
        var (water, x, stone) = (GetLitColor(0.82, 0.055, 200), FlipX(620), GetLitColor(0.76, 0.02, 120));
        var y = GetYAt(floor, x) + 12;
        DrawShape(new Outline("MCHCz", x - 40, y, x + 190, 2330, x - 380, 2440, x - 260, Height + 10, x + 330, x - 40, 2460, x + 330, 2330,
            x + 50, y), Fill.Vertical((0, water.Mix(Haze, 0.4)), (1, water)));
        foreach (var (dx, down, w) in new[] { (-90, 70, 44), (170, 60, 50), (-210, 190, 78), (250, 170, 70), (-330, 350, 120),
            (330, 330, 130), (30, 240, 54) })
            DrawStone(x + dx + Random(-20, 20), y + down, w * Random(0.85, 1.15), stone, GetLitColor(0.74, 0.085, 140));
    }

    private void DrawMushroom(double x, double y, double r, OklabColor cap, OklabColor stem)
    {
        if (Light.IsDark)
            DrawGlow(x, y - r, r * 2.6, OklabColor.FromLch(0.85, 0.09, 190), 0.5);
        DrawShape(new Outline("MQLQz", x - r * 0.3, y, x - r * 0.16, y - r * 0.5, x - r * 0.22, y - r, x + r * 0.22, y - r,
            x + r * 0.16, y - r * 0.5, x + r * 0.3, y), stem);
        DrawShape(new Outline("MCCQz", x - r, y - r * 0.85, x - r * 0.95, y - r * 1.9, x + r * 0.95, y - r * 1.9, x + r,
            y - r * 0.85, x + r, y - r * 0.85, x + r, y - r * 0.85, x + r, y - r * 0.85, x, y - r * 0.6, x - r,
            y - r * 0.85), Fill.Horizontal((0, cap.Lighten(0.05)), (1, cap.Lighten(-0.05))));
        foreach (var (dx, dy, size) in new[] { (-0.42, -1.25, 0.13), (0.08, -1.42, 0.16), (0.5, -1.15, 0.11), (-0.05, -1.02, 0.09) })
            DrawDisc(x + dx * r, y + dy * r, size * r, stem, 0.9, 0.8);
    }
}
