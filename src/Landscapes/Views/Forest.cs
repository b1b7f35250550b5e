namespace Morvane.Landscapes;

/// <summary>A dense forest with mossy trunks, ferns and small lights, and with mushrooms or a brook.</summary>
internal sealed class Forest : LandscapeView
{
    public override double OverlayOpacity => 0.18;

    protected override void Draw()
    {
        var hue = GetRandomForChapter(135, 178);
        var glow = GetLitColor(0.95, 0.055, hue - 40);
        var green = GetLitColor(0.64, 0.085, hue);
        var bark = GetLitColor(0.56, 0.045, GetRandomForChapter(35, 65));
        var middle = Width / 2 + LeftDirectionX * GetRandom(60, 200);
        DrawBox(0, 0, Width, Height, Fill.Vertical((0, green.Lighten(0.10)), (0.38, glow), (0.72, glow.Mix(green, 0.2)), (1, green)));
        DrawGlow(middle, 980, 900, LightColor, Light.HasDarkSky ? 0.3 : 0.8, 1.25);
        Haze = glow.Mix(green, 0.15);
        foreach (var (count, near, thin, thick, floor, crowns) in new[] { (9, 0.26, 34, 54, 1720, 300),
            (5, 0.5, 70, 100, 1960, 210) })
        {
            var ground = CreateWave(floor, 34, 1);
            foreach (var x in GetXCoordinatesInRow(count, 0.35))
                DrawTrunk(x, GetRandom(thin, thick), GetYAt(ground, x) + 30, AddHaze(bark, near), AddHaze(green, near));
            for (var i = 0; i < ScaleCountToWidth(12); i++)
                DrawFoliage(GetRandom(-40, Width + 40), crowns * GetRandom(-0.1, 1), 170 * GetRandom(0.8, 1.2),
                    AddHaze(green, near).Lighten(GetRandom(-0.02, 0.03)), 9, 0.025);
            for (var i = 0; i < ScaleCountToWidth(16); i++)
                if (GetRandom(-20, Width + 20) is var x)
                    DrawFoliage(x, GetYAt(ground, x) - 4, GetRandom(40, 84) * (0.6 + near), AddHaze(green, near).Lighten(GetRandom(-0.01, 0.05)), 6, 0.03);
            DrawHill(ground, AddHaze(green, near).Lighten(0.05), AddHaze(green, near - 0.12), floor + 500, 0.02);
            DrawMist(floor + 40, 420, 0.5, glow);
        }
        for (var i = 0; i < 4; i++)
        {
            var x = middle - 420 + i * 240 + GetRandom(-50, 50);
            var w = GetRandom(60, 140);
            DrawShape(new Outline("MhLhz", x + 380, -20, w, x + w * 2.2 - 160, 2150, -w * 2.4),
                Fill.VerticalFade((0, LightColor, Light.HasDarkSky ? 0.10 : 0.32), (1, LightColor, 0)));
        }
        DrawForeground(green, bark);
    }

    private void DrawTrunk(double x, double width, double bottom, OklabColor bark, OklabColor moss)
    {
        var trunk = Fill.Horizontal((0, bark.Lighten(0.05)), (0.5, bark), (1, bark.Lighten(-0.05)));
        DrawShape(new Outline("MCHCz", x - width * 0.4, -40, x - width * 0.5, bottom * 0.5, x - width * 0.5, bottom - width * 1.6, x - width * 1.2, bottom,
            x + width * 1.2, x + width * 0.5, bottom - width * 1.6, x + width * 0.5, bottom * 0.5, x + width * 0.4, -40), trunk);
        DrawShape(new Outline("MCLCz", x - width * 0.49, bottom - width * 6, x - width * 0.1, bottom - width * 5, x - width * 0.1, bottom - width * 2,
            x + width * 0.1, bottom, x - width * 1.2, bottom, x - width * 0.5, bottom - width * 1.6, x - width * 0.5, bottom - width * 4, x - width * 0.49,
            bottom - width * 6), moss.Lighten(0.02), 0.8);
    }

    private void DrawForeground(OklabColor plants, OklabColor bark)
    {
        DrawTrunk(FlipX(60), 190, 2420, bark, plants);
        DrawTrunk(FlipX(Width - 10), 130, 2300, bark.Lighten(0.03), plants);
        var floor = CreateWave(2260, 40, 0.9, LeftDirectionX * 110);
        DrawHill(floor, plants.Lighten(0.07), plants.Lighten(-0.05));
        DrawMushroomsOrBrook(floor);
        foreach (var x in new[] { 30, 190, Width - 210, Width - 60 })
            DrawFern(x + GetRandom(-30, 30), Height + 30, GetRandom(280, 400), plants.Lighten(GetRandom(-0.06, 0)));
        for (var i = 0; i < ScaleCountToWidth(26); i++)
            DrawGlow(GetRandom(30, Width - 30), GetRandom(900, 2500), GetRandom(14, 32), OklabColor.FromLch(0.93, 0.11, 100), Light.HasDarkSky ? 0.85 : 0.6);
    }

    private void DrawMushroomsOrBrook(Point[] floor)
    {
        var cap = GetLitColor(0.72, 0.12, GetRandomForChapter(15, 45));
        var stem = GetLitColor(0.94, 0.03, 85);
        if (ChooseMotifIndex(2) == 1)
        {
            DrawBrook(floor);
            return;
        }
        foreach (var (x, y, size) in new[] { (300, 2350, 1.4), (380, 2390, 0.9), (235, 2400, 0.8), (900, 2480, 1.1),
            (980, 2520, 0.75), (830, 2540, 0.6) })
            DrawMushroom(FlipX(x + GetRandom(-30, 30)), y, size * 66, cap, stem);
    }

    /// <summary>Paints a brook between mossy stones.</summary>
    private void DrawBrook(Point[] floor)
    {
        var water = GetLitColor(0.82, 0.055, 200);
        var x = FlipX(620);
        var stone = GetLitColor(0.76, 0.02, 120);
        var y = GetYAt(floor, x) + 12;
        DrawShape(new Outline("MCHCz", x - 40, y, x + 190, 2330, x - 380, 2440, x - 260, Height + 10, x + 330, x - 40, 2460, x + 330, 2330,
            x + 50, y), Fill.Vertical((0, water.Mix(Haze, 0.4)), (1, water)));
        foreach (var (dx, down, w) in new[] { (-90, 70, 44), (170, 60, 50), (-210, 190, 78), (250, 170, 70), (-330, 350, 120),
            (330, 330, 130), (30, 240, 54) })
            DrawStone(x + dx + GetRandom(-20, 20), y + down, w * GetRandom(0.85, 1.15), stone, GetLitColor(0.74, 0.085, 140));
    }

    private void DrawMushroom(double x, double y, double radius, OklabColor cap, OklabColor stem)
    {
        if (Light.HasDarkSky)
            DrawGlow(x, y - radius, radius * 2.6, OklabColor.FromLch(0.85, 0.09, 190), 0.5);
        DrawShape(new Outline("MQLQz", x - radius * 0.3, y, x - radius * 0.16, y - radius * 0.5, x - radius * 0.22, y - radius, x + radius * 0.22, y - radius,
            x + radius * 0.16, y - radius * 0.5, x + radius * 0.3, y), stem);
        DrawShape(new Outline("MCCQz", x - radius, y - radius * 0.85, x - radius * 0.95, y - radius * 1.9, x + radius * 0.95, y - radius * 1.9, x + radius,
            y - radius * 0.85, x + radius, y - radius * 0.85, x + radius, y - radius * 0.85, x + radius, y - radius * 0.85, x, y - radius * 0.6, x - radius,
            y - radius * 0.85), Fill.Horizontal((0, cap.Lighten(0.05)), (1, cap.Lighten(-0.05))));
        foreach (var (dx, dy, size) in new[] { (-0.42, -1.25, 0.13), (0.08, -1.42, 0.16), (0.5, -1.15, 0.11), (-0.05, -1.02, 0.09) })
            DrawDisc(x + dx * radius, y + dy * radius, size * radius, stem, 0.9, 0.8);
    }
}
