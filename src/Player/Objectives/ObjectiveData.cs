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

    /// <summary>The newest type of objective that was already added for this player.</summary>
    public E_ObjectiveType newestKind = ObjectiveTracker.DefaultNewestType;

    /// <inheritdoc cref="PlayerInventory.isGuess"/>
    public bool isGuess;
}
