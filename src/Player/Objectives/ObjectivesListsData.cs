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

    /// <summary>
    /// Newest objective type that was added to <see cref="allTimeObjectives"/>. An update of the game may bring newer types, which are then added.
    /// </summary>
    public E_ObjectiveType newestKind = ObjectiveTracker.NewestTypeIfNotStored;

    /// <summary>
    /// True if these objectives are only a guess, because their file was lost or the account was just recovered. The server's objectives should replace
    /// them, even if the game is restarted before the server responds.
    /// </summary>
    public bool isGuess;
}
