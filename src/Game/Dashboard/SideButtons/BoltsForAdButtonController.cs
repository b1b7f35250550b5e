using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// Offers a thunder booster for watching an ad. Appears once per new level, during a tournament, if the player has no thunder left.
/// </summary>
public sealed class BoltsForAdButtonController(SidebarMiddleRightController column) : AdRewardButton(column, Picture.thunder, "BoltsForAd")
{
    private const int HoursForBuyers = 3;

    public static int LastLevelWhenBoltsWereClaimed
    {
        get => Preferences.GetInt(nameof(LastLevelWhenBoltsWereClaimed), -1);
        set => Preferences.Set(nameof(LastLevelWhenBoltsWereClaimed), value);
    }

    public static DateTime LastDateWhenBoltsWhereClaimed
    {
        get => LocalTime.LastTime(nameof(LastDateWhenBoltsWhereClaimed));
        set => Preferences.Set(nameof(LastDateWhenBoltsWhereClaimed), LocalTime.Write(value));
    }

    public static bool MoreThan3HoursSinceLastBoltsClaimedCheck =>
        Math.Floor((LocalTime.Now - LastDateWhenBoltsWhereClaimed).TotalHours) >= HoursForBuyers;

    public override void SetButton() => Word.Text = $"+{PlayerInventorySO.BoltsInAThunder}";

    public override bool IsDue(E_CurrentGameState state) => BoltsForAdButtonShouldBeShown();

    public bool BoltsForAdButtonShouldBeShown()
    {
        return LastLevelWhenBoltsWereClaimed == Progress.LastAvailableLevel ? Not("Same level")
            : IAPManager.PlayerHasSpent && !MoreThan3HoursSinceLastBoltsClaimedCheck ? Not("Spender and 3 hours check")
            : !Tournaments.GoldenTileTournamentActive && !Tournaments.ClubTournamentActive ? Not("Tournaments not active")
            : Inventory.GetBoosterAmount(E_BoosterName.thunder) > 0 ? Not("Thunder boosters available")
            : AdsMediatorManager.Instance.IsRewardedAdAvailable || Not("No ad available");

        static bool Not(string why) => No("ShowBoltsButton", why);
    }

    protected override void Reward()
    {
        if (GameManager.CurrentGameState is E_CurrentGameState.dashboard or E_CurrentGameState.game or E_CurrentGameState.game_result_final)
            Column.Object.App.Tasks.Run(C_RewardBolts(), Column.Object);
    }

    private IEnumerator<Wait> C_RewardBolts()
    {
        var bar = SidebarTopController.Instance!;
        APIManager.InventoryAPI.ClaimThunder();
        (LastLevelWhenBoltsWereClaimed, LastDateWhenBoltsWhereClaimed) = (Progress.LastAvailableLevel, LocalTime.Now);
        bar.ShowThunderPanel(true);
        Inventory.AddBoosterToInventory(E_BoosterName.thunder, 1, true, "rewarded_ad");
        MasterCanvasManager.Instance?.ShowFlyingItems(E_RewardType.thunder, PlayerInventorySO.BoltsInAThunder, Object, bar.thunderPanel.Object);
        yield return Wait.Seconds(0.3f);
        ShowButton(false, 0, true, false);
        Column.ButtonControllersDisplayedListChanged();
        yield return Wait.Seconds(0.4f);
        for (var bolt = 0; bolt < PlayerInventorySO.BoltsInAThunder; bolt++)
        {
            bar.ThunderPanelBounceAndAdd();
            yield return Wait.Seconds(0.1f);
        }
        yield return Wait.Seconds(0.6f);
        bar.HideThundersPanel();
    }
}
