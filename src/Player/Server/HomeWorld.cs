using Morvane.Engine;
using Morvane.World;

namespace Morvane.Player;

/// <summary>
/// The world at home, in the game's own process: no port, no second program. It works away from the main thread, and only while
/// it is asked.
/// </summary>
internal sealed class HomeWorld(App app) : IDisposable
{
    private readonly string _file = FileOf(app);
    private readonly string _salt = MorvaneGame.Settings.Salt;

    /// <summary>An older game would play on without a world, and without a word.</summary>
    public static bool IsOfNewerVersion(App app) => GameWorld.IsOfNewerVersion(FileOf(app));

    private static string FileOf(App app) => Path.Combine(app.Storage.Home, "server", "world.db");

    private GameWorld? _world;
    private DateTime _now;
    private Task _last = Task.CompletedTask;
    private bool _isOver;

    /// <summary>Its file could not be written a moment ago: no line is missing, but room on the disk, or the right to write there.</summary>
    public bool IsStuck => Volatile.Read(ref _stuckAt) is > 0 and var at && Environment.TickCount64 - at < 5000;

    private long _stuckAt;

    private void Note(Exception error)
    {
        if (GameWorld.IsFaultOfFile(error))
            Volatile.Write(ref _stuckAt, Environment.TickCount64);
    }

    /// <summary>
    /// Does one thing after the other, as soon as the game's own files hold what the world is to know: it would count a level for whoever is killed
    /// between the two, and his wallet would never hear of it. What it has not begun when the game ends waits in the queue of requests.
    /// </summary>
    /// <param name="done">On the main thread.</param>
    public void Do<T>(Func<GameWorld, T> work, Action<T> done, Action<Exception>? failed = null)
    {
        // The clock is the main thread's, so that a run of the pilot can be repeated.
        var now = app.Clock.UtcNow;
        app.Storage.WhenKept(refusal => Begin(refusal is null ? work : _ => throw refusal, now, done, failed));
    }

    /// <summary>A question tells the world nothing, so that it can be asked on a full disk, too.</summary>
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
