using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Game;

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

    private ExclamationMarksData _exclamationMarksData = new();

    public bool HasActiveExclamationMark(ExclamationMarkType type) =>
        _exclamationMarksData.activeExclamationMarks.Contains(new ExclamationMarkItem($"{type}"));

    public void SaveExclamationMark(ExclamationMarkType type)
    {
        if (!HasActiveExclamationMark(type))
            _exclamationMarksData.activeExclamationMarks.Add(new ExclamationMarkItem($"{type}"));
        SaveExclamationMarksData();
    }

    public void RemoveExclamationMark(ExclamationMarkType type)
    {
        if (_exclamationMarksData.activeExclamationMarks.Remove(new ExclamationMarkItem($"{type}")))
            SaveExclamationMarksData();
    }

    public IEnumerator<Wait> LoadExclamationMarksData()
    {
        var text = SaveLoadManager.LoadFile(EXCLAMATION_MARKS_FILE_NAME, "Data");
        yield return Wait.Frame;
        if (Json.TryRead<ExclamationMarksData>(text, out var saved))
        {
            _exclamationMarksData = saved;
            yield break;
        }
        Log.Debug("[ExclamationMarksSO][LoadExclamationMarksData] exclamation marks file is Null or Empty");
        _exclamationMarksData = new ExclamationMarksData();
        SaveExclamationMarksData();
    }

    public void SaveExclamationMarksData() => SaveLoadManager.SaveFile(Json.Write(_exclamationMarksData), EXCLAMATION_MARKS_FILE_NAME, "Data");
    public void DeleteLocalExclamationMarkData() => SaveLoadManager.DeleteFile(EXCLAMATION_MARKS_FILE_NAME, "Data");
}
