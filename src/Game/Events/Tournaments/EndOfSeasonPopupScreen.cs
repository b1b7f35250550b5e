namespace Morvane.Game;

/// <summary>
/// Window with the crown that the player has won in a season. The crown flies to the portrait, and then the player's profile opens.
/// </summary>
public sealed class EndOfSeasonPopupScreen : EventWindow
{
    /// <summary>Seconds that the crown takes to fly from the window to the portrait.</summary>
    private const float CrownFlightDuration = 1.8f;

    private Image _crown = null!;

    protected override void BuildWindow(UIRect page)
    {
        var season = GoldenTileTournament.EndedSeason;
        var seasonName = Theme.FormatHighlight(Text($"{season}_capital"));
        var window = page.AddWindow(Text("season_over_upper"), 1030, 1440);
        _crown = window.AddCrownPanel(season, GoldenTileTournament.EndOfTournamentEarnedCrown, 796);
        window.AddMessage(Text("end_of_season_message", ("season_name", seasonName)), 876);
        window.AddButton(Theme.Jade, Text("claim_upper"), ClaimButton, fontSize: 84).At(205, 1192, 620, 184);
        // The player has seen this window now, so the dashboard needn't open it again.
        GoldenTileTournament.TriggerEndOfSeasonOnDashboard = false;
    }

    private void ClaimButton()
    {
        ButtonLock.HoldFor(CrownFlightDuration, "crown");
        SidebarsManager.Instance!.TriggerCrownToProfileAnimation(_crown);
        CloseScreen();
        App.Tasks.RunDelayed(CrownFlightDuration, OpenProfile, Object);
    }

    private static void OpenProfile()
    {
        if (!ScreensManager.Instance!.Exists(E_ScreenName.PlayerProfile))
            return;
        Profile.shouldTriggerSeasonEndCrownEarnedAnimation = true;
        Profiles.OpenSelfPlayerProfile();
    }
}
