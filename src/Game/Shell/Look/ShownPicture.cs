namespace Morvane.Game;

/// <summary>Shows a picture on the visual beside it as soon as it is loaded, and keeps it loaded while it can be seen.</summary>
public sealed class ShownPicture : Behaviour
{
    private SpriteVisual _visual = null!;
    private string? _held;

    public Picture? Picture
    {
        get;
        set
        {
            field = value;
            if (Running)
                Hold();
        }
    }

    /// <summary>Nothing is missing.</summary>
    public bool Ready => Picture is null || Art.Has(Picture.Atlas);

    protected override void OnCreated()
    {
        _visual = Object.Get<SpriteVisual>()!;
        if (_visual is Image image)
            image.SpriteOnly = true;
    }

    protected override void OnEnabled()
    {
        Hear(Art.Arrived, Refresh);
        Hold();
    }

    protected override void OnDisabled() => Let(null);

    private void Hold()
    {
        Let(Picture?.Atlas);
        Refresh();
    }

    /// <summary>Takes the next atlas before it returns the last: they may be the same.</summary>
    private void Let(string? atlas)
    {
        if (atlas is not null)
            Art.Take(atlas);
        if (_held is not null)
            Art.Return(_held);
        _held = atlas;
    }

    private void Refresh() => _visual.Sprite = Picture is { } picture ? Art.Sprite(picture) : null;
}

/// <summary>Pictures of the game on the parts of a screen.</summary>
public static class ShowPicture
{
    /// <summary>An image with a picture of the game, as large as that unless it gets a size.</summary>
    public static Image AddPicture(this IRect parent, Picture picture) =>
        parent.AddImage(null).Sized(picture.Width, picture.Height).Named(picture.Name).Show(picture);

    /// <summary>The same so wide, and as high as its shape asks.</summary>
    public static Image AddPicture(this IRect parent, Picture picture, float width) =>
        parent.AddPicture(picture).Sized(width, width * picture.Height / picture.Width);

    /// <summary>Another picture, or none.</summary>
    public static T Show<T>(this T visual, Picture? picture) where T : SpriteVisual
    {
        (visual.Object.Get<ShownPicture>() ?? visual.Object.Add<ShownPicture>()).Picture = picture;
        return visual;
    }
}
