namespace Morvane.Game;

/// <summary>Extensions for the game's buttons. Use <c>MakeButton</c> to create a normal one.</summary>
public static class GameButtonExtensions
{
    /// <summary>Makes an element react to taps without a sound or animation, for example the background behind a window.</summary>
    /// <param name="cursor">Mouse cursor over the element. Use a hand only where the player is expected to tap.</param>
    public static MultiTargetButton MakeSilentButton(this Visual visual, Action tapped, Cursor cursor = Cursor.Arrow)
    {
        var button = (MultiTargetButton)visual.MakeButton(tapped);
        button.targetConfigs.pressEffect = E_ButtonEffects.None;
        button.targetConfigs.tapSound = E_AudioClipType.none;
        button.ControlFeedback = ControlFeedback.None with { Cursor = cursor };
        return button;
    }

    /// <summary>Makes a button react to taps anywhere on its card, because players often tap the picture instead of the button.</summary>
    /// <param name="button">The button, which must already be positioned on the card.</param>
    /// <param name="card">The card, which must already have its final size and contain no other buttons.</param>
    public static T ExtendTapArea<T>(this T button, IRect card) where T : Control
    {
        var bounds = card.Rect.Bounds;
        var position = button.Rect.LocalPosition;
        button.Rect.Add(new TouchArea { InputArea = new Box(bounds.Min - position, bounds.Max - position) });
        return button;
    }

    /// <summary>Disables a button, or enables it again.</summary>
    /// <param name="delay">Seconds until the button looks disabled. Prevents it from flickering if it is disabled only briefly.</param>
    public static void SetLocked(this Control button, bool locked, float delay = 0)
    {
        var lookDelay = locked ? delay : MultiTargetButtonConfigs.DefaultDisabledLookDelaySeconds;
        button.ControlFeedback = button.ControlFeedback with { DisabledLookDelaySeconds = lookDelay };
        var canvasGroup = button.Object.GetBehaviour<CanvasGroup>() ?? button.Object.Add<CanvasGroup>();
        canvasGroup.Interactable = !locked;
    }

    /// <summary>
    /// Adds a control that behaves like the game's buttons: it has their sound and animation, and can be blocked by the <see cref="ButtonLock"/>.
    /// </summary>
    public static T AddGameButton<T>(this SceneObject target, T control) where T : Control
    {
        target.Add(new MultiTargetButtonConfigs(control));
        return target.Add(control);
    }
}
