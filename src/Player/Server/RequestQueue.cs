using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>
/// The requests that the server hasn't answered yet, ordered by id. Changes are saved at the end of each frame. The cost of a change doesn't depend
/// on the length of the queue, which can get very long while offline.
/// </summary>
/// <remarks>
/// Each line of the file is a list of requests. It is encrypted, as requests may contain sign-in tokens. Each change appends a line. Loading merges
/// short lines into longer ones, with up to <see cref="MaxRequestsPerFileLine"/> requests. This limits the loss if a line is damaged.
/// </remarks>
public sealed class RequestQueue
{
    public const string QUEUE_FILE_NAME = "requests_queue.qdrz", Folder = "Requests";

    private const int MaxRequestsPerFileLine = 64;

    /// <summary>
    /// Limit for valid ids, which grow by one per request. A higher id can only come from a damaged file, and would leave no ids for new requests.
    /// </summary>
    private const int MaxId = 1_000_000_000;

    /// <summary>
    /// Requests that <see cref="ArchiveFor"/> leaves out, because they only make sense on the current connection, or would change the account.
    /// </summary>
    private static readonly string[] _requestsNotToArchive =
        ["user_reload", "account_connect", "account_recover", "account_disconnect", "recoverable_account_used"];

    private readonly SortedDictionary<int, RequestQueueRecord> _pendingRequests = [];

    private static Secrets Secrets => MorvaneGame.App.Secrets;

    public IReadOnlyCollection<RequestQueueRecord> PendingRequests => _pendingRequests.Values;

    public static RequestQueue Load()
    {
        var queue = new RequestQueue();
        var lines = ReadLines(QUEUE_FILE_NAME);
        var areAllLinesValid = true;
        foreach (var line in lines)
            if (!queue.TryApplyFileLine(line))
                areAllLinesValid = false;
        // Rewrite the file if a line is damaged or unencrypted, or if many short lines can be merged. Doing this at every start would be slow for a long
        // queue.
        var requestCount = queue._pendingRequests.Count;
        var lineCountAfterMerging = 1 + requestCount / MaxRequestsPerFileLine;
        if (!areAllLinesValid || lines.Length > lineCountAfterMerging + requestCount / 10)
            queue.Save();
        return queue;
    }

    private static string[] ReadLines(string file) => SaveLoadManager.LoadFile(file, Folder).Split('\n', StringSplitOptions.RemoveEmptyEntries);

    /// <summary>Adds the new requests in a line of the file to the queue, and removes those that the line marks as answered.</summary>
    /// <returns>False if the file has to be rewritten, because the line is damaged, or is valid but unencrypted.</returns>
    private bool TryApplyFileLine(string line)
    {
        if (!Json.TryRead<QueueRequestsContainer>(Secrets.Unprotect(line), out var saved))
        {
            Log.Breadcrumb("[APIManager][LoadQueue] The request queue has a damaged line, which is skipped");
            return false;
        }
        foreach (var record in saved.requests)
            if (record.is_processed)
                _pendingRequests.Remove(record.request_id);
            else if (record.request_id is > 0 and < MaxId)
                _pendingRequests[record.request_id] = record;
        return Secrets.IsProtected(line);
    }

    public bool Contains(int id) => _pendingRequests.ContainsKey(id);

    public void Add(RequestQueueRecord record)
    {
        _pendingRequests.Add(record.request_id, record);
        SaveLoadManager.AppendToFile(FormatLine([record]), QUEUE_FILE_NAME, Folder);
    }

    /// <returns>The removed request; null if there was none with this id.</returns>
    public RequestQueueRecord? Remove(int id)
    {
        if (!_pendingRequests.Remove(id, out var record))
            return null;
        if (_pendingRequests.Count == 0)
            Clear();
        else
        {
            var answeredMark = new RequestQueueRecord { request_id = id, is_processed = true };
            SaveLoadManager.AppendToFile(FormatLine([answeredMark]), QUEUE_FILE_NAME, Folder);
        }
        return record;
    }

    public void Clear()
    {
        _pendingRequests.Clear();
        SaveLoadManager.DeleteFile(QUEUE_FILE_NAME, Folder);
    }

    /// <summary>
    /// Moves the queue to a file for this player, who has continued on another computer. <see cref="RestoreFor"/> loads that file if the player
    /// returns.
    /// </summary>
    public void ArchiveFor(string userId)
    {
        var requests = _pendingRequests.Values.Where(static record => !_requestsNotToArchive.Contains(record.request)).ToList();
        if (requests.Count > 0)
            SaveLoadManager.SaveFile(FormatLines(requests), GetArchiveFileName(userId), Folder);
        Clear();
    }

    /// <summary>Replaces the queue with the requests that <see cref="ArchiveFor"/> has stored for this player, if any.</summary>
    public void RestoreFor(string userId)
    {
        Clear();
        var archive = GetArchiveFileName(userId);
        foreach (var line in ReadLines(archive))
            TryApplyFileLine(line);
        if (_pendingRequests.Count == 0)
            return;
        Save();
        SaveLoadManager.DeleteFile(archive, Folder);
    }

    private static string GetArchiveFileName(string userId)
    {
        // The id comes from the server. Anything except a number might be an invalid file name, so use its hash.
        var name = int.TryParse(userId, out var number) ? $"{number}" : Sha1.ComputeHex(userId);
        return $"{name}.qdrz";
    }

    private void Save()
    {
        if (_pendingRequests.Count == 0)
            Clear();
        else
            SaveLoadManager.SaveFile(FormatLines(_pendingRequests.Values), QUEUE_FILE_NAME, Folder);
    }

    /// <summary>Creates the content of a file with as few lines as possible.</summary>
    private static string FormatLines(IEnumerable<RequestQueueRecord> requests) =>
        string.Concat(requests.Chunk(MaxRequestsPerFileLine).Select(static chunk => FormatLine([.. chunk])));

    private static string FormatLine(List<RequestQueueRecord> requests)
    {
        var text = Json.Write(new QueueRequestsContainer { requests = requests });
        return Secrets.Protect(text) + "\n";
    }
}
