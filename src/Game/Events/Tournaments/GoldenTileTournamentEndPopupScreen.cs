using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Action of the button in the window with a tournament's result.</summary>
public enum E_EnOfTournamentProceedMode { JustContinue, CollectFlowers, CollectFlowersAndCoins }

/// <summary>Shows the player's final rank in a tournament, and the reward, which is already credited.</summary>
public sealed class GoldenTileTournamentEndPopupScreen : EventWindow
{
    private const int LastWithCoins = 10, LastWithFlowers = 65, Rivals = 100;

    private E_EnOfTournamentProceedMode _proceedMode;
    private UIRect? _flowerIcon, _coinsIcon;

    public static E_EnOfTournamentProceedMode ModeAt(int position) => position switch
    {
        <= LastWithCoins or > Rivals => E_EnOfTournamentProceedMode.CollectFlowersAndCoins,
        <= LastWithFlowers => E_EnOfTournamentProceedMode.CollectFlowers,
        _ => E_EnOfTournamentProceedMode.JustContinue,
    };

    protected override void BuildWindow(UIRect page)
    {
        (_flowerIcon, _coinsIcon) = (null, null);
        _proceedMode = ModeAt(GoldenTileTournament.EndOfTournamentPosition);
        var (pays, reward) = (_proceedMode != E_EnOfTournamentProceedMode.JustContinue, GoldenTileTournament.EndTournamentReward);
        var window = page.AddWindow(Text("tournament_over_upper"), 1030, pays ? 1470 : 1266);
        window.AddSeasonStage(GoldenTileTournament.EndedSeason, 640).AddTrophy(GoldenTileTournament.EndOfTournamentPosition);
        window.AddWords(Text($"golden_tile_tournament_end_popup_message_{(pays ? "reward" : "no_reward")}",
            ("pos_num", Look.Highlighted(GoldenTileTournament.EndOfTournamentPosition)),
            ("participants_amount", GoldenTileTournament.RankingList.Count)), 704);
        if (pays)
        {
            var both = _proceedMode == E_EnOfTournamentProceedMode.CollectFlowersAndCoins;
            _flowerIcon = window.AddRewardCard(Picture.flower, reward.Flowers, both ? 271 : 515, both ? 454 : 500);
            if (both)
                _coinsIcon = window.AddRewardCard(Picture.coin, reward.Coins, 759, 454);
        }
        window.AddPebble(Look.Jade, Text(pays ? "collect_upper" : "continue_upper"), CloseScreen, size: 84)
            .At(205, pays ? 1224 : 1020, 620, 184).Named("Collect");
        page.AddConfetti();
    }

    /// <summary>Shows the reward flying to the balance, even if the player has closed the window with Escape.</summary>
    protected override void Closed()
    {
        var (canvas, reward) = (MasterCanvasManager.Instance, GoldenTileTournament.EndTournamentReward);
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
