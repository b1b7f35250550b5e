/*
 * Paints a waterfall that drops through a notch in a far wall into a pool, framed by two pairs of
 * cliffs. Draw fixes the middle, the top and the water level once and passes them on, so wall,
 * fall, spray and ripples line up. The wall comes first, the fall over it, and the pool then
 * covers the lower ends of both. DrawLedges serves both sides by mirroring x, and is called for
 * the far pair before the near one. Stones and ferns close the foreground.
 */
namespace Morvane.Landscapes;

/// <summary>A waterfall between green cliffs.</summary>
internal sealed class Falls : LandscapeView
{
    protected override void Draw()
    {
        var hue = GetRandomForChapter(140, 185);
        var green = GetLitColor(0.68, 0.08, hue);
        var pool = GetLitColor(0.82, 0.055, hue + 28);
        DrawSky(1500, Width / 2 + GetRandom(-200, 200), GetRandom(430, 560));
        DrawMountains(GetRandom(620, 700), 1400, 0.42, width: 1000);
        var middle = Width / 2 + GetRandom(-70, 70);
        var water = GetRandom(1760, 1830);
        var top = GetRandom(960, 1020);
        DrawWall(middle, top, water, green);
        // The fall begins 4 above the notch, whose floor is at top + 40, and its half width of 118
        // fits the notch's 120. It ends 30 below the water level, where the pool painted next
        // hides its edge.
        DrawWaterfall(middle, top + 36, 236, water + 30, LitWhite.Mix(Light.SkyTop, 0.14));
        DrawBox(0, water, Width, Height - water, Fill.Vertical((0, pool.Mix(LitWhite, 0.6)), (0.35, pool), (1, pool.Lighten(-0.07))));
        DrawMist(water - 60, 520, 0.75, LitWhite);
        for (var i = 0; i < 12; i++)
            DrawGlow(middle + GetRandom(-230, 230), water + 6 - GetRandom(0, 60), GetRandom(70, 150), LitWhite, 0.7, 0.7);
        // Ripples spread and fade towards the viewer, from 130 wide at 0.34 opacity to 730 wide at
        // 0.14.
        for (var i = 0; i < 6; i++)
            DrawShape(AddRipple(new Outline(), middle, water + 60 + i * 46, 130 + 120 * i, 12 + i * 2), LitWhite, 0.34 - 0.04 * i);
        DrawRipples(water + 60, 2500, 20, 0.3);

        var stone = GetLitColor(0.76, 0.03, hue - 30);
        foreach (var side in new[] { -1, 1 })
            DrawLedges(side, 350, 1160, water + 60, AddHaze(green, 0.64), AddHaze(stone, 0.64), 0);
        // The near pair is narrower, stands 200 lower and has less haze. Its index of 1 adds a
        // pine and enlarges pines, stones and bushes by half.
        foreach (var side in new[] { -1, 1 })
            DrawLedges(side, 215, 800, water + 260, AddHaze(green, 0.84), AddHaze(stone, 0.84), 1);
        foreach (var (x, y, width) in new[] { (0.30, 2165, 84), (0.19, 2235, 130), (0.74, 2150, 76), (0.85, 2225, 120) })
            DrawStone(Width * x + GetRandom(-20, 20), y, width * GetRandom(0.9, 1.15), stone, green.Lighten(0.06));
        DrawHill(CreateWave(2520, 40, 0.9), green.Lighten(0.02), green.Lighten(-0.05));
        foreach (var x in new[] { 40, 190, Width - 200, Width - 50 })
            DrawFern(x + GetRandom(-30, 30), Height + 30, GetRandom(290, 400), green.Lighten(GetRandom(-0.05, 0.01)));
    }

    private void DrawWall(double centreX, double top, double waterline, OklabColor plants)
    {
        var tone = AddHaze(plants, 0.50);
        // Points run from left to right and form the notch between -120 and 120 around the centre;
        // the fall's position and width depend on these numbers.
        Point[] edge = [new(-30, top - 60), new(centreX - 330, top - 30), new(centreX - 170, top + 6), new(centreX - 120, top + 40),
            new(centreX + 120, top + 40), new(centreX + 190, top), new(centreX + 360, top - 50), new(Width + 30, top - 90)];
        // Pines are painted before the wall so that it covers their feet, and the condition keeps
        // them 190 away from the centre, clear of the water.
        DrawPines(edge, 24, 110, 190, tone.Lighten(0.015), tone.Lighten(-0.03), x => Math.Abs(x - centreX) > 190);
        DrawShape(new Outline().AddPolyline(edge, 30).Add("VHz", waterline + 20, -30), Fill.Vertical((0, tone.Lighten(0.03)), (1, AddHaze(plants, 0.32))));
        var folds = new Outline();
        // Folds near the fall are skipped, but x still advances, so the loop ends. With the levels
        // chosen in Draw, a fold starts at 1240 at the lowest and ends at 1300 at the highest, so
        // it never turns upside down.
        for (var x = -20.0; x < Width;)
        {
            var w = GetRandom(34, 84);
            if (Math.Abs(x + w / 2 - centreX) > 180)
                folds.Add("MqVqz", x, top + GetRandom(60, 220), w / 2, -40, w, 0, waterline - GetRandom(160, 460), -w / 2, 34, -w, 0);
            x += w * GetRandom(1.3, 2.1);
        }
        DrawShape(folds, AddHaze(plants, 0.44).Lighten(-0.015), 0.6);
    }

    private void DrawWaterfall(double x, double y, double width, double bottom, OklabColor water)
    {
        // The water widens on its way down, from 236 at the top to about 312 at the foot.
        DrawShape(new Outline("MCHCz", x - width / 2, y, x - width * 0.52, y + 90, x - width * 0.56, bottom - 200, x - width * 0.66, bottom, x + width * 0.66,
            x + width * 0.56, bottom - 200, x + width * 0.52, y + 90, x + width / 2, y),
            Fill.Vertical((0, water.Lighten(-0.03)), (0.3, water), (1, LitWhite)));
        for (var i = 0; i < 15; i++)
        {
            // Each streak stays within its own fifteenth of the width, about 14 for a fall of 236,
            // so the streaks spread evenly yet look random.
            var a = x - width * 0.44 + width * 0.88 * (i + GetRandom(0.1, 0.9)) / 15;
            var from = y + GetRandom(10, 260);
            var length = GetRandom(160, 420);
            var q = GetRandom(3, 8);
            // The lower end moves outwards by 16 % of the distance from the centre, following the
            // widening water: 100 becomes 116.
            var b = a + (a - x) * 0.16;
            DrawShape(new Outline("MQQz", a, from, a - q, from + length * 0.6, b, from + length, b + q, from + length * 0.5, a, from),
                water.Mix(Light.SkyTop, 0.5), 0.55);
        }
    }

    /// <summary>Paints a cliff on one side of the waterfall, with bushes on its ledges and stones at its foot.</summary>
    private void DrawLedges(int side, double width, double top, double bottom, OklabColor plants, OklabColor stone, int index)
    {
        // Turns a distance from the picture's side edge into an x coordinate. Shapes below are
        // described for the left side, and a positive side mirrors them.
        double From(double x) => side < 0 ? x : Width - x;
        width *= GetRandom(0.88, 1.1);
        top += GetRandom(-70, 70);
        // Taken after top has been varied, so the ledges keep their proportions and the foot stays
        // at bottom.
        var height = bottom - top;
        var pine = CreatePine(plants.Lighten(-0.005), plants.Lighten(-0.05));
        // The pines stand 34 below the cliff's top and are painted before it, so the cliff hides
        // their feet.
        for (var i = 0; i < 4 + index; i++)
            DrawPicture(pine, From(GetRandom(0, width * 0.6)), top + 34, GetRandom(1.6, 2.8) * (1 + 0.5 * index));
        // Foam lies under the cliff, so only its rim shows. The curve's offset is relative and
        // From can't mirror it; -22 * side makes it bulge towards the middle on both sides.
        DrawShape(new Outline("MHqHz", From(-30), bottom - 9, From(width * 1.3 + 26), -22 * side, 9, 0, 18, From(-30)), LitWhite, 0.8);
        Point[] edge = [new(-30, top), new(width * 0.55, top + 26), new(width * 0.82, top + height * 0.12),
            new(width * 0.78, top + height * 0.34), new(width, top + height * 0.44), new(width * 0.95, top + height * 0.70),
            new(width * 1.22, top + height * 0.82), new(width * 1.3, bottom)];
        DrawShape(new Outline().AddPolyline([.. edge.Select(spot => new Point(From(spot.X), spot.Y))], 46).Add("Hz", From(-30)),
            Fill.Diagonal(0.5, 1, (0, plants.Lighten(side < 0 ? 0.035 : 0.01)), (1, plants.Lighten(-0.04))));
        // These spots sit close to the projecting corners in edge, so moving a ledge means moving
        // its bushes too. Each group of four grows back towards the picture's edge.
        foreach (var (x, y) in new[] { (0.80, 0.36), (1.0, 0.46), (1.2, 0.84) })
            for (var i = 0; i < 4; i++)
            {
                var r = width * GetRandom(0.10, 0.17) + 10;
                DrawFoliage(From(width * x - i * r * 1.15 - r * 0.3), top + height * y - r * 0.1 + GetRandom(-8, 8), r,
                    plants.Lighten(0.02 + GetRandom(-0.02, 0.03)), 6, 0.028);
            }
        // Covers the cliff's foot from the water inwards. Pieces are at least 30 wide, so x keeps
        // falling and the loop ends beyond the edge.
        for (var x = width * 1.36 + 20; x > -40;)
        {
            var w = GetRandom(30, 58) * (1 + 0.5 * index);
            if (Chance(0.62))
                DrawStone(From(x), bottom + GetRandom(0, 16), w, stone, Chance(0.6) ? plants.Lighten(0.05) : null);
            else
                DrawFoliage(From(x), bottom - w * 0.35, w * 0.9, plants.Lighten(GetRandom(0, 0.04)), 6, 0.028);
            x -= w * 1.25;
        }
    }
}
