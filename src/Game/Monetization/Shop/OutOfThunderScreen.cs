using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Offers to buy thunderbolts after a level that has used up the player's last ones.</summary>
public sealed class OutOfThunderScreen : ScreenBase
{
    private const int BoltsInALevel = 9;

    /// <summary>The packs on offer, from the smallest to the largest.</summary>
    private static readonly E_ShopItemType[] _packs = [E_ShopItemType.pack_thunder_s, E_ShopItemType.pack_thunder_l, E_ShopItemType.pack_thunder_xl];

    private readonly List<Label> _prices = [];

    protected override void Build(UIRect page)
    {
        var window = page.AddWindow(Text("out_of_thunder_upper"), 1030, 1398, CloseScreen);
        window.AddLabel(Text("out_of_thunder_desc"), Look.Text).With(label => label.Size = 52).Balance(860).Centred(515, 186);
        for (var row = 0; row < _packs.Length; row++)
            AddRow(window, row);
        var most = window.AddRow(spacing: 22);
        most.AddPicture(Picture.thunder).Sized(74, 74);
        most.AddLabel(Text("up_to_x_thunder_per_level",
            ("num", BoltsInALevel)), Look.Text).With(label => (label.Size, label.Color) = (46, Look.SoftInk));
        most.Fitted().Centred(515, 1280);
    }

    private void AddRow(UIRect window, int index)
    {
        var pack = _packs[index];
        var (look, isLargest) = (PackLook.Of(pack), index == _packs.Length - 1);
        var row = window.AddPicture(isLargest ? Picture.card_gold : Picture.card_white).At(44, 286 + 316 * index, 942, 288);
        var ground = look.AddGround(row, 36).At(18, 16, 276, 248);
        look.AddRays(ground, new(138, 124), 420);
        look.AddGoods(ground, new(240, 210)).Centred(138, 124);
        var item = new ShopPackItemData { itemType = E_RewardType.thunder, amount = PackContents.ContentsOf(pack)![0].Amount };
        row.AddLabel(ShopPackController.Amount(item), Look.Title).Centred(462, look.Extra > 0 ? 100 : 140, 290, 110).AutoFit(50, 92);
        if (look.Extra > 0)
            row.AddSaleRibbon(Text("extra_percentage_value", ("num", look.Extra)), 310).Centred(462, 200);
        var price = row.AddPicture(Look.Jade.Pebble).At(630, 68, 290, 150);
        _prices.Add(price.AddLabel("").On(Look.Jade, 60).Fill(new Edges(24, 8, 24, 20)));
        row.OnTap(() => IAPManager.Instance.BuyProduct(pack, [item])).Named($"{pack}");
    }

    public override void ShowScreen(bool open)
    {
        if (open)
            for (var row = 0; row < _packs.Length; row++)
                _prices[row].Text = IAPManager.Instance.GetProductPrice(_packs[row]);
        base.ShowScreen(open);
    }
}
