using System.Diagnostics;
using Morvane.Base;
using Morvane.World.Clubs;
using Morvane.World.People;
using Morvane.World.Rankings;
using Morvane.World.Tournaments;

namespace Morvane.World;

/// <summary>
/// The game server without a network: messages in, messages out. The game calls it as its built-in server; src/Server adds web sockets.
/// </summary>
/// <remarks>
/// All requests are processed one after the other, under one lock. So no feature needs a lock of its own, or sees unfinished changes of another.
/// </remarks>
public sealed class GameWorld : IDisposable
{
    private const int MostLooks = 20_000, MostFailures = 3;

    private readonly Lock _hand = new();
    private readonly Dictionary<int, Known> _players = [];
    private readonly HashSet<int> _touched = [];
    private readonly Dictionary<int, Visit> _visits = [];
    private readonly Dictionary<int, Look> _looks = [];
    private readonly Dictionary<string, int> _failures = [];
    private List<(Visit To, string Message)> _letters = [];
    private DateTime _told;

    /// <summary>True if there may be accounts whose deletion is due. Set once a minute.</summary>
    private bool _mayDelete;

    /// <exception cref="InvalidDataException">The settings are invalid.</exception>
    /// <exception cref="FileRefusedException">The data file is damaged, or comes from a newer version.</exception>
    public GameWorld(WorldSettings settings)
    {
        Settings = settings;
        Announcements.Check(settings.Announcements, new(settings.Words));
        IdentityTokens.Check(settings.IdentityProviders);
        Store = new Store(settings.DataFile, settings.AtHome);
        // Clubs may have had simulated members when the server last ran. Count their members again.
        if (!settings.People)
            Store.CountMixedClubsSoon();
        if (Store.Rest is var (last, rested))
            Rested = rested + SecondsBetween(last, Now);
    }

    internal WorldSettings Settings { get; }
    internal Store Store { get; }
    internal DateTime Now => Settings.Clock();

    /// <summary>Total downtime of the server in seconds. It doesn't count as absence of the players, as nobody could log in.</summary>
    internal long Rested { get; private set; }

    private static long SecondsBetween(DateTime last, DateTime now) => Math.Max(0, (long)(now - last).TotalSeconds);

    /// <summary>All simulated players. Created when they are first needed.</summary>
    internal Population People => field ??= new(Settings.Seed, isEmpty: !Settings.People, Settings.CanWrite);
    internal Champions Champions => field ??= new(People);
    internal Leagues Leagues => field ??= new(People);
    internal ClubNews News => field ??= new(this);
    internal Words Words => field ??= new(Settings.Words);

    internal IdentityTokens IdentityTokens => field ??= new(Settings.IdentityProviders,
        Settings.AtHome || Settings.LocalIdentities ? Store.Secret() : null);

    /// <summary>
    /// Whether the data file comes from a newer version, so that this one can't use it. Only reads the file's header, without opening the database.
    /// </summary>
    public static bool IsOfNewerVersion(string file) => Store.IsOfNewerVersion(file);

    /// <summary>Whether the error means that the data file can't be written now. The same request may succeed later.</summary>
    public static bool IsFaultOfFile(Exception error) => Store.IsFaultOfFile(error);

    /// <summary>Whether a request reports something that the player has done, and isn't only a query.</summary>
    public static bool IsTold(string request) => Requests.IsTold(request);

    /// <param name="name">Path of the page, such as "terms".</param>
    /// <param name="language">Language code of the reader.</param>
    /// <param name="folder">The game's home folder; empty for a remote server.</param>
    /// <returns>The page as HTML; null if it doesn't exist.</returns>
    public string? Page(string name, string language, string folder = "", PageAnswer answer = PageAnswer.None)
    {
        lock (_hand)
            return Pages.Write(Words, name, language, folder, Settings.People) ?? Invitations.Write(this, name, language)
                ?? OwnPages.Write(this, name, language, folder, answer);
    }

    /// <returns>Path of the file with all texts of a language; null for an unknown language code.</returns>
    public string? Texts(string language) => Words.FileOf(language);

    /// <returns>Path of the published game with this file name; null if there is none.</returns>
    public string? Game(string name) => Invitations.Games(Settings.Games).FirstOrDefault(game => Path.GetFileName(game.File) == name).File;

    /// <summary>Signs in a player who only gives a name, if that is allowed.</summary>
    /// <param name="provider">Identity provider in whose place the server signs the player in.</param>
    /// <returns>User id and signed token, as from the identity provider. Null if not allowed.</returns>
    public (string Subject, string Token)? SignIn(string provider, string name)
    {
        lock (_hand)
            return IdentityTokens.Vouch(provider, name, Now);
    }

    /// <summary>Processes a message. The response is sent by the next <see cref="Commit"/>.</summary>
    /// <param name="home">The player's data from the game's own files. Null on a remote server.</param>
    public void Take(Visit visit, string message, HomeCopy? home = null)
    {
        lock (_hand)
        {
            if (visit.IsClosed)
                return;
            // Remember where to insert the response, as push messages that the request causes must follow it.
            var (at, began, size) = (_letters.Count, Stopwatch.GetTimestamp(), Store.Grown);
            var request = Envelope.Read(message, Settings.Salt);
            if (request is not null && Requests.Answer(this, visit, request, home) is { } answer)
            {
                _letters.Insert(Math.Min(at, _letters.Count), (visit, answer));
                visit.Written(answer.Length);
            }
            else
            {
                visit.HasOtherSalt = request is null && Envelope.IsWellFormed(message);
                visit.Close();
            }
            visit.Spent += Stopwatch.GetElapsedTime(began);
            visit.Grown += Store.Grown - size;
        }
    }

    /// <summary>Saves all changes to disk, then sends the responses. Must not be called concurrently.</summary>
    /// <remarks>If saving fails, nothing is sent, so that the games repeat their requests.</remarks>
    public void Commit()
    {
        List<(Visit To, string Message)> letters;
        lock (_hand)
        {
            try
            {
                Store.Commit();
            }
            catch
            {
                if (!Store.HasWork)
                    SendAwayWhoWaits();
                throw;
            }
            (letters, _letters) = (_letters, []);
        }
        try
        {
            if (letters.Count > 0)
                Store.Flush();
        }
        catch
        {
            foreach (var (to, _) in letters)
                to.Close();
            throw;
        }
        foreach (var (to, message) in letters)
            to.Send(message);
    }

    /// <summary>
    /// Called when unsaved changes are lost. Closes all connections that wait for a response, so that their games repeat the requests.
    /// </summary>
    private void SendAwayWhoWaits()
    {
        _players.Clear();
        _looks.Clear();
        foreach (var (visit, _) in _letters)
            visit.Close();
        _letters.Clear();
    }

    /// <summary>Runs all regular work that is due. Must be called once a second. Messages are sent by the next <see cref="Commit"/>.</summary>
    public void Tick()
    {
        lock (_hand)
        {
            var (after, until) = (_told, Now);
            _told = until;
            // A long gap means that the computer was suspended. That counts as downtime.
            if (after > default(DateTime) && until - after > TimeSpan.FromHours(1))
                Rested += SecondsBetween(after, until);
            if (until.Minute != after.Minute || until - after > TimeSpan.FromHours(1))
            {
                Do(() => Housekeeping.Go(this));
                _mayDelete = true;
            }
            if (_mayDelete)
                _mayDelete = OwnPages.DeleteNext(this);
            if (after > default(DateTime) && until > after && _visits.Count > 0)
                Do(() => Happenings.Tell(this, after, until));
        }
    }

    public void Leave(Visit visit)
    {
        lock (_hand)
        {
            visit.Close();
            LogOut(visit);
        }
    }

    internal void LogOut(Visit visit)
    {
        if (_visits.GetValueOrDefault(visit.Player) == visit)
            Drop(visit.Player);
        visit.Player = 0;
    }

    /// <summary>The real player with this id; null if there is none. Changes are saved at the end of the request.</summary>
    internal Player? Player(int id)
    {
        if (!_players.TryGetValue(id, out var known))
        {
            if (Store.StateOf(id) is not { } state)
                return null;
            _players[id] = known = new Known(Json.Read<Player>(state)) { Saved = state };
            known.Player.Correct(Now);
        }
        _touched.Add(id);
        return known.Player;
    }

    /// <summary>
    /// The data about a real player that lists show; null if there is no player with this id. Lists need hundreds of players, so only this part of
    /// their data is kept in memory.
    /// </summary>
    internal Look? LookOf(int id)
    {
        if (_players.TryGetValue(id, out var known))
            return Look.Of(known.Player);
        if (_looks.TryGetValue(id, out var look))
            return look;
        if (Store.StateOf(id) is not { } state)
            return null;
        if (_looks.Count >= MostLooks)
            _looks.Clear();
        return _looks[id] = Look.Of(Json.Read<Player>(state));
    }

    /// <summary>Removes a deleted player from memory, and closes the connection.</summary>
    internal void Forget(int player)
    {
        _visits.GetValueOrDefault(player)?.Close();
        Drop(player);
    }

    private void Drop(int player)
    {
        _visits.Remove(player);
        _players.Remove(player);
        _looks.Remove(player);
        _touched.Remove(player);
    }

    internal bool IsOnline(int player) => _visits.ContainsKey(player);

    /// <summary>Sends a push message to a player, if they are online.</summary>
    internal void Push(int player, string message)
    {
        if (!_visits.TryGetValue(player, out var visit))
            return;
        _letters.Add((visit, message));
        visit.Written(message.Length);
    }

    /// <summary>Logs in a player on this connection, and closes the player's previous connection.</summary>
    internal void LogIn(Visit visit, int player)
    {
        if (_visits.TryGetValue(player, out var old) && old != visit)
            old.Close();
        _visits[player] = visit;
        (visit.Player, visit.Replays) = (player, true);
    }

    /// <summary>Runs work as a transaction: if it fails, all of its changes are undone.</summary>
    /// <returns>The error; null if the work succeeded.</returns>
    internal Exception? Do(Action work)
    {
        var letters = _letters.Count;
        try
        {
            Store.Mark();
            work();
            foreach (var id in _touched)
                if (_players[id] is var known && Json.Write(known.Player) is var state && state != known.Saved)
                {
                    Store.SaveState(id, known.Saved = state);
                    _looks.Remove(id);
                }
            Store.KeepSinceMark();
            return null;
        }
        catch (Exception error)
        {
            if (Store.UndoSinceMark())
            {
                foreach (var (to, message) in _letters[letters..])
                    to.Written(-message.Length);
                _letters.RemoveRange(letters, _letters.Count - letters);
            }
            else
                SendAwayWhoWaits();
            foreach (var id in _touched)
                _players.Remove(id);
            Settings.Report(error);
            return error;
        }
        finally
        {
            foreach (var id in _touched)
                if (!IsOnline(id))
                    _players.Remove(id);
            _touched.Clear();
        }
    }

    /// <summary>
    /// Whether a request has failed so often that it must be answered anyway. Otherwise, the game would repeat it for ever, and never send the
    /// requests after it. Errors of the data file don't count, as they may be temporary.
    /// </summary>
    internal bool GivesUp(string request, Exception error)
    {
        if (Store.IsFaultOfFile(error))
            return false;
        if (_failures.Count > 1000)
            _failures.Clear();
        return (_failures[request] = _failures.GetValueOrDefault(request) + 1) >= MostFailures;
    }

    public void Dispose()
    {
        lock (_hand)
            Store.Dispose();
    }

    private sealed record Known(Player Player)
    {
        public string Saved = "";
    }
}
