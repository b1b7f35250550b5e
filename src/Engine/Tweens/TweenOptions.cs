namespace Morvane.Engine;

/// <summary>Methods that set the options of a tween or sequence. Each returns the tween, so that calls can be chained.</summary>
public static class TweenOptions
{
    /// <summary>
    /// Sets the ease. The default is <see cref="Engine.Ease.Linear"/> for sequences, punches, shakes and jumps, and <see cref="Engine.Ease.OutQuad"/>
    /// for all other tweens.
    /// </summary>
    public static T SetEase<T>(this T tween, Ease ease) where T : Tween
    {
        tween.Ease = ease;
        tween.Curve = null;
        return tween;
    }

    public static T SetEase<T>(this T tween, Curve curve) where T : Tween
    {
        tween.Curve = curve;
        return tween;
    }

    public static T SetDelay<T>(this T tween, float seconds) where T : Tween
    {
        tween.DelaySeconds = seconds;
        return tween;
    }

    /// <param name="count">Number of times that the tween is played. -1 repeats the tween for ever.</param>
    public static T SetLoops<T>(this T tween, int count, LoopMode mode = LoopMode.Restart) where T : Tween
    {
        tween.LoopCount = count == 0 ? 1 : count;
        tween.LoopMode = mode;
        return tween;
    }

    /// <summary>Sets an id by which <see cref="Tweens"/> can find the tween. Several tweens may share an id.</summary>
    public static T SetId<T>(this T tween, string id) where T : Tween
    {
        tween.Id = id;
        return tween;
    }

    /// <summary>Binds the tween to an object. Destroying the object or calling <see cref="Tweens.Kill(object, bool)"/> kills the tween.</summary>
    public static T SetTarget<T>(this T tween, object target) where T : Tween
    {
        tween.Target = target;
        return tween;
    }

    /// <summary>Keeps the tween after its end until it is killed, so that it can be rewound and played again.</summary>
    public static T KeepAfterEnd<T>(this T tween) where T : Tween
    {
        tween.IsKeptAfterEnd = true;
        return tween;
    }

    /// <summary>Adds a callback that runs when the delay is over, before the start value is read.</summary>
    public static T OnStart<T>(this T tween, Action callback) where T : Tween
    {
        tween.Started += callback;
        return tween;
    }

    /// <summary>Adds a callback that runs after each change of the value.</summary>
    public static T OnUpdate<T>(this T tween, Action callback) where T : Tween
    {
        tween.Updated += callback;
        return tween;
    }

    public static T OnComplete<T>(this T tween, Action callback) where T : Tween
    {
        tween.Completed += callback;
        return tween;
    }

    /// <summary>Adds a callback that runs when the tween has ended, whether it was completed or killed.</summary>
    public static T OnKill<T>(this T tween, Action callback) where T : Tween
    {
        tween.Killed += callback;
        return tween;
    }
}
