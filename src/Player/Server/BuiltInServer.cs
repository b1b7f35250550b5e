using Morvane.Engine;
using Morvane.World;

namespace Morvane.Player;

/// <summary>
/// The built-in server, used if the settings contain no server address. It runs inside the game's process and needs no network port. Its work is
/// done in the background, and only when the game calls it.
/// </summary>
internal sealed class BuiltInServer(App app) : IDisposable
{
    private const int DataFileErrorMilliseconds = 5000;

    private readonly string _dataFilePath = GetDataFilePath(app);
    private readonly string _salt = MorvaneGame.Settings.Salt;

    /// <summary>Null until the first work is done. Like <see cref="_currentTime"/>, only accessed by this work.</summary>
    private GameWorld? _world;
    private DateTime _currentTime;

    /// <summary>Ends when all work so far is done.</summary>
    private Task _lastTask = Task.CompletedTask;
    private bool _isDisposed;

    /// <summary>Value of <see cref="Environment.TickCount64"/> at the last error; 0 if there was none.</summary>
    private long _dataFileErrorTimestamp;

    /// <summary>
    /// True for five seconds after the server's data file couldn't be written. The cause is a full disk or missing access rights, not the connection.
    /// </summary>
    public bool HasDataFileError
    {
        get
        {
            var timestamp = Volatile.Read(ref _dataFileErrorTimestamp);
            return timestamp > 0 && Environment.TickCount64 - timestamp < DataFileErrorMilliseconds;
        }
    }

    /// <summary>
    /// Whether the server's data file was written by a newer version of the game. This version must not start in that case, otherwise it would
    /// silently run without a server.
    /// </summary>
    public static bool IsDataFileFromNewerVersion(App app) => GameWorld.IsFileFromNewerVersion(GetDataFilePath(app));

    private static string GetDataFilePath(App app) => Path.Combine(app.Storage.Home, "server", "world.db");

    /// <summary>
    /// Runs work on the server, in the order of the calls. The work only starts after the game's own files are saved. Otherwise, the server could
    /// count a won level although the game has crashed before saving the coins. If the game ends before the work starts, nothing is lost, as the
    /// request is still stored.
    /// </summary>
    /// <param name="onCompleted">Called on the main thread. Callbacks of calls in quick succession may run out of order.</param>
    /// <param name="onFailed">Called if the work has thrown an exception, or was left out because the game's files can't be saved.</param>
    public void Execute<T>(Func<GameWorld, T> work, Action<T> onCompleted, Action<Exception>? onFailed = null)
    {
        // Read the clock on the main thread, so that repeated runs of tools/Pilot give the same results.
        var now = app.Clock.UtcNow;
        app.Storage.RunAfterCommit(saveError =>
        {
            Func<GameWorld, T> workOrFailure = saveError is null ? work : _ => throw saveError;
            EnqueueWork(workOrFailure, now, onCompleted, onFailed);
        });
    }

    /// <summary>Like <see cref="Execute"/>, but for work that changes nothing. It also runs if the game's files can't be saved.</summary>
    public void Query<T>(Func<GameWorld, T> query, Action<T> onResult, Action<Exception>? onFailed = null)
    {
        var now = app.Clock.UtcNow;
        app.Storage.RunAfterCommit(_ => EnqueueWork(query, now, onResult, onFailed));
    }

    private void EnqueueWork<T>(Func<GameWorld, T> work, DateTime now, Action<T> onCompleted, Action<Exception>? onFailed)
    {
        if (_isDisposed)
            return;
        var previousTask = _lastTask;
        // Run continuations asynchronously. Otherwise, SetResult would run all later jobs first, and delay the result of this one.
        var completion = new TaskCompletionSource(TaskCreationOptions.RunContinuationsAsynchronously);
        _lastTask = completion.Task;
        app.Jobs.Run(async () =>
        {
            await previousTask.ConfigureAwait(false);
            try
            {
                _currentTime = now;
                _world ??= OpenWorld();
                var result = work(_world);
                _world.Commit();
                return result;
            }
            catch (Exception error)
            {
                RecordDataFileError(error);
                throw;
            }
            finally
            {
                completion.SetResult();
            }
        }, onCompleted, onFailed);
    }

    private GameWorld OpenWorld() => new(new()
    {
        DataFile = _dataFilePath,
        SignatureSalt = _salt,
        IsBuiltInServer = true,
        GrantsFreePurchases = true,
        CanDisplayText = app.Fonts.HasSystemFontFor,
        Clock = () => _currentTime,
        ReportError = error =>
        {
            RecordDataFileError(error);
            app.Jobs.Post(() => app.ReportError(error));
        },
    });

    private void RecordDataFileError(Exception error)
    {
        if (GameWorld.IsDataFileError(error))
            Volatile.Write(ref _dataFileErrorTimestamp, Environment.TickCount64);
    }

    public void Dispose()
    {
        _isDisposed = true;
        _lastTask.Wait();
        _world?.Dispose();
    }
}
