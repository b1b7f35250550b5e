using System.Numerics;

namespace Morvane.Game;

public enum E_ButtonEffects { None, Pressed, Bounce, ShrinkHorizontal }

/// <summary>
/// Makes a control one of the game's: it moves and sounds when it is pressed, can rest after a tap, and is blocked with all
/// others while the <see cref="Gate"/> is closed. It stands before its control, to hear of a tap first.
/// </summary>
public sealed class MultiTargetButtonConfigs(Control button) : Behaviour, IPointerTarget
{
    private const float EffectTime = 0.05f;

    /// <summary>Longer than anything that the game does by itself, also a result with golden tiles: no button may fade and come back meanwhile.</summary>
    public const float LongestPause = 15;

    private TaskSlot _rest = null!;

    public E_ButtonEffects pressEffect { get; set; } = E_ButtonEffects.Pressed;
    public E_AudioClipType tapSound { get; set; } = E_AudioClipType.sfx_buttonClick;

    /// <summary>Seconds in which a second tap does nothing; 0 for none.</summary>
    public float disableTimeAfterClick { get; set; }

    /// <summary>Ads and questions must be answered, whatever goes on below them.</summary>
    private bool LiesAboveGate => Object.GetInParents<SortingGroup>() is { Order: >= Heights.Till };

    protected override void OnCreated()
    {
        _rest = new TaskSlot(App);
        button.Feel = button.Feel with { PressedScale = 1, Patience = LongestPause };
    }

    protected override void OnEnabled()
    {
        if (!LiesAboveGate)
            MasterCanvasManager.Instance?.AddToButtonsList(button);
    }

    protected override void OnDisabled() => MasterCanvasManager.Instance?.RemoveFromButtonsList(button);

    void IPointerTarget.Press(in Touch touch)
    {
        if (button.Blocked)
            Gate.Refuse();
        if (!button.Usable)
            return;
        PlayAnimation(true);
        if (Settings.vibrations)
            App.Device.Buzz(Haptic.Selection);
        AudioManager.Instance?.PlaySound(tapSound);
    }

    void IPointerTarget.Release(in Touch touch) => PlayAnimation(false);

    void IPointerTarget.Tap(in Touch touch)
    {
        Log.Breadcrumb($"[Clicked] {Object.Parent?.Name} {Object.Name} ");
        FirebaseManager.CrashlyticsCustomKey("last_button_clicked", Object.Name);
        if (disableTimeAfterClick > 0 && button.Usable)
            _rest.Run(C_DisableButton);
    }

    private IEnumerator<Wait> C_DisableButton()
    {
        yield return Wait.Frame;
        button.Interactable = false;
        yield return Wait.Seconds(disableTimeAfterClick);
        button.Interactable = true;
    }

    /// <param name="p_state">Pressed or let go.</param>
    public void PlayAnimation(bool p_state)
    {
        if (pressEffect == E_ButtonEffects.None)
            return;
        App.Tweens.Kill(this);
        var (size, ease) = (p_state, pressEffect) switch
        {
            (false, _) => (Vector2.One, Ease.OutQuad),
            (_, E_ButtonEffects.Bounce) => (new Vector2(1.2f), Ease.OutBounce),
            (_, E_ButtonEffects.ShrinkHorizontal) => (new Vector2(1.2f, 0.6f), Ease.OutQuad),
            _ => (new Vector2(0.9f), Ease.OutQuad),
        };
        Object.ScaleTo(size, EffectTime).Ease(ease).On(this).Id("MultiTargetButtonAnimation");
    }
}
