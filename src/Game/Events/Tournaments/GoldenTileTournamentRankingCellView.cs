using System.Globalization;

namespace Morvane.Game;

/// <summary>
/// Row for a player in the tournament, with the player's golden tiles and the reward for the rank. The first row can be an offer instead.
/// </summary>
public sealed class GoldenTileTournamentRankingCellView : RankedPlayerRow<GoldenTileTournamentRankingsItem>
{
    /// <summary>Placeholder in the list for the row that offers thunderbolts.</summary>
    internal static readonly GoldenTileTournamentRankingsItem OfferPlaceholder = new();

    private Label _tileCountLabel = null!, _flowerCountLabel = null!, _coinCountLabel = null!;
    private UIRect _coinIcon = null!;

    /// <summary>Replaces the coins if the rank has none.</summary>
    private UIRect _dash = null!;

    /// <summary>Null until this row shows the offer for the first time.</summary>
    private SpecialBoltsOfferCellview? _offerRow;

    protected override void Build()
    {
        NameLabel.At(282, 12, 430, 72);
        Card.AddPicture(Picture.golden_tile).Centred(308, 108, 54, 54);
        _tileCountLabel = AddNumberLabel(344, 108, fontSize: 40);
        _tileCountLabel.Color = Color.FromHex("#8A5A10");
        Card.AddPicture(Picture.flower).Centred(750, 71, 76, 76);
        _flowerCountLabel = AddNumberLabel(800, 71, fontSize: 48);
        _coinIcon = Card.AddPicture(Picture.coin).Centred(944, 71, 60, 60).Rect;
        _coinCountLabel = AddNumberLabel(990, 71, fontSize: 48);
        _dash = Card.AddBox(Color.FromHex("#C9AB7E"), 5).Centred(944, 71, 50, 10).Rect;
    }

    private Label AddNumberLabel(float x, float y, float fontSize)
    {
        var label = Card.AddLabel("", Theme.StyleText).At(x, y - 35, 165, 70);
        label.FontSize = fontSize;
        label.Weight = FontWeight.Black;
        label.Align = Align.Left;
        label.WordWrap = false;
        return label;
    }

    public override void Show(GoldenTileTournamentRankingsItem item)
    {
        var isOffer = item == OfferPlaceholder;
        _offerRow?.Object.Active = isOffer;
        if (isOffer)
        {
            // The offer covers everything else in the row.
            _offerRow ??= Rect.AddRect("Offer").Fill().Add<SpecialBoltsOfferCellview>();
            return;
        }
        ShowPlayer(item.position, item.is_self, item.username, item.avatar, item.user_id, item.crown_level);
        _tileCountLabel.Text = Notation.SpacedNumber(item.score);
        _flowerCountLabel.Text = item.reward_flowers.ToString(CultureInfo.InvariantCulture);

        var hasCoins = item.reward_coins > 0;
        _coinCountLabel.Text = hasCoins ? Notation.SpacedNumber(item.reward_coins) : "";
        _coinIcon.Active = hasCoins;
        _dash.Active = !hasCoins;
    }
}

/// <summary>Row that offers thunderbolts, which turn tiles to gold. Its button opens the shop.</summary>
public sealed class SpecialBoltsOfferCellview : Behaviour
{
    protected override void OnCreated()
    {
        var card = Rect.AddPicture(Picture.card_offer).Fill();
        card.ReceivesInput = true;
        var bolts = card.AddPicture(Picture.bolts_2).Centred(114, 74, 170, 136);
        bolts.KeepsAspectRatio = true;
        var offerLabel = card.AddLabel(Text("tournament_bolts_offer"), Theme.StyleText).BalanceLines().AutoFit(32, 48).At(226, 10, 620, 126);
        offerLabel.Color = Color.White;
        offerLabel.Align = Align.Left;
        card.AddButton(Theme.Gold, Text("shop_upper"), OpenShop, fontSize: 50).At(884, 14, 256, 114).ExtendTapArea(card);
    }

    private static void OpenShop()
    {
        Places.Leave(E_CurrentGameState.golden_tile_tournament);
        SidebarTopController.Instance!.ShopButton();
    }
}
