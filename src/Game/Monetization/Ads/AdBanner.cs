namespace Morvane.Game;

/// <summary>
/// Ad banner for another game, at the lower edge of the window. In wide windows, it lies beside the board instead of below it.
/// </summary>
public sealed class AdBanner(HouseAd ad) : Behaviour
{
    /// <summary>Minimum space between the banner and the left edge of a wide window, in design units.</summary>
    private const float Margin = 24;

    private readonly Picture _picture = Picture.Find($"banner_{ad.Game}")!;
    private Image _bannerImage = null!;

    public HouseAd Ad => ad;

    /// <summary>True once the picture has loaded. Until then, the banner is invisible.</summary>
    public bool IsReady => PictureAtlases.IsLoaded(_picture.Atlas);

    /// <summary>Returns the height that is reserved for the banner: from 150 design units in narrow windows to 180 in wider ones.</summary>
    public static float GetReservedHeight(App app) => 150 + 30 * Math.Clamp((app.Camera.AspectRatio - 0.54f) / 0.21f, 0, 1);

    protected override void OnCreated()
    {
        var page = ((UICanvas)Object).AddPage();
        _bannerImage = page.AddPicture(_picture);
        var name = _bannerImage.AddLabel(Text($"{ad.Game}_capital"), Theme.StyleTitle).Fill(new Edges(230, 10, 60, 10)).AutoFit(40, 96).With(ad.StyleLabel);
        _bannerImage.HideUntilLoaded(name);
        page.AddWindowLayout(FitToWindow);
    }

    private void FitToWindow()
    {
        var centre = 621f;
        var maxHeight = GetReservedHeight(App) - 6;
        var width = _bannerImage.Rect.Width * maxHeight / _bannerImage.Rect.Height;
        if (WideLayout.IsActive(App))
        {
            var left = Margin - WideLayout.GetSideMargin(App);
            var right = TabletLayout.LeftSpaceEndXAtWidestBoard;
            centre = (left + right) / 2;
            width = MathF.Min(width, right - left);
        }
        var scale = width / _bannerImage.Rect.Width;
        _bannerImage.Rect.LocalScale = new(scale);
        _bannerImage.Centred(centre, 2688 - scale * _bannerImage.Rect.Height / 2).Pin(Side.Bottom);
    }
}
