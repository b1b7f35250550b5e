using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Offers thunderbolts for sale after a level in which the player has used up their last ones.</summary>
public sealed class OutOfThunderScreen : ScreenBase
{
    private const int MaxThunderboltsPerLevel = 9;

    /// <summary>The packs on offer, from the smallest to the largest.</summary>
    private static readonly E_ShopItemType[] _packs = [E_ShopItemType.pack_thunder_s, E_ShopItemType.pack_thunder_l, E_ShopItemType.pack_thunder_xl];

    private readonly List<Label> _priceLabels = [];

    protected override void Build(UIRect page)
    {
        var window = page.AddWindow(Text("out_of_thunder_upper"), 1030, 1398, CloseScreen);
        window.AddLabel(Text("out_of_thunder_desc"), Theme.StyleText).With(label => label.FontSize = 52).WrapEvenly(860).Centred(515, 186);
        for (var index = 0; index < _packs.Length; index++)
            AddPack(window, index);
        var limitRow = window.AddRow(spacing: 22);
        limitRow.AddPicture(Picture.thunder).Sized(74, 74);
        var limitLabel = limitRow.AddLabel(Text("up_to_x_thunder_per_level", ("num", MaxThunderboltsPerLevel)), Theme.StyleText);
        limitLabel.FontSize = 46;
        limitLabel.Color = Theme.SoftInk;
        limitRow.SizeToContent().Centred(515, 1280);
    }

    private void AddPack(UIRect window, int index)
    {
        var pack = _packs[index];
        var isLargest = index == _packs.Length - 1;
        var row = window.AddPicture(isLargest ? Picture.card_gold : Picture.card_white).At(44, 286 + 316 * index, 942, 288);

        var style = PackStyle.ForPack(pack);
        var ground = style.AddBackground(row, 36).At(18, 16, 276, 248);
        style.AddLight(ground, new Vector2(138, 124), 420);
        style.AddContentsPicture(ground, new Vector2(240, 210)).Centred(138, 124);

        var item = new ShopPackItemData { itemType = E_RewardType.thunder, amount = PackContents.GetContents(pack)![0].Amount };
        var hasRibbon = style.ExtraPercentage > 0;
        row.AddLabel(ShopPackController.FormatAmount(item), Theme.StyleTitle).Centred(462, hasRibbon ? 100 : 140, 290, 110).AutoFit(50, 92);
        if (hasRibbon)
            row.AddSaleRibbon(Text("extra_percentage_value", ("num", style.ExtraPercentage)), 310).Centred(462, 200);

        var price = row.AddPicture(Theme.Jade.ButtonPicture).At(630, 68, 290, 150);
        _priceLabels.Add(price.AddLabel("").StyleForColor(Theme.Jade, 60).Fill(new Edges(24, 8, 24, 20)));
        row.MakeButton(() => IAPManager.Instance.BuyProduct(pack, [item])).Named($"{pack}");
    }

    public override void ShowScreen(bool open)
    {
        if (open)
            foreach (var (label, pack) in _priceLabels.Zip(_packs))
                label.Text = IAPManager.Instance.GetProductPrice(pack);
        base.ShowScreen(open);
    }
}
