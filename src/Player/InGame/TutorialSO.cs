using Morvane.Engine;

namespace Morvane.Player;

/// <summary>Which tutorials and first offers the player has seen. Each has a number; only that it was seen is kept.</summary>
public sealed class TutorialSO
{
    public const int GoldenTileTournament = -2, TournamentRank = -3, ClubTournament = -4, Leaderboard = -5;

    private static Preferences Preferences => MorvaneGame.App.Preferences;

    public static bool IsSeen(int tutorialId) => Preferences.Has(SeenMark(tutorialId));

    public static void MarkSeen(int tutorialId) => Preferences.Set(SeenMark(tutorialId), 1);

    /// <summary>A level is about to begin: whether a tutorial comes first. There is none yet.</summary>
    public bool TryTriggerTutorialOnStart(int level) => false;

    /// <summary>The results of that level have been shown: whether a tutorial follows. There is none yet.</summary>
    public bool TryTriggerTutorialOnResultFinal(int level) => false;

    private static string SeenMark(int tutorialId) => $"Tutorial_Level_{tutorialId}_completed";
}
