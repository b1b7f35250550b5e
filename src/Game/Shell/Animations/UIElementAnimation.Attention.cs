using System.Numerics;

namespace Morvane.Game;

public sealed partial class UIElementAnimation
{
    private TaskSlot _bumping = null!;

    /// <summary>Enlarges the element for a moment. It returns to its normal size even if this is called again during the animation.</summary>
    public void Bounce(float totalDuration = 0.2f, float targetScale = 1.2f, float delay = 0) => App.Tweens.Sequence()
        .Append(animatableRectTransform.ScaleTo(targetScale, totalDuration / 2))
        .Append(animatableRectTransform.ScaleTo(1, totalDuration / 2))
        .Delay(delay).On(this);

    /// <summary>Makes the element wobble: its size changes rapidly for a moment.</summary>
    public void ElasticBounce(float totalDuration = 0.2f, float delay = 1.2f) =>
        animatableRectTransform.ShakeScale(0.1f, totalDuration, vibrato: 3).Delay(delay).On(this);

    /// <summary>Makes the element jump up, fall back and bounce.</summary>
    public void Jump(int jumpAmount = 60)
    {
        animatableRectTransform.MoveAnchoredYTo(jumpAmount, 0.2f).Relative().Ease(Ease.OutQuad);
        var fall = animatableRectTransform.MoveAnchoredYTo(-jumpAmount, 1).Relative().Ease(Ease.OutBounce).Delay(0.2f);
        if (animationCurveShow is not null)
            fall.Ease(animationCurveShow);
    }

    /// <summary>Draws attention to the element: enlarges it twice every two seconds, until <see cref="StopContinuousBump"/> is called.</summary>
    public void ContinuousBounce() => KeepBumping(() => 2);

    /// <summary>Like <see cref="ContinuousBounce"/>, but with random pauses of two to seven seconds.</summary>
    public void ContinuousBounceLessFrequency() => KeepBumping(() => App.Random.Range(2, 8));

    /// <summary>Stops <see cref="ContinuousBounce"/>. An animation that has already begun is still completed.</summary>
    public void StopContinuousBump() => _bumping.Kill();

    private void KeepBumping(Func<int> pause)
    {
        // Reset the size that an interrupted animation may have left. Leave hidden elements alone: their size may be 0, from which they grow when
        // they appear.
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
