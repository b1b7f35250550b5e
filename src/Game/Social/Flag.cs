namespace Morvane.Game;

/// <summary>Flag of a country, with a white border. A globe replaces unknown flags.</summary>
public sealed class Flag : Behaviour
{
    private Image _flagImage = null!;

    protected override void OnCreated()
    {
        var border = Rect.AddBox(Color.White, 12).Fill(new Edges(-4));
        border.Shadow = new Shadow(Color.FromHex("#C08A52"), new(0, -3));
        _flagImage = Rect.AddPicture(Picture.world).Fill().With(static flag => flag.KeepsAspectRatio = true);
        // Without a flag, the border would be a white box.
        _flagImage.HideUntilLoaded(border);
    }

    /// <param name="countryCode">Two-letter country code.</param>
    public void Show(string countryCode) => _flagImage.Show(Picture.Find($"flag_{countryCode.ToLowerInvariant()}") ?? Picture.world);
}
