using Morvane.Engine;
using Morvane.World;

namespace Morvane.Player;

/// <summary>
/// A log of the requests that a remote server has processed for this player, in chronological order. If the server is restored from a backup, the
/// game repeats all requests made since that backup. Otherwise, the player would lose levels and purchases.
/// </summary>
/// <remarks>
/// Each line consists of a request's signature, by which the server identifies it, and the message. Lines without a message only mark a position:
/// the "user_reload" at the end of each login, or a request that may never have reached the server.
/// </remarks>
internal static class ProcessedRequests
{
    private const string FileName = "told.qdrz", PreviousFileName = "told_before.qdrz";

    /// <summary>Size in bytes at which a new file is started. It is enough for some days of intensive play.</summary>
    private const int MaxFileSize = 1 << 20;

    /// <summary>
    /// Marks the start of the log. If the server was restored from a backup that contains none of the player's requests, the game repeats all
    /// requests after this marker.
    /// </summary>
    private const string StartMarker = "beginning";

    /// <param name="isAnswered">False if the server hasn't answered yet. Then only the signature is stored, to mark a position. The request itself
    /// must not be repeated later, as the player may have seen an error.</param>
    public static void Add(string request, string message, bool isAnswered = true)
    {
        var isReport = GameWorld.IsActionReport(request);
        // The built-in server needs no log, as it reads the player's data from the game's own files.
        if (!MorvaneGame.Settings.HasRemoteServer || !APIManager.ServerTracksRequests
            || !isReport && request != APIManager.UserReload || !Envelope.IsWellFormed(message))
            return;
        if (GetFileSize(FileName) + GetFileSize(PreviousFileName) == 0)
        {
            Append(StartMarker, "");
            // Earlier versions of the game had no log. Begin with the last request that they sent: a server that is restored from a backup of that
            // time will name it as the last one that it has processed.
            Append(APIManager.LastProcessedRequestSignature, "");
        }
        else if (GetFileSize(FileName) > MaxFileSize)
        {
            SaveLoadManager.SaveFile(SaveLoadManager.LoadFile(FileName, RequestQueue.Folder), PreviousFileName, RequestQueue.Folder);
            SaveLoadManager.DeleteFile(FileName, RequestQueue.Folder);
        }
        var sent = Envelope.ReplaceSignature(MorvaneGame.Settings.Salt, message);
        Append(Envelope.GetSignature(sent), isReport && isAnswered ? sent : "");
    }

    private static long GetFileSize(string file) => MorvaneGame.App.Files.GetSize($"{RequestQueue.Folder}/{file}");

    private static void Append(string signature, string message) =>
        SaveLoadManager.AppendToFile(MorvaneGame.App.Secrets.Protect($"{signature} {message}") + "\n", FileName, RequestQueue.Folder);

    /// <param name="lastProcessedSignatures">Signatures of the last requests that the server has processed, separated by a space, as received at the
    /// login.</param>
    /// <returns>All messages after these requests. Empty if the log doesn't contain them, because the player has used another computer in the
    /// meantime.</returns>
    public static List<string> GetMessagesAfter(string lastProcessedSignatures)
    {
        var (later, known) = (new List<string>(), lastProcessedSignatures.Split(' ').Select(static one => one.Length > 0 ? one : StartMarker).ToList());
        // If one of these requests is still queued, the server has lost nothing. Only the response didn't reach the game.
        if (APIManager.QueuedRequests.PendingRequests.Any(record => known.Contains(Envelope.GetSignature(record.request_message))))
            return later;
        foreach (var file in (string[])[FileName, PreviousFileName])
            foreach (var line in SaveLoadManager.LoadFile(file, RequestQueue.Folder).Split('\n', StringSplitOptions.RemoveEmptyEntries).Reverse())
            {
                // Skip a damaged line, and use all others.
                if (MorvaneGame.App.Secrets.Unprotect(line)?.Split(' ', 2) is not [var signature, var message])
                    continue;
                if (known.Contains(signature))
                {
                    later.Reverse();
                    return later;
                }
                if (message.Length > 0)
                    later.Add(message);
            }
        return [];
    }

    public static void Clear()
    {
        SaveLoadManager.DeleteFile(FileName, RequestQueue.Folder);
        SaveLoadManager.DeleteFile(PreviousFileName, RequestQueue.Folder);
    }
}
