namespace Morvane.Landscapes;

/// <summary>A bay with icebergs, ice floes and penguins.</summary>
internal sealed class Ice : View
{
    protected override void Draw()
    {
        var horizon = Between(1180, 1250);
        Sky(horizon, W / 2 - Side * Between(100, 330), Between(560, 700), 62);
        var (ice, sea) = (Own(0.90, 0.040, OfLand(205, 235)), Own(0.72, 0.070, OfLand(205, 235)));
        var (far, near) = (Air(sea, 0.4), sea.Lift(-0.02));
        Mirrored(horizon, 0.4, far, near, () =>
        {
            Peaks(Between(800, 880), horizon, 0.42, Pale, width: 1150);
            foreach (var (x, w, h, clear) in new[] { (250, 420, 260, 0.5), (760, 300, 170, 0.45), (1080, 460, 340, 0.65) })
                Berg(X(x + Between(-50, 50)), horizon + 2, w, h * Between(0.85, 1.2), Air(ice, clear), Air(sea, clear));
        });
        Mist(horizon, 120, 0.5);
        Ripples(horizon, 2400, 26, 0.4);
        Berg(X(Between(60, 130)), 1640, 560, 560, Air(ice, 0.85), Air(sea, 0.85));
        foreach (var (x, y, w) in new[] { (760, 1480, 130), (540, 1640, 170), (980, 1760, 230), (520, 1930, 280) })
            Floe(X(x + Between(-60, 60)), y, w * Between(0.85, 1.15), ice, sea);
        Front(ice, sea);
    }

    private void Berg(double x, double foot, double w, double h, Tone lit, Tone dark)
    {
        Spot[] top = [new(x - w * 0.5, foot), new(x - w * 0.42, foot - h * 0.42), new(x - w * 0.24, foot - h * Between(0.6, 0.8)),
            new(x - w * 0.06, foot - h), new(x + w * 0.14, foot - h * Between(0.7, 0.9)), new(x + w * 0.33, foot - h * 0.48),
            new(x + w * 0.5, foot)];
        Shape(new Trace().Edges(top, 12).Add("z"), Fill.Down((0, lit.Lift(0.05)), (1, lit.Mix(dark, 0.35))));
        Shape(new Trace().Edges([top[3], top[4], top[5], top[6], new(x + w * 0.12, foot), new(x + w * 0.02, foot - h * 0.4)],
            10).Add("z"), dark.Mix(lit, 0.35), 0.65);
        Shape(new Trace().Edges([top[1], top[2], new(x - w * 0.2, foot - h * 0.3), new(x - w * 0.3, foot)], 10).Add("z"),
            dark.Mix(lit, 0.5), 0.35);
        Shape(Ripple(new Trace(), x, foot, w * 0.56, 7), Pale, 0.7);
    }

    private void Floe(double x, double y, double w, Tone ice, Tone sea)
    {
        Spot[] rim = [.. Enumerable.Range(0, 9).Select(i =>
        {
            var (sin, cos) = Math.SinCos(Math.Tau * i / 9);
            return new Spot(x + cos * w * Between(0.82, 1.1), y + sin * w * 0.26 * Between(0.82, 1.1));
        })];
        Shape(new Trace().Edges([.. rim, rim[0]], 8).Add("z"), sea.Mix(ice, 0.35).Lift(0.02), down: 20);
        Shape(new Trace().Edges([.. rim, rim[0]], 8).Add("z"), ice.Lift(0.03));
    }

    private void Front(Tone ice, Tone sea)
    {
        var shore = Wave(2200, 30, 0.8, Side * 190);
        Shape(Ground([.. shore.Select(spot => new Spot(spot.X, spot.Y - 14))]), sea.Mix(ice, 0.4));
        Hill(shore, ice.Lift(0.025), ice.Mix(sea, 0.30), edge: 0.02);
        Hill(Wave(2470, 34, 1, -Side * 110), ice.Lift(0.03), ice.Mix(sea, 0.35), edge: 0.02);
        foreach (var (x, size) in new[] { (900, 1.5), (1010, 1.2), (1080, 0.8), (300, 1.0) })
            if (X(x + Between(-30, 30)) is var at)
                Penguin(at, On(shore, at) + Between(50, 110), size * 100, Chance(0.5));
    }

    private void Penguin(double x, double y, double h, bool mirrored) => Put(Stamp(() =>
    {
        var (back, belly, beak) = (Own(0.46, 0.05, 270), Own(0.97, 0.015, 90), Own(0.80, 0.13, 65));
        Disc(4, 2, 34, back, 0.18, 0.22);
        Disc(-9, -1, 9, beak, 1, 0.5);
        Disc(9, -1, 9, beak, 1, 0.5);
        Shape(new Trace("MCCCCz", 0, -100, 20, -100, 22, -78, 24, -62, 36, -34, 30, 0, 0, 0, -30, 0, -36, -34, -24, -62, -22, -78,
            -20, -100, 0, -100), back);
        Shape(new Trace("MCCz", 4, -66, 24, -58, 26, -4, 4, -4, -18, -4, -16, -58, 4, -66), belly);
        Disc(6, -80, 12, belly, 1, 0.9);
        Shape(new Trace("MLLz", 12, -82, 28, -76, 12, -73), beak);
        Disc(8, -84, 2.6, back);
    }), x, y, h / 100, mirrored: mirrored);
}
