using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// Offers a thunder booster for watching an ad, if the player has none left during a tournament. The booster can be claimed once per level.
/// </summary>
public sealed class BoltsForAdButtonController(SidebarMiddleRightController column) : AdRewardButton(column, Picture.thunder, "BoltsForAd")
{
    /// <summary>Hours after a claim until players who have spent money can claim bolts again. Other players needn't wait.</summary>
    private const int ClaimIntervalHoursForPayingPlayers = 3;

    // Don't rename these two properties: their names are also the keys of the saved values.
    public static int LastLevelWhenBoltsWereClaimed
    {
        get => Preferences.GetInt(nameof(LastLevelWhenBoltsWereClaimed), -1);
        set => Preferences.Set(nameof(LastLevelWhenBoltsWereClaimed), value);
    }

    public static DateTime LastDateWhenBoltsWhereClaimed
    {
        get => LocalTime.ReadLastTime(nameof(LastDateWhenBoltsWhereClaimed));
        set => Preferences.Set(nameof(LastDateWhenBoltsWhereClaimed), LocalTime.Format(value));
    }

    public static bool MoreThan3HoursSinceLastBoltsClaimedCheck =>
        Math.Floor((LocalTime.Now - LastDateWhenBoltsWhereClaimed).TotalHours) >= ClaimIntervalHoursForPayingPlayers;

    public override void SetButton() => AmountLabel.Text = $"+{PlayerInventorySO.BoltsPerThunder}";

    public override bool ShouldBeShown(E_CurrentGameState state) => BoltsForAdButtonShouldBeShown();

    public bool BoltsForAdButtonShouldBeShown()
    {
        var reasonToHide = FindReasonToHide();
        if (reasonToHide is not null)
            LogReasonToHide("ShowBoltsButton", reasonToHide);
        return reasonToHide is null;
    }

    private static string? FindReasonToHide()
    {
        if (LastLevelWhenBoltsWereClaimed == Progress.LastAvailableLevel)
            return "Same level";
        if (IAPManager.PlayerHasSpent && !MoreThan3HoursSinceLastBoltsClaimedCheck)
            return "Spender and 3 hours check";
        if (!Tournaments.GoldenTileTournamentActive && !Tournaments.ClubTournamentActive)
            return "Tournaments not active";
        if (Inventory.GetBoosterAmount(E_BoosterName.thunder) > 0)
            return "Thunder boosters available";
        if (!AdsMediatorManager.Instance.IsRewardedAdAvailable)
            return "No ad available";
        return null;
    }

    protected override void Reward()
    {
        if (GameManager.CurrentGameState is E_CurrentGameState.dashboard or E_CurrentGameState.game or E_CurrentGameState.game_result_final)
            // This button disappears before the task has ended, so the column owns the task.
            App.Tasks.Run(C_GrantBolts(), Column.Object);
    }

    private IEnumerator<Wait> C_GrantBolts()
    {
        var topBar = SidebarTopController.Instance!;
        APIManager.InventoryAPI.ClaimThunder();
        LastLevelWhenBoltsWereClaimed = Progress.LastAvailableLevel;
        LastDateWhenBoltsWhereClaimed = LocalTime.Now;
        topBar.ShowThunderPanel(true);
        Inventory.AddBoosterToInventory(E_BoosterName.thunder, 1, save: true, "rewarded_ad");
        MasterCanvasManager.Instance?.ShowFlyingItems(E_RewardType.thunder, PlayerInventorySO.BoltsPerThunder, Object, topBar.thunderPanel.Object);
        yield return Wait.Seconds(0.3f);
        ShowButton(false);
        Column.ButtonControllersDisplayedListChanged();
        yield return Wait.Seconds(0.4f);
        for (var bolt = 0; bolt < PlayerInventorySO.BoltsPerThunder; bolt++)
        {
            topBar.ThunderPanelBounceAndAdd();
            yield return Wait.Seconds(0.1f);
        }
        yield return Wait.Seconds(0.6f);
        topBar.HideThundersPanel();
    }
}
