namespace Morvane.Landscapes;

/// <summary>A beach with palms or rocks, and foam along the waterline.</summary>
/// <param name="sandLight">Lightness of the sand. Use a low value for a black beach.</param>
internal sealed class Beach(double sandLight = 0.90) : View
{
    protected override void Draw()
    {
        var horizon = Between(1060, 1140);
        var sunX = X(Between(760, 960));
        Sky(horizon, sunX, horizon - Between(300, 430), 70, 4);
        var (sea, green) = (Own(0.74, 0.085, OfLand(190, 215)), Own(0.66, 0.09, OfLand(140, 165)));
        var (sand, bark) = (Own(sandLight, 0.05, OfLand(65, 88)), Own(0.60, 0.05, 55));
        Island(X(Between(330, 520)), horizon, Between(420, 560), Between(110, 190), Air(green, 0.45));
        Island(X(Between(880, 1060)), horizon, Between(200, 300), Between(50, 90), Air(green, 0.3));
        Box(0, horizon, W, H - horizon, Fill.Down((0, Air(sea, 0.55)), (0.12, sea.Lift(-0.02)), (0.45, sea.Lift(0.06)),
            (0.7, sea.Lift(0.10))));
        Glitter(sunX, horizon, 0.4);
        Ripples(horizon, 1900, 30, 0.35);
        Shore(sand, sea);
        Birds(X(700), 620, 4, 24);
        if (Motif(2) == 1)
        {
            Rocks(Air(Own(0.76, 0.035, OfLand(30, 70)), 0.9), green);
            return;
        }
        foreach (var (x, height, lean) in new[] { (60, 1250, 0.10), (-10, 960, 0.24), (190, 760, 0.16) })
            Palm(X(x), 2330 + x * 0.5, height * Between(0.93, 1.07), green, bark, -Side * lean);
        for (var i = 0; i < 9; i++)
            Crown(X(-30 + i * 44), 2380 + i * 9 + Between(-14, 14), Between(60, 110), green.Lift(Between(-0.03, 0.04)), 7, 0.03);
    }

    /// <summary>Paints round rocks in the water, and a boat that lies upside down. Used instead of palms.</summary>
    private void Rocks(Tone rock, Tone green)
    {
        foreach (var (x, y, w, h) in new[] { (980, 1330, 150, 260), (1120, 1420, 190, 190), (250, 1560, 230, 420),
            (90, 1640, 250, 300) })
        {
            var (at, top) = (X(x + Between(-30, 30)), y - h * Between(0.85, 1.15));
            Shape(new Trace("MCCz", at - w * 0.55, y, at - w * 0.5, top + 40, at - w * 0.35, top, at, top, at + w * 0.38, top,
                at + w * 0.48, top + 60, at + w * 0.55, y), Fill.Across((0, rock.Lift(0.04)), (1, rock.Lift(-0.07))));
            Shape(new Trace("MCQQz", at - w * 0.40, top + h * 0.12, at - w * 0.3, top - 8, at + w * 0.26, top - 10, at + w * 0.40,
                top + h * 0.12, at + w * 0.2, top + h * 0.22, at, top + h * 0.13, at - w * 0.2, top + h * 0.24, at - w * 0.40,
                top + h * 0.12), green.Lift(0.03));
            Shape(Ripple(new Trace(), at, y, w * 0.68, 7), Pale, 0.75);
        }
        var (boat, white) = (Own(0.74, 0.10, OfLand(15, 60)), Own(0.95, 0.02, 85));
        Put(Stamp(() =>
        {
            Disc(0, 12, 190, Own(0.6, 0.05, 60), 0.25, 0.14);
            Shape(new Trace("MCCz", -190, 0, -120, -130, 110, -140, 200, 0, 100, 22, -100, 22, -190, 0),
                Fill.Down((0, boat.Lift(0.05)), (1, boat.Lift(-0.06))));
            Stroke(new Trace("MC", -176, -14, -110, -2, 100, -2, 186, -14), white, 9);
        }), X(270), 2400, 1.1, -6 * Side, Side > 0);
    }

    private void Island(double x, double foot, double width, double height, Tone tone) =>
        Shape(new Trace("MCCz", x - width / 2, foot, x - width * 0.3, foot - height * 0.5, x - width * 0.22, foot - height, x,
            foot - height, x + width * 0.16, foot - height, x + width * 0.26, foot - height * 0.3, x + width / 2, foot),
            Fill.Down((0, tone), (1, tone.Mix(Haze, 0.5))));

    /// <summary>Paints a beach that runs diagonally across the lower part of the picture, with wet sand and lines of foam.</summary>
    private void Shore(Tone sand, Tone sea)
    {
        Spot[] line = [At(-30, 1790), At(160, 1850), At(420, 1990), At(640, 2180), At(900, 2290), At(W + 30, 2330)];
        for (var i = 1; i < 5; i++)
            line[i] = new Spot(line[i].X, line[i].Y + Between(-26, 26));
        if (Side > 0)
            Array.Reverse(line);
        foreach (var (up, tone, opacity) in new[] { (150, sea.Lift(0.14), 0.5), (84, Pale, 0.55), (66, sea.Lift(0.15), 0.9),
            (22, Pale, 0.95), (0, sand.Lift(-0.07), 1.0), (-46, sand, 1.0) })
            Shape(Ground([.. line.Select(spot => new Spot(spot.X, spot.Y - up))]), tone, opacity);
        Shape(Ground([.. line.Select(spot => new Spot(spot.X, spot.Y + 190))]), sand.Lift(0.015), 0.7);
        var (shell, star) = (Own(0.90, 0.05, 20), Own(0.76, 0.11, 40));
        for (var i = 0; i < 16; i++)
        {
            var x = Between(60, W - 60);
            var (y, r) = (On(line, x) + Between(90, 330), Between(9, 17));
            if (i % 4 == 0)
                Put(Stamp(() =>
                {
                    for (var arm = 0; arm < 5; arm++)
                        Turned(72 * arm, 0, 0, () => Shape(new Trace("MQQz", -7, 0, -5, -20, 0, -30, 5, -20, 7, 0), star));
                }), x, y, r / 10, Between(0, 72));
            else
                Disc(x, y, r, Fill.Down((0, shell), (1, shell.Lift(-0.06))), 1, 0.7);
        }
    }
}
