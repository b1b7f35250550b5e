using Morvane.Rules;

namespace Morvane.Player;

/// <summary>All that the objectives keep.</summary>
public sealed class ObjectivesListsData
{
    public List<ObjectiveData> allTimeObjectives = [];
    public List<ObjectiveData> weeklyObjectivesData = [];
    public string currentWeekEndTime = "";
    public bool mustShowAllTimeExclamationMark;
    public bool mustShowWeeklyExclamationMark;
    public int currentWeekIndex;

    /// <summary>The newest kind that has been begun for this player.</summary>
    public E_ObjectiveType newestKind = ObjectiveLadders.NewestOfOldLists;

    /// <inheritdoc cref="PlayerInventory.isGuess"/>
    public bool isGuess;
}
