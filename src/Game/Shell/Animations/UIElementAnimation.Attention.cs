using System.Numerics;

namespace Morvane.Game;

public sealed partial class UIElementAnimation
{
    private TaskSlot _bounceTask = null!;

    /// <summary>Enlarges the element for a moment. Even if this method is called again in the meantime, the element returns to its normal size.</summary>
    public void Bounce(float totalDuration = 0.2f, float targetScale = 1.2f, float delay = 0) => App.Tweens.CreateSequence()
        .Append(animatableRectTransform.ScaleTo(targetScale, totalDuration / 2))
        .Append(animatableRectTransform.ScaleTo(1, totalDuration / 2))
        .SetDelay(delay).SetTarget(this);

    /// <summary>Makes the element wobble: its size changes rapidly for a moment.</summary>
    public void ElasticBounce(float totalDuration = 0.2f, float delay = 1.2f) =>
        animatableRectTransform.ShakeScale(0.1f, totalDuration, vibrato: 3).SetDelay(delay).SetTarget(this);

    /// <summary>Makes the element jump up, fall back and bounce.</summary>
    public void Jump(int jumpAmount = 60)
    {
        animatableRectTransform.MoveAnchoredYTo(jumpAmount, 0.2f).SetRelative().SetEase(Ease.OutQuad);
        var fall = animatableRectTransform.MoveAnchoredYTo(-jumpAmount, 1).SetRelative().SetEase(Ease.OutBounce).SetDelay(0.2f);
        if (animationCurveShow is not null)
            fall.SetEase(animationCurveShow);
    }

    /// <summary>Makes the element pulse every two seconds to draw attention to it, until <see cref="StopContinuousBump"/> is called.</summary>
    public void ContinuousBounce() => StartBouncing(() => 2);

    /// <summary>Like <see cref="ContinuousBounce"/>, but with random pauses of two to seven seconds.</summary>
    public void ContinuousBounceLessFrequency() => StartBouncing(() => App.Random.Range(2, 8));

    /// <summary>Stops <see cref="ContinuousBounce"/>. An animation that has already begun is still completed.</summary>
    public void StopContinuousBump() => _bounceTask.Kill();

    private void StartBouncing(Func<int> getPauseSeconds)
    {
        // Reset the scale, which an interrupted animation may have changed. Don't touch hidden elements, because some of them grow from 0 when they
        // appear.
        if (Object.ActiveInTree)
            animatableRectTransform.LocalScale = Vector2.One;
        _bounceTask.Run(() => C_KeepBouncing(getPauseSeconds), owner: Object);
    }

    private IEnumerator<Wait> C_KeepBouncing(Func<int> getPauseSeconds)
    {
        while (true)
        {
            yield return Wait.Seconds(getPauseSeconds());
            animatableRectTransform.ScaleTo(1.1f, 0.3f).From(1).SetLoops(4, LoopMode.YoYo).SetTarget(this);
        }
    }
}
