using System.Numerics;

namespace Morvane.Game;

public sealed partial class UIElementAnimation
{
    private TaskSlot _bumping = null!;

    /// <summary>Swells once. A second call meanwhile starts from the size it has, and still ends at the usual one.</summary>
    public void Bounce(float totalDuration = 0.2f, float targetScale = 1.2f, float delay = 0) => App.Tweens.Sequence()
        .Append(animatableRectTransform.ScaleTo(targetScale, totalDuration / 2))
        .Append(animatableRectTransform.ScaleTo(1, totalDuration / 2))
        .Delay(delay).On(this);

    /// <summary>Trembles.</summary>
    public void ElasticBounce(float totalDuration = 0.2f, float delay = 1.2f) =>
        animatableRectTransform.ShakeScale(0.1f, totalDuration, vibrato: 3).Delay(delay).On(this);

    /// <summary>Leaps up, then falls back and bounces.</summary>
    public void Jump(int jumpAmount = 60)
    {
        animatableRectTransform.MoveAnchoredYTo(jumpAmount, 0.2f).Relative().Ease(Ease.OutQuad);
        var fall = animatableRectTransform.MoveAnchoredYTo(-jumpAmount, 1).Relative().Ease(Ease.OutBounce).Delay(0.2f);
        if (animationCurveShow is not null)
            fall.Ease(animationCurveShow);
    }

    /// <summary>Swells twice, every two seconds.</summary>
    public void ContinuousBounce() => KeepBumping(() => 2);

    /// <summary>The same after pauses of two to seven seconds.</summary>
    public void ContinuousBounceLessFrequency() => KeepBumping(() => App.Random.Range(2, 8));

    /// <summary>What has begun to swell still does so to its end.</summary>
    public void StopContinuousBump() => _bumping.Kill();

    private void KeepBumping(Func<int> pause)
    {
        // What is hidden still has to grow.
        if (Object.ActiveInTree)
            animatableRectTransform.LocalScale = Vector2.One;
        _bumping.Run(() => Bump(pause), bound: Object);
    }

    private IEnumerator<Wait> Bump(Func<int> pause)
    {
        while (true)
        {
            yield return Wait.Seconds(pause());
            animatableRectTransform.ScaleTo(1.1f, 0.3f).From(1).Loops(4, Loop.YoYo).On(this);
        }
    }
}
