using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Shows the final rank of the player's club in a tournament, and the player's share of the reward, which is already credited.</summary>
public sealed class ClubTournamentEndPopup : EventWindow
{
    private const int LastWithReward = 5;

    private UIRect? _coinsImage;

    protected override void BuildWindow(UIRect page)
    {
        var (place, share) = (ClubTournament.EndOfTournamentPosition, ClubTournament.EndOfTournamentPlayersShare.Coins);
        var pays = place is >= 1 and <= LastWithReward && share > 0;
        var window = page.AddWindow(Text("tournament_over_upper"), 1030, pays ? 1470 : 1266);
        var cup = window.AddSeasonStage(GoldenTileTournament.CurrentSeason, 640).AddTrophy(place);
        if (ClubTournament.RankingsList.Find(static club => club.isSelfClub) is { } own)
            cup.AddEmblem(290).Centred(280, 234).Show(own.club_color, own.club_icon);
        window.AddWords(Text($"club_tournament_end_popup_{(pays ? "reward" : "no_reward")}_message",
            ("club_position", Look.Highlighted(place)),
            ("clubs_amount", ClubTournament.RankingsList.Count),
            ("color_tag_open", Look.HighlightBegins),
            ("color_tag_close", Look.HighlightEnds),
            ("coins_amount", Notation.SpacedNumber(ClubTournament.EndOfTournamentClubReward))), 704);
        _coinsImage = pays ? window.AddRewardCard(Picture.coin, share, 515, 500) : null;
        window.AddPebble(Look.Jade, Text(pays ? "collect_upper" : "continue_upper"), CloseScreen, size: 84)
            .At(205, pays ? 1224 : 1020, 620, 184).Named("Collect");
        page.AddConfetti();
    }

    /// <summary>Shows the coins flying to the balance, even if the player has closed the window with Escape.</summary>
    protected override void Closed()
    {
        if (_coinsImage is null || MasterCanvasManager.Instance is not { } canvas)
            return;
        SidebarTopController.Instance?.ShowShopButtonTimed(2);
        canvas.ShowFlyingItems(E_RewardType.coin, ClubTournament.EndOfTournamentPlayersShare.Coins, _coinsImage, canvas.coinsIconRectTransform);
        Inventory.RunDelayedCoinsUpdate();
    }
}
