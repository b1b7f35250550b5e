using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Shows the final rank of the player's club in a tournament, and the player's share of the reward, which is already credited.</summary>
public sealed class ClubTournamentEndPopup : EventWindow
{
    private const int LastRewardedRank = 5;

    /// <summary>Icon from which the coins fly to the balance. Null if the player gets no reward.</summary>
    private UIRect? _coinsImage;

    protected override void BuildWindow(UIRect page)
    {
        var rank = ClubTournament.EndOfTournamentPosition;
        var share = ClubTournament.EndOfTournamentPlayersShare.Coins;
        var hasReward = rank is >= 1 and <= LastRewardedRank && share > 0;
        var window = page.AddWindow(Text("tournament_over_upper"), 1030, hasReward ? 1470 : 1266);
        var trophy = window.AddSeasonPanel(ClubTournament.EndOfTournamentSeason, 640).AddTrophy(rank);
        var ownClub = ClubTournament.RankingsList.Find(static club => club.isSelfClub);
        if (ownClub is not null)
            trophy.AddEmblem(290).Centred(280, 234).Show(ownClub.club_color, ownClub.club_icon);

        var messageKey = hasReward ? "club_tournament_end_popup_reward_message" : "club_tournament_end_popup_no_reward_message";
        var message = Text(messageKey,
            ("club_position", Theme.FormatHighlight(rank)),
            ("clubs_amount", ClubTournament.RankingsList.Count),
            ("color_tag_open", Theme.HighlightStartTag),
            ("color_tag_close", Theme.HighlightEndTag),
            ("coins_amount", Notation.SpacedNumber(ClubTournament.EndOfTournamentClubReward)));
        window.AddMessage(message, 704);
        _coinsImage = hasReward ? window.AddRewardCard(Picture.coin, share, 515, 500) : null;
        window.AddResultButton(hasReward, CloseScreen);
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
