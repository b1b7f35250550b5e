namespace Morvane.Engine;

/// <summary>How a tween speeds up and slows down. <see cref="Easing.At"/> relies on the order: In, Out and InOut for each family.</summary>
public enum Ease
{
    Linear,
    InSine, OutSine, InOutSine,
    InQuad, OutQuad, InOutQuad,
    InCubic, OutCubic, InOutCubic,
    InQuart, OutQuart, InOutQuart,
    InQuint, OutQuint, InOutQuint,
    InExpo, OutExpo, InOutExpo,
    InCirc, OutCirc, InOutCirc,
    InBack, OutBack, InOutBack,
    InElastic, OutElastic, InOutElastic,
    InBounce, OutBounce, InOutBounce,
}

public static class Easing
{
    private enum Family { Sine, Quad, Cubic, Quart, Quint, Expo, Circ, Back, Elastic, Bounce }

    /// <summary>Converts elapsed time (0 to 1) to progress (0 to 1). With some eases, the progress overshoots this range.</summary>
    public static float At(this Ease ease, float time)
    {
        if (ease == Ease.Linear || time is <= 0 or >= 1)
            return Math.Clamp(time, 0, 1);
        var (family, form) = Math.DivRem((int)ease - 1, 3);
        return form switch
        {
            0 => In((Family)family, time, false),
            1 => 1 - In((Family)family, 1 - time, false),
            _ => time < 0.5f ? In((Family)family, 2 * time, true) / 2 : 1 - In((Family)family, 2 - 2 * time, true) / 2,
        };
    }

    /// <param name="half">Whether this is half of an InOut ease. In these, Back overshoots further and Elastic swings more slowly.</param>
    private static float In(Family family, float t, bool half)
    {
        switch (family)
        {
            case Family.Sine:
                return 1 - MathF.Cos(t * MathF.PI / 2);
            case Family.Quad:
                return t * t;
            case Family.Cubic:
                return t * t * t;
            case Family.Quart:
                return t * t * t * t;
            case Family.Quint:
                return t * t * t * t * t;
            case Family.Expo:
                return MathF.Pow(2, 10 * t - 10);
            case Family.Circ:
                return 1 - MathF.Sqrt(1 - t * t);
            case Family.Back:
                var overshoot = half ? 1.70158f * 1.525f : 1.70158f;
                return t * t * ((overshoot + 1) * t - overshoot);
            case Family.Elastic:
                var period = half ? 0.45f : 0.3f;
                return -MathF.Pow(2, 10 * t - 10) * MathF.Sin((t - 1 - period / 4) * 2 * MathF.PI / period);
            default:
                return 1 - OutBounce(1 - t);
        }
    }

    private static float OutBounce(float t)
    {
        const float Drop = 7.5625f, Part = 2.75f;
        return t switch
        {
            < 1 / Part => Drop * t * t,
            < 2 / Part => Drop * (t -= 1.5f / Part) * t + 0.75f,
            < 2.5f / Part => Drop * (t -= 2.25f / Part) * t + 0.9375f,
            _ => Drop * (t -= 2.625f / Part) * t + 0.984375f,
        };
    }
}
