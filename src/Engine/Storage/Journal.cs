namespace Morvane.Engine;

/// <summary>
/// Reads and writes the files of a folder. The changes of a frame are saved either completely or not at all: see <see cref="JournalLog"/>. They can
/// be read immediately, even before they are saved.
/// </summary>
/// <remarks>
/// If the disk is full or the folder can't be written, the program continues, and the changes are kept in memory until all of them can be saved
/// together. If a file can't be read, it counts as missing, but is never overwritten, because it may be readable again at the next start.
/// </remarks>
/// <param name="isSynchronous">If true, commits wait until all files are written, but don't flush them to the disk.</param>
internal sealed class Journal(string folder, bool isSynchronous, Action<Exception> reportError) : IDisposable
{
    /// <summary>Number of commits until a failed write is tried again. With one commit per frame, this is about a second.</summary>
    private const int CommitsBetweenRetries = 60;

    /// <summary>Maximum number of attempts to read a file.</summary>
    private const int MaxReadAttempts = 4;

    internal static readonly StringComparison PathComparison =
        OperatingSystem.IsLinux() ? StringComparison.Ordinal : StringComparison.OrdinalIgnoreCase;

    private static readonly EnumerationOptions _recursiveSearch = new() { RecurseSubdirectories = true, AttributesToSkip = 0 };

    private readonly JournalLog _log = new(folder, isSynchronous, reportError);

    /// <summary>Changes that haven't been written to the log yet.</summary>
    private readonly Dictionary<string, FileChange> _unloggedChanges = new(StringComparer.FromComparison(PathComparison));

    /// <summary>
    /// Data that was appended to files, but isn't in <see cref="_unloggedChanges"/> yet, with the offset at which it begins. Many small pieces are collected
    /// here, because adding them to the changes one by one would be slow.
    /// </summary>
    private readonly Dictionary<string, (long Offset, MemoryStream Data)> _pendingAppends = new(StringComparer.FromComparison(PathComparison));

    /// <summary>
    /// Files that exist, but couldn't be read, with the changes that the program has made since. These changes are only kept in memory, so that the
    /// original files aren't overwritten.
    /// </summary>
    private readonly Dictionary<string, FileChange> _changesToUnreadableFiles = new(StringComparer.FromComparison(PathComparison));
    private int _skippedCommitCount;

    /// <summary>Error of the last file that couldn't be read. Null if there was none.</summary>
    private Exception? _readError;

    /// <summary>
    /// Error because of which a change will never be saved: the changed file exists, but couldn't be read, and must not be overwritten. Null if there
    /// is no such change.
    /// </summary>
    private Exception? _unsavableChangeError;

    /// <summary>Whether the last <see cref="SaveErrorChanged"/> event reported that saving fails.</summary>
    private bool _isErrorReported;

    /// <summary>Error of the last write to the log; null if it succeeded. After an error, all new changes are kept in memory.</summary>
    public Exception? WriteError { get; private set; }

    /// <summary>
    /// Reason why changes can't be saved at the moment; null if they can. Either the log can't be written or flushed, or a changed file couldn't be
    /// read.
    /// </summary>
    public Exception? SaveError => WriteError ?? _unsavableChangeError ?? _log.FlushError;

    /// <summary>Raised when changes can't be saved any more, and when saving works again.</summary>
    public event Action? SaveErrorChanged;

    public byte[]? Read(string path)
    {
        var change = GetPendingChange(path);
        if (change is { Offset: 0 } whole)
            return whole.Content;
        try
        {
            var bytes = ReadWithRetries(() => ReadFile(Path.Combine(folder, path), change?.Offset ?? long.MaxValue));
            return change is { } end ? new FileChange(bytes ?? []).MergeWith(end).Content : bytes;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            reportError(error);
            _readError = error;
            _changesToUnreadableFiles[path] = new FileChange(null);
            return null;
        }
    }

    /// <summary>
    /// Reads a file, and retries if that fails. Another program may be copying the file at the moment, and some disk errors are temporary.
    /// </summary>
    internal static T ReadWithRetries<T>(Func<T> read)
    {
        for (var attempts = 1; ; attempts++)
            try
            {
                return read();
            }
            catch (IOException) when (attempts < MaxReadAttempts)
            {
                Thread.Sleep(50);
            }
    }

    private static byte[]? ReadFile(string file, long maxLength)
    {
        try
        {
            // Don't read beyond this length, because another thread may be writing there.
            using var stream = new FileStream(file, FileMode.Open, FileAccess.Read, FileShare.ReadWrite, 0);
            var bytes = new byte[Math.Min(stream.Length, maxLength)];
            stream.ReadExactly(bytes);
            return bytes;
        }
        catch (Exception error) when (error is FileNotFoundException or DirectoryNotFoundException && !File.Exists(file))
        {
            return null;
        }
    }

    /// <summary>Length in bytes; -1 if the file doesn't exist.</summary>
    public long GetLength(string path)
    {
        if (GetPendingChange(path) is { } change)
            return change.Content is null ? -1 : change.Offset + change.Content.Length;
        var file = new FileInfo(Path.Combine(folder, path));
        return file.Exists ? file.Length : -1;
    }

    /// <summary>Paths of all files in a folder and its subfolders, in alphabetical order.</summary>
    public IReadOnlyCollection<string> ListFiles(string parentPath)
    {
        MergePendingAppends();
        // Read the log before the folder. A file that is written in between is then found twice, which does no harm. In the other order, it would be
        // missing.
        var loggedChanges = _log.GetPendingChanges();
        var paths = new SortedSet<string>(StringComparer.FromComparison(PathComparison));
        var folderPath = Path.Combine(folder, parentPath);
        if (Directory.Exists(folderPath))
            foreach (var file in Directory.EnumerateFiles(folderPath, "*", _recursiveSearch))
                paths.Add(Path.GetRelativePath(folder, file).Replace('\\', '/'));
        foreach (var (path, change) in loggedChanges.Concat(_changesToUnreadableFiles).Concat(_unloggedChanges))
            if (change.Content is null)
                paths.Remove(path);
            else if (path.StartsWith(parentPath + "/", PathComparison))
                paths.Add(path);
        return paths;
    }

    /// <param name="path">Path relative to the journal's folder, with slashes.</param>
    /// <param name="content">New content. Null deletes the file.</param>
    public void Write(string path, byte[]? content)
    {
        _pendingAppends.Remove(path);
        _unloggedChanges[path] = new FileChange(content);
    }

    public void Append(string path, byte[] content)
    {
        if (!_pendingAppends.TryGetValue(path, out var end))
            _pendingAppends[path] = end = (Math.Max(GetLength(path), 0), new MemoryStream());
        end.Data.Write(content);
    }

    /// <summary>Moves all appended data to <see cref="_unloggedChanges"/>.</summary>
    private void MergePendingAppends()
    {
        foreach (var (path, (offset, data)) in _pendingAppends)
        {
            var end = new FileChange(data.ToArray(), offset);
            _unloggedChanges[path] = _unloggedChanges.TryGetValue(path, out var earlier) ? earlier.MergeWith(end) : end;
        }
        _pendingAppends.Clear();
    }

    /// <summary>Whether the file has changes that aren't committed yet.</summary>
    public bool HasUncommittedChanges(string path) => _unloggedChanges.ContainsKey(path) || _pendingAppends.ContainsKey(path);

    private FileChange? GetPendingChange(string path)
    {
        MergePendingAppends();
        var earlier = _changesToUnreadableFiles.TryGetValue(path, out var unreadable) ? unreadable : _log.GetPendingChange(path);
        return _unloggedChanges.TryGetValue(path, out var change) ? earlier?.MergeWith(change) ?? change : earlier;
    }

    /// <param name="isForced">Whether to write to the log even if the last attempt failed only a moment ago.</param>
    public void Commit(bool isForced = false)
    {
        MergePendingAppends();
        foreach (var (path, earlier) in _changesToUnreadableFiles)
            if (_unloggedChanges.Remove(path, out var change))
            {
                _changesToUnreadableFiles[path] = earlier.MergeWith(change);
                _unsavableChangeError = _readError;
            }
        if (_unloggedChanges.Count > 0 && (WriteError is null || isForced || ++_skippedCommitCount % CommitsBetweenRetries == 0))
        {
            WriteError = _log.WriteAndGetError(_unloggedChanges);
            if (WriteError is null)
                _unloggedChanges.Clear();
        }
        // The thread that flushes the log may have failed or recovered since the last commit.
        if (SaveError is not null == _isErrorReported)
            return;
        _isErrorReported = !_isErrorReported;
        SaveErrorChanged?.Invoke();
    }

    /// <summary>Commits, and waits until all files are written.</summary>
    public void Flush()
    {
        Commit(isForced: true);
        _log.Flush();
    }

    public void Dispose()
    {
        Flush();
        _log.Dispose();
    }
}
