using Morvane.Base;

namespace Morvane.Engine;

/// <summary>Thrown if another program is using the home folder. If both used it, they would overwrite each other's changes.</summary>
public sealed class HomeFolderInUseException(string message, Exception cause) : IOException(message, cause);

/// <summary>
/// Write-ahead log of a <see cref="Journal"/>. All changes of a frame are written to the log first, so that a crash of the program can't lose them.
/// Another thread then updates the files, so that no frame waits for the disk. If the program ends before that, the next start updates the files.
/// </summary>
internal sealed class JournalLog(string folder, bool isSynchronous, Action<Exception> reportError) : IDisposable
{
    /// <summary>
    /// Size of the log in bytes at which finished changes are removed even if others are still pending. Otherwise, the log would keep growing while a
    /// file can't be written.
    /// </summary>
    private const int MinLogBytesToCompact = 1 << 20;

    /// <summary>Changes that are in the log, but may not have been written to their files yet.</summary>
    private readonly Dictionary<string, FileChange> _pendingChanges = new(StringComparer.FromComparison(Journal.PathComparison));

    /// <summary>Files whose last write has failed. No more errors are reported for them until they have been written.</summary>
    private readonly HashSet<string> _failingFiles = [];
    private readonly Lock _lock = new();
    private readonly string _logPath = Path.Combine(folder, "journal");
    private FileStream? _logFile;
    private long _logEndOffset;
    private Task? _writeTask;
    private bool _hasTriedToOpen;

    private volatile Exception? _flushError;

    /// <summary>
    /// Error of the last attempt to flush the log; null if it succeeded. After an error, the changes may be lost if the computer crashes.
    /// </summary>
    public Exception? FlushError => _flushError;

    public FileChange? GetPendingChange(string path)
    {
        TryOpenOnFirstCall();
        lock (_lock)
            return _pendingChanges.TryGetValue(path, out var change) ? change : null;
    }

    public KeyValuePair<string, FileChange>[] GetPendingChanges()
    {
        TryOpenOnFirstCall();
        lock (_lock)
            return [.. _pendingChanges];
    }

    /// <returns>Null if the changes were added to the log. Otherwise the error, and the log is unchanged.</returns>
    public Exception? WriteAndGetError(Dictionary<string, FileChange> changes)
    {
        try
        {
            Open();
            var record = FileChange.Serialize(changes);
            lock (_lock)
            {
                RandomAccess.Write(_logFile!.SafeFileHandle, record.Span, _logEndOffset);
                _logEndOffset += record.Length;
                foreach (var (path, change) in changes)
                    AddPendingChange(path, change);
            }
        }
        catch (Exception error) when (IsDiskError(error))
        {
            return error;
        }
        WriteFiles();
        return null;
    }

    private static bool IsDiskError(Exception error) =>
        error is (IOException or UnauthorizedAccessException) and not HomeFolderInUseException;

    /// <summary>Waits until all files are written.</summary>
    public void Flush() => WriteFiles()?.Wait();

    public void Dispose()
    {
        _logFile?.Dispose();
        _logFile = null;
    }

    /// <summary>
    /// Opens the log before any file is read, because the log may contain newer content. If the log can't be opened, files are read without it, and
    /// <see cref="WriteAndGetError"/> tries to open it again.
    /// </summary>
    /// <exception cref="HomeFolderInUseException">Another program is using the folder.</exception>
    private void TryOpenOnFirstCall()
    {
        if (_hasTriedToOpen)
            return;
        try
        {
            Open();
        }
        catch (Exception error) when (IsDiskError(error))
        {
        }
        _hasTriedToOpen = true;
    }

    private void Open()
    {
        if (_logFile is not null)
            return;
        Storage.CreatePrivateFolder(folder);
        var file = OpenExclusive();
        try
        {
            foreach (var (path, change) in FileChange.Deserialize(Journal.ReadWithRetries(() => ReadAll(file)), out _logEndOffset))
                AddPendingChange(path, change);
        }
        catch
        {
            file.Dispose();
            throw;
        }
        _logFile = file;
        if (_pendingChanges.Count > 0)
            ApplyPendingChanges();
    }

    private static byte[] ReadAll(FileStream file)
    {
        file.Position = 0;
        var bytes = new byte[file.Length];
        file.ReadExactly(bytes);
        return bytes;
    }

    private FileStream OpenExclusive()
    {
        try
        {
            // On Windows, the log must be shared for reading, otherwise it can't be opened while a virus scanner reads it. A second instance of the
            // program still can't open the log, because writing isn't shared.
            return Storage.OpenFile(_logPath, FileAccess.ReadWrite, OperatingSystem.IsWindows() ? FileShare.Read : FileShare.None);
        }
        catch (IOException error) when (IsFileInUseError(error))
        {
            throw new HomeFolderInUseException($"Another program is using {folder}", error);
        }
    }

    /// <summary>True if the error means that another program has locked the file.</summary>
    private static bool IsFileInUseError(IOException error)
    {
        const int windowsSharingViolation = 32, linuxWouldBlock = 11, macWouldBlock = 35;
        var code = error.HResult & 0xFFFF;
        if (OperatingSystem.IsWindows())
            return code == windowsSharingViolation;
        return code == (OperatingSystem.IsLinux() ? linuxWouldBlock : macWouldBlock);
    }

    private void AddPendingChange(string path, FileChange change) =>
        _pendingChanges[path] = _pendingChanges.TryGetValue(path, out var earlier) ? earlier.MergeWith(change) : change;

    private Task? WriteFiles()
    {
        if (_logFile is null)
            return null;
        lock (_lock)
            if (!isSynchronous)
                return _pendingChanges.Count == 0 ? _writeTask : _writeTask ??= Task.Run(ApplyPendingChanges);
        ApplyPendingChanges();
        return null;
    }

    private void ApplyPendingChanges()
    {
        for (var succeeded = true; ;)
        {
            KeyValuePair<string, FileChange>[] batch;
            lock (_lock)
            {
                if (_pendingChanges.Count == 0 || !succeeded)
                {
                    Compact();
                    _writeTask = null;
                    return;
                }
                batch = [.. _pendingChanges];
            }
            succeeded = isSynchronous || TryWrite(_logPath, FlushLog);
            foreach (var (path, change) in batch)
                if (TryWrite(path, () => ApplyChange(Path.Combine(folder, path), change)))
                    lock (_lock)
                    {
                        if (_pendingChanges[path] == change)
                            _pendingChanges.Remove(path);
                    }
                else
                    succeeded = false;
        }
    }

    private void FlushLog()
    {
        try
        {
            Disk.Flush(_logFile!.SafeFileHandle);
            _flushError = null;
        }
        catch (IOException error)
        {
            _flushError = error;
            throw;
        }
    }

    /// <summary>Shortens the log to the changes that haven't been written to their files yet.</summary>
    private void Compact()
    {
        if (_pendingChanges.Count > 0 && _logEndOffset < MinLogBytesToCompact)
            return;
        TryWrite(_logPath, () =>
        {
            var rest = _pendingChanges.Count == 0 ? default : FileChange.Serialize(_pendingChanges);
            RandomAccess.Write(_logFile!.SafeFileHandle, rest.Span, 0);
            RandomAccess.SetLength(_logFile!.SafeFileHandle, rest.Length);
            _logEndOffset = rest.Length;
        });
    }

    /// <summary>
    /// Writes to a file. Reports an error, unless the previous write to this file has failed, too. After an error, the changes stay in the log, and
    /// are written after the next commit or start.
    /// </summary>
    private bool TryWrite(string name, Action write)
    {
        try
        {
            write();
            lock (_failingFiles)
                _failingFiles.Remove(name);
            return true;
        }
        catch (Exception error) when (IsDiskError(error))
        {
            bool isNew;
            lock (_failingFiles)
                isNew = _failingFiles.Add(name);
            if (isNew)
                reportError(error);
            return false;
        }
    }

    /// <summary>Writes a change from the log to its file, or deletes the file.</summary>
    private void ApplyChange(string file, FileChange change)
    {
        var parentFolder = Path.GetDirectoryName(file)!;
        if (change.Content is null)
        {
            if (File.Exists(file))
                File.Delete(file);
            for (; parentFolder != folder && Directory.Exists(parentFolder) && !Directory.EnumerateFileSystemEntries(parentFolder).Any();
                parentFolder = Path.GetDirectoryName(parentFolder)!)
                Directory.Delete(parentFolder);
        }
        else if (change.Offset > 0 && File.Exists(file))
            WriteContent(file, change.Content, change.Offset);
        else
        {
            Directory.CreateDirectory(parentFolder);
            var temporaryPath = Path.Combine(folder, "incoming");
            WriteContent(temporaryPath, change.Content, 0);
            File.Move(temporaryPath, file, overwrite: true);
        }
    }

    private void WriteContent(string file, byte[] content, long offset)
    {
        using var stream = Storage.OpenFile(file, FileAccess.Write, FileShare.Read);
        stream.SetLength(offset);
        stream.Position = offset;
        stream.Write(content);
        if (!isSynchronous)
            Disk.Flush(stream.SafeFileHandle);
    }
}
