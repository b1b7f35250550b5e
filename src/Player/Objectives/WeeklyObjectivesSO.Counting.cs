using Morvane.Rules;

namespace Morvane.Player;

public sealed partial class WeeklyObjectivesSO
{
    /// <summary>Counts an event on both lists.</summary>
    public void IncreaseObjectiveCounter(E_ObjectiveType objectiveType, int amountToIncrease, bool save)
    {
        if (LogsEnabled)
            Log.Debug($"{objectiveType} {amountToIncrease} {save}");
        if (ObjectiveLadders.Count(AllTimeObjectives, objectiveType, amountToIncrease))
            MustShowAllTimeExclamationMark = true;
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

    /// <summary>Counts a level of a chapter that was won for the first time. The caller asks for the save.</summary>
    public void IncreaseChapterObjectiveCounter(int chapterIndex, int level)
    {
        if (ObjectiveLadders.CountLevel(AllTimeObjectives, chapterIndex, level))
            MustShowAllTimeExclamationMark = true;
    }

    /// <summary>Says how many levels of a chapter are won, without a mark.</summary>
    public void AddChapterObjectiveProgress(int chapterIndex, int progress)
    {
        if (chapterIndex is < 2 or > DataManager.MAX_GAME_CHAPTERS)
            return;
        if (LogsEnabled)
            Log.Debug($"CountingExistingProgress Chapter {chapterIndex} {progress}");
        if (chapterIndex != 2)
            ObjectiveLadders.OfChapter(AllTimeObjectives, chapterIndex).SetProgress(progress);
        else
            for (var i = 0; i < progress; i++)
                IncreaseChapterObjectiveCounter(2, 13 + i);
    }
}
