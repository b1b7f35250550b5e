using Morvane.Engine;

namespace Morvane.Player;

/// <summary>What can be new behind a button.</summary>
public enum ExclamationMarkType { club_activity }

/// <param name="type">The name of an <see cref="ExclamationMarkType"/>.</param>
public record struct ExclamationMarkItem(string type);

public sealed class ExclamationMarksData
{
    public List<ExclamationMarkItem> activeExclamationMarks = [];
}

/// <summary>Which buttons have something new behind them.</summary>
public sealed class ExclamationMarksSO
{
    public const string EXCLAMATION_MARKS_FILE_NAME = "exclamation_marks.qdrz";

    private const int FirstLevelWithNews = 15;

    private readonly StoredRecord<ExclamationMarksData> _file = new(EXCLAMATION_MARKS_FILE_NAME);

    /// <summary>A mark was set or taken away.</summary>
    public static Signal<ExclamationMarkType> MarksChanged { get; } = new();

    /// <summary>There is something new, unless the player is looking at it, or has not come so far.</summary>
    public void EnableExclamationMark(ExclamationMarkType type)
    {
        if (type == ExclamationMarkType.club_activity && (GameManager.CurrentGameState == E_CurrentGameState.clubOverview
            || Progress.LastAvailableLevel < FirstLevelWithNews))
            return;
        SaveExclamationMark(type);
        MarksChanged.Raise(type);
    }

    /// <summary>The player has seen it.</summary>
    public void DisableExclamationMark(ExclamationMarkType type)
    {
        RemoveExclamationMark(type);
        MarksChanged.Raise(type);
    }

    public bool HasActiveExclamationMark(ExclamationMarkType type) =>
        _file.Record.activeExclamationMarks.Contains(new ExclamationMarkItem($"{type}"));

    public void SaveExclamationMark(ExclamationMarkType type)
    {
        if (!HasActiveExclamationMark(type))
            _file.Record.activeExclamationMarks.Add(new ExclamationMarkItem($"{type}"));
        SaveExclamationMarksData();
    }

    public void RemoveExclamationMark(ExclamationMarkType type)
    {
        if (_file.Record.activeExclamationMarks.Remove(new ExclamationMarkItem($"{type}")))
            SaveExclamationMarksData();
    }

    public IEnumerator<Wait> LoadExclamationMarksData() =>
        _file.Load("[ExclamationMarksSO][LoadExclamationMarksData] exclamation marks file is Null or Empty");

    public void SaveExclamationMarksData() => _file.Save();
}
