using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Shows the final rank of the player's club in a tournament, and the player's share of the reward, which is already credited.</summary>
public sealed class ClubTournamentEndPopup : EventWindow
{
    private const int LastRewardedRank = 5;

    private UIRect? _coinsImage;

    protected override void BuildWindow(UIRect page)
    {
        var rank = ClubTournament.EndOfTournamentPosition;
        var share = ClubTournament.EndOfTournamentPlayersShare.Coins;
        var hasReward = rank is >= 1 and <= LastRewardedRank && share > 0;
        var window = page.AddWindow(Text("tournament_over_upper"), 1030, hasReward ? 1470 : 1266);
        var cup = window.AddSeasonPanel(GoldenTileTournament.CurrentSeason, 640).AddTrophy(rank);
        if (ClubTournament.RankingsList.Find(static club => club.isSelfClub) is { } own)
            cup.AddEmblem(290).Centred(280, 234).Show(own.club_color, own.club_icon);
        window.AddMessage(Text($"club_tournament_end_popup_{(hasReward ? "reward" : "no_reward")}_message",
            ("club_position", Theme.FormatHighlight(rank)),
            ("clubs_amount", ClubTournament.RankingsList.Count),
            ("color_tag_open", Theme.HighlightStartTag),
            ("color_tag_close", Theme.HighlightEndTag),
            ("coins_amount", Notation.SpacedNumber(ClubTournament.EndOfTournamentClubReward))), 704);
        _coinsImage = hasReward ? window.AddRewardCard(Picture.coin, share, 515, 500) : null;
        window.AddButton(Theme.Jade, Text(hasReward ? "collect_upper" : "continue_upper"), CloseScreen, fontSize: 84)
            .At(205, hasReward ? 1224 : 1020, 620, 184).Named("Collect");
        page.AddConfetti();
    }

    /// <summary>Shows the coins flying to the balance, even if the player has closed the window with Escape.</summary>
    protected override void OnWindowClosed()
    {
        if (_coinsImage is null || MasterCanvasManager.Instance is not { } canvas)
            return;
        SidebarTopController.Instance?.ShowShopButtonTimed(2);
        canvas.ShowFlyingItems(E_RewardType.coin, ClubTournament.EndOfTournamentPlayersShare.Coins, _coinsImage, canvas.coinsIconRectTransform);
        Inventory.RunDelayedCoinsUpdate();
    }
}
