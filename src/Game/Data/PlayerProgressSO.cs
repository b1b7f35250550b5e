using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>How far the player has come: every level won, the one to be played, and the last one that may be played.</summary>
public sealed partial class PlayerProgressSO
{
    public List<ChapterStatus> chaptersStatus = [];
    public int previousChapter, previousSubchapter;

    /// <summary>The level just won had been won before.</summary>
    public bool DidReplayLevel;
    public bool IsInLoadingScreen;

    public int CurrentlyPlayingLevel { get; set; } = 1;
    public int LastAvailableLevel { get; set; } = 1;

    /// <summary>Those of the last available level.</summary>
    public int CurrentChapter { get; set; } = 1;
    public int CurrentSubchapter { get; set; } = 1;
    public int JustCompletedLevel { get; set; }
    public LevelStructure? JustLoadedLevelStatus { get; set; }
    public bool IsCurrentLevelCompleted() => false;
    public IEnumerator<Wait> LoadPlayerProgress() { yield break; }
    public void ClearLevelsDataDirectory() { }
}
