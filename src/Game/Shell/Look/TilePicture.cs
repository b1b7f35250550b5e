using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Shows a whole tile of the player's tileset on the visual beside it, as soon as that is loaded.</summary>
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
        Hear(ContentPacksManager.TilesetShown, Refresh);
        Refresh();
    }

    private void Refresh()
    {
        if (Running)
            Object.Get<SpriteVisual>()!.Sprite = StonesLocaldatabase.GetTileSprite(Type);
    }
}

public static class ShowTile
{
    /// <summary>An image of a tile, 155 wide and 171 high unless it gets a size.</summary>
    public static Image AddTile(this IRect parent, E_TileType type)
    {
        var image = parent.AddImage(null).Sized(155, 171).Named($"{type}");
        image.Object.Add(new TilePicture { Type = type });
        return image;
    }
}
