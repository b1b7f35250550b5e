using Morvane.Engine;
using Morvane.World;

namespace Morvane.Player;

/// <summary>
/// A log of the player's requests to a remote server, in chronological order. If the server is restored from a backup, the game repeats all requests
/// made since that backup. Otherwise, the player would lose levels and purchases.
/// </summary>
/// <remarks>
/// Each line contains the signature and the message of a request. At the login, the server sends the signature of the last request that it has
/// processed. The game finds the line with this signature, and repeats the messages of all later lines.
/// Some requests must not be repeated: the "user_reload" at the end of each login, and unanswered requests that aren't in the
/// <see cref="RequestQueue"/>. Their lines contain only the signature, so that they can still be found.
/// </remarks>
internal static class ProcessedRequests
{
    private const string FileName = "told.qdrz", PreviousFileName = "told_before.qdrz";

    /// <summary>Size in bytes at which a new file is started. It is enough for some days of intensive play.</summary>
    private const int MaxFileBytes = 1 << 20;

    /// <summary>
    /// Marks the start of the log. If the server was restored from a backup that contains none of the player's requests, the game repeats all
    /// requests after this marker.
    /// </summary>
    private const string LogStartMarker = "beginning";

    /// <param name="isAnswered">False if the server hasn't answered yet. Then only the signature is logged. Without an answer, the request must not be
    /// repeated, as the player may have seen an error.</param>
    public static void Add(string request, string message, bool isAnswered = true)
    {
        if (!ShouldLog(request, message))
            return;
        PrepareFile();
        // The stored message may still have a signature with an earlier salt.
        var sent = Envelope.ReplaceSignature(MorvaneGame.Settings.Salt, message);
        var canBeRepeated = isAnswered && GameWorld.IsActionReport(request);
        Append(Envelope.GetSignature(sent), canBeRepeated ? sent : "");
    }

    private static bool ShouldLog(string request, string message)
    {
        // The built-in server needs no log, as it reads the player's data from the game's own files.
        if (!MorvaneGame.Settings.HasRemoteServer || !APIManager.ServerReportsProcessedRequests)
            return false;
        var isRelevant = GameWorld.IsActionReport(request) || request == APIManager.UserReload;
        return isRelevant && Envelope.IsWellFormed(message);
    }

    /// <summary>Starts a new log if there is none, or a new file if the current one is too long.</summary>
    private static void PrepareFile()
    {
        if (GetFileSize(FileName) + GetFileSize(PreviousFileName) == 0)
        {
            Append(LogStartMarker, "");
            // Earlier versions of the game had no log. Start the log with the last request that the server has processed. If the server loses all later
            // requests, it sends this signature at the login.
            Append(APIManager.LastProcessedRequestSignature, "");
        }
        else if (GetFileSize(FileName) > MaxFileBytes)
        {
            SaveLoadManager.SaveFile(SaveLoadManager.LoadFile(FileName, RequestQueue.Folder), PreviousFileName, RequestQueue.Folder);
            SaveLoadManager.DeleteFile(FileName, RequestQueue.Folder);
        }
    }

    private static long GetFileSize(string file) => MorvaneGame.App.Files.GetSize($"{RequestQueue.Folder}/{file}");

    private static void Append(string signature, string message)
    {
        var line = MorvaneGame.App.Secrets.Protect($"{signature} {message}");
        SaveLoadManager.AppendToFile(line + "\n", FileName, RequestQueue.Folder);
    }

    /// <param name="lastProcessedSignatures">Signatures of the last requests that the server has processed, separated by a space, as received at the
    /// login.</param>
    /// <returns>The logged messages that were sent after these requests. Empty if the log doesn't contain these requests, because the player has
    /// used another computer in the meantime.</returns>
    public static List<string> GetMessagesToResend(string lastProcessedSignatures)
    {
        var lastSignatures = lastProcessedSignatures.Split(' ').Select(static signature => signature.Length > 0 ? signature : LogStartMarker).ToList();
        // If one of these requests is still queued, the server has processed it, but its response was lost. The server has all earlier requests, too,
        // so there is nothing to repeat.
        if (APIManager.QueuedRequests.PendingRequests.Any(record => lastSignatures.Contains(Envelope.GetSignature(record.request_message))))
            return [];

        List<string> laterMessages = [];
        foreach (var (signature, message) in ReadBackwards())
        {
            if (lastSignatures.Contains(signature))
            {
                laterMessages.Reverse();
                return laterMessages;
            }
            if (message.Length > 0)
                laterMessages.Add(message);
        }
        return [];
    }

    /// <summary>Reads the log, beginning with the latest entry. Skips damaged lines.</summary>
    private static IEnumerable<(string Signature, string Message)> ReadBackwards()
    {
        foreach (var file in (string[])[FileName, PreviousFileName])
        {
            var lines = SaveLoadManager.LoadFile(file, RequestQueue.Folder).Split('\n', StringSplitOptions.RemoveEmptyEntries);
            foreach (var line in lines.Reverse())
                if (MorvaneGame.App.Secrets.Unprotect(line)?.Split(' ', 2) is [var signature, var message])
                    yield return (signature, message);
        }
    }

    public static void Clear()
    {
        SaveLoadManager.DeleteFile(FileName, RequestQueue.Folder);
        SaveLoadManager.DeleteFile(PreviousFileName, RequestQueue.Folder);
    }
}
