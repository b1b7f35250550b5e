/*
 * Shows two scrolling lists, one at a time, that mix owned and missing items. DisplayCollection
 * marks each item as owned or not, cuts the result into rows and picks a list, which
 * UpdateTabContainer makes visible and reloads. Each row goes to the Show method of a
 * TilesetsCollectionShelf or an AvatarsCollectionRow, which creates a fixed number of cells once
 * and then only fills or hides them. Previews of tile sets arrive through a callback, so a cell
 * remembers which one it is waiting for.
 */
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
    /// <summary>
    /// Used both to cut the data into rows and to create the cells of a row. The two must agree,
    /// since a row shows no more items than it has cells. The positions of the cells are also laid
    /// out for these counts.
    /// </summary>
    internal const int TilesetsPerRow = 3, AvatarsPerRow = 5;

    /// <summary>
    /// The list views receive these two lists once, in OnCreated. New data therefore has to go into
    /// the same instances, followed by a reload.
    /// </summary>
    private readonly List<CollectionEntry<E_TilesetName>[]> _tilesetRows = [];
    private readonly List<CollectionEntry<int>[]> _avatarRows = [];
    private Label _title = null!;
    private ListView _tilesetsScroller = null!, _avatarsScroller = null!;
    private Button _leftArrow = null!, _rightArrow = null!;
    /// <summary>
    /// Starts as the first enum value, the tile sets, and outlasts calls of DisplayCollection, so
    /// the last choice is kept when ownership doesn't decide the tab.
    /// </summary>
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
        // The original tile set counts as owned even if it isn't in the list that was passed in.
        var tilesets = Enum.GetValues<E_TilesetName>()
            .Select(name => new CollectionEntry<E_TilesetName>(name, purchased: name == E_TilesetName.original || ownedTilesets.Contains(name)));
        _tilesetRows.Clear();
        // The last row may be shorter: 7 tile sets become rows of 3, 3 and 1.
        _tilesetRows.AddRange(tilesets.Chunk(TilesetsPerRow));

        var avatars = Avatars.PremiumAvatarNumbers
            .Select(avatar => new CollectionEntry<int>(avatar, purchased: ownedAvatarNumbers.Contains(avatar)));
        _avatarRows.Clear();
        _avatarRows.AddRange(avatars.Chunk(AvatarsPerRow));

        // Counts only what was passed in, so the original tile set alone doesn't make the tile
        // sets tab preferred.
        SelectTabWithItems(ownedTilesets.Count > 0, ownedAvatarNumbers.Count > 0);
    }

    /// <summary>Shows a list in which the player owns something. If that applies to both lists, arrows switch between them.</summary>
    private void SelectTabWithItems(bool hasTilesets, bool hasAvatars)
    {
        _leftArrow.Object.Active = hasTilesets && hasAvatars;
        _rightArrow.Object.Active = hasTilesets && hasAvatars;
        // Owning items of just one kind forces that tab. With both kinds or none, the tab selected
        // before stays.
        if (hasTilesets && !hasAvatars)
            UpdateTabContainer(E_CollectionTab.TilesetsCollection);
        else if (hasAvatars && !hasTilesets)
            UpdateTabContainer(E_CollectionTab.AvatarsCollection);
        else
            UpdateTabContainer(_selectedInternalTab);
    }

    private void UpdateTabContainer(E_CollectionTab tab)
    {
        _selectedInternalTab = tab;
        var showsTilesets = tab == E_CollectionTab.TilesetsCollection;
        _title.Text = Text(showsTilesets ? "tilesets_capital" : "portraits_capital");
        _tilesetsScroller.Object.Active = showsTilesets;
        _avatarsScroller.Object.Active = !showsTilesets;
        var visibleList = showsTilesets ? _tilesetsScroller : _avatarsScroller;
        // Only the visible list is reloaded, from the top. The other one catches up when an arrow
        // brings it here, as its rows have been refilled already.
        visibleList.Reload(0);
    }

    /// <summary>
    /// Both arrows call this. With two tabs, a step in either direction leads to the same one.
    /// </summary>
    private void SwitchInternalTab() => UpdateTabContainer(
        _selectedInternalTab == E_CollectionTab.TilesetsCollection ? E_CollectionTab.AvatarsCollection : E_CollectionTab.TilesetsCollection);
}

/// <summary>Row of tile sets.</summary>
public sealed class TilesetsCollectionShelf : ListRow<CollectionEntry<E_TilesetName>[]>
{
    private readonly List<TilesetCollectionItem> _items = [];

    protected override void OnCreated()
    {
        // Cells are 346 wide with gaps of 30, so they start at 0, 376 and 752, and the last one
        // ends at 1098.
        for (var i = 0; i < CollectionController.TilesetsPerRow; i++)
            _items.Add(Rect.AddRect("Tileset").At(376 * i, 0, 346, 500).Add<TilesetCollectionItem>());
    }

    public override void Show(CollectionEntry<E_TilesetName>[] tilesets)
    {
        for (var i = 0; i < _items.Count; i++)
        {
            var hasTileset = i < tilesets.Length;
            // Set in both directions, because a row object that showed a short row may get a full
            // one next.
            _items[i].Object.Active = hasTileset;
            if (hasTileset)
                _items[i].SetData(tilesets[i]);
        }
    }
}

/// <summary>A tile set with its name. If the player doesn't own it, shows a question mark instead.</summary>
public sealed class TilesetCollectionItem : Behaviour
{
    private Image _card = null!, _preview = null!, _unknownTile = null!;
    private UIRect _previewArea = null!;
    private Label _name = null!;

    /// <summary>The tile set whose preview is visible or being loaded. Null if the player doesn't own the tile set.</summary>
    private E_TilesetName? _shownTileset;

    protected override void OnCreated()
    {
        _card = Rect.AddPicture(Picture.card_white).At(0, 0, 346, 414);
        _previewArea = _card.Rect.AddRect("Sky").Fill(new Edges(12, 12, 12, 22));
        _previewArea.Add(new Mask { CornerRadius = 36 });
        _previewArea.AddBox(Color.White).Fill().Gradient = new Gradient(Color.FromHex("#BFE3F0"), Color.FromHex("#FBE8CF"));
        _preview = _previewArea.AddImage(null).Fill();
        // Leaves only the sky gradient visible until the preview has arrived.
        _preview.HidesWithoutSprite = true;
        _preview.KeepsAspectRatio = true;
        AddUnknownTile();
        _name = Rect.AddLabel("", Theme.StyleText).AutoFit(30, 46).At(2, 424, 342, 68);
        _name.Weight = FontWeight.Black;
        _name.WordWrap = false;
    }

    private void AddUnknownTile()
    {
        _unknownTile = _card.AddPicture(Picture.tile_silhouette).Centred(173, 198, 150, 165);
        var questionMark = _unknownTile.AddLabel("?", Theme.StyleTitle).Centred();
        questionMark.FontSize = 110;
        questionMark.Color = Color.FromHex("#BCA27B");
    }

    public void SetData(CollectionEntry<E_TilesetName> tileset)
    {
        var isOwned = tileset.purchased;
        _card.Show(isOwned ? Picture.card_white : Picture.card_dim);
        _previewArea.Active = isOwned;
        _unknownTile.Object.Active = !isOwned;
        _name.Text = isOwned ? Text($"tileset_{tileset.Item}_name_capital") : "???";
        _name.Color = isOwned ? Theme.Ink : Theme.SoftInk;
        // Stops a fade that still runs for the cell's previous tile set, and the next line removes
        // its picture, so that it can't appear under the new name.
        App.Tweens.Kill(_preview);
        _preview.Sprite = null;
        // Must be set before LoadPreview, whose callback compares against it. Null matches no tile
        // set, so a late preview is also dropped once the cell shows a question mark.
        _shownTileset = isOwned ? tileset.Item : null;
        if (isOwned)
            LoadPreview(tileset.Item);
    }

    private void LoadPreview(E_TilesetName tileset)
    {
        // Only fade the preview in if it has to be downloaded first.
        var fadeSeconds = Tilesets.IsTallPreviewDownloaded(tileset) ? 0 : 0.2f;
        // If a cell asks for one tile set and is then given another, the first preview may still
        // arrive, but it no longer equals _shownTileset and is ignored.
        Tilesets.LoadTallTilesetPreview(tileset, preview =>
        {
            // The cell may show another tile set by now.
            if (!this.IsAlive() || _shownTileset != tileset)
                return;
            _preview.Sprite = preview;
            // Starts from transparent each time, since a fade that was killed halfway may have
            // left the opacity in between.
            _preview.FadeTo(1, fadeSeconds).From(0);
        });
    }
}

/// <summary>Row of portraits. Those that the player doesn't own are darkened.</summary>
public sealed class AvatarsCollectionRow : ListRow<CollectionEntry<int>[]>
{
    private readonly List<(ProfileAvatarSetter Portrait, Image DarkOverlay)> _items = [];

    protected override void OnCreated()
    {
        for (var i = 0; i < CollectionController.AvatarsPerRow; i++)
        {
            // Centres lie at 109, 327, 545, 763 and 981, which leaves 34 between portraits that
            // are 184 wide.
            var portrait = Rect.AddPortrait(184).Centred(109 + 218 * i, 108);
            // Added inside the portrait, so it covers exactly that area and disappears with it
            // when the cell is empty.
            var darkOverlay = portrait.AddBox(Theme.Ink.WithAlpha(0.56f), 92).Fill();
            _items.Add((portrait, darkOverlay));
        }
    }

    public override void Show(CollectionEntry<int>[] avatars)
    {
        for (var i = 0; i < _items.Count; i++)
        {
            var hasAvatar = i < avatars.Length;
            _items[i].Portrait.Object.Active = hasAvatar;
            if (hasAvatar)
                ShowAvatar(_items[i].Portrait, _items[i].DarkOverlay, avatars[i]);
        }
    }

    private static void ShowAvatar(ProfileAvatarSetter portrait, Image darkOverlay, CollectionEntry<int> avatar)
    {
        portrait.SetAvatar(avatar.Item);
        // Ring and overlay are both set for owned and missing portraits alike, otherwise a reused
        // cell would keep the look of its previous portrait.
        portrait.SetRing(avatar.purchased ? Picture.ring_gold : Picture.ring_white);
        darkOverlay.Object.Active = !avatar.purchased;
    }
}
