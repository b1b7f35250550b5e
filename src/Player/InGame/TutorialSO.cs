using Morvane.Engine;

namespace Morvane.Player;

/// <summary>Which tutorials and first offers the player has seen. Each has a number; only that it was seen is kept.</summary>
public sealed class TutorialSO
{
    // Of places and events.
    public const int ZenEvent = -1, GoldenTileTournament = -2, TournamentRank = -3, ClubTournament = -4, Leaderboard = -5, AskForHelp = -6,
        GiveHelp = -7, DailyGift = -8;

    // Of levels: the number is that of the level.
    public const int RemoveAds = 11, StarterPack = 12, WelcomeGift = 13, RemoveAdsOffer = 19, PiggyBank = 24, Clubs = 51;

    private static readonly int[] _all =
    [
        ZenEvent, GoldenTileTournament, TournamentRank, ClubTournament, Leaderboard, AskForHelp, GiveHelp, DailyGift,
        RemoveAds, StarterPack, WelcomeGift, RemoveAdsOffer, PiggyBank, Clubs,
    ];

    /// <summary>What a player has seen who has come to a level.</summary>
    private static readonly (int Level, int[] Tutorials)[] _seenByLevel =
    [
        (RemoveAds, [RemoveAds]), (StarterPack, [StarterPack]), (WelcomeGift, [WelcomeGift]), (RemoveAdsOffer, [RemoveAdsOffer]), (PiggyBank, [PiggyBank]),
        (51, [Leaderboard, AskForHelp, GiveHelp]), (61, [GoldenTileTournament, TournamentRank, ClubTournament]), (81, [ZenEvent]),
    ];

    private static Preferences Preferences => MorvaneGame.App.Preferences;

    /// <summary>One is about to open at home: no other window may come first.</summary>
    public bool ATutorialWillBeShown;

    /// <summary>The player is being asked how the last level was.</summary>
    public bool LevelFeedbackIsAsked;

    public static bool IsSeen(int tutorialId) => Preferences.Has(SeenMark(tutorialId));

    public static void MarkSeen(int tutorialId) => Preferences.Set(SeenMark(tutorialId), 1);

    /// <summary>A player comes back who has won that level elsewhere.</summary>
    internal static void MarkSeenBy(int level)
    {
        foreach (var tutorial in _seenByLevel.Where(seen => level >= seen.Level).SelectMany(static seen => seen.Tutorials))
            MarkSeen(tutorial);
    }

    /// <summary>All may come again.</summary>
    internal static void ForgetAll()
    {
        foreach (var tutorial in _all)
            Preferences.Delete(SeenMark(tutorial));
    }

    private static string SeenMark(int tutorialId) => $"Tutorial_Level_{tutorialId}_completed";
}
