namespace Morvane.Landscapes;

/// <summary>Rice terraces, whose water reflects the sky.</summary>
internal sealed class Paddies : View
{
    private const int Terraces = 11;
    private double _a, _b, _c;

    protected override void Draw()
    {
        Sky(1500, Between(280, 960), Between(600, 760), 70, 4);
        var green = Own(0.75, 0.10, OfLand(134, 160));
        foreach (var (i, y, near) in new[] { (0, 1010, 0.30), (1, 1110, 0.42), (2, 1200, 0.55) })
            Hill(Wave(y, 90 - 18 * i, 1.1 + 0.25 * i), Air(Light.Far.Mix(green, i * 0.35), near).Lift(0.01), Air(green, near - 0.2),
                1500, 0.02);
        Mist(1270, 260, 0.8);
        (_a, _b, _c) = (Between(0, 6), Between(0, 6), Between(0, 6));
        for (var i = 0; i < Terraces; i++)
            Terrace(i, green);
        foreach (var x in new[] { 40, 170, W - 190, W - 50 })
            Blades(x, H + 10, 12, Between(170, 260), green.Lift(Between(-0.09, -0.04)), 90);
        Birds(X(420), 900, 4, 22);
    }

    private double Edge(int terrace, double x)
    {
        var part = terrace / (double)Terraces;
        return 1270 + 1300 * Math.Pow(part, 1.32) + (60 + 90 * part) * Math.Sin(x / 430 + _a + terrace * 0.42) * 0.7
            + (20 + 44 * part) * Math.Sin(x / 190 + _b - terrace * 0.8) * 0.5 + Side * (x / W - 0.5) * (130 - 200 * part);
    }

    private void Terrace(int i, Tone green)
    {
        var part = i / (double)Terraces;
        var tone = Air(green, 0.46 + 0.54 * part);
        List<Spot> back = [], front = [];
        for (var x = -30.0; x <= W + 30; x += (W + 60) / 16)
        {
            var (y, room) = (Edge(i, x), Edge(i + 1, x) - Edge(i, x));
            back.Add(new Spot(x, y));
            front.Add(new Spot(x, y + Math.Max(room, 14) * (0.16 + 0.60 * Math.Pow(0.5 + 0.5 * Math.Sin(x / 260 + _c + i * 1.9),
                0.8))));
        }
        Shape(new Trace().Curve(back).Curve([.. Enumerable.Reverse(front)], on: true).Add("z"),
            Fill.Towards(Side, 1, (0, Air(Light.Horizon.Mix(Pale, 0.35), 0.9)),
            (0.5, Light.Horizon.Mix(Light.Middle, 0.5 + 0.3 * part)), (1, Light.Middle.Mix(Light.Top, 0.3 + 0.5 * part))));
        if (i % 2 == 0)
            Stroke(new Trace().Curve([.. back.Zip(front, (b, f) => new Spot(b.X, b.Y + (f.Y - b.Y) * 0.52))]), tone, 4 + 7 * part,
                0.35, 13 + 26 * part);
        Shape(Ground(front), tone.Lift(0.075));
        Shape(Ground(front), tone.Lift(-0.005 - 0.02 * (i % 2)), down: 7 + 9 * part);
        Shape(Ground(front), tone.Lift(-0.045), 0.8, down: 22 + 34 * part);
        if (i == 2)
        {
            var x = X(Between(880, 1010));
            Cabin(x, Edge(3, x) + 6, 150, Air(Own(0.82, 0.05, 70), 0.85), Air(Own(0.72, 0.08, 75), 0.85), Lamp(85));
            Tree(x - 130, Edge(3, x - 130) + 6, 200, Air(green.Lift(-0.06), 0.75), Air(Own(0.5, 0.05, 40), 0.6));
        }
        if (i is 3 or 5)
            Mist(Edge(i, W / 2) + 60, 260, 0.22);
    }
}
