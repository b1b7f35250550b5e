namespace Morvane.Engine;

/// <summary>Sets up a tween or sequence in the call that makes it.</summary>
public static class TweenOptions
{
    /// <summary>Without one, a tween slows down towards its end (<see cref="Engine.Ease.OutQuad"/>), and a sequence runs evenly.</summary>
    public static T Ease<T>(this T tween, Ease ease) where T : Tween
    {
        (tween.Ease, tween.Curve) = (ease, null);
        return tween;
    }

    public static T Ease<T>(this T tween, Curve curve) where T : Tween
    {
        tween.Curve = curve;
        return tween;
    }

    public static T Delay<T>(this T tween, float seconds) where T : Tween
    {
        tween.Delay = seconds;
        return tween;
    }

    /// <param name="rounds">-1 for ever.</param>
    public static T Loops<T>(this T tween, int rounds, Loop loop = Loop.Restart) where T : Tween
    {
        (tween.Rounds, tween.Loop) = (rounds == 0 ? 1 : rounds, loop);
        return tween;
    }

    /// <summary>Many tweens may share an id.</summary>
    public static T Id<T>(this T tween, string id) where T : Tween
    {
        tween.Id = id;
        return tween;
    }

    /// <summary>Ends with this thing, and can be killed by it.</summary>
    public static T On<T>(this T tween, object target) where T : Tween
    {
        tween.Target = target;
        return tween;
    }

    /// <summary>Survives its end, to be rewound and played again, until it is killed.</summary>
    public static T Keep<T>(this T tween) where T : Tween
    {
        tween.Kept = true;
        return tween;
    }

    /// <summary>When its delay is over, before it takes its start value.</summary>
    public static T OnStart<T>(this T tween, Action call) where T : Tween
    {
        tween.Started += call;
        return tween;
    }

    /// <summary>After each step.</summary>
    public static T OnUpdate<T>(this T tween, Action call) where T : Tween
    {
        tween.Updated += call;
        return tween;
    }

    public static T OnComplete<T>(this T tween, Action call) where T : Tween
    {
        tween.Completed += call;
        return tween;
    }

    /// <summary>When it is gone, in whatever way: also after its end.</summary>
    public static T OnKill<T>(this T tween, Action call) where T : Tween
    {
        tween.Killed += call;
        return tween;
    }
}
