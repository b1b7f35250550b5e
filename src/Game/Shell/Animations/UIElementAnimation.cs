using System.Runtime.CompilerServices;
using static Morvane.Game.E_ElementAppearAnimationType;

namespace Morvane.Game;

public enum E_ElementAppearAnimationType { none, moveFromLeft, moveFromTop, moveFromRight, moveFromBottom, popUp, fadeIn, scale }

/// <summary>
/// Shows and hides a part of a screen with a movement, and draws the eye to it. Add it when the part has its place, for that is
/// where it will stand when it is shown.
/// </summary>
public sealed partial class UIElementAnimation : Behaviour
{
    private float _shownPosition, _hiddenPosition;
    private Tween? _appearAnim, _fade;

    public float animationDuration { get; set; } = 0.25f;

    /// <summary>What moves; the part itself if not given.</summary>
    public UIRect animatableRectTransform { get; set; } = null!;

    /// <summary>What fades; the part's own group, if it has one.</summary>
    public CanvasGroup? animatableCanvasGroup { get; set; }
    public E_ElementAppearAnimationType animationType { get; init; }
    public bool startHidden { get; init; } = true;
    public bool alsoApplyFadeIfPossible { get; init; }
    public bool keepActiveAfterHide { get; init; }
    public Ease showEaseType { get; set; } = Ease.OutSine;
    public Ease hideEaseType { get; set; } = Ease.InSine;

    /// <summary>Uses the curves instead of the eases.</summary>
    public bool useAnimationCurve { get; init; }
    public Curve? animationCurveShow { get; init; }
    public Curve? animationCurveHide { get; init; }

    /// <summary>How far it slides.</summary>
    public float movingDistance { get; init; } = 300;

    /// <summary>Writes to the log what this one does.</summary>
    public bool debugsEnabled { get; init; }

    /// <summary>What was asked for last, also while it still moves.</summary>
    public bool IsShown { get; private set; }

    private bool MovesSideways => animationType is moveFromLeft or moveFromRight;

    protected override void OnCreated()
    {
        _bumping = new TaskSlot(App);
        animatableRectTransform ??= Rect;
        animatableCanvasGroup ??= Object.Get<CanvasGroup>();
        SetInitialValues();
        if (startHidden)
            SetToHiddenState();
    }

    protected override void OnDisabled()
    {
        StopContinuousBump();
        App.Tweens.Kill(this);
    }

    /// <summary>Takes the place where it is now for the one where it stands when it is shown.</summary>
    public void SetInitialValues()
    {
        var place = animatableRectTransform.AnchoredPosition;
        _shownPosition = MovesSideways ? place.X : place.Y;
        _hiddenPosition = _shownPosition + (animationType is moveFromTop or moveFromRight ? movingDistance : -movingDistance);
    }

    /// <summary>Hides it at once.</summary>
    public void SetToHiddenState()
    {
        Tell();
        if (animationType == fadeIn && animatableCanvasGroup is null)
            Log.Warning($"<color=orange>[GameUIElement] WARNING: No canvas group attached to game objecto :{Object.Name}</color>");
        Move(false)?.Complete();
        if (alsoApplyFadeIfPossible)
            animatableCanvasGroup?.Alpha = 0;
        Object.Active = false;
    }

    /// <summary>Its button can be used, or no longer, at once; the movement comes after the delay, whatever is asked for meanwhile.</summary>
    public void Show(bool show, float delay = 0)
    {
        Tell($", show {show}, delay {delay}");
        if (Object.Get<Control>() is { } button)
            button.Interactable = show;
        App.Tasks.Call(delay, () => Animate(show));
    }

    private void Animate(bool appear)
    {
        if (Destroyed)
            return;
        if (!appear && !Object.ActiveInTree)
        {
            SetToHiddenState();
            return;
        }
        Tell($" appear {appear}, time {App.Clock.Seconds}");
        IsShown = appear;
        if (appear)
            Object.Active = true;
        else
            StopContinuousBump();
        _appearAnim?.Kill();
        var movement = App.Tweens.Sequence().On(this);
        if (Move(appear) is { } move)
            movement.Join(move);
        if (!appear && !keepActiveAfterHide)
            movement.OnComplete(() => Object.Active = false);
        _appearAnim = movement;
        if (!alsoApplyFadeIfPossible)
            return;
        _fade?.Kill();
        _fade = animatableCanvasGroup?.FadeTo(appear ? 1 : 0, animationDuration / 2).On(this);
    }

    /// <summary>The way to where it is shown or hidden.</summary>
    private Tween? Move(bool shown)
    {
        if (animationType == fadeIn && animatableCanvasGroup is { } group)
            group.TakesTouch = group.Interactable = shown;
        var (place, part) = shown ? (_shownPosition, 1) : (_hiddenPosition, 0);
        Tween? move = animationType switch
        {
            moveFromLeft or moveFromRight => animatableRectTransform.MoveAnchoredXTo(place, animationDuration),
            moveFromTop or moveFromBottom => animatableRectTransform.MoveAnchoredYTo(place, animationDuration),
            popUp or scale => animatableRectTransform.ScaleTo(part, animationDuration),
            fadeIn => animatableCanvasGroup?.FadeTo(part, animationDuration),
            _ => null,
        };
        var curve = useAnimationCurve ? shown ? animationCurveShow : animationCurveHide : null;
        return curve is null ? move?.Ease(shown ? showEaseType : hideEaseType) : move?.Ease(curve);
    }

    private void Tell(string what = "", [CallerMemberName] string method = "")
    {
        if (debugsEnabled)
            Log.Debug($"{Object.Name}#{Object.Id}{what}", method);
    }
}
