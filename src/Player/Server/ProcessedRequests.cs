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
internal sealed class ProcessedRequests
{
    private const string FileName = "told.qdrz", PreviousFileName = "told_before.qdrz";

    /// <summary>Size in bytes at which a new file is started. It is enough for some days of intensive play.</summary>
    private const int MaxFileBytes = 1 << 20;

    /// <summary>
    /// Marks the start of the log. If the server was restored from a backup that contains none of the player's requests, the game repeats all
    /// requests after this marker.
    /// </summary>
    private const string LogStartMarker = "beginning";

    /// <summary>
    /// Signatures of the last requests that the server has processed for this player, as received at the login. The first one doesn't count stored
    /// requests that were sent right after a login. If such requests have followed, there is a second signature, which identifies the last of them. They
    /// don't replace the first signature, as they may be repetitions. Null if the server doesn't report signatures, like the built-in server and older
    /// remote ones.
    /// </summary>
    private string[]? _lastSignaturesOnServer;

    /// <summary>
    /// True while the game repeats requests that the server has lost. Their responses are ignored, as the game has already handled them. The response to
    /// a final <see cref="APIManager.HelloRequest"/> marks the end.
    /// </summary>
    public bool IsResending { get; private set; }

    /// <param name="lastSignaturesOnServer">One or two signatures, separated by a space. Empty if the server has processed no request yet; null if it
    /// doesn't report signatures.</param>
    public void HandleLogin(string? lastSignaturesOnServer) => _lastSignaturesOnServer = lastSignaturesOnServer?.Split(' ');

    /// <param name="isAnswered">False if the server hasn't answered yet. Then only the signature is logged. Without an answer, the request must not be
    /// repeated, as the player may have seen an error.</param>
    public void Add(string request, string message, bool isAnswered = true)
    {
        if (!ShouldLog(request, message))
            return;
        PrepareFile();
        // The stored message may still have a signature with an earlier salt.
        var sent = Envelope.ReplaceSignature(MorvaneGame.Settings.Salt, message);
        var canBeRepeated = isAnswered && GameWorld.IsActionReport(request);
        Append(Envelope.GetSignature(sent), canBeRepeated ? sent : "");
    }

    private bool ShouldLog(string request, string message)
    {
        // The built-in server needs no log, as it reads the player's data from the game's own files.
        if (!MorvaneGame.Settings.HasRemoteServer || _lastSignaturesOnServer is null)
            return false;
        var isRelevant = GameWorld.IsActionReport(request) || request == APIManager.UserReload;
        return isRelevant && Envelope.IsWellFormed(message);
    }

    /// <summary>Starts a new log if there is none, or a new file if the current one is too long.</summary>
    private void PrepareFile()
    {
        if (GetFileSize(FileName) + GetFileSize(PreviousFileName) == 0)
        {
            Append(LogStartMarker, "");
            // Earlier versions of the game had no log. Start the log with the last request that the server has processed. If the server loses all later
            // requests, it sends this signature at the login.
            Append(_lastSignaturesOnServer![0], "");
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

    /// <summary>Returns the messages to repeat after a login. If there are any, <see cref="IsResending"/> is true from now on.</summary>
    public List<string> StartResending()
    {
        var messages = _lastSignaturesOnServer is null ? [] : FindLostMessages(_lastSignaturesOnServer);
        IsResending = messages.Count > 0;
        if (IsResending)
            messages.Add(APIManager.BuildRequest(APIManager.HelloRequest).RequestMessage);
        return messages;
    }

    public void StopResending() => IsResending = false;

    /// <returns>The logged messages that were sent after the server's last requests. Empty if the log doesn't contain these requests, because the player
    /// has used another computer in the meantime.</returns>
    private static List<string> FindLostMessages(string[] lastSignaturesOnServer)
    {
        var lastSignatures = lastSignaturesOnServer.Select(static signature => signature.Length > 0 ? signature : LogStartMarker).ToList();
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
