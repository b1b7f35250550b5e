/*
 * Computes all eases except Linear from one ease-in formula per family. Evaluate splits the enum
 * value into family and form. Out is the ease-in mirrored in time and value, while InOut joins a
 * half-size ease-in to its mirror image.
 */
namespace Morvane.Engine;

/// <summary>How a tween speeds up and slows down. <see cref="EaseFunctions.Evaluate"/> relies on the order: In, Out and InOut for each family.</summary>
public enum Ease
{
    /// <summary>
    /// Must stay 0, as Evaluate subtracts 1 to get the index of the first family's In.
    /// </summary>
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

public static class EaseFunctions
{
    /// <summary>
    /// Must have the same order as the families in Ease, because Evaluate casts the index to this
    /// type.
    /// </summary>
    private enum Family { Sine, Quad, Cubic, Quart, Quint, Expo, Circ, Back, Elastic, Bounce }

    /// <summary>Converts elapsed time (0 to 1) to progress (0 to 1). With some eases, the progress overshoots this range.</summary>
    public static float Evaluate(this Ease ease, float time)
    {
        // Returning exact ends matters for Expo and Elastic, whose formulas don't reach 0: Expo
        // would start at 2^-10, about 0.001.
        if (ease == Ease.Linear || time is <= 0 or >= 1)
            return Math.Clamp(time, 0, 1);
        // InOutQuad is 6, so 5 / 3 gives family 1 (Quad) and remainder 2 (InOut). At time 0.75,
        // the result is 1 - 0.5 * 0.5 / 2 = 0.875.
        var (family, formIndex) = Math.DivRem((int)ease - 1, 3);
        return formIndex switch
        {
            0 => EvaluateEaseIn((Family)family, time, false),
            1 => 1 - EvaluateEaseIn((Family)family, 1 - time, false),
            _ => time < 0.5f ? EvaluateEaseIn((Family)family, 2 * time, true) / 2 : 1 - EvaluateEaseIn((Family)family, 2 - 2 * time, true) / 2,
        };
    }

    /// <param name="isPartOfEaseInOut">Whether this is half of an InOut ease. In such eases, Back overshoots further and Elastic swings more slowly.</param>
    private static float EvaluateEaseIn(Family family, float progress, bool isPartOfEaseInOut)
    {
        switch (family)
        {
            case Family.Sine:
                return 1 - MathF.Cos(progress * MathF.PI / 2);
            case Family.Quad:
                return progress * progress;
            case Family.Cubic:
                return progress * progress * progress;
            case Family.Quart:
                return progress * progress * progress * progress;
            case Family.Quint:
                return progress * progress * progress * progress * progress;
            case Family.Expo:
                return MathF.Pow(2, 10 * progress - 10);
            case Family.Circ:
                return 1 - MathF.Sqrt(1 - progress * progress);
            case Family.Back:
                var overshoot = isPartOfEaseInOut ? 1.70158f * 1.525f : 1.70158f;
                // Negative until progress reaches overshoot / (overshoot + 1), about 0.63 for a
                // plain In, so the value first moves backwards.
                return progress * progress * ((overshoot + 1) * progress - overshoot);
            case Family.Elastic:
                var period = isPartOfEaseInOut ? 0.45f : 0.3f;
                // The shift by a quarter period makes the sine -1 at progress 1, so the swing ends
                // at exactly its full height.
                return -MathF.Pow(2, 10 * progress - 10) * MathF.Sin((progress - 1 - period / 4) * 2 * MathF.PI / period);
            default:
                return 1 - EvaluateOutBounce(1 - progress);
        }
    }

    private static float EvaluateOutBounce(float progress)
    {
        const float Drop = 7.5625f, Part = 2.75f;
        // Four parabolas that meet at 1. Each subtraction measures progress from the middle of a
        // bounce, where the value is lowest: 0.75, 0.9375, then 0.984375.
        return progress switch
        {
            < 1 / Part => Drop * progress * progress,
            < 2 / Part => Drop * (progress -= 1.5f / Part) * progress + 0.75f,
            < 2.5f / Part => Drop * (progress -= 2.25f / Part) * progress + 0.9375f,
            _ => Drop * (progress -= 2.625f / Part) * progress + 0.984375f,
        };
    }
}
