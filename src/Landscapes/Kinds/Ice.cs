namespace Morvane.Landscapes;

/// <summary>A bay with icebergs, ice floes and penguins.</summary>
internal sealed class Ice(Painting painting) : Landscape(painting)
{
    public override void Draw()
    {
        var horizon = GetRandom(1180, 1250);
        Sky.Draw(horizon, sunX: Width / 2 - LeftDirectionX * GetRandom(100, 330), sunY: GetRandom(560, 700), sunRadius: 62);
        var ice = GetLitColor(0.90, 0.040, GetRandomForChapter(205, 235));
        var sea = GetLitColor(0.72, 0.070, GetRandomForChapter(205, 235));
        Water.DrawWithReflection(horizon, opacity: 0.4, farColor: AddHaze(sea, 0.4), nearColor: sea.Lighten(-0.02), () =>
        {
            Mountains.DrawRange(GetRandom(800, 880), horizon, visibilityInHaze: 0.42, LitWhite, width: 1150);
            DrawDistantIcebergs(horizon + 2, ice, sea);
        });
        Sky.DrawMist(horizon, height: 120, opacity: 0.5);
        Water.DrawRipples(horizon, bottom: 2400, count: 26, opacity: 0.4);

        DrawIceberg(FlipX(GetRandom(60, 130)), waterline: 1640, width: 560, height: 560, AddHaze(ice, 0.85), AddHaze(sea, 0.85));
        foreach (var (x, y, radius) in new[] { (760, 1480, 130), (540, 1640, 170), (980, 1760, 230), (520, 1930, 280) })
            DrawFloe(FlipX(x + GetRandom(-60, 60)), y, radius * GetRandom(0.85, 1.15), ice, sea);
        var shore = CreateWave(2200, height: 30, waveCount: 0.8, tilt: LeftDirectionX * 190);
        DrawShore(shore, ice, sea);
        DrawPenguins(shore);
    }

    private void DrawDistantIcebergs(double waterline, OklabColor ice, OklabColor sea)
    {
        foreach (var (x, width, height, visibility) in new[] { (250, 420, 260, 0.5), (760, 300, 170, 0.45), (1080, 460, 340, 0.65) })
        {
            var icebergX = FlipX(x + GetRandom(-50, 50));
            DrawIceberg(icebergX, waterline, width, height * GetRandom(0.85, 1.2), AddHaze(ice, visibility), AddHaze(sea, visibility));
        }
    }

    private void DrawIceberg(double x, double waterline, double width, double height, OklabColor lit, OklabColor dark)
    {
        // The outline from left to right.
        var left = new Point(x - width * 0.5, waterline);
        var lowerLeft = new Point(x - width * 0.42, waterline - height * 0.42);
        var upperLeft = new Point(x - width * 0.24, waterline - height * GetRandom(0.6, 0.8));
        var top = new Point(x - width * 0.06, waterline - height);
        var upperRight = new Point(x + width * 0.14, waterline - height * GetRandom(0.7, 0.9));
        var lowerRight = new Point(x + width * 0.33, waterline - height * 0.48);
        var right = new Point(x + width * 0.5, waterline);
        Point[] iceberg = [left, lowerLeft, upperLeft, top, upperRight, lowerRight, right];
        DrawPolygon(iceberg, cornerRadius: 12, Fill.Vertical((0, lit.Lighten(0.05)), (1, lit.Mix(dark, 0.35))));

        Point[] shadedFace = [top, upperRight, lowerRight, right, new(x + width * 0.12, waterline), new(x + width * 0.02, waterline - height * 0.4)];
        DrawPolygon(shadedFace, cornerRadius: 10, dark.Mix(lit, 0.35), opacity: 0.65);
        Point[] leftFace = [lowerLeft, upperLeft, new(x - width * 0.2, waterline - height * 0.3), new(x - width * 0.3, waterline)];
        DrawPolygon(leftFace, cornerRadius: 10, dark.Mix(lit, 0.5), opacity: 0.35);
        DrawShape(new Outline().AddRipple(x, waterline, width * 0.56, 7), LitWhite, opacity: 0.7);
    }

    /// <summary>Paints an ice floe: an irregular flat shape with nine corners, above a darker copy that is its edge.</summary>
    private void DrawFloe(double x, double y, double radius, OklabColor ice, OklabColor sea)
    {
        var corners = new Point[10];
        for (var i = 0; i < 9; i++)
        {
            var (sin, cos) = Math.SinCos(Math.Tau * i / 9);
            corners[i] = new Point(x + cos * radius * GetRandom(0.82, 1.1), y + sin * radius * 0.26 * GetRandom(0.82, 1.1));
        }
        corners[9] = corners[0];
        DrawPolygon(corners, cornerRadius: 8, sea.Mix(ice, 0.35).Lighten(0.02), offsetY: 20);
        DrawPolygon(corners, cornerRadius: 8, ice.Lighten(0.03));
    }

    private void DrawShore(Point[] shore, OklabColor ice, OklabColor sea)
    {
        DrawShape(Outline.Below(shore.MoveDown(-14)), sea.Mix(ice, 0.4));
        DrawHill(shore, ice.Lighten(0.025), ice.Mix(sea, 0.30), edgeLightness: 0.02);
        DrawHill(CreateWave(2470, height: 34, waveCount: 1, tilt: -LeftDirectionX * 110), ice.Lighten(0.03), ice.Mix(sea, 0.35), edgeLightness: 0.02);
    }

    private void DrawPenguins(Point[] shore)
    {
        foreach (var (averageX, height) in new[] { (900, 150), (1010, 120), (1080, 80), (300, 100) })
        {
            var x = FlipX(averageX + GetRandom(-30, 30));
            DrawPenguin(x, shore.GetYAt(x) + GetRandom(50, 110), height, isMirrored: Chance(0.5));
        }
    }

    private void DrawPenguin(double x, double y, double height, bool isMirrored)
    {
        // The picture is 100 units high.
        var penguin = RecordPicture(() =>
        {
            var backColor = GetLitColor(0.46, 0.05, 270);
            var bellyColor = GetLitColor(0.97, 0.015, 90);
            var beakColor = GetLitColor(0.80, 0.13, 65);
            DrawDisc(4, 2, radius: 34, backColor, opacity: 0.18, heightRatio: 0.22);
            DrawDisc(-9, -1, radius: 9, beakColor, heightRatio: 0.5);
            DrawDisc(9, -1, radius: 9, beakColor, heightRatio: 0.5);
            var body = new Outline()
                .MoveTo(0, -100)
                .CurveTo((20, -100), (22, -78), (24, -62))
                .CurveTo((36, -34), (30, 0), (0, 0))
                .CurveTo((-30, 0), (-36, -34), (-24, -62))
                .CurveTo((-22, -78), (-20, -100), (0, -100))
                .Close();
            DrawShape(body, backColor);
            var belly = new Outline()
                .MoveTo(4, -66)
                .CurveTo((24, -58), (26, -4), (4, -4))
                .CurveTo((-18, -4), (-16, -58), (4, -66))
                .Close();
            DrawShape(belly, bellyColor);
            DrawDisc(6, -80, radius: 12, bellyColor, heightRatio: 0.9);
            DrawShape(new Outline().MoveTo(12, -82).LineTo(28, -76).LineTo(12, -73).Close(), beakColor);
            DrawDisc(8, -84, radius: 2.6, backColor);
        });
        DrawPicture(penguin, x, y, height / 100, isMirrored: isMirrored);
    }
}
