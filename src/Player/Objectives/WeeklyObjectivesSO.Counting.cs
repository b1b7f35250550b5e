using Morvane.Rules;

namespace Morvane.Player;

public sealed partial class WeeklyObjectivesSO
{
    private const int LastChapter = DataManager.MAX_GAME_CHAPTERS;

    /// <summary>Counts an event on both lists.</summary>
    public void IncreaseObjectiveCounter(E_ObjectiveType objectiveType, int amountToIncrease, bool save)
    {
        if (LogsEnabled)
            Log.Debug($"[WeeklyObjectivesSO][IncreaseObjectiveCounter] {objectiveType} {amountToIncrease} {save}");
        CountForAllTime(objectiveType, amountToIncrease);
        var weekly = WeeklyObjectives.Find(entry =>
            entry.objectiveType == objectiveType && entry.progress < entry.goal && entry.week == CurrentWeekIndex);
        if (weekly is not null)
        {
            // It can be claimed when the server agrees; the mark shows at once.
            weekly.progress += amountToIncrease;
            if (weekly.progress >= weekly.goal)
                MustShowWeeklyExclamationMark = true;
        }
        if (save)
            AskForSave();
    }

    private void CountForAllTime(E_ObjectiveType type, int amount)
    {
        var all = _objectivesLists.allTimeObjectives;
        var open = all.Find(entry => entry.objectiveType == type && entry.progress < entry.goal);
        if (open is not null)
        {
            Add(open, amount);
            if (!open.completed)
                return;
            MustShowAllTimeExclamationMark = true;
            if (ObjectivesLocalDatabase.GetObjective(type, open.part + 1) is { } next)
                all.Add(next);
        }
        else if (all.FindAll(entry => entry.objectiveType == type) is { Count: > 0 } done
            && ObjectivesLocalDatabase.GetObjective(type, done.Max(entry => entry.part) + 1) is { } next)
        {
            // The ladder has grown since its last part was reached.
            Add(next, amount);
            all.Add(next);
        }
    }

    private static void Add(ObjectiveData objective, int amount) => SetProgress(objective, objective.progress + amount);

    private static void SetProgress(ObjectiveData objective, int progress)
    {
        objective.progress = progress;
        objective.completed = progress >= objective.goal;
    }

    /// <summary>Counts a level of a chapter that was won for the first time. The caller asks for the save.</summary>
    public void IncreaseChapterObjectiveCounter(int chapterIndex, int level)
    {
        if (chapterIndex is < 2 or > LastChapter)
            return;
        var (entry, isNew) = ChapterObjective(chapterIndex);
        if (chapterIndex != 2)
            Add(entry, 1);
        else if (!entry.completedLevels.Contains(level))
        {
            entry.completedLevels.Add(level);
            SetProgress(entry, entry.completedLevels.Count);
        }
        if (isNew && LogsEnabled)
            Log.Debug($"[WeeklyObjectivesSO][IncreaseChapterObjectiveCounter] New objective {entry.progress} {entry.completed}");
        if (entry.completed)
            MustShowAllTimeExclamationMark = true;
    }

    /// <summary>Says how many levels of a chapter are won, without a mark.</summary>
    public void AddChapterObjectiveProgress(int chapterIndex, int progress)
    {
        if (chapterIndex is < 2 or > LastChapter)
            return;
        if (LogsEnabled)
            Log.Debug($"[WeeklyObjectivesSO][AddChapterObjectiveProgress] CountingExistingProgress Chapter {chapterIndex} {progress}");
        if (chapterIndex != 2)
            SetProgress(ChapterObjective(chapterIndex).Entry, progress);
        else
            for (var i = 0; i < progress; i++)
                IncreaseChapterObjectiveCounter(2, 13 + i);
    }

    private (ObjectiveData Entry, bool IsNew) ChapterObjective(int chapter)
    {
        var all = _objectivesLists.allTimeObjectives;
        if (all.Find(entry => entry.objectiveType == E_ObjectiveType.complete_country && entry.part + 1 == chapter) is { } known)
            return (known, false);
        all.Add(ObjectivesLocalDatabase.ForChapter(chapter));
        return (all[^1], true);
    }
}
