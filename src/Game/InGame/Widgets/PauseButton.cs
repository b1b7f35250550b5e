namespace Morvane.Game;

/// <summary>Icon of a button that toggles between pause and play. So far, only <see cref="DevTools.EffectsDemo"/> uses it.</summary>
public sealed class PauseButton : Behaviour
{
    private Image _iconImage = null!;

    protected override void OnCreated()
    {
        _iconImage = Rect.AddPicture(Picture.pause).Sized(96, 96).Centred();
        SetStatus(false);
    }

    /// <param name="isPaused">Whether the game is paused. The button then shows the "play" icon.</param>
    public void SetStatus(bool isPaused) => _iconImage.Show(isPaused ? Picture.play : Picture.pause);
}
