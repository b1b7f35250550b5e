using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Shows a tile of the player's tileset in the image on the same object, as soon as the tileset is loaded.</summary>
public sealed class TilePicture : Behaviour
{
    public E_TileType Type
    {
        get;
        set
        {
            field = value;
            Refresh();
        }
    }

    protected override void OnEnabled()
    {
        Listen(ContentPacksManager.TilesetShown, Refresh);
        Refresh();
    }

    private void Refresh()
    {
        if (IsActiveAndEnabled)
            Object.GetBehaviour<SpriteVisual>()!.Sprite = StonesLocaldatabase.GetTileSprite(Type);
    }
}

public static class TilePictureExtensions
{
    /// <summary>Adds an image of a tile. Its default size is 155 x 171.</summary>
    public static Image AddTile(this IRect parent, E_TileType type)
    {
        var image = parent.AddImage(null).Sized(155, 171).Named($"{type}");
        image.Object.Add(new TilePicture { Type = type });
        return image;
    }
}
