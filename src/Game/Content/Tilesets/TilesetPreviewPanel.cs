using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Shows three tiles of the selected tileset. A tap opens the list of all tilesets.</summary>
public sealed class TilesetPreviewPanel : Behaviour
{
    protected override void OnCreated()
    {
        var title = Rect.AddLabel(Text("tilesets_capital"), Theme.StyleText).At(40, 0, 520, 182);
        title.FontSize = 50;
        title.Align = Align.Left;
        var x = 638;
        foreach (var type in new[] { E_TileType.flame, E_TileType.thunder, E_TileType.rose })
        {
            Rect.AddTile(type).Sized(130, 143).Centred(x, 92);
            x += 136;
        }
        Rect.AddPicture(Picture.chevron).Centred(1030, 92).Pin(Side.Right);
        Object.GetBehaviour<Image>()!.MakeButton(OpenTilesetScreen).Named("Tilesets");
    }

    /// <summary>Opens the list of tilesets. The server sells them, so this needs a connection.</summary>
    private static void OpenTilesetScreen() => APIManager.InternetChecker(_ =>
    {
        Tilesets.AnimateCellViews = true;
        Places.Enter(E_CurrentGameState.edit_tileset);
    });
}
