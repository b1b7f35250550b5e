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

    /// <summary>The signatures of the last requests that the server has processed for this player.</summary>
    /// <param name="Immediate">Signature of the last request that was sent as soon as it was created. <see cref="LogStartMarker"/> if there was
    /// none.</param>
    /// <param name="Stored">Signature of the last request that the game had stored while it was offline, and sent after a login. Null if an immediate
    /// request has followed. Doesn't replace <paramref name="Immediate"/>, as the stored request may be the repetition of an older one.</param>
    private sealed record LastSignatures(string Immediate, string? Stored)
    {
        /// <param name="text">One or two signatures, separated by a space; empty if the server has processed no request yet.</param>
        public static LastSignatures Parse(string text)
        {
            var signatures = text.Split(' ');
            var immediate = signatures[0].Length > 0 ? signatures[0] : LogStartMarker;
            return new LastSignatures(immediate, Stored: signatures.ElementAtOrDefault(1));
        }

        public bool Contains(string signature) => signature == Immediate || signature == Stored;
    }

    /// <summary>Received at the login. Null if the server doesn't report signatures, like the built-in server and older remote ones.</summary>
    private LastSignatures? _lastOnServer;

    /// <summary>
    /// True while the game repeats requests that the server has lost. Their responses are ignored, as the game has already handled them. The response to
    /// a final <see cref="APIManager.HelloRequest"/> marks the end.
    /// </summary>
    public bool IsResending { get; private set; }

    /// <param name="lastSignaturesOnServer">The signatures of the last requests, as sent by the server; null if it doesn't report them.</param>
    public void HandleLogin(string? lastSignaturesOnServer) =>
        _lastOnServer = lastSignaturesOnServer is null ? null : LastSignatures.Parse(lastSignaturesOnServer);

    /// <param name="isAnswered">False if the server hasn't answered yet. Then only the signature is logged. Without an answer, the request must not be
    /// repeated, as the player may have seen an error.</param>
    public void Add(string request, string message, bool isAnswered = true)
    {
        if (!ShouldLog(request, message))
            return;
        PrepareFile(_lastOnServer!);
        // The stored message may still have a signature with an earlier salt.
        var sent = Envelope.ReplaceSignature(MorvaneGame.Settings.Salt, message);
        var canBeRepeated = isAnswered && GameWorld.IsActionReport(request);
        Append(Envelope.GetSignature(sent), message: canBeRepeated ? sent : "");
    }

    private bool ShouldLog(string request, string message)
    {
        // The built-in server needs no log, as it reads the player's data from the game's own files.
        if (!MorvaneGame.Settings.HasRemoteServer || _lastOnServer is null)
            return false;
        var isRelevant = GameWorld.IsActionReport(request) || request == APIManager.UserReload;
        return isRelevant && Envelope.IsWellFormed(message);
    }

    /// <summary>Starts a new log if there is none, or a new file if the current one is too long.</summary>
    private static void PrepareFile(LastSignatures lastOnServer)
    {
        if (GetFileSize(FileName) + GetFileSize(PreviousFileName) == 0)
        {
            Append(LogStartMarker, message: "");
            // Earlier versions of the game had no log. Start the log with the last request that the server has processed. If the server loses all later
            // requests, it sends this signature at the login.
            Append(lastOnServer.Immediate, message: "");
        }
        else if (GetFileSize(FileName) > MaxFileBytes)
        {
            SaveLoadManager.SaveFile(SaveLoadManager.LoadFile(FileName, RequestQueue.Folder), PreviousFileName, RequestQueue.Folder);
            SaveLoadManager.DeleteFile(FileName, RequestQueue.Folder);
        }
    }

    private static long GetFileSize(string file) => MorvaneGame.App.Files.GetSize($"{RequestQueue.Folder}/{file}");

    /// <param name="message">Empty if the request must not be repeated.</param>
    private static void Append(string signature, string message)
    {
        var line = MorvaneGame.App.Secrets.Protect($"{signature} {message}");
        SaveLoadManager.AppendToFile(line + "\n", FileName, RequestQueue.Folder);
    }

    /// <summary>Returns the messages to repeat after a login. If there are any, <see cref="IsResending"/> is true from now on.</summary>
    public List<string> StartResending()
    {
        var messages = _lastOnServer is null ? [] : FindLostMessages(_lastOnServer);
        IsResending = messages.Count > 0;
        if (IsResending)
            messages.Add(APIManager.BuildRequest(APIManager.HelloRequest).RequestMessage);
        return messages;
    }

    public void StopResending() => IsResending = false;

    /// <returns>The logged messages that were sent after the last requests that the server has processed. Empty if the log doesn't contain these requests,
    /// because the player has used another computer in the meantime.</returns>
    private static List<string> FindLostMessages(LastSignatures lastOnServer)
    {
        // If one of these requests is still queued, the server has processed it, but its response was lost. The server has all earlier requests, too,
        // so there is nothing to repeat.
        if (APIManager.QueuedRequests.PendingRequests.Any(record => lastOnServer.Contains(Envelope.GetSignature(record.request_message))))
            return [];

        List<string> laterMessages = [];
        foreach (var (signature, message) in ReadBackwards())
        {
            if (lastOnServer.Contains(signature))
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
