using Morvane.Base;

namespace Morvane.Engine;

/// <summary>Thrown if another program is using the home folder. If both used it, they would overwrite each other's changes.</summary>
public sealed class HomeFolderInUseException(string message, Exception cause) : IOException(message, cause);

/// <summary>
/// Write-ahead log of a <see cref="Journal"/>. <see cref="TryAdd"/> writes all changes of a frame to the log. After that, a crash of the program can't
/// lose them. Another thread then updates the files, so that no frame waits for the disk. If the program ends before that, the next start updates
/// them.
/// </summary>
internal sealed class JournalLog(string folder, bool isSynchronous, Action<Exception> reportError) : IDisposable
{
    /// <summary>
    /// If the log has at least this size in bytes, changes that are already in their files are removed from it even while others are pending.
    /// Otherwise, the log would keep growing while a file can't be written.
    /// </summary>
    private const int MinCompactionBytes = 1 << 20;

    /// <summary>Changes that are in the log, but may not have been written to their files yet.</summary>
    private readonly Dictionary<string, FileChange> _pending = new(StringComparer.FromComparison(Journal.PathComparison));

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

    public FileChange? GetPending(string path)
    {
        TryOpenOnce();
        lock (_lock)
            return _pending.TryGetValue(path, out var change) ? change : null;
    }

    public KeyValuePair<string, FileChange>[] GetPending()
    {
        TryOpenOnce();
        lock (_lock)
            return [.. _pending];
    }

    /// <returns>Null if the changes were added to the log. Otherwise the error, and the log is unchanged.</returns>
    public Exception? TryAdd(Dictionary<string, FileChange> changes)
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
                    AddPending(path, change);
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

    /// <summary>Opens the log, which must happen before any file is read. If that fails, the next <see cref="TryAdd"/> tries again.</summary>
    private void TryOpenOnce()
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
                AddPending(path, change);
        }
        catch
        {
            file.Dispose();
            throw;
        }
        _logFile = file;
        if (_pending.Count > 0)
            ApplyPending();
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
        catch (IOException error) when (IsInUse(error))
        {
            throw new HomeFolderInUseException($"Another program is using {folder}", error);
        }
    }

    /// <summary>True if the error means that another program has locked the file.</summary>
    private static bool IsInUse(IOException error) =>
        (error.HResult & 0xFFFF) == (OperatingSystem.IsWindows() ? 32 : OperatingSystem.IsLinux() ? 11 : 35);

    private void AddPending(string path, FileChange change) =>
        _pending[path] = _pending.TryGetValue(path, out var earlier) ? earlier.MergeWith(change) : change;

    private Task? WriteFiles()
    {
        if (_logFile is null)
            return null;
        lock (_lock)
            if (!isSynchronous)
                return _pending.Count == 0 ? _writeTask : _writeTask ??= Task.Run(ApplyPending);
        ApplyPending();
        return null;
    }

    private void ApplyPending()
    {
        for (var succeeded = true; ;)
        {
            KeyValuePair<string, FileChange>[] batch;
            lock (_lock)
            {
                if (_pending.Count == 0 || !succeeded)
                {
                    Compact();
                    _writeTask = null;
                    return;
                }
                batch = [.. _pending];
            }
            succeeded = isSynchronous || TryWrite(_logPath, FlushLog);
            foreach (var (path, change) in batch)
                if (TryWrite(path, () => ApplyPending(Path.Combine(folder, path), change)))
                    lock (_lock)
                    {
                        if (_pending[path] == change)
                            _pending.Remove(path);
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

    /// <summary>Removes all changes from the log that have been written to their files.</summary>
    private void Compact()
    {
        if (_pending.Count > 0 && _logEndOffset < MinCompactionBytes)
            return;
        TryWrite(_logPath, () =>
        {
            var rest = _pending.Count == 0 ? default : FileChange.Serialize(_pending);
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

    /// <summary>Makes a change in its file.</summary>
    private void ApplyPending(string file, FileChange change)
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
