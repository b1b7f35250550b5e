using System.Numerics;
using System.Runtime.CompilerServices;
using static Morvane.Game.E_ElementAppearAnimationType;

namespace Morvane.Game;

public enum E_ElementAppearAnimationType { none, moveFromLeft, moveFromTop, moveFromRight, moveFromBottom, popUp, fadeIn, scale }

/// <summary>
/// Shows and hides an element with an animation, and can draw attention to it. If the animation moves the element, position the element before
/// adding this behaviour, because it returns to that position whenever it is shown.
/// </summary>
public sealed class UIElementAnimation : Behaviour
{
    private float _shownPosition, _hiddenPosition;

    /// <summary>Current or last animation that shows or hides the element.</summary>
    private Tween? _appearAnim;

    /// <summary>Additional fade, if <see cref="alsoApplyFadeIfPossible"/> is set.</summary>
    private Tween? _fadeTween;

    /// <summary>Last animation that enlarges the element for a moment.</summary>
    private Tween? _bounce;

    private TaskSlot _bounceTask = null!;

    /// <summary>Element to animate. By default, this is the behaviour's own object.</summary>
    public UIRect animatableRectTransform { get; set; } = null!;

    /// <summary>Group to fade. By default, this is the group on the behaviour's own object, if there is one.</summary>
    public CanvasGroup? animatableCanvasGroup { get; set; }

    public E_ElementAppearAnimationType animationType { get; init; }
    public float animationDuration { get; set; } = 0.25f;
    public bool startHidden { get; init; } = true;

    /// <summary>Whether the element also fades while it moves or changes its size. Requires <see cref="animatableCanvasGroup"/>.</summary>
    public bool alsoApplyFadeIfPossible { get; init; }

    /// <summary>Whether the object stays active after it has disappeared with an animation.</summary>
    public bool keepActiveAfterHide { get; init; }

    public Ease showEaseType { get; set; } = Ease.OutSine;
    public Ease hideEaseType { get; set; } = Ease.InSine;

    /// <summary>Whether to use <see cref="animationCurveShow"/> and <see cref="animationCurveHide"/> instead of the two ease types.</summary>
    public bool useAnimationCurve { get; init; }
    public Curve? animationCurveShow { get; init; }
    public Curve? animationCurveHide { get; init; }

    /// <summary>Distance between the hidden and the visible position, for animations that move the element.</summary>
    public float movingDistance { get; init; } = 300;

    /// <summary>Whether to log each step of the animation.</summary>
    public bool isLogEnabled { get; init; }

    /// <summary>
    /// True from the moment the element begins to appear until it begins to disappear. Deactivating the object doesn't change this value, nor does
    /// hiding an inactive object.
    /// </summary>
    public bool IsShown { get; private set; }

    /// <summary>Whether the animation that hides the element is running.</summary>
    public bool IsDisappearing => !IsShown && _appearAnim is { IsRunning: true };

    private bool MovesHorizontally => animationType is moveFromLeft or moveFromRight;

    protected override void OnCreated()
    {
        _bounceTask = new TaskSlot(App);
        animatableRectTransform ??= Rect;
        animatableCanvasGroup ??= Object.GetBehaviour<CanvasGroup>();
        SetInitialValues();
        if (startHidden)
            SetToHiddenState();
    }

    protected override void OnDisabled()
    {
        StopContinuousBump();
        // Reset the scale if it is above 1, otherwise an interrupted bounce would leave the element enlarged. Keep smaller scales, because hidden
        // elements may have a scale of 0.
        if (_bounce is { IsRunning: true })
            animatableRectTransform.LocalScale = Vector2.Min(animatableRectTransform.LocalScale, Vector2.One);
        App.Tweens.Kill(this);
    }

    /// <summary>Stores the current position, to which the element returns whenever it is shown.</summary>
    public void SetInitialValues()
    {
        var position = animatableRectTransform.AnchoredPosition;
        _shownPosition = MovesHorizontally ? position.X : position.Y;
        var comesFromTopOrRight = animationType is moveFromTop or moveFromRight;
        _hiddenPosition = _shownPosition + (comesFromTopOrRight ? movingDistance : -movingDistance);
    }

    /// <summary>Hides the element without an animation.</summary>
    public void SetToHiddenState()
    {
        LogCall();
        if (animationType == fadeIn && animatableCanvasGroup is null)
            Log.Warning($"{Object.Name} has no CanvasGroup");
        SetInputEnabled(false);
        CreateTransition(show: false)?.Complete();
        if (alsoApplyFadeIfPossible)
            animatableCanvasGroup?.Alpha = 0;
        Object.Active = false;
    }

    /// <summary>
    /// Shows or hides the element after a delay. Further calls don't cancel earlier ones that are still waiting. A button is enabled or disabled
    /// immediately.
    /// </summary>
    public void Show(bool show, float delay = 0)
    {
        LogCall($", show {show}, delay {delay}");
        if (Object.GetBehaviour<Control>() is { } button)
            button.Interactable = show;
        App.Tasks.RunDelayed(delay, () => Animate(show));
    }

    private void Animate(bool appear)
    {
        if (IsDestroyed)
            return;
        if (!appear && !Object.ActiveInTree)
        {
            SetToHiddenState();
            return;
        }
        LogCall($", appear {appear}, time {App.Clock.ElapsedSeconds}");
        IsShown = appear;
        if (appear)
            Object.Active = true;
        else
            StopContinuousBump();
        _appearAnim?.Kill();
        SetInputEnabled(appear);
        var sequence = App.Tweens.CreateSequence().SetTarget(this);
        var transition = CreateTransition(appear);
        if (transition is not null)
            sequence.Join(transition);
        if (!appear && !keepActiveAfterHide)
            sequence.OnComplete(() => Object.Active = false);
        _appearAnim = sequence;
        if (!alsoApplyFadeIfPossible)
            return;
        _fadeTween?.Kill();
        _fadeTween = animatableCanvasGroup?.FadeTo(appear ? 1 : 0, animationDuration / 2).SetTarget(this);
    }

    /// <summary>Enables or disables input for an element that fades. Otherwise, players could tap it while it is invisible.</summary>
    private void SetInputEnabled(bool isEnabled)
    {
        if (animationType != fadeIn || animatableCanvasGroup is null)
            return;
        animatableCanvasGroup.Interactable = isEnabled;
        animatableCanvasGroup.ReceivesInput = isEnabled;
    }

    /// <summary>Creates the animation that shows or hides the element. Null if there is nothing to animate.</summary>
    private Tween? CreateTransition(bool show)
    {
        var position = show ? _shownPosition : _hiddenPosition;
        var visibility = show ? 1 : 0;
        Tween? transition = animationType switch
        {
            moveFromLeft or moveFromRight => animatableRectTransform.MoveAnchoredXTo(position, animationDuration),
            moveFromTop or moveFromBottom => animatableRectTransform.MoveAnchoredYTo(position, animationDuration),
            popUp or scale => animatableRectTransform.ScaleTo(visibility, animationDuration),
            fadeIn => animatableCanvasGroup?.FadeTo(visibility, animationDuration),
            _ => null,
        };
        var curve = show ? animationCurveShow : animationCurveHide;
        if (useAnimationCurve && curve is not null)
            return transition?.SetEase(curve);
        return transition?.SetEase(show ? showEaseType : hideEaseType);
    }

    /// <summary>Enlarges the element for a moment. Even if this method is called again in the meantime, the element returns to its normal size.</summary>
    public void Bounce(float totalDuration = 0.2f, float targetScale = 1.2f, float delay = 0) => _bounce = App.Tweens.CreateSequence()
        .Append(animatableRectTransform.ScaleTo(targetScale, totalDuration / 2))
        .Append(animatableRectTransform.ScaleTo(1, totalDuration / 2))
        .SetDelay(delay).SetTarget(this);

    /// <summary>Makes the element wobble: its size changes rapidly for a moment.</summary>
    public void ElasticBounce(float totalDuration = 0.2f, float delay = 1.2f) =>
        animatableRectTransform.ShakeScale(0.1f, totalDuration, vibrato: 3).SetDelay(delay).SetTarget(this);

    /// <summary>
    /// Makes the element jump up, fall back and bounce. Unlike the other animations, this one also continues while the element is inactive, otherwise the
    /// element would stay in the air.
    /// </summary>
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
        // Reset the scale, which an interrupted animation may have changed. Don't touch elements that are hidden, appearing or disappearing, otherwise
        // they would have their full size for a moment.
        if (Object.ActiveInTree && _appearAnim is not { IsRunning: true })
            animatableRectTransform.LocalScale = Vector2.One;
        _bounceTask.Run(() => C_KeepBouncing(getPauseSeconds), owner: Object);
    }

    private IEnumerator<Wait> C_KeepBouncing(Func<int> getPauseSeconds)
    {
        while (true)
        {
            yield return Wait.Seconds(getPauseSeconds());
            _bounce = animatableRectTransform.ScaleTo(1.1f, 0.3f).From(1).SetLoops(4, LoopMode.YoYo).SetTarget(this);
        }
    }

    private void LogCall(string details = "", [CallerMemberName] string method = "")
    {
        if (isLogEnabled)
            Log.Debug($"{Object.Name}#{Object.Id}{details}", method);
    }
}
