/*
 * Paints a waterfall from far to near: sky and mountains, the wall with the water, the pool, a
 * distant and a near pair of cliffs, and the foreground. Draw picks fallsX, top and waterline once
 * and hands them on, which keeps wall, water and pool aligned. Later layers hide the lower ends of
 * earlier ones, so the calls can't be reordered freely. DrawCliff describes its cliff with a
 * SideWall, and its helpers take their positions from that, for the left and right side alike.
 */
namespace Morvane.Landscapes;

/// <summary>A waterfall between green cliffs.</summary>
internal sealed class Falls(Painting painting) : Landscape(painting)
{
    public override void Draw()
    {
        var hue = GetRandomForChapter(140, 185);
        var green = GetLitColor(0.68, 0.08, hue);
        // Pool and stone take their hues from the plants: 140 for the green gives 168 for the pool
        // and 110 for the stone.
        var pool = GetLitColor(0.82, 0.055, hue + 28);
        Sky.Draw(horizon: 1500, sunX: Width / 2 + GetRandom(-200, 200), sunY: GetRandom(430, 560));
        Mountains.DrawRange(GetRandom(620, 700), bottom: 1400, visibilityInHaze: 0.42, width: 1000);

        var fallsX = Width / 2 + GetRandom(-70, 70);
        var waterline = GetRandom(1760, 1830);
        var top = GetRandom(960, 1020);
        DrawWall(fallsX, top, waterline, green);
        // The water has to fit the notch in the wall, which is 240 wide with its floor at top +
        // 40. With a width of 236 it leaves 2 on each side, and it begins 4 above the floor. Its
        // lower end lies 30 below the waterline, where the pool covers it.
        DrawWaterfall(fallsX, top + 36, width: 236, bottom: waterline + 30, LitWhite.Mix(Light.SkyTop, 0.14));
        DrawPool(fallsX, waterline, pool);

        var stone = GetLitColor(0.76, 0.03, hue - 30);
        foreach (var side in new[] { -1, 1 })
            DrawCliff(side, averageWidth: 350, averageTop: 1160, bottom: waterline + 60, AddHaze(green, 0.64), AddHaze(stone, 0.64), isNear: false);
        foreach (var side in new[] { -1, 1 })
            DrawCliff(side, averageWidth: 215, averageTop: 800, bottom: waterline + 260, AddHaze(green, 0.84), AddHaze(stone, 0.84), isNear: true);
        DrawForeground(green, stone);
    }

    /// <summary>Paints the wall from which the water falls, with pines on top and folds in the rock.</summary>
    private void DrawWall(double fallsX, double top, double waterline, OklabColor plants)
    {
        var color = AddHaze(plants, 0.50);
        Point[] edge =
        [
            new(-30, top - 60), new(fallsX - 330, top - 30), new(fallsX - 170, top + 6), new(fallsX - 120, top + 40),
            new(fallsX + 120, top + 40), new(fallsX + 190, top), new(fallsX + 360, top - 50), new(Width + 30, top - 90),
        ];
        // The pines come before the wall, which then hides their feet. The condition keeps them
        // out of the notch and off its shoulders.
        Plants.DrawPines(edge, count: 24, minHeight: 110, maxHeight: 190, color.Lighten(0.015), color.Lighten(-0.03),
            isAllowedAt: x => Math.Abs(x - fallsX) > 190);
        var wall = new Outline().AddPolyline(edge, cornerRadius: 30).LineTo(Width + 30, waterline + 20).LineTo(-30, waterline + 20).Close();
        DrawShape(wall, Fill.Vertical((0, color.Lighten(0.03)), (1, AddHaze(plants, 0.32))));

        var folds = new Outline();
        var foldX = -20.0;
        while (foldX < Width)
        {
            var width = GetRandom(34, 84);
            // Tests the middle of the fold. The widest fold is 84, so one that passes starts at
            // least 138 from the middle of the falls, outside the 118 that the water takes up at
            // its top.
            var isBehindWater = Math.Abs(foldX + width / 2 - fallsX) <= 180;
            if (!isBehindWater)
            {
                var foldTop = top + GetRandom(60, 220);
                // A fold can't turn upside down: top is at most 1020 and waterline at least 1760,
                // so foldTop is at most 1240 and foldBottom at least 1300.
                var foldBottom = waterline - GetRandom(160, 460);
                folds
                    .MoveTo(foldX, foldTop)
                    .CurveTo((foldX + width / 2, foldTop - 40), (foldX + width, foldTop))
                    .LineTo(foldX + width, foldBottom)
                    .CurveTo((foldX + width / 2, foldBottom + 34), (foldX, foldBottom))
                    .Close();
            }
            // Also runs for skipped folds, as the loop would not end otherwise. The gap to the
            // next fold is 0.3 to 1.1 of this width.
            foldX += width * GetRandom(1.3, 2.1);
        }
        DrawShape(folds, AddHaze(plants, 0.44).Lighten(-0.015), opacity: 0.6);
    }

    private void DrawWaterfall(double x, double top, double width, double bottom, OklabColor water)
    {
        var waterfall = new Outline()
            .MoveTo(x - width / 2, top)
            .CurveTo((x - width * 0.52, top + 90), (x - width * 0.56, bottom - 200), (x - width * 0.66, bottom))
            .LineTo(x + width * 0.66, bottom)
            .CurveTo((x + width * 0.56, bottom - 200), (x + width * 0.52, top + 90), (x + width / 2, top))
            .Close();
        DrawShape(waterfall, Fill.Vertical((0, water.Lighten(-0.03)), (0.3, water), (1, LitWhite)));
        // Streaks in the colour of the sky. The farther they are from the middle, the more they lean outwards.
        for (var i = 0; i < 15; i++)
        {
            // Divides the middle 88 percent of the width into 15 slots with one streak in each, so
            // that they are spread evenly but not regularly.
            var streakX = x - width * 0.44 + width * 0.88 * (i + GetRandom(0.1, 0.9)) / 15;
            var streakTop = top + GetRandom(10, 260);
            var length = GetRandom(160, 420);
            var thickness = GetRandom(3, 8);
            // A streak that starts 100 to the right of the middle ends 116 to the right of it.
            var bottomX = streakX + (streakX - x) * 0.16;
            var streak = new Outline()
                .MoveTo(streakX, streakTop)
                .CurveTo((streakX - thickness, streakTop + length * 0.6), (bottomX, streakTop + length))
                .CurveTo((bottomX + thickness, streakTop + length * 0.5), (streakX, streakTop))
                .Close();
            DrawShape(streak, water.Mix(Light.SkyTop, 0.5), opacity: 0.55);
        }
    }

    /// <summary>Paints the pool with spray and ripples where the water falls into it.</summary>
    private void DrawPool(double fallsX, double waterline, OklabColor pool)
    {
        DrawBox(0, waterline, Width, Height - waterline, Fill.Vertical((0, pool.Mix(LitWhite, 0.6)), (0.35, pool), (1, pool.Lighten(-0.07))));
        Sky.DrawMist(waterline - 60, height: 520, opacity: 0.75, LitWhite);
        for (var i = 0; i < 12; i++)
        {
            var x = fallsX + GetRandom(-230, 230);
            var y = waterline + 6 - GetRandom(0, 60);
            DrawGlow(x, y, GetRandom(70, 150), LitWhite, opacity: 0.7, heightRatio: 0.7);
        }
        for (var i = 0; i < 6; i++)
        {
            // Each ripple is wider, lower and fainter than the one before: the first radius grows
            // from 130 to 730, while the opacity falls from 0.34 to 0.14.
            var ripple = new Outline().AddRipple(fallsX, waterline + 60 + i * 46, 130 + 120 * i, 12 + i * 2);
            DrawShape(ripple, LitWhite, opacity: 0.34 - 0.04 * i);
        }
        Water.DrawRipples(waterline + 60, bottom: 2500, count: 20, opacity: 0.3);
    }

    /// <summary>Paints a cliff on one side of the waterfall, with pines on top, bushes on its ledges and stones at its foot.</summary>
    /// <param name="side">-1 for the left side, or 1 for the right one.</param>
    /// <param name="isNear">Whether to paint larger plants and stones.</param>
    private void DrawCliff(int side, double averageWidth, double averageTop, double bottom, OklabColor plants, OklabColor stone, bool isNear)
    {
        var width = averageWidth * GetRandom(0.88, 1.1);
        var top = averageTop + GetRandom(-70, 70);
        var wall = new SideWall(Width, side, width, top, bottom);
        var objectSize = isNear ? 1.5 : 1;
        // Pines and foam come before the rock, which covers the feet of the pines and the inner
        // part of the foam. Bushes and stones come after it, to lie on its surface.
        DrawPinesOnTop(wall, count: isNear ? 5 : 4, objectSize, plants);
        DrawFoamAtFoot(wall);
        DrawRock(wall, plants);
        DrawBushesOnLedge(wall, partOfWidth: 0.80, partOfHeight: 0.36, plants);
        DrawBushesOnLedge(wall, partOfWidth: 1.0, partOfHeight: 0.46, plants);
        DrawBushesOnLedge(wall, partOfWidth: 1.2, partOfHeight: 0.84, plants);
        DrawStonesAndBushesAtFoot(wall, objectSize, plants, stone);
    }

    private void DrawPinesOnTop(SideWall wall, int count, double size, OklabColor plants)
    {
        var pine = Plants.CreatePine(plants.Lighten(-0.005), plants.Lighten(-0.05));
        for (var i = 0; i < count; i++)
            DrawPicture(pine, wall.GetX(GetRandom(0, wall.Width * 0.6)), wall.Top + 34, GetRandom(1.6, 2.8) * size);
    }

    private void DrawFoamAtFoot(SideWall wall)
    {
        // The rock's foot ends at 1.3 times the width, so 26 of the foam stick out beyond it.
        var tipX = wall.GetX(wall.Width * 1.3 + 26);
        var foam = new Outline()
            .MoveTo(wall.GetX(-30), wall.Bottom - 9)
            .LineTo(tipX, wall.Bottom - 9)
            .CurveTo((tipX - 22 * wall.Side, wall.Bottom), (tipX, wall.Bottom + 9))
            .LineTo(wall.GetX(-30), wall.Bottom + 9)
            .Close();
        DrawShape(foam, LitWhite, opacity: 0.8);
    }

    /// <summary>Paints the rock, whose edge has three ledges. It is covered with plants.</summary>
    private void DrawRock(SideWall wall, OklabColor plants)
    {
        Point[] edge =
        [
            new(wall.GetX(-30), wall.Top), new(wall.GetX(wall.Width * 0.55), wall.Top + 26), wall.GetPoint(0.82, 0.12), wall.GetPoint(0.78, 0.34),
            wall.GetPoint(1, 0.44), wall.GetPoint(0.95, 0.70), wall.GetPoint(1.22, 0.82), wall.GetPoint(1.3, 1),
        ];
        var rock = new Outline().AddPolyline(edge, cornerRadius: 46).LineTo(wall.GetX(-30), wall.Bottom).Close();
        DrawShape(rock, Fill.Diagonal(0.5, 1, (0, plants.Lighten(wall.Side < 0 ? 0.035 : 0.01)), (1, plants.Lighten(-0.04))));
    }

    /// <summary>Paints four bushes, from the outer end of a ledge towards the side of the picture.</summary>
    private void DrawBushesOnLedge(SideWall wall, double partOfWidth, double partOfHeight, OklabColor plants)
    {
        var ledgeY = wall.GetPoint(partOfWidth, partOfHeight).Y;
        for (var i = 0; i < 4; i++)
        {
            var radius = wall.Width * GetRandom(0.10, 0.17) + 10;
            // Each bush is placed by its own radius. For a radius of 40, the four possible
            // distances from the end of the ledge are 12, 58, 104 and 150.
            var x = wall.GetX(wall.Width * partOfWidth - i * radius * 1.15 - radius * 0.3);
            var y = ledgeY - radius * 0.1 + GetRandom(-8, 8);
            Plants.DrawFoliage(x, y, radius, plants.Lighten(0.02 + GetRandom(-0.02, 0.03)), discCount: 6, contrast: 0.028);
        }
    }

    private void DrawStonesAndBushesAtFoot(SideWall wall, double size, OklabColor plants, OklabColor stone)
    {
        // Starts just beyond the rock's foot and walks outwards past the side of the picture. A
        // step is 1.25 times the radius, hence at least 37.5, so the loop ends, and neighbours are
        // close enough to overlap.
        var distanceFromSide = wall.Width * 1.36 + 20;
        while (distanceFromSide > -40)
        {
            var x = wall.GetX(distanceFromSide);
            var radius = GetRandom(30, 58) * size;
            if (Chance(0.62))
                DrawStone(x, wall.Bottom + GetRandom(0, 16), radius, stone, moss: Chance(0.6) ? plants.Lighten(0.05) : null);
            else
                Plants.DrawFoliage(x, wall.Bottom - radius * 0.35, radius * 0.9, plants.Lighten(GetRandom(0, 0.04)), discCount: 6, contrast: 0.028);
            distanceFromSide -= radius * 1.25;
        }
    }

    private void DrawForeground(OklabColor green, OklabColor stone)
    {
        // On each side the smaller stone comes first, as it lies higher up and the larger one is
        // in front of it.
        foreach (var (partOfWidth, y, radius) in new[] { (0.30, 2165, 84), (0.19, 2235, 130), (0.74, 2150, 76), (0.85, 2225, 120) })
            DrawStone(Width * partOfWidth + GetRandom(-20, 20), y, radius * GetRandom(0.9, 1.15), stone, moss: green.Lighten(0.06));
        DrawHill(CreateWave(2520, height: 40, waveCount: 0.9), green.Lighten(0.02), green.Lighten(-0.05));
        foreach (var x in new[] { 40, 190, Width - 200, Width - 50 })
            Plants.DrawFern(x + GetRandom(-30, 30), Height + 30, GetRandom(290, 400), green.Lighten(GetRandom(-0.05, 0.01)));
    }
}
