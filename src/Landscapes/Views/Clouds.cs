namespace Morvane.Landscapes;

/// <summary>A sea of clouds with floating islands.</summary>
internal sealed class Clouds : View
{
    private bool _tower;

    protected override void Draw()
    {
        _tower = Motif(2) == 1;
        Sky(H, W / 2 - Side * Between(120, 330), Between(560, 720), 78, 3);
        var green = Own(0.74, 0.095, OfLand(130, 165));
        Balloon(X(Between(860, 980)), Between(720, 800), 62, Air(Own(0.80, 0.10, OfLand(10, 60)), 0.75));
        Bank(1350, 0.30, 90);
        Island(X(Between(760, 930)), Between(1240, 1300), 330, Air(green, 0.62), 0.62);
        Bank(1560, 0.5, 130);
        Island(X(Between(230, 330)), Between(1560, 1640), 520, Air(green, 0.88), 0.88);
        Bank(1830, 0.7, 170);
        Bank(2130, 0.85, 210);
        Bank(2460, 1, 250);
        Birds(X(560), 960, 5, 24);
    }

    private void Bank(double y, double near, double size)
    {
        var (line, tone) = (Wave(y, size * 0.3, 1.3), Light.Middle.Mix(Pale, 0.10 + 0.45 * near));
        var (shade, body, lit) = (new Trace(), new Trace(), new Trace());
        for (var x = -60.0; x < W + 80; x += size * Between(0.4, 0.75))
        {
            var (r, top) = (size * Between(0.5, 1), On(line, x));
            shade.Disc(x, top + r * 0.35, r, 0.86);
            body.Disc(x - r * 0.05, top + r * 0.42, r * 0.94, 0.84);
            lit.Disc(x - r * 0.22, top + r * 0.18, r * 0.56, 0.66);
        }
        Shape(shade, tone.Lift(0.03));
        Shape(body, tone.Mix(Light.Far, 0.10 * near));
        Shape(lit, tone.Lift(0.018), 0.7);
        Shape(Ground([.. line.Select(spot => new Spot(spot.X, spot.Y + size * 0.55))], y + 420),
            Fill.Down((0, tone.Mix(Light.Far, 0.10 * near)), (1, Light.Middle.Mix(Light.Far, 0.08 + 0.16 * near))));
    }

    private void Island(double x, double y, double w, Tone green, double near)
    {
        var rock = Air(Own(0.72, 0.045, 50), near);
        Shape(new Trace().Edges([new(x - w * 0.5, y), new(x - w * 0.36, y + w * 0.20), new(x - w * 0.22, y + w * 0.26),
            new(x - w * 0.08, y + w * 0.52), new(x + w * 0.06, y + w * 0.30), new(x + w * 0.24, y + w * 0.24),
            new(x + w * 0.38, y + w * 0.1), new(x + w * 0.5, y)], 22).Add("z"), Fill.Down((0, rock), (1, rock.Lift(-0.09))));
        Shape(new Trace().Edges([new(x + w * 0.02, y), new(x - w * 0.08, y + w * 0.52), new(x + w * 0.06, y + w * 0.30),
            new(x + w * 0.24, y + w * 0.24), new(x + w * 0.38, y + w * 0.1), new(x + w * 0.5, y)], 18).Add("z"), rock.Lift(-0.07),
            0.6);
        if (_tower)
            Pagoda(x + w * 0.14, y - w * 0.03, w * 0.62, Air(Own(0.70, 0.10, 30), near), Air(Own(0.93, 0.03, 80), near), Lamp(85));
        else
            Cabin(x + w * 0.12, y - w * 0.035, w * 0.24, Air(Own(0.90, 0.035, 75), near), Air(Own(0.70, 0.10, 35), near), Lamp(85));
        Tree(x - w * 0.16, y - w * 0.03, w * 0.42, green, Air(Own(0.5, 0.05, 40), near));
        Tree(x - w * 0.32, y - w * 0.01, w * 0.27, green.Lift(0.02), Air(Own(0.5, 0.05, 40), near));
        Shape(new Trace().Disc(x, y + w * 0.012, w * 0.51, 0.11), green.Lift(-0.04));
        Shape(new Trace().Disc(x, y - w * 0.005, w * 0.5, 0.095), Fill.Down((0, green.Lift(0.05)), (1, green)));
    }
}
