namespace Morvane.Game;

/// <summary>A button with an active and an inactive picture, such as a tab. While active, it can't be tapped.</summary>
public sealed class ToggleButton : Behaviour
{
    public required Picture activeSprite { get; init; }
    public required Picture inactiveSprite { get; init; }
    public bool active { get; private set; }

    /// <summary>Raised after the button's picture was set, so that listeners can update its label. The argument is true for the active picture.</summary>
    public event Action<bool>? Switched;

    public void Toggle(bool p_active)
    {
        active = p_active;
        SwitchImages();
    }

    public void ToggleButtonAction() => Toggle(!active);

    /// <summary>Makes the button look inactive and disables it, without changing <see cref="active"/>.</summary>
    public void Deactivate() => Show(false, false);

    private void SwitchImages() => Show(active, !active);

    private void Show(bool asActive, bool interactable)
    {
        Object.GetBehaviour<Image>()!.Show(asActive ? activeSprite : inactiveSprite);
        Object.GetBehaviour<Control>()?.Interactable = interactable;
        Switched?.Invoke(asActive);
    }
}
