using Morvane.Base;

namespace Morvane.Engine;

/// <summary>Thrown if another program is using the home folder. If both used it, they would overwrite each other's changes.</summary>
public sealed class HomeInUseException(string message, Exception cause) : IOException(message, cause);

/// <summary>
/// Write-ahead log of a <see cref="Journal"/>. <see cref="Add"/> writes all changes of a frame to the log. After that, a crash of the program can't
/// lose them. Another thread then updates the files, so that no frame waits for the disk. If this is interrupted, the next start completes it.
/// </summary>
internal sealed class JournalLog(string folder, bool patient, Action<Exception> report) : IDisposable
{
    /// <summary>
    /// Size in bytes from which the log is reduced to the pending changes. A smaller log is only emptied when no changes are pending, which never
    /// happens if a file can't be written.
    /// </summary>
    private const int Long = 1 << 20;

    /// <summary>Changes in the log that may not be in their files yet.</summary>
    private readonly Dictionary<string, Change> _pending = new(StringComparer.FromComparison(Journal.Case));

    /// <summary>Files whose last write has failed. No more errors are reported for them until they have been written.</summary>
    private readonly HashSet<string> _failing = [];
    private readonly Lock _lock = new();
    private readonly string _file = Path.Combine(folder, "journal");
    private FileStream? _log;
    private long _end;
    private Task? _work;
    private bool _asked;

    private volatile Exception? _unflushed;

    /// <summary>
    /// Error of the last attempt to flush the log; null if it succeeded. After an error, the changes may be lost if the computer crashes.
    /// </summary>
    public Exception? Unflushed => _unflushed;

    public Change? Pending(string path)
    {
        FirstOpen();
        lock (_lock)
            return _pending.TryGetValue(path, out var change) ? change : null;
    }

    public KeyValuePair<string, Change>[] Pending()
    {
        FirstOpen();
        lock (_lock)
            return [.. _pending];
    }

    /// <returns>Null if the changes are in the log. Otherwise the error, and the log is unchanged.</returns>
    public Exception? Add(Dictionary<string, Change> changes)
    {
        try
        {
            Open();
            var record = Change.Pack(changes);
            lock (_lock)
            {
                RandomAccess.Write(_log!.SafeFileHandle, record.Span, _end);
                _end += record.Length;
                foreach (var (path, change) in changes)
                    Enter(path, change);
            }
        }
        catch (Exception error) when (IsOfTheDisk(error))
        {
            return error;
        }
        Work();
        return null;
    }

    private static bool IsOfTheDisk(Exception error) =>
        error is (IOException or UnauthorizedAccessException) and not HomeInUseException;

    /// <summary>Waits until all files are written.</summary>
    public void Flush() => Work()?.Wait();

    public void Dispose()
    {
        _log?.Dispose();
        _log = null;
    }

    /// <summary>Opens the log, which must happen before any file is read. If that fails, the next <see cref="Add"/> tries again.</summary>
    private void FirstOpen()
    {
        if (_asked)
            return;
        try
        {
            Open();
        }
        catch (Exception error) when (IsOfTheDisk(error))
        {
        }
        _asked = true;
    }

    private void Open()
    {
        if (_log is not null)
            return;
        Storage.CreateFolder(folder);
        var file = OpenAlone();
        try
        {
            foreach (var (path, change) in Change.Unpack(Journal.Insist(() => ReadAll(file)), out _end))
                Enter(path, change);
        }
        catch
        {
            file.Dispose();
            throw;
        }
        _log = file;
        if (_pending.Count > 0)
            PutInPlace();
    }

    private static byte[] ReadAll(FileStream file)
    {
        file.Position = 0;
        var bytes = new byte[file.Length];
        file.ReadExactly(bytes);
        return bytes;
    }

    private FileStream OpenAlone()
    {
        try
        {
            // On Windows, the log must be shared for reading, otherwise it can't be opened while a virus scanner reads it. A second instance of the
            // program still can't open the log, because writing isn't shared.
            return Storage.OpenFile(_file, FileAccess.ReadWrite, OperatingSystem.IsWindows() ? FileShare.Read : FileShare.None);
        }
        catch (IOException error) when (IsInUse(error))
        {
            throw new HomeInUseException($"Another program is using {folder}", error);
        }
    }

    /// <summary>True if the error means that another program has locked the file.</summary>
    private static bool IsInUse(IOException error) =>
        (error.HResult & 0xFFFF) == (OperatingSystem.IsWindows() ? 32 : OperatingSystem.IsLinux() ? 11 : 35);

    private void Enter(string path, Change change) =>
        _pending[path] = _pending.TryGetValue(path, out var earlier) ? earlier.Then(change) : change;

    private Task? Work()
    {
        if (_log is null)
            return null;
        lock (_lock)
            if (!patient)
                return _pending.Count == 0 ? _work : _work ??= Task.Run(PutInPlace);
        PutInPlace();
        return null;
    }

    private void PutInPlace()
    {
        for (var fine = true; ;)
        {
            KeyValuePair<string, Change>[] batch;
            lock (_lock)
            {
                if (_pending.Count == 0 || !fine)
                {
                    Shorten();
                    _work = null;
                    return;
                }
                batch = [.. _pending];
            }
            fine = patient || Try(_file, FlushLog);
            foreach (var (path, change) in batch)
                if (Try(path, () => PutInPlace(Path.Combine(folder, path), change)))
                    lock (_lock)
                    {
                        if (_pending[path] == change)
                            _pending.Remove(path);
                    }
                else
                    fine = false;
        }
    }

    private void FlushLog()
    {
        try
        {
            Disk.Flush(_log!.SafeFileHandle);
            _unflushed = null;
        }
        catch (IOException error)
        {
            _unflushed = error;
            throw;
        }
    }

    /// <summary>Removes all changes from the log that have been written to their files.</summary>
    private void Shorten()
    {
        if (_pending.Count > 0 && _end < Long)
            return;
        Try(_file, () =>
        {
            var rest = _pending.Count == 0 ? default : Change.Pack(_pending);
            RandomAccess.Write(_log!.SafeFileHandle, rest.Span, 0);
            RandomAccess.SetLength(_log!.SafeFileHandle, rest.Length);
            _end = rest.Length;
        });
    }

    /// <summary>
    /// Writes to a file. Reports an error, unless the previous write to this file has failed, too. After an error, the changes stay in the log, and
    /// are written after the next commit or start.
    /// </summary>
    private bool Try(string what, Action write)
    {
        try
        {
            write();
            lock (_failing)
                _failing.Remove(what);
            return true;
        }
        catch (Exception error) when (IsOfTheDisk(error))
        {
            bool isNew;
            lock (_failing)
                isNew = _failing.Add(what);
            if (isNew)
                report(error);
            return false;
        }
    }

    private void PutInPlace(string file, Change change)
    {
        var place = Path.GetDirectoryName(file)!;
        if (change.Content is null)
        {
            if (File.Exists(file))
                File.Delete(file);
            for (; place != folder && Directory.Exists(place) && !Directory.EnumerateFileSystemEntries(place).Any();
                place = Path.GetDirectoryName(place)!)
                Directory.Delete(place);
        }
        else if (change.At > 0 && File.Exists(file))
            Fill(file, change.Content, change.At);
        else
        {
            Directory.CreateDirectory(place);
            var draft = Path.Combine(folder, "incoming");
            Fill(draft, change.Content, 0);
            File.Move(draft, file, overwrite: true);
        }
    }

    private void Fill(string file, byte[] content, long at)
    {
        using var stream = Storage.OpenFile(file, FileAccess.Write, FileShare.Read);
        stream.SetLength(at);
        stream.Position = at;
        stream.Write(content);
        if (!patient)
            Disk.Flush(stream.SafeFileHandle);
    }
}
