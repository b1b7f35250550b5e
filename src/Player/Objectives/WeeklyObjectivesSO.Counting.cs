using Morvane.Rules;

namespace Morvane.Player;

public sealed partial class WeeklyObjectivesSO
{
    /// <summary>Increases the progress of the all-time and the weekly objectives of this type.</summary>
    public void IncreaseObjectiveCounter(E_ObjectiveType objectiveType, int amountToIncrease, bool save)
    {
        if (LogsEnabled)
            Log.Debug($"{objectiveType} {amountToIncrease} {save}");
        if (ObjectiveTracker.AddProgress(AllTimeObjectives, objectiveType, amountToIncrease))
            MustShowAllTimeExclamationMark = true;
        IncreaseWeeklyObjective(objectiveType, amountToIncrease);
        if (save)
            RequestSave();
    }

    private void IncreaseWeeklyObjective(E_ObjectiveType type, int amount)
    {
        var objective = WeeklyObjectives.Find(entry => entry.objectiveType == type && entry.progress < entry.goal && entry.week == CurrentWeekIndex);
        if (objective is null)
            return;
        objective.progress += amount;
        // Only show the exclamation mark here. The reward can't be claimed until the server confirms that the objective is completed.
        if (objective.progress >= objective.goal)
            MustShowWeeklyExclamationMark = true;
    }

    /// <summary>Counts a newly won level towards the objective of its chapter. The caller has to request the save.</summary>
    public void IncreaseChapterObjectiveCounter(int chapterIndex, int level)
    {
        if (ObjectiveTracker.AddLevelWin(AllTimeObjectives, chapterIndex, level))
            MustShowAllTimeExclamationMark = true;
    }

    /// <summary>
    /// Restores the progress of a chapter's objective from the number of won levels. The objective of chapter 2 also stores which levels are won, so its
    /// levels are counted one by one, like new wins. For all other chapters, no exclamation mark appears.
    /// </summary>
    public void AddChapterObjectiveProgress(int chapterIndex, int progress)
    {
        if (chapterIndex is < 2 or > DataManager.MAX_GAME_CHAPTERS)
            return;
        if (LogsEnabled)
            Log.Debug($"CountingExistingProgress Chapter {chapterIndex} {progress}");
        if (chapterIndex != 2)
        {
            ObjectiveTracker.GetOrAddChapterObjective(AllTimeObjectives, chapterIndex).SetProgress(progress);
            return;
        }
        var firstLevel = LevelNumbering.GetInitialChapterLevel(2);
        for (var i = 0; i < progress; i++)
            IncreaseChapterObjectiveCounter(2, firstLevel + i);
    }
}
