namespace Morvane.Rules;

/// <summary>
/// Counts the player's actions towards the all-time objectives. Many objectives have several goals. When the player reaches one, the next one
/// follows.
/// </summary>
public static class ObjectiveTracker
{
    /// <summary>Newest type of objective that is assumed for lists from old versions of the game, which didn't store the newest type.</summary>
    public const E_ObjectiveType NewestTypeIfNotStored = E_ObjectiveType.secure_your_account;

    /// <summary>
    /// Adds the objectives that are new in this version of the game. A type that is missing from the list isn't necessarily new: the server leaves
    /// out objectives whose rewards were all claimed. So the newest known type is stored with the list.
    /// </summary>
    /// <param name="newestType">Newest type of objective that was ever added to the list. Updated by this method.</param>
    /// <returns>True if this version of the game has new types of objectives.</returns>
    public static bool AddNewObjectives(List<ObjectiveData> objectives, ref E_ObjectiveType newestType)
    {
        var known = newestType;
        if (known >= ObjectivesLocalDatabase.NewestType)
            return false;
        objectives.AddRange(ObjectivesLocalDatabase.FirstObjectives.Where(first =>
            first.objectiveType > known && !objectives.Exists(entry => entry.objectiveType == first.objectiveType)));
        newestType = ObjectivesLocalDatabase.NewestType;
        return true;
    }

    /// <summary>Counts an action towards the current goal of an objective. If the goal is reached, adds the next one to the list.</summary>
    /// <returns>True if the action has reached a goal that was already in the list. Goals that this call adds don't count.</returns>
    public static bool AddProgress(List<ObjectiveData> objectives, E_ObjectiveType type, int amount)
    {
        var objectivesOfType = objectives.FindAll(entry => entry.objectiveType == type);
        if (objectivesOfType.Count == 0)
            return false;

        var current = objectivesOfType.Find(entry => entry.progress < entry.goal);
        if (current is null)
        {
            // All goals in the list were reached, but this version of the game may have more. Add only the next one, even if the action already reaches
            // it.
            var lastPart = objectivesOfType.Max(entry => entry.part);
            AddNextGoal(objectives, type, lastPart)?.AddProgress(amount);
            return false;
        }
        current.AddProgress(amount);
        if (current.completed)
            AddNextGoal(objectives, type, current.part);
        return current.completed;
    }

    /// <summary>Adds the goal after the given one to the list. Returns null if that was the last one.</summary>
    private static ObjectiveData? AddNextGoal(List<ObjectiveData> objectives, E_ObjectiveType type, int part)
    {
        var next = ObjectivesLocalDatabase.GetObjective(type, part + 1);
        if (next is not null)
            objectives.Add(next);
        return next;
    }

    /// <summary>Counts the first win of a level towards the objective of its chapter.</summary>
    /// <returns>True if the objective is completed, whether by this win or by an earlier one.</returns>
    public static bool AddLevelWin(List<ObjectiveData> objectives, int chapter, int level)
    {
        if (chapter is < 2 or > LevelNumbering.LastChapterWithOwnBoards)
            return false;
        var entry = GetOrAddChapterObjective(objectives, chapter);
        // Only the saved objective of chapter 2 lists its levels. All others just have a count.
        if (chapter != 2)
            entry.AddProgress(1);
        else if (!entry.completedLevels.Contains(level))
        {
            entry.completedLevels.Add(level);
            entry.SetProgress(entry.completedLevels.Count);
        }
        if (entry.completed && chapter < LevelNumbering.LastChapterWithOwnBoards)
            GetOrAddChapterObjective(objectives, chapter + 1);
        return entry.completed;
    }

    /// <summary>Returns the objective to win all levels of a chapter. Adds the objective to the list if it is missing.</summary>
    public static ObjectiveData GetOrAddChapterObjective(List<ObjectiveData> objectives, int chapter)
    {
        var objective = objectives.Find(entry => entry.objectiveType == E_ObjectiveType.complete_country && entry.part + 1 == chapter);
        if (objective is null)
        {
            objective = ObjectivesLocalDatabase.CreateChapterObjective(chapter);
            objectives.Add(objective);
        }
        return objective;
    }
}
