namespace Morvane.Landscapes;

/// <summary>A lake that reflects the moon, with a tower on the far shore and paper lanterns on a branch.</summary>
internal sealed class Lanterns : View
{
    protected override void Draw()
    {
        var water = Between(1480, 1560);
        var (moonX, moonY) = (W / 2 - Side * Between(90, 260), Between(640, 760));
        Sky(water, moonX, moonY, 104, 0);
        foreach (var (dx, dy, r) in new[] { (-34, -26, 20), (30, 14, 28), (-18, 42, 14), (38, -44, 11) })
            Disc(moonX + dx, moonY + dy, r, White.Lift(-0.045), 0.7);
        for (var i = 0; i < Many(3); i++)
            Cloud(Between(0, W), Between(820, 1150), Between(300, 480), Light.IsDark ? 0.09 : 0.4);

        var land = Own(0.64, Light.IsDark ? 0.10 : 0.07, OfLand(165, 250));
        var (far, near) = (Light.Horizon.Mix(Light.Middle, 0.45), Light.Top.Mix(land, 0.3).Lift(0.02));
        Mirrored(water, 0.5, far, near, () => FarShore(water, land));
        var glitter = new Trace();
        for (var i = 0; i < 17; i++)
            Ripple(glitter, moonX + Between(-16, 16), water + 40 + i * 38, Between(26, 96) * (1 - Math.Abs(i - 6) / 16.0), 3.5);
        Shape(glitter, White, 0.42);
        Ripples(water, 2350, 22, 0.3);
        NearShore(land);
        Bough(Light.Top.Mix(land, 0.55), Lamp(OfLand(55, 80)));
        for (var i = 0; i < Many(22); i++)
            Glow(Between(30, W - 30), Between(1900, 2620), Between(16, 34), Tone.Of(0.9, 0.12, 100), 0.75);
    }

    private void FarShore(double water, Tone land)
    {
        Hill(Wave(1210, 90, 1.1), Air(land, 0.30).Lift(0.02), Haze, water, 0);
        var (tone, hill, x) = (Air(land, 0.55), Wave(1330, 60, 1), W / 2 + Side * Between(200, 330));
        Pagoda(x, On(hill, x) + 16, 330, tone.Lift(-0.07), tone, Lamp());
        Hill(hill, tone, Air(land, 0.4), water, 0.02);
        (tone, hill) = (Air(land, 0.75), Wave(1455, 26, 1.4));
        var bushes = new Trace();
        for (var i = 0; i < Many(46); i++)
            if (Between(0, W) is var at)
                bushes.Disc(at, On(hill, at) - Between(-4, 12), Between(22, 50));
        Shape(bushes, tone);
        Hill(hill, tone, tone, water, 0);
    }

    private void NearShore(Tone land)
    {
        var pad = Air(land, 0.9);
        for (var i = 0; i < Many(9); i++)
        {
            var (x, y) = (Between(60, W - 60), Between(2010, 2330));
            var r = Between(40, 76) * y / 2200;
            Disc(x, y + 5, r, pad.Lift(-0.05), flat: 0.32);
            Disc(x, y, r, pad.Lift(0.07), flat: 0.32);
        }
        foreach (var (y, light) in new[] { (2420, 0.005), (2530, -0.04) })
        {
            var (bank, tone) = (Wave(y, 40, 1.1), land.Lift(light));
            for (var i = 0; i < 7; i++)
            {
                var x = Any(Between(-20, 330), Between(W - 330, W + 20));
                Crown(x, On(bank, x) - 18, Between(80, 150), tone, 7, 0.028);
            }
            Hill(bank, tone, tone.Lift(-0.03), edge: 0.03);
        }
    }

    private void Bough(Tone leaves, Tone lamp)
    {
        Shape(new Trace("MQQQQz", X(-20), 150, X(150), 190, X(300), 150, X(400), 120, X(520), 170, X(400), 150, X(300), 182,
            X(120), 250, X(-20), 230), Light.Top.Lift(-0.07));
        for (var i = 0; i < 12; i++)
        {
            var x = Between(-30, 430);
            Crown(X(x), 140 + Between(-90, 40) - x * 0.12, Between(60, 110), leaves, 6, 0.022);
        }
        Lantern(X(95), 190, 520, 56, lamp);
        Lantern(X(268), 190, 372, 40, lamp);
        Lantern(X(W - 92), -10, 330, 46, lamp);
    }
}
