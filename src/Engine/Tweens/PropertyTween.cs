using System.Numerics;

namespace Morvane.Engine;

/// <summary>Tween of a number, a vector or a colour.</summary>
public abstract class Tween<TValue> : Tween where TValue : struct
{
    private protected Tween(App app, Way<TValue> way) : base(app) => Way = way;

    internal Way<TValue> Way { get; set; }

    /// <summary>Starts at this value instead of the current one. It is applied from the first frame on, even during a delay.</summary>
    public abstract Tween<TValue> From(TValue value);

    /// <summary>Makes the end value relative to the start value.</summary>
    public abstract Tween<TValue> Relative();
}

/// <summary>Interpolates between two values: progress 0 returns the first, 1 the second. Eases can overshoot this range.</summary>
internal delegate TValue Way<TValue>(TValue from, TValue to, float progress);

/// <summary>Interpolation and addition for a type of value.</summary>
internal sealed record Space<TValue>(Way<TValue> Straight, Func<TValue, TValue, TValue> Add);

internal static class Spaces
{
    // At progress 1, return the exact end value, without rounding errors.
    public static readonly Space<float> Number = new(
        static (a, b, t) => t == 1 ? b : a + (b - a) * t, static (a, b) => a + b);

    public static readonly Space<Vector2> Vector = new(
        static (a, b, t) => t == 1 ? b : a + (b - a) * t, static (a, b) => a + b);

    public static readonly Space<Color> Color = new(
        static (a, b, t) => t == 1 ? b : Engine.Color.Lerp(a, b, t),
        static (a, b) => new Color(a.R + b.R, a.G + b.G, a.B + b.B, a.A + b.A));
}

internal sealed class PropertyTween<T, TValue>(App app, T owner, Func<T, TValue> get, Action<T, TValue> set, TValue to, Space<TValue> space)
    : Tween<TValue>(app, space.Straight) where TValue : struct
{
    private TValue _from, _to;
    private bool _fromGiven, _relative;

    private protected override bool BeginsAtOnce => _fromGiven;

    public override Tween<TValue> From(TValue value)
    {
        _from = value;
        _fromGiven = true;
        return this;
    }

    public override Tween<TValue> Relative()
    {
        _relative = true;
        return this;
    }

    private protected override void Begin()
    {
        if (!_fromGiven)
            _from = get(owner);
        _to = _relative ? space.Add(_from, to) : to;
    }

    private protected override void Show(int round, float progress, bool quiet) =>
        set(owner, Way(_from, _to, Loop == Loop.Increment ? progress + round : progress));
}
