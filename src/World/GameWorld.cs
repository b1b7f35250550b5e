using System.Diagnostics;
using Morvane.Base;
using Morvane.World.Clubs;
using Morvane.World.People;
using Morvane.World.Rankings;
using Morvane.World.Tournaments;

namespace Morvane.World;

/// <summary>
/// The game server without a network: messages in, messages out. The game at home asks it by a call, src/Server puts a socket in
/// front of it.
/// </summary>
/// <remarks>One hand does everything, one request after the other: no feature needs a lock, or a thought about another's half-done work.</remarks>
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

    /// <summary>Accounts may be left whose time has come. Looked up once a minute.</summary>
    private bool _mayDelete;

    /// <exception cref="InvalidDataException">Something stands in the settings that can't be.</exception>
    /// <exception cref="FileRefusedException">The file is not one that this program may go on with.</exception>
    public GameWorld(WorldSettings settings)
    {
        Settings = settings;
        Announcements.Check(settings.Announcements, new(settings.Words));
        IdentityTokens.Check(settings.IdentityProviders);
        Store = new Store(settings.DataFile, settings.AtHome);
        // There may have been simulated members until now.
        if (!settings.People)
            Store.CountMixedClubsSoon();
        if (Store.Rest is var (last, rested))
            Rested = rested + SecondsBetween(last, Now);
    }

    internal WorldSettings Settings { get; }
    internal Store Store { get; }
    internal DateTime Now => Settings.Clock();

    /// <summary>For how many seconds it has not run, all in all: nobody could come then, so that is no absence.</summary>
    internal long Rested { get; private set; }

    private static long SecondsBetween(DateTime last, DateTime now) => Math.Max(0, (long)(now - last).TotalSeconds);

    /// <summary>Everybody who is simulated. They are made when they are first asked for.</summary>
    internal Population People => field ??= new(Settings.Seed, isEmpty: !Settings.People, Settings.CanWrite);
    internal Champions Champions => field ??= new(People);
    internal Leagues Leagues => field ??= new(People);
    internal ClubNews News => field ??= new(this);
    internal Words Words => field ??= new(Settings.Words);

    internal IdentityTokens IdentityTokens => field ??= new(Settings.IdentityProviders,
        Settings.AtHome || Settings.LocalIdentities ? Store.Secret() : null);

    /// <summary>Only a newer version can go on with this file. It is looked at, and not opened.</summary>
    public static bool IsOfNewerVersion(string file) => Store.IsOfNewerVersion(file);

    /// <summary>The file of the world can't be written now. Another time the same may work.</summary>
    public static bool IsFaultOfFile(Exception error) => Store.IsFaultOfFile(error);

    /// <summary>Whether a request says what has happened to the player, and doesn't only ask.</summary>
    public static bool IsTold(string request) => Requests.IsTold(request);

    /// <summary>A page for the browser.</summary>
    /// <param name="name">Such as "terms".</param>
    /// <param name="language">The reader's, by its code.</param>
    /// <param name="folder">At home, where the game keeps everything.</param>
    /// <returns>None for a page that there is not.</returns>
    public string? Page(string name, string language, string folder = "", PageAnswer answer = PageAnswer.None)
    {
        lock (_hand)
            return Pages.Write(Words, name, language, folder, Settings.People) ?? Invitations.Write(this, name, language)
                ?? OwnPages.Write(this, name, language, folder, answer);
    }

    /// <returns>The file with all texts of a language, by its code; none if it is no language.</returns>
    public string? Texts(string language) => Words.FileOf(language);

    /// <returns>The file of the published game that has this name, if there is one.</returns>
    public string? Game(string name) => Invitations.Games(Settings.Games).FirstOrDefault(game => Path.GetFileName(game.File) == name).File;

    /// <summary>Signs a player in who only names himself, where that is allowed.</summary>
    /// <param name="provider">The service that this stands in for.</param>
    /// <returns>What such a service tells the game: who it is, and its signed word.</returns>
    public (string Subject, string Token)? SignIn(string provider, string name)
    {
        lock (_hand)
            return IdentityTokens.Vouch(provider, name, Now);
    }

    /// <summary>Takes a message. The answer leaves with the next <see cref="Commit"/>.</summary>
    /// <param name="home">Only at home: see <see cref="HomeCopy"/>.</param>
    public void Take(Visit visit, string message, HomeCopy? home = null)
    {
        lock (_hand)
        {
            if (visit.IsClosed)
                return;
            // Whatever the request sets off is told after its answer.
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

    /// <summary>Brings all that was done to disk, and then tells those who wait for it. Only one at a time may call it.</summary>
    /// <remarks>What the disk doesn't take is not answered: the games will say it again.</remarks>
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

    /// <summary>What was done for them is lost.</summary>
    private void SendAwayWhoWaits()
    {
        _players.Clear();
        _looks.Clear();
        foreach (var (visit, _) in _letters)
            visit.Close();
        _letters.Clear();
    }

    /// <summary>Lets happen what is due. To be called once a second; messages leave with the next <see cref="Commit"/>.</summary>
    public void Tick()
    {
        lock (_hand)
        {
            var (after, until) = (_told, Now);
            _told = until;
            // The machine has slept.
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

    /// <summary>The visit speaks for nobody any more.</summary>
    internal void LogOut(Visit visit)
    {
        if (_visits.GetValueOrDefault(visit.Player) == visit)
            Drop(visit.Player);
        visit.Player = 0;
    }

    /// <summary>None for a number that no real player has. What a request changes of him is saved when it is done.</summary>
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

    /// <summary>None for a number that no real player has. Lists ask for hundreds: they need not bring all that is kept of each.</summary>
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

    /// <summary>Nothing of him is kept.</summary>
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

    /// <summary>Says something to a player who did not ask. Who isn't there hears nothing.</summary>
    internal void Push(int player, string message)
    {
        if (!_visits.TryGetValue(player, out var visit))
            return;
        _letters.Add((visit, message));
        visit.Written(message.Length);
    }

    /// <summary>From now on the visit speaks for the player; an older one of his ends.</summary>
    internal void LogIn(Visit visit, int player)
    {
        if (_visits.TryGetValue(player, out var old) && old != visit)
            old.Close();
        _visits[player] = visit;
        (visit.Player, visit.Replays) = (player, true);
    }

    /// <summary>Runs the work of one request: all of it counts, or nothing.</summary>
    /// <returns>What went wrong; none if all is well.</returns>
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
    /// Whether a request fails for a reason of its own, again and again. Then it is answered all the same: else the game would send it for
    /// ever, and nothing behind it.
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
