using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>The one record that a store keeps, in a file of its own in "Data".</summary>
internal sealed class StoredRecord<T>(string file) where T : class, new()
{
    public T Record { get; private set; } = new();

    /// <summary>The last load found a file that could be read.</summary>
    public bool WasFound { get; private set; }

    /// <summary>Without a good file a new record begins, and is saved at once.</summary>
    /// <param name="missing">What the log says then.</param>
    public IEnumerator<Wait> Load(string missing)
    {
        var text = SaveLoadManager.LoadFile(file, "Data");
        yield return Wait.Frame;
        WasFound = Json.TryRead<T>(text, out var saved);
        Record = saved ?? new T();
        if (WasFound)
            yield break;
        Log.Debug(missing);
        Save();
    }

    public void Save() => SaveLoadManager.SaveFile(Json.Write(Record), file, "Data");
    public void Delete() => SaveLoadManager.DeleteFile(file, "Data");

    /// <summary>The file stays as it is.</summary>
    public void Replace(T record) => Record = record;
}
