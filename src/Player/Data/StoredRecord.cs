using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>The one record that a store keeps, in a file of its own.</summary>
internal sealed class StoredRecord<T>(string file, string folder = "Data") where T : class, new()
{
    private int _look = -1;

    /// <summary>Read when it is first asked for, and again after a wipe: what was deleted must not come back with the next save.</summary>
    public T Record
    {
        get
        {
            if (_look != DataManager.Wipes)
                Read();
            return field;
        }
        private set => (field, _look) = (value, DataManager.Wipes);
    } = new();

    /// <summary>The last look found a file that could be read.</summary>
    public bool WasFound { get; private set; }

    /// <summary>Takes what the file says; without a good one a new record begins.</summary>
    /// <returns><see cref="WasFound"/>.</returns>
    public bool Read()
    {
        WasFound = Json.TryRead<T>(SaveLoadManager.LoadFile(file, folder), out var saved);
        Record = saved ?? new T();
        return WasFound;
    }

    /// <summary>Reads it in a frame of its own, and saves a new record at once.</summary>
    /// <param name="missing">What the log says then.</param>
    public IEnumerator<Wait> Load(string missing)
    {
        yield return Wait.Frame;
        if (Read())
            yield break;
        Log.Debug(missing);
        Save();
    }

    public void Save() => SaveLoadManager.SaveFile(Json.Write(Record), file, folder);

    /// <summary>A new record begins.</summary>
    public void Delete()
    {
        SaveLoadManager.DeleteFile(file, folder);
        Record = new T();
    }

    /// <summary>The file stays as it is.</summary>
    public void Replace(T record) => Record = record;
}
