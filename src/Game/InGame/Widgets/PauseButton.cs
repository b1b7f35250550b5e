namespace Morvane.Game;

/// <summary>The face of a button that stops and starts something.</summary>
public sealed class PauseButton : Behaviour
{
    private Image _iconImage = null!;

    protected override void OnCreated()
    {
        _iconImage = Rect.AddPicture(Picture.pause).Sized(96, 96).Centred();
        SetStatus(false);
    }

    /// <param name="status">It stands still, and the button starts it.</param>
    public void SetStatus(bool status) => _iconImage.Show(status ? Picture.play : Picture.pause);
}
