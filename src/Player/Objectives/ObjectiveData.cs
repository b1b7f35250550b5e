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
}
