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
    private UIRect _coinIcon = null!, _dash = null!;
    private SpecialBoltsOfferCellview? _offerRow;

    protected override void Build()
    {
        NameLabel.At(282, 12, 430, 72);
        Card.AddPicture(Picture.golden_tile).Centred(308, 108, 54, 54);
        _tileCountLabel = AddNumberLabel(344, 108, 40, Align.Left);
        _tileCountLabel.Color = Color.FromHex("#8A5A10");
        Card.AddPicture(Picture.flower).Centred(750, 71, 76, 76);
        _flowerCountLabel = AddNumberLabel(800, 71, 48, Align.Left);
        _coinIcon = Card.AddPicture(Picture.coin).Centred(944, 71, 60, 60).Rect;
        _coinCountLabel = AddNumberLabel(990, 71, 48, Align.Left);
        _dash = Card.AddBox(Color.FromHex("#C9AB7E"), 5).Centred(944, 71, 50, 10).Rect;
    }

    private Label AddNumberLabel(float x, float y, float size, Align align)
    {
        var label = Card.AddLabel("", Theme.StyleText).At(x, y - 35, 165, 70);
        label.FontSize = size;
        label.Weight = FontWeight.Black;
        label.Align = align;
        label.WordWrap = false;
        return label;
    }

    public override void Show(GoldenTileTournamentRankingsItem item)
    {
        _offerRow?.Object.Active = item == OfferPlaceholder;
        if (item == OfferPlaceholder)
        {
            _offerRow ??= Rect.AddRect("Offer").Fill().Add<SpecialBoltsOfferCellview>();
            return;
        }
        ShowPlayer(item.position, item.is_self, item.username, item.avatar, item.user_id, item.crown_level);
        _tileCountLabel.Text = Notation.SpacedNumber(item.score);
        _flowerCountLabel.Text = item.reward_flowers.ToString(CultureInfo.InvariantCulture);
        var pays = item.reward_coins > 0;
        _coinCountLabel.Text = pays ? Notation.SpacedNumber(item.reward_coins) : "";
        _coinIcon.Active = pays;
        _dash.Active = !pays;
    }
}

/// <summary>Row that offers thunderbolts, which turn tiles to gold. Its button opens the shop.</summary>
public sealed class SpecialBoltsOfferCellview : Behaviour
{
    protected override void OnCreated()
    {
        var card = Rect.AddPicture(Picture.card_offer).Fill();
        card.ReceivesInput = true;
        card.AddPicture(Picture.bolts_2).Centred(114, 74, 170, 136).With(static bolts => bolts.KeepsAspectRatio = true);
        card.AddLabel(Text("tournament_bolts_offer"), Theme.StyleText).BalanceLines().AutoFit(32, 48).At(226, 10, 620, 126)
            .With(static label => (label.Color, label.Align) = (Color.White, Align.Left));
        card.AddButton(Theme.Gold, Text("shop_upper"), OpenShop, fontSize: 50).At(884, 14, 256, 114).ExtendTapArea(card);
    }

    private static void OpenShop()
    {
        Places.Leave(E_CurrentGameState.golden_tile_tournament);
        SidebarTopController.Instance!.ShopButton();
    }
}
