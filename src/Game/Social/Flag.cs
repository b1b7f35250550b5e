namespace Morvane.Game;

/// <summary>Flag of a country, with a white border. A globe replaces unknown flags.</summary>
public sealed class Flag : Behaviour
{
    private Image _border = null!, _flagImage = null!;

    protected override void OnCreated()
    {
        _border = Rect.AddBox(Color.White, 12).Fill(new Edges(-4));
        _border.Shadow = new Shadow(Color.FromHex("#C08A52"), new(0, -3));
        _flagImage = Rect.AddPicture(Picture.world).Fill().With(static flag => flag.KeepsAspectRatio = true);
    }

    protected override void OnEnabled()
    {
        Listen(PictureAtlases.AtlasLoaded, UpdateBorder);
        UpdateBorder();
    }

    /// <param name="countryCode">Two-letter country code.</param>
    public void Show(string countryCode)
    {
        _flagImage.Show(Picture.Find($"flag_{countryCode.ToLowerInvariant()}") ?? Picture.world);
        UpdateBorder();
    }

    /// <summary>Hides the border until the flag is loaded, otherwise a white box would be visible.</summary>
    private void UpdateBorder() => _border.Object.Active = _flagImage.Object.GetBehaviour<PictureLoader>()!.Ready;
}
