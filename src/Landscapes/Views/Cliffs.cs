namespace Morvane.Landscapes;

/// <summary>Cliffs by the sea, with a lighthouse, and a sailing boat or a rock arch.</summary>
internal sealed class Cliffs : View
{
    private int _sight;

    protected override void Draw()
    {
        _sight = Motif(2);
        var horizon = Between(1090, 1160);
        var sunX = X(Between(760, 960));
        Sky(horizon, sunX, horizon - Between(330, 430), 66, 4);
        var sea = Own(0.70, 0.075, OfLand(195, 235));
        Box(0, horizon, W, H - horizon, Fill.Down((0, Own(0.885, 0.045, sea.Hue - 12).Mix(Light.Horizon, 0.18)),
            (1, sea.Lift(-0.02))));
        Glitter(sunX, horizon);
        Ripples(horizon, 2300, 34, 0.28);
        var (rock, green) = (Own(0.86, 0.045, OfLand(55, 85)), Own(0.74, 0.10, OfLand(134, 158)));
        Headland(640, 960, horizon + 26, 0, Air(green, 0.40), Air(rock, 0.40));
        Headland(500, 860, 1330, 1, Air(green, 0.62), Air(rock, 0.62));
        Headland(360, 720, 1640, 2, Air(green, 0.84), Air(rock, 0.84));
        if (_sight == 0)
            Sail(X(Between(700, 860)), Between(horizon + 130, horizon + 210));
        else
            Arch(X(Between(880, 960)), horizon + 330, 300, Air(green, 0.7), Air(rock, 0.7));
        Birds(X(620), 700, 5, 24);

        Spot[] meadow = Wave(2290, 36, 0.8, -Side * 240), front = Wave(2480, 30, 1, Side * 120);
        Hill(meadow, green.Lift(0.03), green.Lift(-0.06));
        Hill(front, green.Lift(-0.01), green.Lift(-0.09));
        var flower = Flower(6, Own(0.88, 0.07, OfLand(-20, 20)), Own(0.88, 0.11, 90), 19);
        for (var i = 0; i < 46; i++)
        {
            var x = Between(0, W);
            var y = Between(On(meadow, x) + 24, H);
            Put(flower, x, y, 0.45 + (y - 2250) / 520, Between(0, 60));
        }
        for (var i = 0; i < 7; i++)
        {
            var x = Between(0, W);
            Blades(x, On(front, x) + 24, 9, Between(60, 120), green.Lift(-0.07));
        }
    }

    /// <summary>Paints a headland: a cliff with a meadow on top.</summary>
    /// <param name="reach">How far the headland extends into the sea.</param>
    /// <param name="top">y coordinate of the meadow on top.</param>
    /// <param name="foot">y coordinate of the waterline.</param>
    /// <param name="order">Number of the headland; 0 is the farthest one.</param>
    /// <param name="green">Colour of the meadow.</param>
    /// <param name="rock">Colour of the cliff.</param>
    private void Headland(double reach, double top, double foot, int order, Tone green, Tone rock)
    {
        reach *= Between(0.92, 1.1);
        double Lip(double part) => top + part * part * (foot - top) * 0.16;
        List<Spot> lip = [new(-40, top)];
        for (var i = 1; i <= 7; i++)
            lip.Add(new Spot(reach * i / 7, Lip(i / 7.0) + Between(-8, 8)));
        var tip = lip[^1];
        Shape(new Trace().Edges([.. lip.Select(spot => At(spot.X, spot.Y)), At(tip.X + reach * 0.03, tip.Y + 30),
            At(reach * 1.07, foot), At(-40, foot)], 18).Add("z"), Fill.Down((0, rock.Lift(0.02)), (1, rock.Lift(-0.05))));
        for (var x = 20.0; x < reach;)
        {
            var w = Between(0.045, 0.11) * reach + 12;
            var (y, b) = (Lip(x / reach) + 26, x + Between(-8, 18) * (1 + order));
            Shape(new Trace().Edges([At(x, y), At(x + w * 0.55, y + 8), At(b + w, foot - Between(0, 12)), At(b + w * 0.1, foot)],
                4).Add("z"), rock.Lift(Chance(0.7) ? -0.055 : 0.02), 0.75);
            x += w * Between(1.1, 1.7);
        }
        var turf = new List<Spot>();
        for (var i = 21; i >= 0; i--)
            turf.Add(At(-40 + (tip.X + 46) * i / 21, Lip(i / 21.0) + (i % 2 == 1 ? 30 : 62) * (0.5 + 0.3 * order)));
        Shape(new Trace().Curve([.. lip.Select(spot => At(spot.X, spot.Y - 10))]).Curve(turf, on: true).Add("z"),
            Fill.Down((0, green.Lift(0.05)), (1, green.Lift(-0.02))));
        foreach (var (i, opacity) in new[] { (0, 0.85), (1, 0.4), (2, 0.22) })
            Shape(new Trace("MHqHz", X(-40), foot - 5 + i * 7, X(reach * 1.07 + 16 + i * 30 * (1 + order * 0.4)), -20 * Side, 5, 0,
                8 + order * 2, X(-40)), Pale, opacity);
        if (order == 1 && _sight == 0)
            Lighthouse(X(reach * 0.62), top + 14, 250, Air(Own(0.96, 0.015, 80), 0.9), Air(Own(0.72, 0.12, 30), 0.8));
    }

    /// <summary>Paints a natural arch of rock in the sea.</summary>
    private void Arch(double x, double foot, double w, Tone green, Tone rock)
    {
        Shape(new Trace("MCCLCCz", x - w * 0.62, foot, x - w * 0.56, foot - w * 0.9, x - w * 0.5, foot - w * 1.12, x - w * 0.2,
            foot - w * 1.15, x + w * 0.3, foot - w * 1.2, x + w * 0.5, foot - w * 0.9, x + w * 0.6, foot, x + w * 0.28, foot,
            x + w * 0.27, foot - w * 0.4, x + w * 0.16, foot - w * 0.66, x, foot - w * 0.66, x - w * 0.17, foot - w * 0.66,
            x - w * 0.25, foot - w * 0.4, x - w * 0.27, foot), Fill.Across((0, rock.Lift(0.02)), (1, rock.Lift(-0.08))));
        Shape(new Trace("MCQQz", x - w * 0.53, foot - w * 0.95, x - w * 0.4, foot - w * 1.27, x + w * 0.4, foot - w * 1.27,
            x + w * 0.48, foot - w * 0.9, x + w * 0.2, foot - w * 1.05, x, foot - w * 0.98, x - w * 0.3, foot - w * 1.06,
            x - w * 0.53, foot - w * 0.95), green);
        foreach (var side in new[] { -1, 1 })
            Shape(Ripple(new Trace(), x + side * w * 0.44, foot, w * 0.25, 7), Pale, 0.8);
    }

    private void Sail(double x, double y)
    {
        Shape(new Trace("MQLz", x, y - 110, x + 74, y - 50, x + 62, y - 12, x, y - 12), Pale, 0.95);
        Shape(new Trace("MQLz", x - 7, y - 96, x - 40, y - 40, x - 44, y - 14, x - 7, y - 14), Pale.Lift(-0.05), 0.95);
        Shape(new Trace("Mhqhqz", x - 56, y - 6, 124, -16, 24, -34, 24, -62, -20, 0, -28, -24), Air(Own(0.62, 0.09, 40), 0.8));
    }
}
