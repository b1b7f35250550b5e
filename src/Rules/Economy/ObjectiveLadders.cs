namespace Morvane.Rules;

/// <summary>Counts what a player does on his objectives for all time.</summary>
public static class ObjectiveLadders
{
    /// <summary>The newest kind of the lists that were written before they said which one they know.</summary>
    public const E_ObjectiveType NewestOfOldLists = E_ObjectiveType.secure_your_account;

    /// <summary>Begins the ladders that have come with a new version. Finished ones leave the list, so it can't tell by itself which are new.</summary>
    /// <param name="newest">The newest kind that the list knows.</param>
    /// <returns>Whether there was any.</returns>
    public static bool BeginNew(List<ObjectiveData> all, ref E_ObjectiveType newest)
    {
        var known = newest;
        if (known >= ObjectivesLocalDatabase.Newest)
            return false;
        all.AddRange(ObjectivesLocalDatabase.Beginnings.Where(first =>
            first.objectiveType > known && !all.Exists(entry => entry.objectiveType == first.objectiveType)));
        newest = ObjectivesLocalDatabase.Newest;
        return true;
    }

    /// <returns>Whether that reached a goal.</returns>
    public static bool Count(List<ObjectiveData> all, E_ObjectiveType type, int amount)
    {
        var open = all.Find(entry => entry.objectiveType == type && entry.progress < entry.goal);
        if (open is not null)
        {
            open.Add(amount);
            if (open.completed && ObjectivesLocalDatabase.GetObjective(type, open.part + 1) is { } next)
                all.Add(next);
            return open.completed;
        }
        if (all.FindAll(entry => entry.objectiveType == type) is { Count: > 0 } done
            && ObjectivesLocalDatabase.GetObjective(type, done.Max(entry => entry.part) + 1) is { } grown)
        {
            // The ladder has grown since its last part was reached.
            grown.Add(amount);
            all.Add(grown);
        }
        return false;
    }

    /// <summary>Counts a level that was won for the first time for its chapter.</summary>
    /// <inheritdoc cref="Count"/>
    public static bool CountLevel(List<ObjectiveData> all, int chapter, int level)
    {
        if (chapter is < 2 or > LevelNumbering.LastBuiltChapter)
            return false;
        var entry = OfChapter(all, chapter);
        if (chapter != 2)
            entry.Add(1);
        else if (!entry.completedLevels.Contains(level))
        {
            entry.completedLevels.Add(level);
            entry.SetProgress(entry.completedLevels.Count);
        }
        if (entry.completed && chapter < LevelNumbering.LastBuiltChapter)
            OfChapter(all, chapter + 1);
        return entry.completed;
    }

    /// <summary>The objective of a chapter, which is new on the list if nobody has asked for it yet.</summary>
    public static ObjectiveData OfChapter(List<ObjectiveData> all, int chapter)
    {
        if (all.Find(entry => entry.objectiveType == E_ObjectiveType.complete_country && entry.part + 1 == chapter) is not { } entry)
            all.Add(entry = ObjectivesLocalDatabase.ForChapter(chapter));
        return entry;
    }
}
