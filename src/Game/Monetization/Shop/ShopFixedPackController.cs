/*
 * Draws the card of a permanent pack: a cream panel with a picture on a ground in the pack's
 * colours, then title, contents and price. OnCreated picks BuildCoinPack for the narrow coin cards
 * and BuildMixedPack for the wide ones, and both share AddPicture. Positions are fixed numbers
 * that depend on the card sizes from ShopLayout.GetCardSize.
 */
using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Card of a permanent pack, on a plain background. Packs of coins have smaller cards.</summary>
public sealed class ShopFixedPackController(FixedPackData pack) : ShopPackController(pack)
{
    /// <summary>
    /// Relies on the order of the enum values and has to match the range in ShopLayout.GetCardKind,
    /// which gives these packs the narrow card.
    /// </summary>
    private readonly bool _isCoinPack = pack.shopItemType is >= E_ShopItemType.pack_coins_240 and <= E_ShopItemType.pack_coins_13340;

    protected override void OnCreated()
    {
        var size = Rect.Size;
        Rect.AddBox(Color.FromHex("#C08A55"), 56).At(0, 14, size.X, size.Y - 14);
        Rect.AddBox(Color.White, 56).At(0, 0, size.X, size.Y - 14);
        Rect.AddBox(Color.White, 50).At(7, 7, size.X - 14, size.Y - 28).Gradient = new Gradient(Color.FromHex("#FFFCF4"), Color.FromHex("#FBEBCF"));
        if (_isCoinPack)
            BuildCoinPack();
        else
            BuildMixedPack();
    }

    private void BuildCoinPack()
    {
        AddPicture(24, 24, 520, 330, new Vector2(400, 310));
        Rect.AddLabel(TitleText, Theme.StyleText).Centred(284, 394, 500, 60).AutoFit(30, 42).Color = Theme.SoftInk;
        // Shows just the first item. ShopLayout leaves out packs without items, so there is one.
        Rect.AddLabel(FormatAmount(Items[0]), Theme.StyleTitle).Centred(284, 454).FontSize = 74;
        AddPriceButton(46, 506, 476, 122).ExtendTapArea(Rect);
    }

    private void BuildMixedPack()
    {
        AddPicture(26, 26, 446, 464, new Vector2(410, 380));
        // Ranges from 10 for pack_mega to 50 for pack_ultimate; packs with 0 get no ribbon.
        if (PackStyle.ExtraPercentage > 0)
            Rect.AddSaleRibbon(Text("extra_percentage_value", ("num", PackStyle.ExtraPercentage)), 414).At(42, 386);
        Rect.AddLabel(TitleText, Theme.StyleHeading).Centred(816, 78, 620, 84).AutoFit(40, 64);
        if (Items.Count > 1)
        {
            Rect.AddPicture(Picture.card_sand).At(500, 136, 632, 186);
            // Five positions, so a sixth item would not be drawn.
            AddItemIconsWithAmounts(Rect, Items, 202, [598, 740, 850, 958, 1066], Theme.Ink);
        }
        else if (Items is [var item] && !IsAdRemoval(item))
            AddLargeItemWithAmount(Rect, item, new Vector2(816, 228), 112, Theme.Ink);
        else
        {
            // A pack with nothing but the removal of ads has no amount to show, so a description
            // takes its place.
            var description = Rect.AddLabel(Text("remove_ads_desc"), Theme.StyleText);
            description.FontSize = 48;
            description.Color = Theme.SoftInk;
            description.WrapEvenly(600).Centred(816, 228);
        }
        AddPriceButton(566, 346, 500, 142).ExtendTapArea(Rect);
    }

    private void AddPicture(float x, float y, float width, float height, Vector2 maxPictureSize)
    {
        var ground = PackStyle.AddBackground(Rect, 40).At(x, y, width, height);
        // The light is larger than the ground, 1.5 × 464 = 696 in a mixed pack, and the ground's
        // mask cuts it off at the rounded edges.
        PackStyle.AddLight(ground, new Vector2(width / 2, height / 2), 1.5f * MathF.Max(width, height));
        // Leave space for the ribbon with the extra percentage.
        var pictureY = PackStyle.ExtraPercentage > 0 ? height / 2 - 24 : height / 2;
        PackStyle.AddContentsPicture(ground, maxPictureSize).Centred(width / 2, pictureY);
    }
}
