using Morvane.Rules;

namespace Morvane.Player;

/// <summary>Saved state of all objectives.</summary>
public sealed class ObjectivesListsData
{
    public List<ObjectiveData> allTimeObjectives = [];
    public List<ObjectiveData> weeklyObjectivesData = [];
    public string currentWeekEndTime = "";
    public bool mustShowAllTimeExclamationMark;
    public bool mustShowWeeklyExclamationMark;
    public int currentWeekIndex;

    /// <summary>The newest type of objective that the game has added for this player.</summary>
    public E_ObjectiveType newestKind = ObjectiveTracker.DefaultNewestType;

    /// <summary>
    /// True if the server's objectives should replace these, because the file was lost or the account was just recovered. Saved, as the game may be
    /// closed before the server responds.
    /// </summary>
    public bool isGuess;
}
