using System.Collections.Concurrent;
using System.Runtime.CompilerServices;

namespace Morvane.Engine;

/// <summary>Runs work on other threads and returns the results to the main thread.</summary>
public sealed class Jobs(App app)
{
    private readonly ConcurrentQueue<Action> _postedActions = new();
    private readonly SortedDictionary<long, Action> _callbacksByJobId = [];
    private readonly Lock _lock = new();
    private long _lastJobId;
    private int _runningJobCount;

    /// <summary>Number of jobs that are still running.</summary>
    public int RunningCount => Volatile.Read(ref _runningJobCount);

    /// <summary>Runs an action on the main thread in the next frame, in the order of the calls. Callable from any thread.</summary>
    public void Post(Action action) => _postedActions.Enqueue(action);

    /// <summary>
    /// Does the work on another thread, and then calls one of the callbacks on the main thread. Exceptions are reported if
    /// <paramref name="onFailed"/> is null.
    /// </summary>
    [OverloadResolutionPriority(1)]
    public void Run<T>(Func<Task<T>> work, Action<T> onDone, Action<Exception>? onFailed = null)
    {
        var jobId = ++_lastJobId;
        Interlocked.Increment(ref _runningJobCount);
        Task.Run(async () =>
        {
            Action callback;
            try
            {
                var result = await work().ConfigureAwait(false);
                callback = () => onDone(result);
            }
            catch (Exception error)
            {
                callback = () => (onFailed ?? app.ReportError)(error);
            }
            lock (_lock)
                _callbacksByJobId.Add(jobId, callback);
            Interlocked.Decrement(ref _runningJobCount);
        });
    }

    public void Run<T>(Func<T> work, Action<T> onDone, Action<Exception>? onFailed = null) =>
        Run(() => Task.FromResult(work()), onDone, onFailed);

    /// <summary>
    /// Waits for all jobs. A reproducible run does this in each frame, so that its result doesn't depend on the speed of other threads.
    /// </summary>
    internal void WaitForAll()
    {
        var spin = new SpinWait();
        while (RunningCount > 0)
            spin.SpinOnce();
    }

    internal void RunCallbacks()
    {
        if (_callbacksByJobId.Count > 0 || RunningCount > 0)
            lock (_lock)
            {
                foreach (var callback in _callbacksByJobId.Values)
                    _postedActions.Enqueue(callback);
                _callbacksByJobId.Clear();
            }
        for (var count = _postedActions.Count; count > 0 && _postedActions.TryDequeue(out var action); count--)
            try
            {
                action();
            }
            catch (Exception error)
            {
                app.ReportError(error);
            }
    }
}
