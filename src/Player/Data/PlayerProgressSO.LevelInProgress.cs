using Morvane.Base;
using Morvane.Rules;

namespace Morvane.Player;

// The level that was left before its end.
public sealed partial class PlayerProgressSO
{
    public const string CURRENT_LEVEL_STATUS = "CurrentLevelStatus.json";

    /// <summary>The saved level as it was last looked at.</summary>
    public LevelStructure? JustLoadedLevelStatus { get; set; }

    /// <summary>On arrival at the dashboard: a level left before its end comes first.</summary>
    public void UpdateCurrentlyPlayingLevel()
    {
        if (LoadCurrentLevelState() is { } saved)
        {
            JustLoadedLevelStatus = saved;
            CurrentlyPlayingLevel = saved.levelIndex;
            return;
        }
        ClearCurrentLevelStatus();
        CurrentlyPlayingLevel = LastAvailableLevel;
    }

    public void SaveCurrentLevelState(LevelStructure level) => SaveLoadManager.SaveFile(Json.Write(level), CURRENT_LEVEL_STATUS, "");

    /// <summary>None if there is no saved level, or a damaged one.</summary>
    public LevelStructure? LoadCurrentLevelState()
    {
        var text = SaveLoadManager.LoadFile(CURRENT_LEVEL_STATUS, "");
        if (Json.TryRead<LevelStructure>(text, out var level) || text.Length == 0)
            return level;
        Log.Breadcrumb("JSONError: the saved level is damaged");
        return null;
    }

    /// <summary>Whether the level to be played is the saved one. A saved one of no use is forgotten.</summary>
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
