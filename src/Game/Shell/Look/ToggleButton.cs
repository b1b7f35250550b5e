namespace Morvane.Game;

/// <summary>A button with two faces, such as a tab. While it is active, it can't be tapped again.</summary>
public sealed class ToggleButton : Behaviour
{
    public required Picture activeSprite { get; init; }
    public required Picture inactiveSprite { get; init; }
    public bool active { get; private set; }

    /// <summary>It shows the other face; what stands on it may follow.</summary>
    public event Action<bool>? Switched;

    public void Toggle(bool p_active)
    {
        active = p_active;
        SwitchImages();
    }

    public void ToggleButtonAction() => Toggle(!active);

    /// <summary>Looks inactive and can't be tapped, whatever it is.</summary>
    public void Deactivate() => Show(false, false);

    private void SwitchImages() => Show(active, !active);

    private void Show(bool asActive, bool interactable)
    {
        Object.Get<Image>()!.Show(asActive ? activeSprite : inactiveSprite);
        Object.Get<Control>()?.Interactable = interactable;
        Switched?.Invoke(asActive);
    }
}
