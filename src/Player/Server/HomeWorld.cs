using Morvane.Engine;
using Morvane.World;

namespace Morvane.Player;

/// <summary>
/// The built-in server, used if the settings contain no server address. It runs inside the game's process and needs no network port. Its work is
/// done in the background, and only when the game calls it.
/// </summary>
internal sealed class HomeWorld(App app) : IDisposable
{
    private readonly string _file = FileOf(app);
    private readonly string _salt = MorvaneGame.Settings.Salt;

    /// <summary>
    /// Whether the server's file was written by a newer version of the game. This version must not start in that case, otherwise it would silently
    /// run without a server.
    /// </summary>
    public static bool IsOfNewerVersion(App app) => GameWorld.IsOfNewerVersion(FileOf(app));

    private static string FileOf(App app) => Path.Combine(app.Storage.Home, "server", "world.db");

    private GameWorld? _world;
    private DateTime _now;
    private Task _last = Task.CompletedTask;
    private bool _isOver;

    /// <summary>
    /// True for five seconds after the server's file couldn't be written. The cause is a full disk or missing access rights, not the connection.
    /// </summary>
    public bool IsStuck => Volatile.Read(ref _stuckAt) is > 0 and var at && Environment.TickCount64 - at < 5000;

    private long _stuckAt;

    private void Note(Exception error)
    {
        if (GameWorld.IsFaultOfFile(error))
            Volatile.Write(ref _stuckAt, Environment.TickCount64);
    }

    /// <summary>
    /// Runs work on the server, in the order of the calls. The work only starts after the game's own files are saved. Otherwise, if the game crashed
    /// in between, the server would count a won level whose coins were never saved. Work that hasn't started when the game ends isn't lost, as its
    /// request is still stored.
    /// </summary>
    /// <param name="done">Called on the main thread.</param>
    public void Do<T>(Func<GameWorld, T> work, Action<T> done, Action<Exception>? failed = null)
    {
        // Read the clock on the main thread, so that repeated runs of tools/Pilot give the same results.
        var now = app.Clock.UtcNow;
        app.Storage.WhenKept(refusal => Begin(refusal is null ? work : _ => throw refusal, now, done, failed));
    }

    /// <summary>Like <see cref="Do"/>, but for queries. They change nothing, so they also run if the game's files can't be saved.</summary>
    public void Ask<T>(Func<GameWorld, T> question, Action<T> answer, Action<Exception>? failed = null)
    {
        var now = app.Clock.UtcNow;
        app.Storage.WhenKept(_ => Begin(question, now, answer, failed));
    }

    private void Begin<T>(Func<GameWorld, T> work, DateTime now, Action<T> done, Action<Exception>? failed)
    {
        if (_isOver)
            return;
        var (last, mine) = (_last, new TaskCompletionSource());
        _last = mine.Task;
        app.Jobs.Run(async () =>
        {
            await last.ConfigureAwait(false);
            try
            {
                _now = now;
                var result = work(_world ??= Open());
                _world.Commit();
                return result;
            }
            catch (Exception error)
            {
                Note(error);
                throw;
            }
            finally
            {
                mine.SetResult();
            }
        }, done, failed);
    }

    private GameWorld Open() => new(new()
    {
        DataFile = _file,
        Salt = _salt,
        AtHome = true,
        PlayMoney = true,
        CanWrite = app.Fonts.MachineHas,
        Clock = () => _now,
        Report = error =>
        {
            Note(error);
            app.Jobs.Post(() => app.Report(error));
        },
    });

    public void Dispose()
    {
        _isOver = true;
        _last.Wait();
        _world?.Dispose();
    }
}
