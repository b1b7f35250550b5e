using System.Numerics;

namespace Morvane.Engine;

/// <summary>Tween of a number, a vector or a colour.</summary>
public abstract class Tween<TValue> : Tween where TValue : struct
{
    private protected Tween(App app, Interpolation<TValue> interpolation) : base(app) => Interpolation = interpolation;

    internal Interpolation<TValue> Interpolation { get; set; }

    /// <summary>
    /// If this tween is a punch or a shake: <see cref="SceneObject.LastSwings"/> of its object. Such a tween ends at the value at which the object rests,
    /// instead of an end value of its own. Null for all other tweens.
    /// </summary>
    internal Dictionary<Delegate, Tween>? LastSwings { get; set; }

    /// <summary>
    /// Starts at this value instead of the current one. The value is applied from the first frame on, even during a delay. In a sequence, it is applied
    /// when the sequence reaches the tween.
    /// </summary>
    public abstract Tween<TValue> From(TValue value);

    /// <summary>Makes the end value relative to the start value.</summary>
    public abstract Tween<TValue> SetRelative();
}

/// <summary>Interpolates between two values: progress 0 returns the first, 1 the second. Eases can overshoot this range.</summary>
internal delegate TValue Interpolation<TValue>(TValue from, TValue to, float progress);

/// <summary>Functions that interpolate and add values of a type.</summary>
internal sealed record Arithmetic<TValue>(Interpolation<TValue> Lerp, Func<TValue, TValue, TValue> Add);

internal static class ValueArithmetic
{
    // At progress 1, return the exact end value, without rounding errors.
    public static readonly Arithmetic<float> FloatArithmetic = new(
        static (a, b, t) => t == 1 ? b : a + (b - a) * t, static (a, b) => a + b);

    public static readonly Arithmetic<Vector2> VectorArithmetic = new(
        static (a, b, t) => t == 1 ? b : a + (b - a) * t, static (a, b) => a + b);

    public static readonly Arithmetic<Color> ColorArithmetic = new(
        static (a, b, t) => t == 1 ? b : Engine.Color.Lerp(a, b, t),
        static (a, b) => new Color(a.R + b.R, a.G + b.G, a.B + b.B, a.A + b.A));
}

internal sealed class PropertyTween<T, TValue>(App app, T owner, Func<T, TValue> get, Action<T, TValue> set, TValue to, Arithmetic<TValue> arithmetic)
    : Tween<TValue>(app, arithmetic.Lerp) where TValue : struct
{
    private TValue _startValue, _endValue;
    private bool _hasExplicitStartValue, _isRelative;

    private protected override bool AppliesStartValueDuringDelay => _hasExplicitStartValue;

    public override Tween<TValue> From(TValue value)
    {
        _startValue = value;
        _hasExplicitStartValue = true;
        return this;
    }

    public override Tween<TValue> SetRelative()
    {
        _isRelative = true;
        return this;
    }

    private protected override void ReadStartValue()
    {
        if (!_hasExplicitStartValue)
            _startValue = get(owner);
        if (LastSwings is null)
        {
            _endValue = _isRelative ? arithmetic.Add(_startValue, to) : to;
            return;
        }
        _endValue = GetRestingValue(LastSwings);
        LastSwings[get] = this;
    }

    /// <summary>Returns the value at which a running swing of the same property would end, or else the start value.</summary>
    private TValue GetRestingValue(Dictionary<Delegate, Tween> lastSwings)
    {
        // If a sequence repeats this tween, the last swing can be the tween itself.
        var lastSwing = lastSwings.GetValueOrDefault(get) as PropertyTween<T, TValue>;
        return lastSwing is { IsRunning: true } && lastSwing != this ? lastSwing._endValue : _startValue;
    }

    private protected override void ApplyProgress(int loopIndex, float progress, bool skipCallbacks)
    {
        // Don't go on after a newer swing that was shorter, otherwise the object would jump when that one ends.
        var isReplaced = LastSwings is not null && LastSwings[get] != this;
        if (isReplaced)
            return;
        set(owner, Interpolation(_startValue, _endValue, LoopMode == LoopMode.Increment ? progress + loopIndex : progress));
    }
}
