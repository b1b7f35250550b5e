using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Card of a tileset that is selected, owned or for sale.</summary>
/// <param name="changed">Called when another tileset is selected.</param>
public sealed class TilesetCellview(Action changed) : Behaviour
{
    private static readonly Gradient _paper = new(Color.Hex("#FFFCF4"), Color.Hex("#FBEBCF")), _blue = new(Color.Hex("#7CCBF0"), Color.Hex("#4FA3D6"));

    private Image _edge = null!, _face = null!, _preview = null!;
    private Label _title = null!;
    private UIRect _selected = null!;
    private Button _select = null!, _buy = null!;
    private TilesetData _tileset = null!;

    private int Price => Tilesets.GetTilesetPrice(_tileset.name);

    protected override void OnCreated()
    {
        _edge = Rect.AddBox(Color.White, 56).At(0, 14, 1162, 432);
        Rect.AddBox(Color.White, 56).At(0, 0, 1162, 432);
        _face = Rect.AddBox(Color.White, 50).At(7, 7, 1148, 418);
        _preview = Rect.AddImage(null).At(86, 106, 990, 330);
        _title = Rect.AddLabel("", Look.Heading).At(52, 24, 660, 90).AutoFit(40, 66).With(label => label.Align = Align.Left);
        _selected = Rect.AddRect("Selected").At(700, 22, 440, 90);
        _selected.AddLabel(Text("selected_upper"), Look.Text).At(0, 0, 326, 90).AutoFit(30, 52)
            .With(label => (label.Align, label.Color, label.Weight) = (Align.Right, Color.White, Weight.Black));
        _selected.AddRound(Picture.check, 40).Centred(388, 44);
        _select = Rect.AddPebble(Look.Jade, Text("select_upper"), SelectTileset, size: 54).At(752, 26, 380, 116).Named("Select").ReachOver(Rect);
        _buy = Rect.AddPebble(Look.Violet, "", PurchaseTileset, Picture.zen_silver, 56).At(752, 26, 380, 116).Named("Buy").ReachOver(Rect);
    }

    public void SetData(TilesetData tileset)
    {
        _tileset = tileset;
        var isInUse = Settings.selectedTileset == tileset.name;
        Object.Name = $"{tileset.name}";
        _title.Text = Text($"tileset_{tileset.name}_name");
        (_title.Color, _face.Gradient, _edge.Color) = isInUse ? (Color.White, _blue, Color.Hex("#2B7CAC")) : (Look.Ink, _paper, Color.Hex("#C08A55"));
        _selected.Active = isInUse;
        _select.Object.Active = !isInUse && tileset.purchased;
        _buy.Object.Active = !isInUse && !tileset.purchased;
        _buy.Label!.Text = Notation.SpacedNumber(Price);
        Tilesets.GetTilesetPreview(tileset.name, preview => _preview.Sprite = preview);
    }

    private void SelectTileset()
    {
        Settings.UpdateSelectedTileset(_tileset.name);
        if (_tileset.name != E_TilesetName.original)
            App.Tasks.Run(ContentPacksManager.Instance.C_DownloadTileset(_tileset.name));
        changed();
    }

    private void PurchaseTileset()
    {
        if (Inventory.ZenSilver < Price)
        {
            PopUpsManager.Instance?.ShowSimpleDialog(E_SimpleDialogType.cant_purchase_tileset);
            return;
        }
        (Tilesets.TilesetToPurchaseName, Tilesets.TilesetToPurchasePrice) = (_tileset.name, Price);
        PopUpsManager.Instance?.ShowSimpleDialog(E_SimpleDialogType.confirm_tileset_purchase, () =>
        {
            Gate.HoldFor(0.25f, "tileset");
            App.Tasks.Call(0.25f, () => APIManager.ZenEventAPI.PurchaseTileset(Tilesets.TilesetToPurchaseName));
        });
    }
}
