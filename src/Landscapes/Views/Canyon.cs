namespace Morvane.Landscapes;

/// <summary>A river between walls of striped rock.</summary>
internal sealed class Canyon : View
{
    protected override void Draw()
    {
        var hue = OfLand(28, 58);
        var (red, sand) = (Own(0.74, 0.095, hue), Own(0.87, 0.06, hue + 22));
        Sky(1600, W / 2 + Between(-170, 170), Between(600, 740), 84);
        foreach (var x in Row(4, 0.3))
            Butte(x, Between(940, 1080), Between(190, 290), 1420, Air(red, 0.34));
        Mist(1350, 260);
        if (Motif(2) == 0)
            Arch(X(Between(640, 700)), Between(1110, 1160), 560, 1640, Air(red, 0.58));
        else
            foreach (var (x, top, w) in new[] { (430, 1040, 190), (820, 900, 240), (630, 1210, 150) })
                Butte(X(x + Between(-40, 40)), top + Between(-50, 50), w, 1640, Air(red, 0.56));
        Box(0, 1590, W, H, Fill.Down((0, Air(sand, 0.5)), (0.3, sand), (1, sand)));
        Mist(1600, 280, 0.8);
        foreach (var side in new[] { -1, 1 })
            Wall(side, 300, 1020, 1960, Air(red, 0.62));
        foreach (var side in new[] { -1, 1 })
            Wall(side, 190, 720, 2120, Air(red, 0.82));
        River(sand);
        Garden(Own(0.70, 0.085, OfLand(125, 150)));
    }

    /// <summary>Creates a fill with stripes of rock. Towards the bottom, their colours fade into <paramref name="foot"/>.</summary>
    private Fill Stripes(Tone tone, Tone foot, double count = 9)
    {
        var (stops, last) = (new List<(double, Tone)>(), 0.0);
        for (var at = 0.0; at < 1;)
        {
            var width = Any(0.035, 0.05, 0.09, 0.14) * 9 / count * Between(0.8, 1.2);
            var light = Any(-0.022, -0.008, 0.008, 0.022);
            last = light == last ? -light : light;
            var stripe = tone.Mix(foot, at * 0.55).Lift(last);
            stops.AddRange([(at, stripe), (Math.Min(at + width - 0.004, 1), stripe)]);
            at += width;
        }
        return Fill.Down([.. stops]);
    }

    private void Butte(double x, double top, double w, double foot, Tone tone)
    {
        var h = foot - top;
        Spot[] right = [new(x + w * 0.33, top + h * 0.015), new(x + w * 0.37, top + h * 0.25), new(x + w * 0.45, top + h * 0.27),
            new(x + w * 0.49, top + h * 0.60), new(x + w * 0.57, top + h * 0.63), new(x + w * 0.76, foot)];
        Shape(new Trace().Edges([new(x - w * 0.72, foot), new(x - w * 0.56, top + h * 0.62), new(x - w * 0.50, top + h * 0.60),
            new(x - w * 0.44, top + h * 0.24), new(x - w * 0.38, top + h * 0.22), new(x - w * 0.35, top), .. right], 14).Add("z"),
            Stripes(tone, Haze));
        Shape(new Trace().Edges([new(x + w * 0.08, top), .. right, new(x + w * 0.28, foot), new(x + w * 0.18, top + h * 0.7),
            new(x + w * 0.22, top + h * 0.4), new(x + w * 0.10, top + h * 0.3)], 14).Add("z"), tone.Lift(-0.10), 0.30);
    }

    private void Arch(double x, double top, double w, double foot,
        Tone tone) => Shape(new Trace().Edges([new(x - w * 0.62, foot), new(x - w * 0.54, top + 150), new(x - w * 0.40, top + 20),
        new(x - w * 0.05, top - 20), new(x + w * 0.34, top + 6), new(x + w * 0.52, top + 120), new(x + w * 0.62, foot)], 90)
        .Add("LCCz", x + w * 0.30, foot, x + w * 0.30, top + 190, x + w * 0.16, top + 110, x - w * 0.02, top + 112,
            x - w * 0.24, top + 114, x - w * 0.32, top + 220, x - w * 0.30, foot), Stripes(tone, Haze));

    private void Wall(int side, double reach, double top, double foot, Tone tone)
    {
        double From(double x) => side < 0 ? x : W - x;
        var r = reach * Between(0.85, 1.12);
        top += Between(-70, 70) + (side == Side ? 130 : 0);
        var h = foot - top;
        (double X, double Y)[] steps = [(0.5, 0.01), (0.56, 0.22), (0.74, 0.225), (0.80, 0.5), (0.97, 0.51), (1.03, 0.8),
            (1.2, 0.81), (1.5, 1)];
        Spot[] edge = [.. steps.Select(step => new Spot(From(r * step.X), top + h * step.Y))];
        Shape(new Trace().Edges([new(From(-30), top), .. edge, new(From(-30), foot)], 16).Add("z"),
            Stripes(tone, tone.Lift(0.02), 12));
        Spot[] inner = [new(From(r * 0.92), foot), new(From(r * 0.80), top + h * 0.82), new(From(r * 0.72), top + h * 0.56),
            new(From(r * 0.52), top + h * 0.5), new(From(r * 0.44), top + h * 0.24), new(From(r * 0.36), top + 8)];
        Shape(new Trace().Edges([.. edge, .. inner], 12).Add("z"), tone.Lift(side < 0 ? -0.12 : 0.08), 0.28);
    }

    private void River(Tone sand)
    {
        const double Y = 1750;
        var river = Own(0.82, 0.06, OfLand(185, 215));
        Shape(new Trace("MQVHz", -30, Y + 250, W / 2, Y - 60, W + 30, Y + 250, H + 10, -30),
            Fill.Down((0, Air(sand, 0.7)), (0.4, sand), (1, sand.Lift(-0.05))));
        Shape(new Trace("MCSHCSz", X(600), Y + 108, X(700), Y + 180, X(300), Y + 260, X(380), Y + 380, X(760), Y + 600, X(330),
            H + 10, X(1010), X(1130), Y + 620, X(620), Y + 520, X(640), Y + 370, X(800), Y + 200, X(660), Y + 108),
            Fill.Down((0, river.Mix(Light.Horizon, 0.55)), (1, river)));
        Ripples(2150, 2640, 12, 0.25);
    }

    private void Garden(Tone green)
    {
        for (var i = 0; i < 11; i++)
            Crown(Any(Between(-10, 300), Between(W - 260, W)), Between(2330, 2650), Between(44, 96),
                green.Lift(Between(-0.03, 0.03)), 6, 0.03);
        var cactus = green.Lift(-0.07);
        foreach (var (x, y, h) in new[] { (X(150), 2400, 330), (X(W - 120), 2440, 240) })
        {
            var w = h * 0.13;
            Stroke(new Trace("MVMhqvMhqv", x, y, y - h, x, y - h * 0.35, -h * 0.14, -h * 0.1, 0, -h * 0.1, -h * 0.1, -h * 0.16,
                x, y - h * 0.48, h * 0.12, h * 0.1, 0, h * 0.1, -h * 0.1, -h * 0.14), cactus, w);
            Stroke(new Trace("MV", x - w * 0.2, y - 10, y - h), cactus.Lift(0.05), w * 0.22, 0.8);
        }
    }
}
