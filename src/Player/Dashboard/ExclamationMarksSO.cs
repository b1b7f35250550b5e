using Morvane.Engine;

namespace Morvane.Player;

/// <summary>Types of news for which a button can show an exclamation mark.</summary>
public enum ExclamationMarkType { club_activity }

/// <param name="type">The name of an <see cref="ExclamationMarkType"/>.</param>
public record struct ExclamationMarkItem(string type);

public sealed class ExclamationMarksData
{
    public List<ExclamationMarkItem> activeExclamationMarks = [];
}

/// <summary>Remembers which buttons show an exclamation mark because there is news for the player.</summary>
public sealed class ExclamationMarksSO
{
    public const string EXCLAMATION_MARKS_FILE_NAME = "exclamation_marks.qdrz";

    private const int MinLevelForClubExclamationMark = 15;

    private readonly StoredRecord<ExclamationMarksData> _storedMarks = new(EXCLAMATION_MARKS_FILE_NAME);

    /// <summary>Raised when an exclamation mark was set or removed.</summary>
    public static Signal<ExclamationMarkType> MarksChanged { get; } = new();

    private static bool IsClubNewsIgnored =>
        GameManager.CurrentGameState == E_CurrentGameState.clubOverview || Progress.LastAvailableLevel < MinLevelForClubExclamationMark
        || !IsClubNewsRelevant;

    /// <summary>
    /// Whether the player is in a club, or will be informed there that they were removed. Otherwise, the news is from a club that they have just left.
    /// </summary>
    private static bool IsClubNewsRelevant => Club.IsPlayerInAClub || Club.NotifyPlayerWasKicked;

    /// <summary>
    /// Shows the exclamation mark on a button. Ignores club news while the club screen is open, if the player has left the club, and until the player
    /// reaches <see cref="MinLevelForClubExclamationMark"/>.
    /// </summary>
    public void EnableExclamationMark(ExclamationMarkType type)
    {
        if (type == ExclamationMarkType.club_activity && IsClubNewsIgnored)
            return;
        SaveExclamationMark(type);
        MarksChanged.Raise(type);
    }

    /// <summary>Removes the exclamation mark from a button. Called when the player opens the screen to which the button leads, or leaves their club.</summary>
    public void DisableExclamationMark(ExclamationMarkType type)
    {
        RemoveExclamationMark(type);
        MarksChanged.Raise(type);
    }

    public bool HasActiveExclamationMark(ExclamationMarkType type) =>
        _storedMarks.Record.activeExclamationMarks.Contains(new ExclamationMarkItem($"{type}"));

    private void SaveExclamationMark(ExclamationMarkType type)
    {
        if (!HasActiveExclamationMark(type))
            _storedMarks.Record.activeExclamationMarks.Add(new ExclamationMarkItem($"{type}"));
        SaveExclamationMarksData();
    }

    private void RemoveExclamationMark(ExclamationMarkType type)
    {
        if (_storedMarks.Record.activeExclamationMarks.Remove(new ExclamationMarkItem($"{type}")))
            SaveExclamationMarksData();
    }

    public IEnumerator<Wait> LoadExclamationMarksData() =>
        _storedMarks.Load("[ExclamationMarksSO][LoadExclamationMarksData] exclamation marks file is Null or Empty");

    public void SaveExclamationMarksData() => _storedMarks.Save();
}
