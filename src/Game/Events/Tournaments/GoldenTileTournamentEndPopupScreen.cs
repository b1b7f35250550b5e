using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Action of the button in a tournament's result window.</summary>
public enum E_EnOfTournamentProceedMode { JustContinue, CollectFlowers, CollectFlowersAndCoins }

/// <summary>Shows the player's final rank in a tournament, and the reward, which is already credited.</summary>
public sealed class GoldenTileTournamentEndPopupScreen : EventWindow
{
    private const int LastRankWithCoins = 10, LastRankWithFlowers = 65, ParticipantCount = 100;

    private E_EnOfTournamentProceedMode _proceedMode;

    /// <summary>Icons from which the rewards fly to the balance. Null if the player doesn't get this reward.</summary>
    private UIRect? _flowerIcon, _coinsIcon;

    /// <summary>Returns what the button in the window does, depending on the player's final rank.</summary>
    public static E_EnOfTournamentProceedMode GetResultButtonAction(int finalRank) => finalRank switch
    {
        <= LastRankWithCoins or > ParticipantCount => E_EnOfTournamentProceedMode.CollectFlowersAndCoins,
        <= LastRankWithFlowers => E_EnOfTournamentProceedMode.CollectFlowers,
        _ => E_EnOfTournamentProceedMode.JustContinue,
    };

    protected override void BuildWindow(UIRect page)
    {
        var rank = GoldenTileTournament.EndOfTournamentPosition;
        _proceedMode = GetResultButtonAction(rank);
        var hasReward = _proceedMode != E_EnOfTournamentProceedMode.JustContinue;
        var window = page.AddWindow(Text("tournament_over_upper"), 1030, hasReward ? 1470 : 1266);
        window.AddSeasonPanel(GoldenTileTournament.EndedSeason, 640).AddTrophy(rank);
        var messageKey = hasReward ? "golden_tile_tournament_end_popup_message_reward" : "golden_tile_tournament_end_popup_message_no_reward";
        var message = Text(messageKey,
            ("pos_num", Theme.FormatHighlight(rank)),
            ("participants_amount", GoldenTileTournament.RankingList.Count));
        window.AddMessage(message, 704);
        AddRewards(window);
        window.AddResultButton(hasReward, CloseScreen);
        page.AddConfetti();
    }

    private void AddRewards(UIRect window)
    {
        _flowerIcon = null;
        _coinsIcon = null;
        var reward = GoldenTileTournament.EndTournamentReward;
        switch (_proceedMode)
        {
            case E_EnOfTournamentProceedMode.CollectFlowers:
                _flowerIcon = window.AddRewardCard(Picture.flower, reward.Flowers, x: 515, width: 500);
                break;
            case E_EnOfTournamentProceedMode.CollectFlowersAndCoins:
                _flowerIcon = window.AddRewardCard(Picture.flower, reward.Flowers, x: 271, width: 454);
                _coinsIcon = window.AddRewardCard(Picture.coin, reward.Coins, x: 759, width: 454);
                break;
        }
    }

    /// <summary>Shows the reward flying to the balance, even if the player has closed the window with Escape.</summary>
    protected override void OnWindowClosed()
    {
        var canvas = MasterCanvasManager.Instance;
        var reward = GoldenTileTournament.EndTournamentReward;
        if (_flowerIcon is null || canvas is null || GoldenTileTournamentScreen.Instance is not { } screen)
            return;
        canvas.ShowFlyingItems(E_RewardType.flower, reward.Flowers, _flowerIcon, screen.FlowersIcon);
        screen.TriggerFlowersEarnedAnimation();
        if (_coinsIcon is null || reward.Coins == 0)
            return;
        SidebarTopController.Instance?.ShowShopButtonTimed(2);
        canvas.ShowFlyingItems(E_RewardType.coin, reward.Coins, _coinsIcon, canvas.coinsIconRectTransform);
        Inventory.RunDelayedCoinsUpdate();
    }
}
