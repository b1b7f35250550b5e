namespace Morvane.Game;

/// <summary>Flag of a country, with a white border. A globe replaces unknown flags.</summary>
public sealed class Flag : Behaviour
{
    private Image _flag = null!;

    protected override void OnCreated()
    {
        Rect.AddBox(Color.White, 12).Fill(new Edges(-4)).Shadow = new Shadow(Color.FromHex("#C08A52"), new(0, -3));
        _flag = Rect.AddPicture(Picture.world).Fill().With(static flag => flag.KeepsAspectRatio = true);
    }

    /// <param name="country">Two-letter country code.</param>
    public void Show(string country) => _flag.Show(Picture.Find($"flag_{country.ToLowerInvariant()}") ?? Picture.world);
}
