using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>
/// The requests that the server has not answered yet, by number. Each change is on disk at the end of its frame, and costs the
/// same after years without a connection.
/// </summary>
/// <remarks>
/// Every line of the file is a list of requests, protected as a whole, for there may be sign-in tokens among them. A change adds
/// a line; loading makes one of many, but of no more requests than may be lost with it when it is damaged.
/// </remarks>
public sealed class RequestQueue
{
    public const string QUEUE_FILE_NAME = "requests_queue.qdrz", Folder = "Requests";

    private const int RequestsInALine = 64;

    /// <summary>Numbers go up by one for each request. Above this one they come from damage, and would leave no room for the next.</summary>
    private const int HighestId = 1_000_000_000;

    private readonly SortedDictionary<int, RequestQueueRecord> _waiting = [];

    private static Secrets Secrets => MorvaneGame.App.Secrets;

    public IReadOnlyCollection<RequestQueueRecord> Waiting => _waiting.Values;

    public static RequestQueue Load()
    {
        var queue = new RequestQueue();
        var lines = SaveLoadManager.LoadFile(QUEUE_FILE_NAME, Folder).Split('\n', StringSplitOptions.RemoveEmptyEntries);
        var allGood = true;
        foreach (var line in lines)
            allGood &= queue.Read(line);
        // A few new lines behind many requests can stay: writing all of them anew at every start would be slow.
        if (!allGood || lines.Length > 1 + queue._waiting.Count / RequestsInALine + queue._waiting.Count / 10)
            queue.Save();
        return queue;
    }

    /// <returns>Whether the line was readable and protected.</returns>
    private bool Read(string line)
    {
        if (!Json.TryRead<QueueRequestsContainer>(Secrets.Read(line), out var saved))
        {
            Log.Breadcrumb("[APIManager][LoadQueue] Exception with JSON format in request_queue file: a line is damaged");
            return false;
        }
        foreach (var record in saved.requests)
            if (record.is_processed)
                _waiting.Remove(record.request_id);
            else if (record.request_id is > 0 and < HighestId)
                _waiting[record.request_id] = record;
        return Secrets.IsProtected(line);
    }

    public bool Contains(int id) => _waiting.ContainsKey(id);

    public void Add(RequestQueueRecord record)
    {
        _waiting.Add(record.request_id, record);
        SaveLoadManager.AppendFile(Line([record]), QUEUE_FILE_NAME, Folder);
    }

    /// <returns>The request that had this number.</returns>
    public RequestQueueRecord? Remove(int id)
    {
        if (!_waiting.Remove(id, out var record))
            return null;
        if (_waiting.Count == 0)
            Clear();
        else
            SaveLoadManager.AppendFile(Line([new() { request_id = id, is_processed = true }]), QUEUE_FILE_NAME, Folder);
        return record;
    }

    public void Clear()
    {
        _waiting.Clear();
        SaveLoadManager.DeleteFile(QUEUE_FILE_NAME, Folder);
    }

    private void Save()
    {
        if (_waiting.Count == 0)
            Clear();
        else
            SaveLoadManager.SaveFile(string.Concat(_waiting.Values.Chunk(RequestsInALine).Select(static requests => Line([.. requests]))),
                QUEUE_FILE_NAME, Folder);
    }

    private static string Line(List<RequestQueueRecord> requests) =>
        Secrets.Protect(Json.Write(new QueueRequestsContainer { requests = requests })) + "\n";
}
