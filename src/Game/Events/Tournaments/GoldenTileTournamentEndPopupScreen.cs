using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Action of the button in a tournament's result window.</summary>
public enum E_EnOfTournamentProceedMode { JustContinue, CollectFlowers, CollectFlowersAndCoins }

/// <summary>Shows the player's final rank in a tournament, and the reward, which is already credited.</summary>
public sealed class GoldenTileTournamentEndPopupScreen : EventWindow
{
    private const int LastRankWithCoins = 10, LastRankWithFlowers = 65, ParticipantCount = 100;

    private E_EnOfTournamentProceedMode _proceedMode;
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
        _flowerIcon = null;
        _coinsIcon = null;
        _proceedMode = GetResultButtonAction(GoldenTileTournament.EndOfTournamentPosition);
        var hasReward = _proceedMode != E_EnOfTournamentProceedMode.JustContinue;
        var reward = GoldenTileTournament.EndTournamentReward;
        var window = page.AddWindow(Text("tournament_over_upper"), 1030, hasReward ? 1470 : 1266);
        window.AddSeasonPanel(GoldenTileTournament.EndedSeason, 640).AddTrophy(GoldenTileTournament.EndOfTournamentPosition);
        window.AddMessage(Text($"golden_tile_tournament_end_popup_message_{(hasReward ? "reward" : "no_reward")}",
            ("pos_num", Theme.FormatHighlight(GoldenTileTournament.EndOfTournamentPosition)),
            ("participants_amount", GoldenTileTournament.RankingList.Count)), 704);
        if (hasReward)
        {
            var both = _proceedMode == E_EnOfTournamentProceedMode.CollectFlowersAndCoins;
            _flowerIcon = window.AddRewardCard(Picture.flower, reward.Flowers, both ? 271 : 515, both ? 454 : 500);
            if (both)
                _coinsIcon = window.AddRewardCard(Picture.coin, reward.Coins, 759, 454);
        }
        window.AddButton(Theme.Jade, Text(hasReward ? "collect_upper" : "continue_upper"), CloseScreen, fontSize: 84)
            .At(205, hasReward ? 1224 : 1020, 620, 184).Named("Collect");
        page.AddConfetti();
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
