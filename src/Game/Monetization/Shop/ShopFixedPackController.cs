using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Card of a permanent pack, on a plain background. Packs of coins have smaller cards.</summary>
public sealed class ShopFixedPackController(FixedPackData pack) : ShopPackController(pack)
{
    private readonly bool _hasCoins = pack.shopItemType is >= E_ShopItemType.pack_coins_240 and <= E_ShopItemType.pack_coins_13340;

    protected override void OnCreated()
    {
        var size = Rect.Size;
        Rect.AddBox(Color.Hex("#C08A55"), 56).At(0, 14, size.X, size.Y - 14);
        Rect.AddBox(Color.White, 56).At(0, 0, size.X, size.Y - 14);
        Rect.AddBox(Color.White, 50).At(7, 7, size.X - 14, size.Y - 28).Gradient = new Gradient(Color.Hex("#FFFCF4"), Color.Hex("#FBEBCF"));
        if (_hasCoins)
            BuildCoins();
        else
            BuildBasket();
    }

    private void BuildCoins()
    {
        AddPicture(24, 24, 520, 330, new Vector2(400, 310));
        Rect.AddLabel(TitleText, Look.Text).Centred(284, 394, 500, 60).AutoFit(30, 42).Color = Look.SoftInk;
        Rect.AddLabel(Amount(Items[0]), Look.Title).Centred(284, 454).Size = 74;
        AddPrice(46, 506, 476, 122).ReachOver(Rect);
    }

    private void BuildBasket()
    {
        AddPicture(26, 26, 446, 464, new Vector2(410, 380));
        if (PackLook.Extra > 0)
            Rect.AddSaleRibbon(Text("extra_percentage_value", ("num", PackLook.Extra)), 414).At(42, 386);
        Rect.AddLabel(TitleText, Look.Heading).Centred(816, 78, 620, 84).AutoFit(40, 64);
        if (Items.Count > 1)
        {
            Rect.AddPicture(Picture.card_sand).At(500, 136, 632, 186);
            AddSmallAmounts(Rect, Items, 202, [598, 740, 850, 958, 1066], Look.Ink);
        }
        else if (Items is [{ itemType: not E_RewardType.none } item])
            AddLargeAmount(Rect, item, new Vector2(816, 228), 112, Look.Ink);
        else
            Rect.AddLabel(Text("remove_ads_desc"), Look.Text).With(label => (label.Size, label.Color) = (48, Look.SoftInk))
                .Balance(600).Centred(816, 228);
        AddPrice(566, 346, 500, 142).ReachOver(Rect);
    }

    private void AddPicture(float x, float y, float width, float height, Vector2 room)
    {
        var ground = PackLook.AddGround(Rect, 40).At(x, y, width, height);
        PackLook.AddRays(ground, new(width / 2, height / 2), 1.5f * MathF.Max(width, height));
        PackLook.AddGoods(ground, room).Centred(width / 2, height / 2 - (PackLook.Extra > 0 ? 24 : 0));
    }
}
