namespace Morvane.Engine;

/// <summary>
/// Reads and writes the files of a folder. The changes of a frame are saved either completely or not at all: see <see cref="JournalLog"/>. They can
/// be read immediately, even before they are saved.
/// </summary>
/// <remarks>
/// If the disk is full or the folder can't be written, the program continues, and the changes are kept in memory until all of them can be saved
/// together. If a file can't be read, it counts as missing, but is never overwritten, because it may be readable again at the next start.
/// </remarks>
/// <param name="patient">If true, commits wait until all files are written, but don't flush them to the disk.</param>
internal sealed class Journal(string folder, bool patient, Action<Exception> report) : IDisposable
{
    /// <summary>Number of commits until a failed write is tried again. With one commit per frame, this is about a second.</summary>
    private const int Rest = 60;

    /// <summary>Maximum number of attempts to read a file.</summary>
    private const int MostTries = 4;

    internal static readonly StringComparison Case =
        OperatingSystem.IsLinux() ? StringComparison.Ordinal : StringComparison.OrdinalIgnoreCase;

    private static readonly EnumerationOptions _everywhere = new() { RecurseSubdirectories = true, AttributesToSkip = 0 };

    private readonly JournalLog _log = new(folder, patient, report);

    /// <summary>Changes that haven't been written to the log yet.</summary>
    private readonly Dictionary<string, Change> _changes = new(StringComparer.FromComparison(Case));

    /// <summary>
    /// Data that was appended to files, but isn't in <see cref="_changes"/> yet. Adding many small pieces one by one would be slow.
    /// </summary>
    private readonly Dictionary<string, (long At, MemoryStream Pieces)> _ends = new(StringComparer.FromComparison(Case));

    /// <summary>Changes to files that couldn't be read. The program can read these changes, but they are never saved.</summary>
    private readonly Dictionary<string, Change> _spared = new(StringComparer.FromComparison(Case));
    private int _rest;

    /// <summary>
    /// Error of the last file that couldn't be read. The second field has the same value once the program has tried to change such a file.
    /// </summary>
    private Exception? _unreadable, _withheld;

    /// <summary>Whether the last <see cref="ObstacleChanged"/> event reported that saving fails.</summary>
    private bool _isTold;

    /// <summary>Error of the last write to the log; null if it succeeded. After an error, all new changes are kept in memory.</summary>
    public Exception? Refusal { get; private set; }

    /// <summary>
    /// Reason why changes can't be saved at the moment; null if they can. Either the log can't be written or flushed, or a changed file couldn't be
    /// read.
    /// </summary>
    public Exception? Obstacle => Refusal ?? _withheld ?? _log.Unflushed;

    /// <summary>Raised when changes can't be saved any more, and when saving works again.</summary>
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

    /// <summary>
    /// Reads a file, and retries if that fails. Another program may be copying the file at the moment, and some disk errors don't occur again.
    /// </summary>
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
            // Don't read beyond the limit, because another thread may be writing there.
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

    /// <summary>Length in bytes; -1 if the file doesn't exist.</summary>
    public long Length(string path)
    {
        if (Pending(path) is { } change)
            return change.Content is null ? -1 : change.At + change.Content.Length;
        var file = new FileInfo(Path.Combine(folder, path));
        return file.Exists ? file.Length : -1;
    }

    /// <summary>Paths of all files in a folder and its subfolders, in alphabetical order.</summary>
    public IReadOnlyCollection<string> List(string below)
    {
        JoinEnds();
        // Read the log before the folder. A file that is written in between is then found twice, which does no harm. In the other order, it would be
        // missing.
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

    /// <param name="path">Path relative to the journal's folder, with slashes.</param>
    /// <param name="content">New content. Null deletes the file.</param>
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

    /// <summary>Whether the file has changes that aren't committed yet.</summary>
    public bool IsChanged(string path) => _changes.ContainsKey(path) || _ends.ContainsKey(path);

    private Change? Pending(string path)
    {
        JoinEnds();
        var earlier = _spared.TryGetValue(path, out var spared) ? spared : _log.Pending(path);
        return _changes.TryGetValue(path, out var change) ? earlier?.Then(change) ?? change : earlier;
    }

    /// <param name="insist">Whether to write to the log even if that has failed only a moment ago.</param>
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
        // The thread that flushes the log may have failed or recovered since the last commit.
        if (Obstacle is not null == _isTold)
            return;
        _isTold = !_isTold;
        ObstacleChanged?.Invoke();
    }

    /// <summary>Commits, and waits until all files are written.</summary>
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
