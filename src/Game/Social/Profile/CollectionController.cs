using Morvane.Rules;

namespace Morvane.Game;

public enum E_CollectionTab { TilesetsCollection, AvatarsCollection }

/// <summary>A collectable item, and whether it belongs to the player whose profile is shown.</summary>
public readonly record struct CollectionEntry<T>(T Item, bool purchased);

/// <summary>
/// Collection in a player's profile: all tile sets, and all portraits that are for sale. Items that the player doesn't own are hidden or darkened.
/// </summary>
public sealed class CollectionController : Behaviour
{
    private readonly List<CollectionEntry<E_TilesetName>[]> _tilesetRows = [];
    private readonly List<CollectionEntry<int>[]> _avatarRows = [];
    private Label _title = null!;
    private ListView _tilesetsScroller = null!, _avatarsScroller = null!;
    private Button _leftArrow = null!, _rightArrow = null!;
    private E_CollectionTab _selectedInternalTab;

    protected override void OnCreated()
    {
        _title = Rect.AddLabel("", Theme.StyleHeading).With(static label => label.FontSize = 66).Centred(621, 94);
        _leftArrow = Rect.AddRoundButton(Picture.arrow_left, SwitchInternalTab, 58).Centred(132, 94).Named("LeftArrow");
        _rightArrow = Rect.AddRoundButton(Picture.arrow_right, SwitchInternalTab, 58).Centred(1110, 94).Named("RightArrow");
        _tilesetsScroller = Rect.AddList<CollectionEntry<E_TilesetName>[], TilesetsCollectionShelf>(_tilesetRows, 533).Fill(new Edges(72, 170, 72, 0));
        _avatarsScroller = Rect.AddList<CollectionEntry<int>[], AvatarsCollectionRow>(_avatarRows, 243).Fill(new Edges(76, 170, 76, 0));
        foreach (var list in (ListView[])[_tilesetsScroller, _avatarsScroller])
        {
            list.SpaceBefore = 12;
            list.SpaceAfter = 30;
            list.FadeLength = 20;
        }
    }

    public void DisplayCollection(List<E_TilesetName> ownedTilesets, List<int> ownedAvatarNumbers)
    {
        _tilesetRows.Clear();
        _tilesetRows.AddRange(Enum.GetValues<E_TilesetName>()
            .Select(name => new CollectionEntry<E_TilesetName>(name, name == E_TilesetName.original || ownedTilesets.Contains(name))).Chunk(3));
        _avatarRows.Clear();
        _avatarRows.AddRange(Enumerable.Range(Avatars.LastFreeAvatarNumber + 1, Avatars.LastPremiumAvatarNumber - Avatars.LastFreeAvatarNumber)
            .Select(avatar => new CollectionEntry<int>(avatar, ownedAvatarNumbers.Contains(avatar))).Chunk(5));
        _leftArrow.Object.Active = _rightArrow.Object.Active = ownedTilesets.Count > 0 && ownedAvatarNumbers.Count > 0;
        UpdateTabContainer((ownedTilesets.Count, ownedAvatarNumbers.Count) switch
        {
            ( > 0, 0) => E_CollectionTab.TilesetsCollection,
            (0, > 0) => E_CollectionTab.AvatarsCollection,
            _ => _selectedInternalTab,
        });
    }

    private void UpdateTabContainer(E_CollectionTab tab)
    {
        _selectedInternalTab = tab;
        var showsTilesets = tab == E_CollectionTab.TilesetsCollection;
        _title.Text = Text(showsTilesets ? "tilesets_capital" : "portraits_capital");
        _tilesetsScroller.Object.Active = showsTilesets;
        _avatarsScroller.Object.Active = !showsTilesets;
        (showsTilesets ? _tilesetsScroller : _avatarsScroller).Reload(0);
    }

    private void SwitchInternalTab() => UpdateTabContainer(1 - _selectedInternalTab);
}

public sealed class TilesetsCollectionShelf : ListRow<CollectionEntry<E_TilesetName>[]>
{
    private readonly List<TilesetCollectionItem> _items = [];

    protected override void OnCreated()
    {
        for (var i = 0; i < 3; i++)
            _items.Add(Rect.AddRect("Tileset").At(376 * i, 0, 346, 500).Add<TilesetCollectionItem>());
    }

    public override void Show(CollectionEntry<E_TilesetName>[] tilesets)
    {
        for (var i = 0; i < _items.Count; i++)
            if (_items[i].Object.Active = i < tilesets.Length)
                _items[i].SetData(tilesets[i]);
    }
}

public sealed class TilesetCollectionItem : Behaviour
{
    private Image _card = null!, _preview = null!;
    private UIRect _previewArea = null!;
    private Label _questionMarkLabel = null!, _name = null!;
    private E_TilesetName? _shownTileset;

    protected override void OnCreated()
    {
        _card = Rect.AddPicture(Picture.card_white).At(0, 0, 346, 414);
        _previewArea = _card.Rect.AddRect("Sky").Fill(new Edges(12, 12, 12, 22));
        _previewArea.Add(new Mask { CornerRadius = 36 });
        _previewArea.AddBox(Color.White).Fill().Gradient = new Gradient(Color.FromHex("#BFE3F0"), Color.FromHex("#FBE8CF"));
        _preview = _previewArea.AddImage(null).Fill();
        _preview.HidesWithoutSprite = true;
        _preview.KeepsAspectRatio = true;
        var unknown = _card.AddPicture(Picture.tile_silhouette).Centred(173, 198, 150, 165);
        _questionMarkLabel = unknown.AddLabel("?", Theme.StyleTitle).Centred()
            .With(static label => (label.FontSize, label.Color) = (110, Color.FromHex("#BCA27B")));
        _name = Rect.AddLabel("", Theme.StyleText).AutoFit(30, 46).At(2, 424, 342, 68)
            .With(static label => (label.Weight, label.WordWrap) = (FontWeight.Black, false));
    }

    public void SetData(CollectionEntry<E_TilesetName> tileset)
    {
        _shownTileset = tileset.purchased ? tileset.Item : null;
        _card.Show(tileset.purchased ? Picture.card_white : Picture.card_dim);
        _previewArea.Active = tileset.purchased;
        _questionMarkLabel.Object.Parent!.Active = !tileset.purchased;
        _name.Text = tileset.purchased ? Text($"tileset_{tileset.Item}_name_capital") : "???";
        _name.Color = tileset.purchased ? Theme.Ink : Theme.SoftInk;
        App.Tweens.Kill(_preview);
        _preview.Sprite = null;
        if (!tileset.purchased)
            return;
        var isDownloaded = Tilesets.IsTallPreviewDownloaded(tileset.Item);
        Tilesets.LoadTallTilesetPreview(tileset.Item, preview =>
        {
            // The cell may show another tile set by now.
            if (!this.IsAlive() || _shownTileset != tileset.Item)
                return;
            _preview.Sprite = preview;
            _preview.FadeTo(1, isDownloaded ? 0 : 0.2f).From(0);
        });
    }
}

public sealed class AvatarsCollectionRow : ListRow<CollectionEntry<int>[]>
{
    private readonly List<(ProfileAvatarSetter Portrait, Image DarkOverlay)> _items = [];

    protected override void OnCreated()
    {
        for (var i = 0; i < 5; i++)
        {
            var portrait = Rect.AddPortrait(184).Centred(109 + 218 * i, 108);
            _items.Add((portrait, portrait.AddBox(Theme.Ink.WithAlpha(0.56f), 92).Fill()));
        }
    }

    public override void Show(CollectionEntry<int>[] avatars)
    {
        for (var i = 0; i < _items.Count; i++)
        {
            var (portrait, darkOverlay) = _items[i];
            portrait.Object.Active = i < avatars.Length;
            if (i >= avatars.Length)
                continue;
            portrait.SetAvatar(false, avatars[i].Item, "", "", 0);
            portrait.SetRing(avatars[i].purchased ? Picture.ring_gold : Picture.ring_white);
            darkOverlay.Object.Active = !avatars[i].purchased;
        }
    }
}
