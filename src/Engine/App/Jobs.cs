using System.Collections.Concurrent;
using System.Runtime.CompilerServices;

namespace Morvane.Engine;

/// <summary>Runs work on other threads and returns the results to the main thread.</summary>
public sealed class Jobs(App app)
{
    private readonly ConcurrentQueue<Action> _posted = new();
    private readonly SortedDictionary<long, Action> _answers = [];
    private readonly Lock _lock = new();
    private long _lastJob;
    private int _owed;

    /// <summary>Number of jobs that are still running.</summary>
    public int Owed => Volatile.Read(ref _owed);

    /// <summary>Runs an action on the main thread in the next frame, in the order of the calls. Callable from any thread.</summary>
    public void Post(Action action) => _posted.Enqueue(action);

    /// <summary>
    /// Does the work on another thread, and then calls one of the callbacks on the main thread. Exceptions are reported if <paramref name="failed"/>
    /// is null.
    /// </summary>
    [OverloadResolutionPriority(1)]
    public void Run<T>(Func<Task<T>> work, Action<T> done, Action<Exception>? failed = null)
    {
        var job = ++_lastJob;
        Interlocked.Increment(ref _owed);
        Task.Run(async () =>
        {
            Action answer;
            try
            {
                var result = await work().ConfigureAwait(false);
                answer = () => done(result);
            }
            catch (Exception error)
            {
                answer = () => (failed ?? app.Report)(error);
            }
            lock (_lock)
                _answers.Add(job, answer);
            Interlocked.Decrement(ref _owed);
        });
    }

    public void Run<T>(Func<T> work, Action<T> done, Action<Exception>? failed = null) =>
        Run(() => Task.FromResult(work()), done, failed);

    /// <summary>Waits for all jobs. Otherwise, the result of a reproducible run would depend on the speed of its threads.</summary>
    internal void WaitForAll()
    {
        var spin = new SpinWait();
        while (Owed > 0)
            spin.SpinOnce();
    }

    internal void Deliver()
    {
        if (_answers.Count > 0 || Owed > 0)
            lock (_lock)
            {
                foreach (var answer in _answers.Values)
                    _posted.Enqueue(answer);
                _answers.Clear();
            }
        for (var count = _posted.Count; count > 0 && _posted.TryDequeue(out var action); count--)
            try
            {
                action();
            }
            catch (Exception error)
            {
                app.Report(error);
            }
    }
}
