namespace Morvane.Rules;

/// <summary>
/// Counts the player's actions for the all-time objectives. Most of them are ladders: when the player has reached a goal, the next one is higher.
/// </summary>
public static class ObjectiveLadders
{
    /// <summary>
    /// Newest type of objective in older versions of the game. Their files don't store the newest type, so this is the default value.
    /// </summary>
    public const E_ObjectiveType NewestOfOldLists = E_ObjectiveType.secure_your_account;

    /// <summary>
    /// Adds the objectives that are new in this version of the game. A type that is missing in the list isn't necessarily new: the server leaves out
    /// objectives that are finished and claimed. So the newest known type is stored with the list.
    /// </summary>
    /// <param name="newest">Newest type of objective that was ever added to the list. Updated by this method.</param>
    /// <returns>True if this version of the game has new types of objectives.</returns>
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

    /// <summary>Counts an action towards the current goal of an objective. If the goal is reached, adds the next one to the list.</summary>
    /// <returns>Whether a goal was reached.</returns>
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
            // All goals were reached before, but this version of the game has added another one.
            grown.Add(amount);
            all.Add(grown);
        }
        return false;
    }

    /// <summary>Counts the first win of a level towards the objective of its chapter.</summary>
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

    /// <summary>Returns the objective to win all levels of a chapter. Adds the objective to the list if it is missing.</summary>
    public static ObjectiveData OfChapter(List<ObjectiveData> all, int chapter)
    {
        if (all.Find(entry => entry.objectiveType == E_ObjectiveType.complete_country && entry.part + 1 == chapter) is not { } entry)
            all.Add(entry = ObjectivesLocalDatabase.ForChapter(chapter));
        return entry;
    }
}
