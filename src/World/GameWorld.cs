using System.Diagnostics;
using Morvane.Base;
using Morvane.World.Clubs;
using Morvane.World.People;
using Morvane.World.Rankings;
using Morvane.World.Tournaments;

namespace Morvane.World;

/// <summary>The game server without the network part. The game uses it as its built-in server, and src/Server adds web sockets.</summary>
/// <remarks>
/// All requests are processed one after the other, under one lock. So features need no locks of their own, and never see each other's unfinished
/// changes.
/// </remarks>
public sealed class GameWorld : IDisposable
{
    private const int MaxCachedSummaries = 20_000, MaxFailuresPerRequest = 3;

    private readonly Lock _lock = new();
    private readonly Dictionary<int, LoadedPlayer> _players = [];
    private readonly HashSet<int> _accessedPlayerIds = [];
    private readonly Dictionary<int, Session> _sessions = [];
    private readonly Dictionary<int, PlayerSummary> _summaries = [];
    private readonly Dictionary<string, int> _failureCountsByRequest = [];
    private List<(Session To, string Message)> _outgoingMessages = [];
    private DateTime _lastTickTime;

    /// <summary>Whether accounts may be due for deletion. Becomes true once a minute, so that the server looks for such accounts.</summary>
    private bool _hasDueDeletions;

    /// <exception cref="InvalidDataException">The settings are invalid.</exception>
    /// <exception cref="DataFileException">The data file is damaged, or comes from a newer version.</exception>
    public GameWorld(WorldSettings settings)
    {
        Settings = settings;
        Announcements.Validate(settings.Announcements, new(settings.LanguageFolder));
        IdentityTokens.ValidateProviders(settings.IdentityProviders);
        Database = new Database(settings.DataFile, settings.IsBuiltInServer);
        // Stored clubs may still count simulated players as members, from a time when the server had some. So count their members again.
        if (!settings.HasSimulatedPlayers)
            Database.ScheduleRecountOfSimulatedMembers();
        if (Database.SavedDowntime is var (last, savedSeconds))
            DowntimeSeconds = savedSeconds + GetSecondsBetween(last, Now);
    }

    internal WorldSettings Settings { get; }
    internal Database Database { get; }
    internal DateTime Now => Settings.Clock();

    /// <summary>
    /// Total downtime of the server in seconds. Players don't count as absent during that time, as nobody could log in. Not used by the built-in
    /// server.
    /// </summary>
    internal long DowntimeSeconds { get; private set; }

    private static long GetSecondsBetween(DateTime last, DateTime now) => Math.Max(0, (long)(now - last).TotalSeconds);

    /// <summary>All simulated players. Created when they are first needed.</summary>
    internal Population People => field ??= new(Settings.Seed, isEmpty: !Settings.HasSimulatedPlayers, Settings.CanDisplayText);
    internal SimulatedLeaderboards SimulatedLeaderboards => field ??= new(People);
    internal SimulatedLeagues Leagues => field ??= new(People);
    internal ClubNotifier ClubNotifier => field ??= new(this);
    internal LocalizedTexts LocalizedTexts => field ??= new(Settings.LanguageFolder);

    internal IdentityTokens IdentityTokens => field ??= new(Settings.IdentityProviders,
        Settings.IsBuiltInServer || Settings.AllowsLocalSignIn ? Database.GetOrCreateSigningKey() : null);

    /// <summary>
    /// Whether the data file was written by a newer version, and can't be used by this one. Only reads the file's header, without opening the
    /// database.
    /// </summary>
    public static bool IsFileFromNewerVersion(string file) => Database.IsFileFromNewerVersion(file);

    /// <summary>Whether the error means that the data file can't be written now. The same request may succeed later.</summary>
    public static bool IsDataFileError(Exception error) => Database.IsDataFileError(error);

    /// <summary>
    /// Whether a request reports something that the player has done, such as winning a level. The game repeats these requests until it gets a
    /// response, and the server processes each of them only once.
    /// </summary>
    public static bool IsActionReport(string requestName) => RequestRouter.IsActionReport(requestName);

    /// <param name="name">Path of the page, such as "terms".</param>
    /// <param name="language">Language code of the reader.</param>
    /// <param name="homeFolder">The game's home folder; empty for a remote server.</param>
    /// <returns>The page as HTML; null if it doesn't exist.</returns>
    public string? RenderPage(string name, string language, string homeFolder = "", PageAction action = PageAction.None)
    {
        lock (_lock)
            return PageRenderer.RenderPage(LocalizedTexts, name, language, homeFolder, Settings.HasSimulatedPlayers)
                ?? Invitations.RenderPage(this, name, language)
                ?? PlayerPages.RenderPage(this, name, language, homeFolder, action);
    }

    /// <returns>Path of the file with all texts of a language; null for an unknown language code.</returns>
    public string? FindTextFile(string languageCode) => LocalizedTexts.FindTextFile(languageCode);

    /// <summary>Finds a file of the published game by its name. Invited players can download these files.</summary>
    /// <returns>Path of the file; null if there is none with this name.</returns>
    public string? FindGameFile(string fileName) =>
        Invitations.FindDownloads(Settings.DownloadFolder).FirstOrDefault(game => Path.GetFileName(game.File) == fileName).File;

    /// <summary>Signs in a player with just a name, if the server allows that.</summary>
    /// <param name="provider">Identity provider that the server stands in for, such as "google".</param>
    /// <returns>User id and signed token, to be used like those from the identity provider. Null if the server doesn't allow this.</returns>
    public (string Subject, string Token)? SignIn(string provider, string name)
    {
        lock (_lock)
            return IdentityTokens.IssueToken(provider, name, Now);
    }

    /// <summary>Processes a message. The response is sent by the next <see cref="Commit"/>.</summary>
    /// <param name="saveData">The player's data from the game's own files. Null on a remote server, and for requests that don't need it.</param>
    public void Process(Session session, string message, PlayerSaveData? saveData = null)
    {
        lock (_lock)
        {
            if (session.IsClosed)
                return;
            // Remember where to insert the response. It must come before all push messages that the request causes.
            var (responseIndex, startTimestamp, previousGrowth) = (_outgoingMessages.Count, Stopwatch.GetTimestamp(), Database.DatabaseGrowthInBytes);
            var request = Envelope.Read(message, Settings.SignatureSalt);
            if (request is not null && RequestRouter.ProcessAndGetResponse(this, session, request, saveData) is { } response)
            {
                _outgoingMessages.Insert(Math.Min(responseIndex, _outgoingMessages.Count), (session, response));
                session.ChangeUnsentCharacterCount(response.Length);
            }
            else
            {
                session.HasWrongSalt = request is null && Envelope.IsWellFormed(message);
                session.Close();
            }
            session.ProcessingTime += Stopwatch.GetElapsedTime(startTimestamp);
            session.DatabaseGrowthInBytes += Database.DatabaseGrowthInBytes - previousGrowth;
        }
    }

    /// <summary>Saves all changes to disk, then sends all queued messages. Must not be called concurrently.</summary>
    /// <remarks>If saving fails, no responses are sent. Games repeat requests that got no response.</remarks>
    public void Commit()
    {
        List<(Session To, string Message)> queued;
        lock (_lock)
        {
            try
            {
                Database.Commit();
            }
            catch
            {
                if (!Database.NeedsCommit)
                    CloseSessionsAwaitingResponses();
                throw;
            }
            queued = _outgoingMessages;
            _outgoingMessages = [];
        }
        try
        {
            if (queued.Count > 0)
                Database.Flush();
        }
        catch
        {
            foreach (var (to, _) in queued)
                to.Close();
            throw;
        }
        foreach (var (to, message) in queued)
            to.Send(message);
    }

    /// <summary>
    /// Called when unsaved changes were lost. Closes all connections that wait for a response, so that their games repeat the requests.
    /// </summary>
    private void CloseSessionsAwaitingResponses()
    {
        _players.Clear();
        _summaries.Clear();
        foreach (var (session, _) in _outgoingMessages)
            session.Close();
        _outgoingMessages.Clear();
    }

    /// <summary>
    /// Runs all periodic work that is due. Must be called once a second. The next <see cref="Commit"/> sends the resulting messages.
    /// </summary>
    public void Tick()
    {
        lock (_lock)
        {
            var previousTickTime = _lastTickTime;
            var now = Now;
            _lastTickTime = now;
            // A long gap means that the computer was suspended, which counts as downtime.
            if (previousTickTime > default(DateTime) && now - previousTickTime > TimeSpan.FromHours(1))
                DowntimeSeconds += GetSecondsBetween(previousTickTime, now);
            if (now.Minute != previousTickTime.Minute || now - previousTickTime > TimeSpan.FromHours(1))
            {
                RunTransaction(() => Housekeeping.Run(this));
                _hasDueDeletions = true;
            }
            if (_hasDueDeletions)
                _hasDueDeletions = PlayerPages.TryRunDueAccountDeletion(this);
            if (previousTickTime > default(DateTime) && now > previousTickTime && _sessions.Count > 0)
                RunTransaction(() => PushMessageSender.SendMessages(this, previousTickTime, now));
        }
    }

    public void Disconnect(Session session)
    {
        lock (_lock)
        {
            session.Close();
            LogOut(session);
        }
    }

    internal void LogOut(Session session)
    {
        if (_sessions.GetValueOrDefault(session.PlayerId) == session)
            UnloadPlayer(session.PlayerId);
        session.PlayerId = 0;
    }

    /// <summary>The real player with this id; null if there is none. Changes to the player are saved at the end of the request.</summary>
    internal Player? FindPlayer(int id)
    {
        if (!_players.TryGetValue(id, out var loaded))
        {
            if (Database.FindPlayerState(id) is not { } state)
                return null;
            _players[id] = loaded = new LoadedPlayer(Json.Read<Player>(state)) { SavedState = state };
            loaded.Player.CorrectFutureTimes(Now);
        }
        _accessedPlayerIds.Add(id);
        return loaded.Player;
    }

    /// <summary>
    /// Data of a real player that is shown in lists; null if there is no player with this id. Lists can contain hundreds of players, so only this
    /// part of their data is cached.
    /// </summary>
    internal PlayerSummary? FindPlayerSummary(int id)
    {
        if (_players.TryGetValue(id, out var loaded))
            return PlayerSummary.Create(loaded.Player);
        if (_summaries.TryGetValue(id, out var summary))
            return summary;
        if (Database.FindPlayerState(id) is not { } state)
            return null;
        if (_summaries.Count >= MaxCachedSummaries)
            _summaries.Clear();
        return _summaries[id] = PlayerSummary.Create(Json.Read<Player>(state));
    }

    /// <summary>Removes a deleted player from memory, and closes the connection.</summary>
    internal void RemovePlayer(int playerId)
    {
        _sessions.GetValueOrDefault(playerId)?.Close();
        UnloadPlayer(playerId);
    }

    private void UnloadPlayer(int playerId)
    {
        _sessions.Remove(playerId);
        _players.Remove(playerId);
        _summaries.Remove(playerId);
        _accessedPlayerIds.Remove(playerId);
    }

    internal bool IsOnline(int playerId) => _sessions.ContainsKey(playerId);

    /// <summary>Sends a push message to a player, if they are online.</summary>
    internal void SendPush(int playerId, string message)
    {
        if (!_sessions.TryGetValue(playerId, out var session))
            return;
        _outgoingMessages.Add((session, message));
        session.ChangeUnsentCharacterCount(message.Length);
    }

    /// <summary>Logs in a player on this connection, and closes the player's previous connection.</summary>
    internal void LogIn(Session session, int playerId)
    {
        if (_sessions.TryGetValue(playerId, out var previousSession) && previousSession != session)
            previousSession.Close();
        _sessions[playerId] = session;
        session.PlayerId = playerId;
        session.IsReplaying = true;
    }

    /// <summary>Runs work as a transaction: if it fails, all of its changes are undone.</summary>
    /// <returns>The error; null if the work succeeded.</returns>
    internal Exception? RunTransaction(Action work)
    {
        var queuedCount = _outgoingMessages.Count;
        try
        {
            Database.SetSavepoint();
            work();
            foreach (var id in _accessedPlayerIds)
                if (_players[id] is var loaded && Json.Write(loaded.Player) is var state && state != loaded.SavedState)
                {
                    Database.SavePlayerState(id, loaded.SavedState = state);
                    _summaries.Remove(id);
                }
            Database.ReleaseSavepoint();
            return null;
        }
        catch (Exception error)
        {
            if (Database.TryRollBackToSavepoint())
            {
                foreach (var (to, message) in _outgoingMessages[queuedCount..])
                    to.ChangeUnsentCharacterCount(-message.Length);
                _outgoingMessages.RemoveRange(queuedCount, _outgoingMessages.Count - queuedCount);
            }
            else
                CloseSessionsAwaitingResponses();
            foreach (var id in _accessedPlayerIds)
                _players.Remove(id);
            Settings.ReportError(error);
            return error;
        }
        finally
        {
            foreach (var id in _accessedPlayerIds)
                if (!IsOnline(id))
                    _players.Remove(id);
            _accessedPlayerIds.Clear();
        }
    }

    /// <summary>
    /// Counts a failed request. Returns true if the request has failed so often that the server should respond anyway. Without a response, the game
    /// would repeat the request for ever, and none of its later requests would be processed. Errors of the data file don't count, as they may be
    /// temporary.
    /// </summary>
    /// <param name="requestKey">Text that identifies the request.</param>
    internal bool HasFailedTooOften(string requestKey, Exception error)
    {
        if (Database.IsDataFileError(error))
            return false;
        if (_failureCountsByRequest.Count > 1000)
            _failureCountsByRequest.Clear();
        return (_failureCountsByRequest[requestKey] = _failureCountsByRequest.GetValueOrDefault(requestKey) + 1) >= MaxFailuresPerRequest;
    }

    public void Dispose()
    {
        lock (_lock)
            Database.Dispose();
    }

    private sealed record LoadedPlayer(Player Player)
    {
        public string SavedState = "";
    }
}
