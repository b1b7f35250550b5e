namespace Morvane.Game;

/// <summary>
/// Ad banner for another game, at the lower edge of the window. In landscape windows, it lies beside the board instead of below it.
/// </summary>
public sealed class AdBanner(HouseAd ad) : Behaviour
{
    /// <summary>Height of the space for the banner below the board, in units of the screen design. Larger in wide windows.</summary>
    public static float Offset(App app) => 150 + 30 * Math.Clamp((app.Camera.Aspect - 0.54f) / 0.21f, 0, 1);

    /// <summary>Left edge of the board in landscape windows, and space around the banner there, in units of the screen design.</summary>
    private const float LeftOfBoard = -134, Margin = 24;

    private Image _strip = null!;

    public HouseAd Ad => ad;

    protected override void OnCreated()
    {
        var page = ((UICanvas)Object).AddPage();
        _strip = page.AddPicture(Picture.Find($"banner_{ad.Game}")!);
        _strip.AddLabel(Text($"{ad.Game}_capital"), Look.Title).Fill(new Edges(230, 10, 60, 10)).AutoFit(40, 96).With(ad.Letters);
        page.FitBy(Fit);
    }

    private void Fit()
    {
        var height = Offset(App) - 6;
        var (centre, width) = (621f, _strip.Rect.Width * height / _strip.Rect.Height);
        if (Wide.Is(App))
        {
            var (from, to) = (Margin - Wide.Beside(App), LeftOfBoard - Margin);
            (centre, width) = ((from + to) / 2, MathF.Min(width, to - from));
        }
        var scale = width / _strip.Rect.Width;
        _strip.Rect.LocalScale = new(scale);
        _strip.Centred(centre, 2688 - scale * _strip.Rect.Height / 2).Pin(Side.Bottom);
    }
}
