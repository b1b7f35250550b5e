namespace Morvane.Game;

/// <summary>Parts of the top and the bottom bar. Each <see cref="PlaceRow"/> selects those that its place shows.</summary>
[Flags]
public enum BarParts
{
    None = 0,

    // Top bar
    SettingsButton = 1 << 0,
    ChaptersButton = 1 << 1,
    BackButton = 1 << 2,

    /// <summary>Opens the settings like <see cref="SettingsButton"/>, but is beside the back button.</summary>
    LevelSettingsButton = 1 << 3,
    ObjectivesButton = 1 << 4,
    OfferButton = 1 << 5,
    Coins = 1 << 6,
    ZenSilver = 1 << 7,

    // Bottom bar
    ProfileButton = 1 << 8,
    ClubButton = 1 << 9,
    LeaderboardsButton = 1 << 10,

    /// <summary>Takes the place of the club button.</summary>
    FeedbackQuestion = 1 << 11,

    BottomBar = ProfileButton | ClubButton | LeaderboardsButton | FeedbackQuestion,
}
