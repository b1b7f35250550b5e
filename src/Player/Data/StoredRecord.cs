using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>An object that is saved in its own JSON file.</summary>
internal sealed class StoredRecord<T>(string file, string folder = "Data") where T : class, new()
{
    /// <summary>Value of <see cref="DataManager.DataDeletionCount"/> when the record was last read or replaced.</summary>
    private int _lastDataDeletionCount = -1;

    /// <summary>
    /// The record. It is read from the file when first used, and again after the player's data was deleted, otherwise the next save would restore the
    /// deleted data.
    /// </summary>
    public T Record
    {
        get
        {
            if (_lastDataDeletionCount != DataManager.DataDeletionCount)
                Read();
            return field;
        }
        private set
        {
            field = value;
            _lastDataDeletionCount = DataManager.DataDeletionCount;
        }
    } = new();

    /// <summary>Whether the last <see cref="Read"/> found a valid file.</summary>
    public bool WasFound { get; private set; }

    /// <summary>Reads the file. Creates a new record if there is no valid one.</summary>
    /// <returns><see cref="WasFound"/>.</returns>
    public bool Read()
    {
        WasFound = Json.TryRead<T>(SaveLoadManager.LoadFile(file, folder), out var saved);
        if (!WasFound && SaveLoadManager.FileExists(file, folder))
            Log.Breadcrumb($"{file} is damaged, and is ignored");
        Record = saved ?? new T();
        return WasFound;
    }

    /// <summary>Reads the file in the next frame. Saves a new record if there is no valid one.</summary>
    /// <param name="noFileLogMessage">Message to log if there is no valid file.</param>
    public IEnumerator<Wait> Load(string noFileLogMessage)
    {
        yield return Wait.NextFrame;
        if (Read())
            yield break;
        Log.Debug(noFileLogMessage);
        Save();
    }

    public void Save() => SaveLoadManager.SaveFile(Json.Write(Record), file, folder);

    /// <summary>Deletes the file, and creates a new record.</summary>
    public void Delete()
    {
        SaveLoadManager.DeleteFile(file, folder);
        Record = new T();
    }

    /// <summary>Replaces the record in memory without saving it.</summary>
    public void Replace(T record) => Record = record;
}
