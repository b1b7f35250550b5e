namespace Morvane.Landscapes;

/// <summary>A marsh with still water between islands of reeds. Shows a heron, flamingos or water lilies, and in snow only herons.</summary>
/// <param name="fixedMotif">The motif to show. Null to let <see cref="Landscape.ChooseMotifIndex"/> choose one.</param>
internal sealed class Marsh(Painting painting, Marsh.Motif? fixedMotif = null) : Landscape(painting)
{
    public enum Motif { Heron, Flamingos, Lilies }

    public override void Draw()
    {
        var waterline = GetRandom(1330, 1400);
        var sunX = FlipX(GetRandom(640, 900));
        Sky.Draw(waterline, sunX, sunY: waterline - GetRandom(380, 560), sunRadius: 84, cloudCount: 4);
        var green = GetLitColor(0.70, 0.085, GetRandomForChapter(115, 150));
        var reed = Plants.GetGrassColor(GetLitColor(0.76, 0.08, GetRandomForChapter(85, 110)));
        var farWater = Light.Horizon.Mix(Light.SkyMiddle, 0.4);
        var nearWater = Light.SkyMiddle.Mix(Light.SkyTop, 0.8).Mix(green, 0.12);
        Water.DrawWithReflection(waterline, opacity: 0.45, farWater, nearWater, () => DrawFarShore(waterline, AddHaze(green, 0.5)));
        Sky.DrawMist(waterline, height: 150, opacity: 0.6);
        Water.DrawGlitter(sunX, waterline, opacity: 0.35);

        var motif = fixedMotif ?? (Motif)ChooseMotifIndex(3);
        foreach (var (averageY, width, visibility) in new[] { (1490, 220, 0.55), (1590, 290, 0.66), (1780, 330, 0.8), (1980, 370, 0.9) })
        {
            var x = GetRandom(120, Width - 120);
            DrawIsland(x, averageY + GetRandom(-30, 30), width, AddHaze(green, visibility), AddHaze(reed, visibility));
        }
        Water.DrawRipples(waterline + 60, bottom: 2500, count: 30, opacity: 0.32);
        DrawMotif(motif, green);
        foreach (var (x, height) in new[] { (70, 1050), (210, 760), (Width - 60, 620) })
            DrawReeds(FlipX(x), Height + 20, height, Plants.GetGrassColor(green).Lighten(-0.04), GetLitColor(0.55, 0.06, 45));
    }

    private void DrawFarShore(double waterline, OklabColor color)
    {
        DrawHill(CreateWave(waterline - 190, height: 46, waveCount: 1.1), AddHaze(Light.FarMountains, 0.32), Haze, bottom: waterline, edgeLightness: 0.02);
        var shore = CreateWave(waterline - 60, height: 26, waveCount: 1.3);
        for (var i = 0; i < ScaleCountToWidth(22); i++)
        {
            var x = GetRandom(-20, Width + 20);
            Plants.DrawFoliage(x, shore.GetYAt(x) - 10, GetRandom(26, 64), color.Lighten(GetRandom(-0.02, 0.02)), discCount: 6, contrast: 0.025);
        }
        DrawHill(shore, color, color.Lighten(-0.02), bottom: waterline, edgeLightness: 0.02);
    }

    /// <summary>Paints an island of reeds with its shadow on the water.</summary>
    private void DrawIsland(double x, double y, double width, OklabColor grass, OklabColor reed)
    {
        DrawDisc(x, y + width * 0.05, width * 0.62, grass.Lighten(-0.10), opacity: 0.35, heightRatio: 0.12);
        Plants.DrawGrass(x, y + 6, count: 26, width * 0.75, reed.Lighten(-0.03), spread: width * 0.44, lean: 0.12);
        Plants.DrawGrass(x - width * 0.06, y + 10, count: 22, width * 0.55, reed.Lighten(0.03), spread: width * 0.42, lean: 0.14);
        DrawDisc(x, y + 4, width * 0.52, Fill.Vertical((0, grass.Lighten(0.03)), (1, grass.Lighten(-0.04))), heightRatio: 0.10);
    }

    private void DrawMotif(Motif motif, OklabColor green)
    {
        switch (motif)
        {
            case Motif.Heron:
                DrawHeron(FlipX(GetRandom(620, 820)), GetRandom(2130, 2190), height: 330, AddHaze(GetLitColor(0.84, 0.025, 250), 0.95));
                break;
            case Motif.Flamingos or Motif.Lilies when Light.HasSnow:
                DrawFlock(LitWhite);
                break;
            case Motif.Flamingos:
                DrawFlock(AddHaze(GetLitColor(0.84, 0.085, 10), 0.95));
                break;
            case Motif.Lilies:
                DrawLilies(AddHaze(green.Lighten(0.03), 0.95), GetLitColor(0.90, 0.055, GetRandomForChapter(-20, 60)));
                break;
        }
    }

    /// <summary>Paints four flamingos or white herons, which only differ in colour.</summary>
    private void DrawFlock(OklabColor color)
    {
        for (var i = 0; i < 4; i++)
            DrawHeron(FlipX(420 + i * 170 + GetRandom(-40, 40)), GetRandom(2030, 2290), height: GetRandom(170, 230), color);
    }

    private void DrawHeron(double x, double y, double height, OklabColor color)
    {
        // The picture is 100 units high.
        var heron = RecordPicture(() =>
        {
            DrawShape(new Outline().AddRipple(0, 0, 70, 5).AddRipple(10, 8, 46, 3), LitWhite, opacity: 0.5);
            var legs = new Outline()
                .MoveTo(-6, -40)
                .LineTo(-6, 0)
                .MoveTo(10, -42)
                .LineTo(14, -22)
                .LineTo(8, 0);
            DrawStroke(legs, GetLitColor(0.72, 0.07, 70), width: 3);
            var body = new Outline()
                .MoveTo(-48, -34)
                .CurveTo((-30, -62), (10, -68), (26, -56))
                .CurveTo((22, -36), (-10, -28), (-48, -34))
                .Close();
            DrawShape(body, Fill.Vertical((0, color.Lighten(0.03)), (1, color.Lighten(-0.07))));
            var neck = new Outline()
                .MoveTo(20, -54)
                .CurveTo((42, -66), (4, -78), (22, -94));
            DrawStroke(neck, color, width: 7);
            DrawDisc(25, -95, radius: 6.5, color);
            var beak = new Outline().MoveTo(28, -98).LineTo(52, -92).LineTo(28, -91).Close();
            DrawShape(beak, GetLitColor(0.82, 0.12, 75));
            var crest = new Outline().MoveTo(24, -99).CurveTo((14, -101), (4, -93));
            DrawStroke(crest, color.Lighten(-0.16), width: 2.4);
        });
        DrawPicture(heron, x, y, height / 100, isMirrored: LeftDirectionX > 0);
    }

    private void DrawLilies(OklabColor leaves, OklabColor petals)
    {
        for (var i = 0; i < ScaleCountToWidth(17); i++)
        {
            var x = GetRandom(180, Width - 180);
            var y = 2020 + 26 * i + GetRandom(-20, 20);
            // Lower leaves are nearer, and so larger.
            var radius = 44 + (y - 2000) * 0.075;
            DrawDisc(x, y + radius * 0.08, radius, leaves.Lighten(-0.10), opacity: 0.8, heightRatio: 0.32);
            DrawDisc(x, y, radius, Fill.Vertical((0, leaves.Lighten(0.05)), (1, leaves)), heightRatio: 0.30);
            if (i % 3 == 0)
                DrawLilyFlower(x, y, radius, petals);
        }
    }

    /// <summary>Paints a flower with five petals, from the outer ones to the middle one.</summary>
    private void DrawLilyFlower(double x, double y, double size, OklabColor color)
    {
        foreach (var (tipX, height) in new[] { (-0.34, 0.30), (0.34, 0.30), (-0.18, 0.44), (0.18, 0.44), (0, 0.52) })
        {
            var petal = Outline.Around(x, y, size)
                .MoveTo(0, 0)
                .CurveTo((tipX - 0.12, -height * 0.5), (tipX, -height))
                .CurveTo((tipX + 0.12, -height * 0.5), (0, 0))
                .Close();
            DrawShape(petal, color.Lighten(-tipX * 0.08));
        }
    }

    private void DrawReeds(double x, double y, double height, OklabColor leaf, OklabColor head)
    {
        Plants.DrawGrass(x, y, count: 22, height * 0.85, leaf, spread: 130, lean: 0.16);
        // Dry leaves are nearly as light as the water. Lighter stalks couldn't be seen, and the heads would seem to float.
        var stalkColor = leaf.Lighten(Light.HasSnow ? -0.15 : 0.03);
        for (var i = 0; i < 5; i++)
        {
            var stalkX = x + GetRandom(-110, 110);
            var stalkHeight = height * GetRandom(0.75, 1.05);
            var tipOffset = GetRandom(-0.07, 0.07) * stalkHeight;
            var stalk = new Outline()
                .MoveTo(stalkX, y)
                .CurveTo((stalkX, y - stalkHeight * 0.5), (stalkX + tipOffset, y - stalkHeight));
            DrawStroke(stalk, stalkColor, width: 7);
            var headLine = new Outline()
                .MoveTo(stalkX + tipOffset * 0.97, y - stalkHeight * 0.99)
                .LineTo(stalkX + tipOffset * 0.80, y - stalkHeight * 0.85);
            DrawStroke(headLine, head, width: 26);
            if (Light.HasSnow)
                DrawDisc(stalkX + tipOffset * 0.97, y - stalkHeight * 0.99 - 8, radius: 15, LitWhite, heightRatio: 0.6);
        }
    }
}
