using System.Diagnostics;
using Morvane.World.Clubs;
using Morvane.World.People;
using Morvane.World.Rankings;
using Morvane.World.Storage;
using Morvane.World.Tournaments;

namespace Morvane.World;

/// <summary>The game server without the network part. The game uses it as its built-in server, and src/Server adds web sockets.</summary>
/// <remarks>
/// All requests are processed one after the other, under one lock. So features need no locks of their own, and never see each other's unfinished
/// changes. Public members are for the game and for src/Server. Internal ones are for the features, which run under the lock.
/// </remarks>
public sealed class GameWorld : IDisposable
{
    private const int MaxStoredFailureCounts = 1000;

    /// <summary>If this much time has passed since the last tick, the computer was suspended.</summary>
    private static readonly TimeSpan _minSuspensionTime = TimeSpan.FromHours(1);

    private readonly Lock _lock = new();
    private readonly DataFile _dataFile;
    private readonly LoadedPlayers _players;
    private readonly OutgoingMessages _outgoingMessages = new();
    private readonly Transactions _transactions;

    /// <summary>Connections of all logged-in players, by player id.</summary>
    private readonly Dictionary<int, Session> _sessions = [];

    private readonly Dictionary<string, int> _failureCountsByRequest = [];
    private DateTime _lastTickTime;

    /// <summary>Whether accounts may be due for deletion. Becomes true once a minute, so that the server looks for such accounts.</summary>
    private bool _mayHaveDueDeletions;

    /// <exception cref="InvalidDataException">The settings are invalid.</exception>
    /// <exception cref="DataFileException">The data file is damaged, or comes from a newer version.</exception>
    public GameWorld(WorldSettings settings)
    {
        Settings = settings;
        Announcements.Validate(settings.Announcements, new(settings.LanguageFolder));
        IdentityTokens.ValidateProviders(settings.IdentityProviders);
        _dataFile = new DataFile(settings.DataFile, settings.IsBuiltInServer);
        Database = new Database(_dataFile);
        _players = new LoadedPlayers(Database.Accounts, settings.Clock, IsOnline);
        _transactions = new Transactions(_dataFile, _players, _outgoingMessages, settings.ReportError);
        // Stored clubs may still count simulated players as members, from a time when the server had some. So count their members again.
        if (!settings.HasSimulatedPlayers)
            Database.Clubs.ScheduleRecountOfSimulatedMembers();
        if (Database.Server.SavedDowntime is var (lastRunTime, savedSeconds))
            DowntimeSeconds = savedSeconds + GetSecondsBetween(lastRunTime, Now);
    }

    public void Dispose()
    {
        lock (_lock)
            _dataFile.Dispose();
    }

    internal WorldSettings Settings { get; }
    internal Database Database { get; }
    internal DateTime Now => Settings.Clock();

    /// <summary>
    /// Total downtime of the server in seconds. Players don't count as absent during that time, as nobody could log in. Not used by the built-in
    /// server.
    /// </summary>
    internal long DowntimeSeconds { get; private set; }

    /// <summary>All simulated players. Created when they are first needed.</summary>
    internal Population People => field ??= new(Settings.Seed, isEmpty: !Settings.HasSimulatedPlayers, Settings.CanDisplayText);
    internal SimulatedLeaderboards SimulatedLeaderboards => field ??= new(People);
    internal SimulatedLeagues Leagues => field ??= new(People);
    internal ClubNotifier ClubNotifier => field ??= new(this);
    internal ApplicationSchedule ApplicationSchedule => field ??= new(this);
    internal LocalizedTexts LocalizedTexts => field ??= new(Settings.LanguageFolder);

    /// <summary>
    /// Whether the data file was written by a newer version, and can't be used by this one. Only reads the file's header, without opening the
    /// database.
    /// </summary>
    public static bool IsFileFromNewerVersion(string file) => Schema.IsFileFromNewerVersion(file);

    /// <summary>Whether the error means that the data file can't be written now. The same request may succeed later.</summary>
    public static bool IsDataFileError(Exception error) => DataFile.IsFileError(error);

    /// <summary>
    /// Whether a request reports something that the player has done, such as winning a level. The game repeats these requests until it gets a
    /// response, and the server processes each of them only once.
    /// </summary>
    public static bool IsActionReport(string requestName) => RequestRouter.IsActionReport(requestName);

    /// <summary>
    /// Processes a message. The response is sent by the next <see cref="Commit"/>. If there is no response, the connection is closed instead.
    /// </summary>
    /// <param name="saveData">The player's data from the game's own files. Null on a remote server, and for requests that don't need it.</param>
    public void Process(Session session, string message, PlayerSaveData? saveData = null)
    {
        lock (_lock)
        {
            if (session.IsClosed)
                return;
            var startTimestamp = Stopwatch.GetTimestamp();
            var previousGrowth = _dataFile.GrowthInBytes;
            var firstNewMessageIndex = _outgoingMessages.Count;

            var request = Envelope.Read(message, Settings.SignatureSalt);
            var response = request is null ? null : RequestRouter.ProcessAndGetResponse(this, session, request, saveData);
            if (response is not null)
            {
                // The response must come before all push messages that the request has caused. If the request has failed, the queue may be shorter now.
                _outgoingMessages.Insert(Math.Min(firstNewMessageIndex, _outgoingMessages.Count), session, response);
            }
            else
            {
                session.HasWrongSalt = request is null && Envelope.IsWellFormed(message);
                session.Close();
            }

            session.ProcessingTime += Stopwatch.GetElapsedTime(startTimestamp);
            session.DatabaseGrowthInBytes += _dataFile.GrowthInBytes - previousGrowth;
        }
    }

    /// <summary>Saves all changes to disk, then sends all queued messages. Must not be called concurrently.</summary>
    /// <remarks>If saving fails, no responses are sent. Games repeat requests that got no response.</remarks>
    public void Commit()
    {
        List<(Session To, string Message)> messages;
        lock (_lock)
            messages = _transactions.Commit();
        if (messages.Count == 0)
            return;
        try
        {
            _dataFile.Flush();
        }
        catch
        {
            foreach (var (to, _) in messages)
                to.Close();
            throw;
        }
        foreach (var (to, message) in messages)
            to.Send(message);
    }

    /// <summary>
    /// Runs all periodic work that is due. Must be called once a second. The next <see cref="Commit"/> sends the resulting messages.
    /// </summary>
    public void Tick()
    {
        lock (_lock)
        {
            var now = Now;
            var previousTickTime = _lastTickTime;
            _lastTickTime = now;
            var isFirstTick = previousTickTime == default;
            var wasSuspended = !isFirstTick && now - previousTickTime > _minSuspensionTime;
            if (wasSuspended)
                DowntimeSeconds += GetSecondsBetween(previousTickTime, now);

            if (isFirstTick || wasSuspended || now.Minute != previousTickTime.Minute)
            {
                Housekeeping.Run(this);
                _mayHaveDueDeletions = true;
            }
            if (_mayHaveDueDeletions)
                _mayHaveDueDeletions = AccountDeletion.TryRunNextDue(this);
            var isAnybodyOnline = _sessions.Count > 0;
            if (!isFirstTick && now > previousTickTime && isAnybodyOnline && ApplicationSchedule.TryProcessDue(now))
                ClubNotifier.SendDueMessages(now);
        }
    }

    /// <returns>0 if the clock was set back in the meantime.</returns>
    private static long GetSecondsBetween(DateTime last, DateTime now) => Math.Max(0, (long)(now - last).TotalSeconds);

    public void Disconnect(Session session)
    {
        lock (_lock)
        {
            session.Close();
            LogOut(session);
        }
    }

    /// <param name="name">Path of the page, such as "terms".</param>
    /// <param name="language">Language code of the reader.</param>
    /// <param name="homeFolder">The game's home folder; empty for a remote server.</param>
    /// <param name="action">Button that the player has pressed on the page. It takes effect before the page is rendered.</param>
    /// <returns>The page as HTML; null if it doesn't exist.</returns>
    public string? RenderPage(string name, string language, string homeFolder = "", PageAction action = PageAction.None)
    {
        lock (_lock)
            return StaticPages.Render(LocalizedTexts, name, language, homeFolder, Settings.HasSimulatedPlayers)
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
            return CreateIdentityTokens().IssueToken(provider, name, Now);
    }

    /// <summary>
    /// Creates the object that verifies and issues identity tokens. If the server issues tokens, the first call also saves a new key for them.
    /// </summary>
    /// <remarks>Don't cache the result: if the transaction that has saved the key fails later, another key must be created.</remarks>
    internal IdentityTokens CreateIdentityTokens()
    {
        var canIssueTokens = Settings.IsBuiltInServer || Settings.AllowsLocalSignIn;
        return new(Settings.IdentityProviders, canIssueTokens ? Database.Server.GetOrCreateSigningKey() : null);
    }

    /// <summary>The real player with this id; null if there is none. Changes to the player are saved at the end of the request.</summary>
    internal Player? FindPlayer(int id) => _players.Find(id);

    /// <inheritdoc cref="LoadedPlayers.FindSummary"/>
    internal PlayerSummary? FindPlayerSummary(int id) => _players.FindSummary(id);

    /// <summary>Logs in a player on this connection, and closes the player's previous connection.</summary>
    internal void LogIn(Session session, int playerId)
    {
        if (_sessions.TryGetValue(playerId, out var previousSession) && previousSession != session)
            previousSession.Close();
        _sessions[playerId] = session;
        session.PlayerId = playerId;
        session.IsReplaying = true;
    }

    internal void LogOut(Session session)
    {
        // The player may already have logged in again, on another connection.
        if (_sessions.GetValueOrDefault(session.PlayerId) == session)
            UnloadPlayer(session.PlayerId);
        session.PlayerId = 0;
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
    }

    internal bool IsOnline(int playerId) => _sessions.ContainsKey(playerId);

    /// <summary>Sends a push message to a player, if they are online.</summary>
    internal void SendPush(int playerId, string message)
    {
        if (_sessions.TryGetValue(playerId, out var session))
            _outgoingMessages.Add(session, message);
    }

    /// <inheritdoc cref="Transactions.Run"/>
    internal Exception? RunTransaction(Action work) => _transactions.Run(work);

    /// <summary>Runs one of several transactions that don't depend on each other.</summary>
    /// <returns>
    /// False if the data file can't be written now. Then run the other transactions later, as all players have to wait during each attempt. True if the
    /// work has succeeded, or has failed for another reason, e.g. because the data of a single club is damaged.
    /// </returns>
    internal bool RunIndependentTransaction(Action work) => RunTransaction(work) is not { } error || !DataFile.IsWriteBlocked(error);

    /// <summary>Counts a failed request.</summary>
    /// <param name="requestKey">Text that identifies the request.</param>
    /// <returns>How many times this request has failed.</returns>
    internal int CountFailure(string requestKey)
    {
        if (_failureCountsByRequest.Count > MaxStoredFailureCounts)
            _failureCountsByRequest.Clear();
        var failureCount = _failureCountsByRequest.GetValueOrDefault(requestKey) + 1;
        _failureCountsByRequest[requestKey] = failureCount;
        return failureCount;
    }
}
