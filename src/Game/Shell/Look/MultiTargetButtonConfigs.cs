using System.Numerics;

namespace Morvane.Game;

public enum E_ButtonEffects { None, Pressed, Bounce, ShrinkHorizontal }

/// <summary>
/// Gives a control the animation and sound of the game's buttons, and lets the <see cref="ButtonLock"/> block it. Add this behaviour before the
/// control, so that the behaviour receives taps first.
/// </summary>
public sealed class MultiTargetButtonConfigs(Control button) : Behaviour, IPointerTarget
{
    private const float PressAnimationSeconds = 0.05f;

    /// <summary>
    /// Seconds until a blocked button looks disabled. Longer than any animation that blocks the buttons, otherwise they would fade during each of
    /// these animations.
    /// </summary>
    public const float DefaultDisabledLookDelaySeconds = 15;

    private TaskSlot _cooldownTask = null!;
    private bool _isCoolingDown;

    public E_ButtonEffects pressEffect { get; set; } = E_ButtonEffects.Pressed;
    public E_AudioClipType tapSound { get; set; } = E_AudioClipType.sfx_buttonClick;

    /// <summary>Seconds for which the button is disabled after a tap; 0 to keep it enabled.</summary>
    public float disableTimeAfterClick { get; set; }

    /// <summary>Whether the <see cref="ButtonLock"/> blocks this button. Set by the <see cref="MasterCanvasManager"/>.</summary>
    internal bool IsBlocked
    {
        get;
        set
        {
            field = value;
            UpdateButton();
        }
    }

    /// <summary>True for buttons of ads, dialogs and purchases, which still work while the <see cref="ButtonLock"/> blocks all others.</summary>
    private bool IgnoresButtonLock => Object.GetBehaviourInParents<SortingGroup>() is { SortingOrder: >= SortOrders.Checkout };

    protected override void OnCreated()
    {
        _cooldownTask = new TaskSlot(App);
        button.ControlFeedback = button.ControlFeedback with { PressedScale = 1, DisabledLookDelaySeconds = DefaultDisabledLookDelaySeconds };
    }

    protected override void OnEnabled()
    {
        if (!IgnoresButtonLock)
            MasterCanvasManager.Instance?.AddToButtonsList(this);
    }

    protected override void OnDisabled() => MasterCanvasManager.Instance?.RemoveFromButtonsList(this);

    void IPointerTarget.OnPress(in Touch touch)
    {
        if (IsBlocked)
            ButtonLock.LogIgnoredPress();
        if (!button.IsUsable)
            return;
        PlayAnimation(p_isPressed: true);
        if (Settings.vibrations)
            App.Device.Vibrate(Haptic.Selection);
        AudioManager.Instance?.PlaySound(tapSound);
    }

    void IPointerTarget.OnRelease(in Touch touch) => PlayAnimation(p_isPressed: false);

    void IPointerTarget.OnTap(in Touch touch)
    {
        Log.Breadcrumb($"[Clicked] {Object.Parent?.Name} {Object.Name} ");
        FirebaseManager.CrashlyticsCustomKey("last_button_clicked", Object.Name);
        if (disableTimeAfterClick > 0 && button.IsUsable)
            _cooldownTask.Run(C_DisableButton);
    }

    private IEnumerator<Wait> C_DisableButton()
    {
        // Wait before disabling the button. It handles the tap after this behaviour, and must still be enabled then.
        yield return Wait.NextFrame;
        try
        {
            _isCoolingDown = true;
            UpdateButton();
            yield return Wait.Seconds(disableTimeAfterClick);
        }
        finally
        {
            _isCoolingDown = false;
            UpdateButton();
        }
    }

    /// <summary>Disables or enables the button. Doesn't use <c>Interactable</c>, which belongs to the screen with the button.</summary>
    private void UpdateButton() => button.IsTemporarilyDisabled = IsBlocked || _isCoolingDown;

    /// <param name="p_isPressed">True when pressed, false when released.</param>
    public void PlayAnimation(bool p_isPressed)
    {
        if (pressEffect == E_ButtonEffects.None)
            return;
        App.Tweens.Kill(this);
        var pressedScale = pressEffect switch
        {
            E_ButtonEffects.Bounce => new Vector2(1.2f),
            E_ButtonEffects.ShrinkHorizontal => new Vector2(1.2f, 0.6f),
            _ => new Vector2(0.9f),
        };
        var scale = p_isPressed ? pressedScale : Vector2.One;
        var ease = p_isPressed && pressEffect == E_ButtonEffects.Bounce ? Ease.OutBounce : Ease.OutQuad;
        Object.ScaleTo(scale, PressAnimationSeconds).SetEase(ease).SetTarget(this).SetId("MultiTargetButtonAnimation");
    }
}
