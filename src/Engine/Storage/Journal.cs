namespace Morvane.Engine;

/// <summary>
/// The files of one folder, written so that all changes of a frame happen or none: see <see cref="JournalLog"/>. Reads see every
/// change at once.
/// </summary>
/// <remarks>
/// A disk that is full, or a folder that can't be written, stops nobody: changes then wait for the first commit that can save
/// them all. A file that can't be read counts as missing, but is spared, for it may be in order again at the next start.
/// </remarks>
/// <param name="patient">Commits wait until everything is in place, and leave the flushing to the system.</param>
internal sealed class Journal(string folder, bool patient, Action<Exception> report) : IDisposable
{
    /// <summary>Commits between two attempts to save to a disk that takes nothing.</summary>
    private const int Rest = 60;

    /// <summary>To read a file.</summary>
    private const int MostTries = 4;

    internal static readonly StringComparison Case =
        OperatingSystem.IsLinux() ? StringComparison.Ordinal : StringComparison.OrdinalIgnoreCase;

    private static readonly EnumerationOptions _everywhere = new() { RecurseSubdirectories = true, AttributesToSkip = 0 };

    private readonly JournalLog _log = new(folder, patient, report);

    /// <summary>Not in the log yet.</summary>
    private readonly Dictionary<string, Change> _changes = new(StringComparer.FromComparison(Case));

    /// <summary>What was added to files since the last commit: many small pieces in one frame must not be copied again and again.</summary>
    private readonly Dictionary<string, (long At, MemoryStream Pieces)> _ends = new(StringComparer.FromComparison(Case));

    /// <summary>What files that could not be read would hold by now.</summary>
    private readonly Dictionary<string, Change> _spared = new(StringComparer.FromComparison(Case));
    private int _rest;

    /// <summary>Why a file could not be read, and the same once something was to be saved into it.</summary>
    private Exception? _unreadable, _withheld;

    /// <summary>Others know of the obstacle.</summary>
    private bool _isTold;

    /// <summary>Why the log took nothing at the last commit: all changes since then wait.</summary>
    public Exception? Refusal { get; private set; }

    /// <summary>Why the disk takes nothing now, or not what belongs into a file that could not be read.</summary>
    public Exception? Obstacle => Refusal ?? _withheld ?? _log.Unflushed;

    /// <summary>The disk takes nothing any more, or takes something again.</summary>
    public event Action? ObstacleChanged;

    public byte[]? Read(string path)
    {
        var change = Pending(path);
        if (change is { At: 0 } whole)
            return whole.Content;
        try
        {
            var bytes = Insist(() => ReadFile(Path.Combine(folder, path), change?.At ?? long.MaxValue));
            return change is { } end ? new Change(bytes ?? []).Then(end).Content : bytes;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            report(error);
            _unreadable = error;
            _spared[path] = new Change(null);
            return null;
        }
    }

    /// <summary>Whoever makes a copy of a file lets go of it soon, and a disk that has failed once may not fail again.</summary>
    internal static T Insist<T>(Func<T> read)
    {
        for (var tries = 1; ; tries++)
            try
            {
                return read();
            }
            catch (IOException) when (tries < MostTries)
            {
                Thread.Sleep(50);
            }
    }

    private static byte[]? ReadFile(string file, long limit)
    {
        try
        {
            // What follows a pending end's place may be cut off and written again at this moment.
            using var stream = new FileStream(file, FileMode.Open, FileAccess.Read, FileShare.ReadWrite, 0);
            var bytes = new byte[Math.Min(stream.Length, limit)];
            stream.ReadExactly(bytes);
            return bytes;
        }
        catch (Exception error) when (error is FileNotFoundException or DirectoryNotFoundException && !File.Exists(file))
        {
            return null;
        }
    }

    /// <summary>In bytes, or -1 if there is no such file.</summary>
    public long Length(string path)
    {
        if (Pending(path) is { } change)
            return change.Content is null ? -1 : change.At + change.Content.Length;
        var file = new FileInfo(Path.Combine(folder, path));
        return file.Exists ? file.Length : -1;
    }

    /// <summary>The paths of all files below a folder, in order.</summary>
    public IReadOnlyCollection<string> List(string below)
    {
        JoinEnds();
        // Asked before the folder: what is put in place meanwhile must be seen in one of both.
        var logged = _log.Pending();
        var found = new SortedSet<string>(StringComparer.FromComparison(Case));
        var place = Path.Combine(folder, below);
        if (Directory.Exists(place))
            foreach (var file in Directory.EnumerateFiles(place, "*", _everywhere))
                found.Add(Path.GetRelativePath(folder, file).Replace('\\', '/'));
        foreach (var (path, change) in logged.Concat(_spared).Concat(_changes))
            if (change.Content is null)
                found.Remove(path);
            else if (path.StartsWith(below + "/", Case))
                found.Add(path);
        return found;
    }

    /// <param name="path">From the folder down, with slashes.</param>
    /// <param name="content">None deletes the file.</param>
    public void Write(string path, byte[]? content)
    {
        _ends.Remove(path);
        _changes[path] = new Change(content);
    }

    public void Append(string path, byte[] content)
    {
        if (!_ends.TryGetValue(path, out var end))
            _ends[path] = end = (Math.Max(Length(path), 0), new MemoryStream());
        end.Pieces.Write(content);
    }

    private void JoinEnds()
    {
        foreach (var (path, (at, pieces)) in _ends)
        {
            var end = new Change(pieces.ToArray(), at);
            _changes[path] = _changes.TryGetValue(path, out var earlier) ? earlier.Then(end) : end;
        }
        _ends.Clear();
    }

    /// <summary>Whether a change waits for a commit.</summary>
    public bool IsChanged(string path) => _changes.ContainsKey(path) || _ends.ContainsKey(path);

    private Change? Pending(string path)
    {
        JoinEnds();
        var earlier = _spared.TryGetValue(path, out var spared) ? spared : _log.Pending(path);
        return _changes.TryGetValue(path, out var change) ? earlier?.Then(change) ?? change : earlier;
    }

    /// <param name="insist">Tries also a disk that took nothing a moment ago.</param>
    public void Commit(bool insist = false)
    {
        JoinEnds();
        foreach (var (path, earlier) in _spared)
            if (_changes.Remove(path, out var change))
                (_spared[path], _withheld) = (earlier.Then(change), _unreadable);
        if (_changes.Count > 0 && (Refusal is null || insist || ++_rest % Rest == 0))
        {
            Refusal = _log.Add(_changes);
            if (Refusal is null)
                _changes.Clear();
        }
        // The log may have met an obstacle, or got over it, since the last commit.
        if (Obstacle is not null == _isTold)
            return;
        _isTold = !_isTold;
        ObstacleChanged?.Invoke();
    }

    /// <summary>Commits, and waits until everything is in place.</summary>
    public void Flush()
    {
        Commit(insist: true);
        _log.Flush();
    }

    public void Dispose()
    {
        Flush();
        _log.Dispose();
    }
}
