using Morvane.Engine;

namespace Morvane.Game;

/// <summary>A strip with the name of another game. It stands at the lower edge of the window, and beside the board of one that lies.</summary>
public sealed class AdBanner(HouseAd ad) : Behaviour
{
    /// <summary>Room that it takes below the board: more in broad windows, where it is larger.</summary>
    public static float Offset(App app) => 150 + 30 * Math.Clamp((app.Camera.Aspect - 0.54f) / 0.21f, 0, 1);

    private Image _strip = null!;

    protected override void OnCreated()
    {
        var page = ((UICanvas)Object).AddPage();
        _strip = page.AddPicture(Picture.Find($"banner_{ad.Game}")!);
        _strip.AddLabel(LocalizationManager.GetKeyValue($"{ad.Game}_capital"), Look.Title).Fill(new Edges(230, 10, 60, 10)).AutoFit(40, 96).With(ad.Letters);
        page.FitBy(Fit);
    }

    private void Fit()
    {
        var height = Offset(App) - 6;
        _strip.Rect.LocalScale = new(height / _strip.Rect.Height);
        _strip.Rect.AnchoredPosition = default;
        _strip.Centred(Wide.Is(App) ? 621 - 1340 : 621, 2688 - height / 2).Pin(Side.Bottom);
    }
}
