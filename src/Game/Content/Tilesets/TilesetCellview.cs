using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Card for a tileset, with a button to select or buy it.</summary>
/// <param name="selectionChanged">Called when another tileset is selected.</param>
public sealed class TilesetCellview(Action selectionChanged) : Behaviour
{
    private static readonly Gradient _defaultGradient = new(Color.FromHex("#FFFCF4"), Color.FromHex("#FBEBCF"));
    private static readonly Gradient _selectedGradient = new(Color.FromHex("#7CCBF0"), Color.FromHex("#4FA3D6"));

    private Image _border = null!;
    private Image _background = null!;
    private Image _preview = null!;
    private Label _title = null!;
    private UIRect _selectionMark = null!;
    private Button _selectButton = null!;
    private Button _buyButton = null!;
    private TilesetData _tileset = null!;

    private int Price => Tilesets.GetTilesetPrice(_tileset.name);

    protected override void OnCreated()
    {
        _border = Rect.AddBox(Color.White, 56).At(0, 14, 1162, 432);
        Rect.AddBox(Color.White, 56).At(0, 0, 1162, 432);
        _background = Rect.AddBox(Color.White, 50).At(7, 7, 1148, 418);
        _preview = Rect.AddImage(null).At(86, 106, 990, 330);
        _title = Rect.AddLabel("", Theme.StyleHeading).At(52, 24, 660, 90).AutoFit(40, 66);
        _title.Align = Align.Left;
        AddSelectionMark();
        _selectButton = Rect.AddButton(Theme.Jade, Text("select_upper"), SelectTileset, fontSize: 54).At(752, 26, 380, 116).Named("Select").ExtendTapArea(Rect);
        _buyButton = Rect.AddButton(Theme.Violet, "", PurchaseTileset, Picture.zen_silver, 56).At(752, 26, 380, 116).Named("Buy").ExtendTapArea(Rect);
    }

    private void AddSelectionMark()
    {
        _selectionMark = Rect.AddRect("Selected").At(700, 22, 440, 90);
        var label = _selectionMark.AddLabel(Text("selected_upper"), Theme.StyleText).At(0, 0, 326, 90).AutoFit(30, 52);
        label.Align = Align.Right;
        label.Color = Color.White;
        label.Weight = FontWeight.Black;
        _selectionMark.AddRoundIcon(Picture.check, 40).Centred(388, 44);
    }

    /// <summary>Shows a tileset. Called again when it is selected or bought.</summary>
    public void SetData(TilesetData tileset)
    {
        _tileset = tileset;
        var isSelected = Settings.selectedTileset == tileset.name;
        Object.Name = $"{tileset.name}";
        _title.Text = Text($"tileset_{tileset.name}_name");
        _title.Color = isSelected ? Color.White : Theme.Ink;
        _background.Gradient = isSelected ? _selectedGradient : _defaultGradient;
        _border.Color = Color.FromHex(isSelected ? "#2B7CAC" : "#C08A55");
        _selectionMark.Active = isSelected;
        _selectButton.Object.Active = !isSelected && tileset.purchased;
        _buyButton.Object.Active = !isSelected && !tileset.purchased;
        _buyButton.Label!.Text = Notation.SpacedNumber(Price);
        Tilesets.GetTilesetPreview(tileset.name, preview => _preview.Sprite = preview);
    }

    private void SelectTileset()
    {
        Settings.UpdateSelectedTileset(_tileset.name);
        if (_tileset.name != E_TilesetName.original)
            App.Tasks.Run(ContentPacksManager.Instance.C_DownloadTileset(_tileset.name));
        selectionChanged();
    }

    private void PurchaseTileset()
    {
        if (Inventory.ZenSilver < Price)
        {
            PopUpsManager.Instance?.ShowSimpleDialog(E_SimpleDialogType.cant_purchase_tileset);
            return;
        }
        var tileset = _tileset.name;
        Tilesets.TilesetToPurchaseName = tileset;
        Tilesets.TilesetToPurchasePrice = Price;
        PopUpsManager.Instance?.ShowSimpleDialog(E_SimpleDialogType.confirm_tileset_purchase, () =>
        {
            ButtonLock.HoldFor(0.25f, "tileset");
            App.Tasks.RunDelayed(0.25f, () => APIManager.ZenEventAPI.PurchaseTileset(tileset));
        });
    }
}
