using Morvane.Engine;

namespace Morvane.Player;

/// <summary>Remembers which tutorials and introductory offers the player has seen. Each of them has a number.</summary>
public sealed class TutorialSO
{
    // Ids of the tutorials for screens and events. They are negative, so that they differ from the ids below.
    public const int ZenEvent = -1, GoldenTileTournament = -2, TournamentRank = -3, ClubTournament = -4;
    public const int Leaderboard = -5, AskForHelp = -6, GiveHelp = -7, DailyGift = -8;

    // Ids of the tutorials and offers that appear when the player reaches a certain level. Each id is the number of that level.
    public const int RemoveAds = 11, StarterPack = 12, WelcomeGift = 13, RemoveAdsOffer = 19, PiggyBank = 24, Clubs = 51;

    /// <summary>Beginning of the keys under which seen tutorials are saved.</summary>
    private const string SeenKeyPrefix = "Tutorial_Level_";

    /// <summary>Ids of the tutorials that players have certainly seen if they have won the given level.</summary>
    private static readonly (int Level, int[] Tutorials)[] _tutorialsByLevel =
    [
        (RemoveAds, [RemoveAds]),
        (StarterPack, [StarterPack]),
        (WelcomeGift, [WelcomeGift]),
        (RemoveAdsOffer, [RemoveAdsOffer]),
        (PiggyBank, [PiggyBank]),
        (51, [Leaderboard, AskForHelp, GiveHelp]),
        (61, [GoldenTileTournament, TournamentRank, ClubTournament]),
        (81, [ZenEvent]),
    ];

    private static Preferences Preferences => MorvaneGame.App.Preferences;

    /// <summary>True if a tutorial is about to open on the dashboard. Other windows have to wait.</summary>
    public bool ATutorialWillBeShown;

    /// <summary>True while the player is asked for feedback on the last level.</summary>
    public bool IsLevelFeedbackRequested;

    public static bool IsSeen(int tutorialId) => Preferences.HasKey(GetSeenKey(tutorialId));

    public static void MarkSeen(int tutorialId) => Preferences.Set(GetSeenKey(tutorialId), 1);

    /// <summary>Marks all tutorials up to a level as seen. Called if the player has won this level on another computer.</summary>
    internal static void MarkSeenUpToLevel(int level)
    {
        foreach (var tutorial in _tutorialsByLevel.Where(seen => level >= seen.Level).SelectMany(static seen => seen.Tutorials))
            MarkSeen(tutorial);
    }

    /// <summary>Makes all tutorials appear again.</summary>
    internal static void ResetAll()
    {
        var seenKeys = Preferences.Keys.Where(static key => key.StartsWith(SeenKeyPrefix, StringComparison.Ordinal));
        foreach (var key in seenKeys.ToList())
            Preferences.Delete(key);
    }

    private static string GetSeenKey(int tutorialId) => $"{SeenKeyPrefix}{tutorialId}_completed";
}
