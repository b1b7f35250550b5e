namespace Morvane.Game;

/// <summary>Screen on which a level button is used.</summary>
public enum E_LevelButtonLocation { Dashboard, ResultScreen, DailyChallengeResultScreen, ZenEventScreen, GoldenTournamentIntroPopup, ClubTournamentIntroPopup }

/// <summary>Style of a level button. The button has a frame on the dashboard, where it is in front of grass.</summary>
public sealed record LevelButtonStyle(Tone Tone, Picture Framed)
{
    /// <summary>Styles of the test groups B to E, followed by the style for all other players.</summary>
    public static readonly LevelButtonStyle[] All =
    [
        new(Look.Gold, Picture.button_play_gold),
        new(Look.Blue, Picture.button_play_blue),
        new(Look.Coral, Picture.button_play_coral),
        new(Look.Violet, Picture.button_play_violet),
        new(Look.Jade, Picture.button_play),
    ];

    public static LevelButtonStyle Of(string group) => All[group switch { "B" => 0, "C" => 1, "D" => 2, "E" => 3, _ => 4 }];

    public Picture On(E_LevelButtonLocation location) => location == E_LevelButtonLocation.Dashboard ? Framed : Tone.Pebble;
}
