using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Base class for cards that sell a pack.</summary>
public abstract class ShopPackController(FixedPackData pack) : Behaviour
{
    /// <summary>Display order of the contents, regardless of the order in which the server sends them.</summary>
    private static readonly E_RewardType[] _displayOrder =
        [E_RewardType.coin, E_RewardType.thunder, E_RewardType.undo, E_RewardType.magic_wand, E_RewardType.shuffle, E_RewardType.none];

    private protected PackStyle PackStyle { get; } = PackStyle.ForPack(pack.shopItemType);

    private protected IReadOnlyList<ShopPackItemData> Items { get; } = [.. pack.itemsList.OrderBy(static item => Array.IndexOf(_displayOrder, item.itemType))];

    protected string TitleText => Text(ShopDataSO.GetItemTranslationKey(pack.shopItemType));

    /// <summary>Whether an item of a pack is the removal of ads, which has no reward type of its own.</summary>
    private protected static bool IsAdRemoval(ShopPackItemData item) => item.itemType == E_RewardType.none;

    internal static string FormatAmount(ShopPackItemData item) => Rewards.FormatAmount(ShopDataSO.GetItemDisplayableAmount(item));

    private protected Button AddPriceButton(float x, float y, float width, float height) =>
        Rect.AddButton(Theme.Jade, IAPManager.Instance.GetProductPrice(pack.shopItemType), BuyPackButton, fontSize: 0.55f * height)
            .At(x, y, width, height).Named("Buy");

    /// <summary>Starts the purchase of the pack. Called by the card's button.</summary>
    public void BuyPackButton()
    {
        var isFeaturedOffer = pack == Shop.featuredPackData;
        var yearSuffix = (pack as HolidayPackData)?.yearSuffix;
        IAPManager.Instance.BuyProduct(pack.shopItemType, pack.itemsList, isFeaturedOffer, yearSuffix);
    }

    /// <summary>Icon of an item. For boosters, this is the icon of their button in the game.</summary>
    private protected static Picture? GetIcon(E_RewardType item) => Picture.Find($"token_{item}") ?? RewardSprites.GetRewardSprite(item);

    /// <summary>Adds an icon for each item, with the amount in small type below the icon.</summary>
    /// <param name="positions">Horizontal centre of each icon. Items for which there is no position are left out.</param>
    private protected static void AddItemIconsWithAmounts(IRect parent, IEnumerable<ShopPackItemData> items, float y,
        ReadOnlySpan<float> positions, Color textColor, float iconSize = 84)
    {
        var i = 0;
        foreach (var item in items)
        {
            if (i == positions.Length)
                return;
            if (GetIcon(item.itemType) is { } picture)
                parent.AddPicture(picture).Sized(iconSize * picture.Width / picture.Height, iconSize).Centred(positions[i], y);
            var label = parent.AddLabel(FormatAmount(item), Theme.StyleText).Centred(positions[i], y + 0.86f * iconSize, 150, 56).AutoFit(28, 44);
            label.Color = textColor;
            label.Weight = FontWeight.Black;
            label.WordWrap = false;
            i++;
        }
    }

    /// <summary>Adds the icon of a single item, with the amount in large type beside the icon.</summary>
    private protected static void AddLargeItemWithAmount(IRect parent, ShopPackItemData item, Vector2 centre, float fontSize, Color textColor)
    {
        var row = parent.AddRow(spacing: 0.25f * fontSize).Centred(centre.X, centre.Y);
        if (GetIcon(item.itemType) is { } picture)
            row.AddPicture(picture).Sized(1.1f * fontSize * picture.Width / picture.Height, 1.1f * fontSize);
        var label = row.AddLabel(FormatAmount(item), Theme.StyleTitle);
        label.FontSize = fontSize;
        label.Color = textColor;
        row.SizeToContent().Centred(centre.X, centre.Y);
        row.Rect.LocalScale = new Vector2(MathF.Min(1, 470 / row.Rect.Width));
    }
}
