namespace Morvane.Game;

/// <summary>
/// Shows one of the game's pictures in the <see cref="SpriteVisual"/> on the same object. Keeps the picture's atlas loaded while the object is active.
/// </summary>
public sealed class PictureLoader : Behaviour
{
    private SpriteVisual _visual = null!;
    private string? _acquiredAtlasName;

    public Picture? Picture
    {
        get;
        set
        {
            field = value;
            if (IsActiveAndEnabled)
                UpdatePicture();
        }
    }

    /// <summary>Element that is hidden until the picture is loaded, such as a border or a caption. Null if there is none.</summary>
    public UIRect? Decoration
    {
        get;
        set
        {
            field = value;
            if (IsActiveAndEnabled)
                Refresh();
        }
    }

    /// <summary>True if the picture is loaded, or if there is none.</summary>
    public bool Ready => Picture is null || PictureAtlases.IsLoaded(Picture.Atlas);

    protected override void OnCreated()
    {
        _visual = Object.GetBehaviour<SpriteVisual>()!;
        if (_visual is Image image)
            image.HidesWithoutSprite = true;
    }

    protected override void OnEnabled()
    {
        Listen(PictureAtlases.AtlasLoaded, Refresh);
        UpdatePicture();
    }

    protected override void OnDisabled() => SwitchAtlas(null);

    private void UpdatePicture()
    {
        SwitchAtlas(Picture?.Atlas);
        Refresh();
    }

    /// <summary>
    /// Changes the atlas that is kept loaded. Acquires the new atlas before releasing the old one, because both may be the same atlas, which must not
    /// become unused in between.
    /// </summary>
    private void SwitchAtlas(string? atlasName)
    {
        if (atlasName is not null)
            PictureAtlases.Acquire(atlasName);
        if (_acquiredAtlasName is not null)
            PictureAtlases.Release(_acquiredAtlasName);
        _acquiredAtlasName = atlasName;
    }

    private void Refresh()
    {
        _visual.Sprite = Picture is null ? null : PictureAtlases.GetSprite(Picture);
        Decoration?.Active = Ready;
    }
}

/// <summary>Extensions to show the game's pictures on a screen.</summary>
public static class PictureExtensions
{
    /// <summary>Adds an image that shows one of the game's pictures in its original size.</summary>
    public static Image AddPicture(this IRect parent, Picture picture) =>
        parent.AddImage(null).Sized(picture.Width, picture.Height).Named(picture.Name).Show(picture);

    /// <summary>Adds an image that shows one of the game's pictures, scaled to the given width.</summary>
    public static Image AddPicture(this IRect parent, Picture picture, float width) =>
        parent.AddPicture(picture).Sized(width, width * picture.Height / picture.Width);

    /// <summary>Hides an element, such as a border or a caption, until the picture of this image is loaded.</summary>
    public static void HideUntilLoaded(this Image image, IRect decoration) => image.Object.GetBehaviour<PictureLoader>()!.Decoration = decoration.Rect;

    /// <summary>Changes the picture of an image. Null removes it.</summary>
    public static T Show<T>(this T visual, Picture? picture) where T : SpriteVisual
    {
        var loader = visual.Object.GetBehaviour<PictureLoader>() ?? visual.Object.Add<PictureLoader>();
        loader.Picture = picture;
        return visual;
    }
}
