using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Shows the server's featured offer in a window of its own.</summary>
public sealed class SpecialOfferScreenController : ScreenBase
{
    private UIRect _window = null!;
    private UIRect? _card;

    protected override void Build(UIRect page) => _window = page.AddWindow(Text("special_offer_upper"), 1030, 1640, CloseScreen);

    public override void ShowScreen(bool open)
    {
        if (open)
        {
            _card?.Destroy();
            _card = _window.AddRect("Offer").Fill();
            _card.Add(new OfferCard(Shop.featuredPackData));
        }
        base.ShowScreen(open);
    }

    private sealed class OfferCard(DynamicPackData pack) : ShopPackController(pack)
    {
        protected override void OnCreated()
        {
            var stage = PackStyle.AddBackground(Rect, 42).At(44, 44, 942, 930);
            PackStyle.AddLight(stage, new Vector2(471, 490), 1500, rotates: true);
            AddContentsPictureWithRibbon();
            var title = Rect.AddLabel(TitleText);
            title.FontSize = 112;
            PackStyle.StyleTitle(title);
            title.Centred(515, 194, 870, 140).AutoFit(56, 112);
            // The card stays when the offer ends. The server still grants the pack if the player buys it then.
            Rect.AddOfferCountdown(pack, ended: null).Rect.Centred(515, 974);
            AddContents();
            AddPriceButton(165, 1372, 700, 204);
        }

        private void AddContentsPictureWithRibbon()
        {
            var hasRibbon = pack.shopItemType == E_ShopItemType.dynamic_starter_pack;
            var picture = PackStyle.AddContentsPicture(Rect, new Vector2(660, 560)).Centred(515, hasRibbon ? 530 : 560);
            picture.Object.ScaleTo(1, 0.4f).From(0).SetDelay(0.1f).SetEase(Ease.OutBack);
            if (hasRibbon)
                Rect.AddSaleRibbon(Text("extra_value_upper"), 620).Centred(515, 834);
        }

        private void AddContents()
        {
            if (Items is [var alone])
            {
                AddLargeItemWithAmount(Rect, alone, new Vector2(515, 1186), 110, Theme.Ink);
                return;
            }
            if (Items is [var first, var second] && IsAdRemoval(second))
            {
                var field = Rect.AddPicture(Picture.card_sand).At(44, 1056, 942, 230);
                AddLargeItemWithAmount(field, first, new Vector2(471, 62), 76, Theme.Ink);
                field.AddBox(Color.FromHex("#DDB274")).At(58, 116, 826, 3);
                field.AddLabel(Text("no_ads_anymore_message"), Theme.StyleHeading).Centred(471, 168, 860, 80).AutoFit(36, 60);
                return;
            }
            foreach (var (i, item) in Items.Index())
            {
                var x = 515 + 187 * (i - (Items.Count - 1) / 2f);
                if (GetIcon(item.itemType) is { } icon)
                    Rect.AddRoundIcon(icon, 78).Centred(x, 1136);
                Rect.AddLabel(FormatAmount(item), Theme.StyleText).Centred(x, 1262, 180, 60).AutoFit(34, 52).Weight = FontWeight.Black;
            }
        }
    }
}
