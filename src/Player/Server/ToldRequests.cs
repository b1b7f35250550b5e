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
internal static class ToldRequests
{
    private const string File = "told.qdrz", FileBefore = "told_before.qdrz";

    /// <summary>Size in bytes at which a new file is started. It is enough for some days of intensive play.</summary>
    private const int Long = 1 << 20;

    /// <summary>
    /// Marks the start of the log. If a restored server knows none of the player's requests, the game repeats everything from here.
    /// </summary>
    private const string Beginning = "beginning";

    /// <param name="isDone">False until the server has answered. In this case the message isn't kept: the player may see an error, so the request
    /// must not be repeated later.</param>
    public static void Add(string request, string message, bool isDone = true)
    {
        var isTold = GameWorld.IsTold(request);
        // The built-in server needs no log, as it reads the player's data from the game's own files.
        if (!MorvaneGame.Settings.HasServer || !APIManager.ServerNotesRequests || !isTold && request != APIManager.UserReload || !Envelope.IsWellFormed(message))
            return;
        if (Size(File) + Size(FileBefore) == 0)
        {
            Append(Beginning, "");
            // Earlier versions of the game had no log. Add the last request that they sent, as a server restored from an old backup will refer to
            // it.
            Append(APIManager.LastNoted, "");
        }
        else if (Size(File) > Long)
        {
            SaveLoadManager.SaveFile(SaveLoadManager.LoadFile(File, RequestQueue.Folder), FileBefore, RequestQueue.Folder);
            SaveLoadManager.DeleteFile(File, RequestQueue.Folder);
        }
        var sent = Envelope.SignedWith(MorvaneGame.Settings.Salt, message);
        Append(Envelope.SignatureIn(sent), isTold && isDone ? sent : "");
    }

    private static long Size(string file) => MorvaneGame.App.Files.Size($"{RequestQueue.Folder}/{file}");

    private static void Append(string signature, string message) =>
        SaveLoadManager.AppendFile(MorvaneGame.App.Secrets.Protect($"{signature} {message}") + "\n", File, RequestQueue.Folder);

    /// <param name="last">The signatures that the server has sent at the login, separated by a space.</param>
    /// <returns>All later messages. Empty if the log doesn't contain these requests, because the player has used another computer in the
    /// meantime.</returns>
    public static List<string> After(string last)
    {
        var (later, known) = (new List<string>(), last.Split(' ').Select(static one => one.Length > 0 ? one : Beginning).ToList());
        // If one of these requests is still queued, the server has lost nothing. Only the response didn't reach the game.
        if (APIManager.QueuedRequests.Waiting.Any(record => known.Contains(Envelope.SignatureIn(record.request_message))))
            return later;
        foreach (var file in (string[])[File, FileBefore])
            foreach (var line in SaveLoadManager.LoadFile(file, RequestQueue.Folder).Split('\n', StringSplitOptions.RemoveEmptyEntries).Reverse())
            {
                // Skip a damaged line, and use all others.
                if (MorvaneGame.App.Secrets.Read(line)?.Split(' ', 2) is not [var signature, var message])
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

    public static void Forget()
    {
        SaveLoadManager.DeleteFile(File, RequestQueue.Folder);
        SaveLoadManager.DeleteFile(FileBefore, RequestQueue.Folder);
    }
}
