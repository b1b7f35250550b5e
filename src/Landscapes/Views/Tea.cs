namespace Morvane.Landscapes;

/// <summary>Hills with rows of round tea bushes.</summary>
internal sealed class Tea : View
{
    protected override void Draw()
    {
        Sky(1500, Between(260, 980) * W / Upright, Between(540, 700), 60);
        var green = Own(0.72, 0.105, OfLand(125, 160));
        Peaks(Between(850, 910), 1420, 0.46, width: 1250);
        Mist(1300, 300, 0.8);
        for (var i = 0; i < 5; i++)
        {
            var (part, tilt) = (i / 4.0, i % 2 == 1 ? Side : -Side);
            var (y, near) = (1290 + 850 * Math.Pow(part, 1.15), 0.40 + 0.6 * part);
            var (hill, tone) = (Wave(y, 26 + 26 * part, 0.75, tilt * (150 + 160 * part)), Air(green, near));
            if (i == 1)
                Home(hill, green);
            if (i == 2)
                foreach (var (at, height, light) in new[] { (150, 250, -0.02), (250, 300, 0), (350, 210, 0.02) })
                    Tree(X(at), On(hill, X(at)) + 12, height, tone.Lift(light), Air(Own(0.5, 0.05, 40), 0.7));
            Shape(Ground(hill), Fill.Down((0, tone.Lift(0.035)), (0.5, tone.Lift(-0.03))));
            Inside(Ground(hill), () => Bushes(hill, tone, part, W / 2 + tilt * Between(250, 500)));
            if (i < 4)
                Mist(y + 270, 300, 0.34 - 0.06 * i);
        }
        var flower = Flower(5, Own(0.97, 0.02, 90), Own(0.86, 0.12, 85), 16);
        for (var i = 0; i < Many(26); i++)
            Put(flower, Between(0, W), Between(2360, H), Between(0.8, 1.5), Between(0, 70));
    }

    private void Home(Spot[] hill, Tone green)
    {
        var x = X(Between(720, 940));
        if (Motif(2) == 0)
            Cabin(x, On(hill, x) + 12, 130, Air(Own(0.84, 0.04, 70), 0.8), Air(Own(0.62, 0.08, 40), 0.8), Lamp(85));
        else
            Pagoda(x, On(hill, x) + 12, 330, Air(Own(0.68, 0.10, 30), 0.75), Air(Own(0.92, 0.03, 80), 0.8),
            Light.IsDark ? Lamp(85) : Air(Own(0.66, 0.06, 50), 0.7));
        Tree(x + 130, On(hill, x + 130) + 10, 190, Air(green, 0.7), Air(Own(0.5, 0.05, 40), 0.6));
    }

    private void Bushes(Spot[] hill, Tone tone, double near, double middle)
    {
        var (down, width) = (10 + 10 * near, 15 + 26 * near);
        for (; down < 560; width *= 1.07)
        {
            Spot[] row = [.. hill.Select(spot => new Spot(spot.X, spot.Y + down + down * 0.34 * Math.Pow((spot.X - middle) / W, 2)))];
            Stroke(new Trace().Curve(row), tone.Lift(-0.045), width);
            Stroke(new Trace().Curve(row), tone.Lift(0.028), width * 0.74, dots: width * 0.66,
                moved: new Spot(-width * 0.04, -width * 0.14));
            down += width * 1.42;
        }
    }
}
