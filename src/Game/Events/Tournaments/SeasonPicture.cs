namespace Morvane.Game;

/// <summary>
/// Loads the picture of a season's crown or background, and shows it in the <see cref="Image"/> of the same object. The image stays empty until then.
/// </summary>
public sealed class SeasonPicture : Behaviour
{
    private string _requestedName = "";
    private Image _image = null!;

    protected override void OnCreated()
    {
        _image = Object.GetBehaviour<Image>()!;
        _image.HidesWithoutSprite = true;
    }

    /// <param name="season">Name of the season; empty for no picture.</param>
    /// <param name="spriteName">Level of the crown, or "gradient" for the background.</param>
    /// <param name="onLoaded">Called when the picture is shown.</param>
    public void Show(string season, string spriteName, Action? onLoaded = null)
    {
        var name = season.Length == 0 ? "" : $"{season}_{spriteName}";
        if (name == _requestedName && _image.Sprite is not null)
        {
            onLoaded?.Invoke();
            return;
        }
        _requestedName = name;
        _image.Sprite = null;
        if (name.Length == 0)
            return;
        URLSpritesDatabase.Instance.LoadSeasonSprite(season, spriteName, ShowLoaded);

        void ShowLoaded(Sprite picture)
        {
            // Another picture may have been requested in the meantime.
            if (!this.IsAlive() || _requestedName != name)
                return;
            _image.Sprite = picture;
            onLoaded?.Invoke();
        }
    }
}

public static class SeasonPictureExtensions
{
    /// <summary>Adds a background in the colours of a season.</summary>
    public static Image AddSeasonBackground(this IRect parent, string season)
    {
        var colors = parent.AddImage(null).Fill();
        colors.CoversRectangle = true;
        colors.Object.Add<SeasonPicture>().Show(season, "gradient");
        return colors;
    }

    /// <summary>Adds a crown on a background in the colours of its season.</summary>
    /// <param name="crownLevel">Level of the crown; 0 or less for none.</param>
    /// <returns>The crown.</returns>
    public static Image AddCrownPanel(this IRect parent, string season, int crownLevel, float height)
    {
        var stage = parent.AddSeasonPanel(season, height);
        var picture = stage.AddImage(null).Sized(660, 660).Centred();
        picture.KeepsAspectRatio = true;
        if (crownLevel > 0)
            picture.Object.Add<SeasonPicture>().Show(season, $"{crownLevel}", onLoaded: () => picture.FadeTo(1, 0.5f).From(0));
        else
            picture.HidesWithoutSprite = true;
        return picture;
    }

    /// <summary>Adds a background in the colours of a season to the upper part of a window that is 1030 units wide.</summary>
    public static UIRect AddSeasonPanel(this IRect parent, string season, float height)
    {
        var stage = parent.Rect.AddRect("Stage").At(44, 44, 942, height);
        stage.Add(new Mask { CornerRadius = 42 });
        stage.AddBox(Color.FromHex("#F5DDE9")).Fill();
        stage.AddSeasonBackground(season);
        var rays = stage.AddPicture(Picture.sun_rays).Sized(1250, 1250).Centred();
        rays.Color = Color.White.WithAlpha(0.7f);
        rays.Object.RotateTo(-10, 1).SetRelative().SetEase(Ease.Linear).SetLoops(-1, LoopMode.Increment).SetTarget(rays);
        return stage;
    }
}
