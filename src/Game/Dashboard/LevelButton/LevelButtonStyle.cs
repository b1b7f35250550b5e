namespace Morvane.Game;

/// <summary>Where a level button stands.</summary>
public enum E_LevelButtonLocation { Dashboard, ResultScreen, DailyChallengeResultScreen, ZenEventScreen, GoldenTournamentIntroPopup, ClubTournamentIntroPopup }

/// <summary>The material of a level button: with a frame on the grass of the dashboard, plain everywhere else.</summary>
public sealed record LevelButtonStyle(Tone Tone, Picture Framed)
{
    /// <summary>One for each group of players that tries a colour; the last is for all others.</summary>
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
