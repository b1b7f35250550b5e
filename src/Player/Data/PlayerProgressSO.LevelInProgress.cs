using Morvane.Base;
using Morvane.Rules;

namespace Morvane.Player;

// Saves and restores an unfinished level.
public sealed partial class PlayerProgressSO
{
    public const string CURRENT_LEVEL_STATUS = "CurrentLevelStatus.json";

    /// <summary>The unfinished level that was last loaded from disk.</summary>
    public LevelStructure? JustLoadedLevelStatus { get; set; }

    /// <summary>Called when the dashboard opens. Selects the unfinished level if there is one, otherwise the newest level.</summary>
    public void UpdateCurrentlyPlayingLevel()
    {
        if (LoadCurrentLevelState() is { } saved)
        {
            JustLoadedLevelStatus = saved;
            CurrentlyPlayingLevel = saved.levelIndex;
            // After a restart, the game no longer knows that this level has a time limit. Restore this now, as the level button must show it before the
            // level is resumed.
            if (saved.remainingSeconds > 0 && saved.levelIndex == LastAvailableLevel)
                ResumeTimerChallenge();
            return;
        }
        ClearCurrentLevelStatus();
        CurrentlyPlayingLevel = LastAvailableLevel;
    }

    public void SaveCurrentLevelState(LevelStructure level) => SaveLoadManager.SaveFile(Json.Write(level), CURRENT_LEVEL_STATUS, "");

    /// <summary>Null if no level is saved, or its file is damaged.</summary>
    public LevelStructure? LoadCurrentLevelState()
    {
        if (Json.TryRead<LevelStructure>(SaveLoadManager.LoadFile(CURRENT_LEVEL_STATUS, ""), out var level))
            return level;
        if (SaveLoadManager.FileExists(CURRENT_LEVEL_STATUS, ""))
            Log.Breadcrumb("The saved level is damaged");
        return null;
    }

    /// <summary>Whether the current level can be continued from its saved state. Deletes a saved state that can't be used.</summary>
    public bool CheckIfLevelIsInProgress()
    {
        JustLoadedLevelStatus = LoadCurrentLevelState();
        if (JustLoadedLevelStatus?.IsSavedStateOf(CurrentlyPlayingLevel) == true)
            return true;
        ClearCurrentLevelStatus();
        return false;
    }

    public void ClearCurrentLevelStatus() => SaveLoadManager.DeleteFile(CURRENT_LEVEL_STATUS, "");
}
