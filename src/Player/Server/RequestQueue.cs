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

    /// <summary>They concern one connection, or another player.</summary>
    private static readonly string[] _ofNow = ["user_reload", "account_connect", "account_recover", "account_disconnect", "recoverable_account_used"];

    private static string FileOf(string userId) => $"{(int.TryParse(userId, out var number) ? number : 0)}.qdrz";

    /// <summary>The player goes on elsewhere. What he did here is his, and waits until he comes back.</summary>
    public void KeepFor(string userId)
    {
        var his = _waiting.Values.Where(static record => !_ofNow.Contains(record.request)).ToList();
        if (his.Count > 0)
            SaveLoadManager.SaveFile(string.Concat(his.Chunk(RequestsInALine).Select(static requests => Line([.. requests]))), FileOf(userId), Folder);
        Clear();
    }

    /// <summary>Another player begins, or one who has been here before.</summary>
    public void BeginWith(string userId)
    {
        Clear();
        foreach (var line in SaveLoadManager.LoadFile(FileOf(userId), Folder).Split('\n', StringSplitOptions.RemoveEmptyEntries))
            Read(line);
        if (_waiting.Count == 0)
            return;
        Save();
        SaveLoadManager.DeleteFile(FileOf(userId), Folder);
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
