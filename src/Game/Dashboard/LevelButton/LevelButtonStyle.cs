namespace Morvane.Game;

/// <summary>Screen on which a level button is used.</summary>
public enum E_LevelButtonLocation { Dashboard, ResultScreen, DailyChallengeResultScreen, ZenEventScreen, GoldenTournamentIntroPopup, ClubTournamentIntroPopup }

/// <summary>Style of a level button. On the dashboard, the button has a frame to stand out from the grass.</summary>
public sealed record LevelButtonStyle(ThemeColor ButtonColor, Picture DashboardPicture)
{
    /// <summary>Styles of the test groups B to E, followed by the style for all other players.</summary>
    public static readonly LevelButtonStyle[] All =
    [
        new(Theme.Gold, Picture.button_play_gold),
        new(Theme.Blue, Picture.button_play_blue),
        new(Theme.Coral, Picture.button_play_coral),
        new(Theme.Violet, Picture.button_play_violet),
        new(Theme.Jade, Picture.button_play),
    ];

    public static LevelButtonStyle ForTestGroup(string group) => All[group switch { "B" => 0, "C" => 1, "D" => 2, "E" => 3, _ => 4 }];

    public Picture GetPicture(E_LevelButtonLocation location) => location == E_LevelButtonLocation.Dashboard ? DashboardPicture : ButtonColor.ButtonPicture;
}
