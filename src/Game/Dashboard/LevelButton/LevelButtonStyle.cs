namespace Morvane.Game;

/// <summary>Screen on which a level button is used.</summary>
public enum E_LevelButtonLocation { Dashboard, ResultScreen, DailyChallengeResultScreen, ZenEventScreen, GoldenTournamentIntroPopup, ClubTournamentIntroPopup }

/// <summary>Style of a level button. On the dashboard, the button has a frame to stand out from the grass.</summary>
/// <param name="ButtonColor">Colour of the button, also on other screens.</param>
public sealed record LevelButtonStyle(ThemeColor ButtonColor, Picture DashboardPicture)
{
    /// <summary>Returns the style for a group of the A/B test of the button's colour.</summary>
    public static LevelButtonStyle ForTestGroup(string group) => group switch
    {
        "B" => new(Theme.Gold, Picture.button_play_gold),
        "C" => new(Theme.Blue, Picture.button_play_blue),
        "D" => new(Theme.Coral, Picture.button_play_coral),
        "E" => new(Theme.Violet, Picture.button_play_violet),
        _ => new(Theme.Jade, Picture.button_play),
    };

    public Picture GetPicture(E_LevelButtonLocation location) => location == E_LevelButtonLocation.Dashboard ? DashboardPicture : ButtonColor.ButtonPicture;
}
