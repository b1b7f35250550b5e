using Microsoft.Win32.SafeHandles;

namespace Morvane.Engine;

/// <summary>Two programs that save to one home folder would undo each other's work, so the second may not.</summary>
public sealed class HomeInUseException(string message, Exception cause) : IOException(message, cause);

/// <summary>
/// Writes the files of one folder so that all changes of a frame happen or none. <see cref="Commit"/> adds them to a log in one
/// write, which is safe from then on whatever becomes of the process; another thread flushes the log and puts the files in place,
/// so that no frame waits for a disk. The next start ends what was left undone. Reads see every change at once.
/// </summary>
/// <param name="patient">Commits wait until everything is in place, and leave the flushing to the system.</param>
internal sealed class Journal(string folder, bool patient, Action<Exception> report) : IDisposable
{
    private static readonly StringComparison _case =
        OperatingSystem.IsLinux() ? StringComparison.Ordinal : StringComparison.OrdinalIgnoreCase;

    /// <summary>Since the last commit.</summary>
    private readonly Dictionary<string, Change> _changes = new(StringComparer.FromComparison(_case));

    /// <summary>What was added to files since then: many small pieces in one frame must not be copied again and again.</summary>
    private readonly Dictionary<string, (long At, MemoryStream Pieces)> _ends = new(StringComparer.FromComparison(_case));

    /// <summary>In the log, but perhaps not in place yet.</summary>
    private readonly Dictionary<string, Change> _logged = new(StringComparer.FromComparison(_case));
    private readonly Lock _lock = new();
    private SafeFileHandle? _log;
    private long _logEnd;
    private Task? _work;

    public byte[]? Read(string path)
    {
        var change = Pending(path);
        if (change is { At: 0 } whole)
            return whole.Content;
        byte[]? bytes = null;
        if (File.Exists(Full(path)))
        {
            // What follows a pending end's place may be cut off and written again at this moment.
            using var file = new FileStream(Full(path), FileMode.Open, FileAccess.Read, FileShare.ReadWrite, 0);
            file.ReadExactly(bytes = new byte[Math.Min(file.Length, change?.At ?? long.MaxValue)]);
        }
        return change is { } end ? new Change(bytes ?? []).Then(end).Content : bytes;
    }

    /// <summary>In bytes, or -1 if there is no such file.</summary>
    public long Length(string path)
    {
        if (Pending(path) is { } change)
            return change.Content is null ? -1 : change.At + change.Content.Length;
        var file = new FileInfo(Full(path));
        return file.Exists ? file.Length : -1;
    }

    /// <summary>The paths of all files below a folder, in order.</summary>
    public IReadOnlyCollection<string> List(string below)
    {
        Open();
        JoinEnds();
        KeyValuePair<string, Change>[] pending;
        lock (_lock)
            pending = [.. _logged, .. _changes];
        var found = new SortedSet<string>(StringComparer.FromComparison(_case));
        if (Directory.Exists(Full(below)))
            foreach (var file in Directory.EnumerateFiles(Full(below), "*", SearchOption.AllDirectories))
                found.Add(Path.GetRelativePath(folder, file).Replace('\\', '/'));
        foreach (var (path, change) in pending)
            if (change.Content is null)
                found.Remove(path);
            else if (path.StartsWith(below + "/", _case))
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

    /// <summary>Since the last commit.</summary>
    public bool IsChanged(string path) => _changes.ContainsKey(path) || _ends.ContainsKey(path);

    public void Commit()
    {
        JoinEnds();
        if (_changes.Count == 0)
            return;
        Open();
        var record = Change.Pack(_changes);
        lock (_lock)
        {
            try
            {
                RandomAccess.Write(_log!, record, _logEnd);
                _logEnd += record.Length;
            }
            catch (IOException error)
            {
                // Perhaps the files themselves still find room.
                report(error);
            }
            foreach (var (path, change) in _changes)
                Enter(path, change);
        }
        _changes.Clear();
        Work();
    }

    /// <summary>Commits, and waits until everything is in place.</summary>
    public void Flush()
    {
        Commit();
        Work()?.Wait();
    }

    public void Dispose()
    {
        Flush();
        _log?.Dispose();
        _log = null;
    }

    private string Full(string path) => Path.Combine(folder, path);

    private Change? Pending(string path)
    {
        Open();
        JoinEnds();
        Change? logged = null;
        lock (_lock)
            if (_logged.TryGetValue(path, out var found))
                logged = found;
        return _changes.TryGetValue(path, out var change) ? logged?.Then(change) ?? change : logged;
    }

    private void Open()
    {
        if (_log is not null)
            return;
        Storage.CreateFolder(folder);
        try
        {
            _log = File.OpenHandle(Full("journal"), FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None);
        }
        catch (IOException error) when (File.Exists(Full("journal")))
        {
            throw new HomeInUseException($"Another program is using {folder}", error);
        }
        var log = new byte[RandomAccess.GetLength(_log)];
        if (log.Length == 0)
            return;
        RandomAccess.Read(_log, log, 0);
        foreach (var (path, change) in Change.Unpack(log, out _logEnd))
            Enter(path, change);
        PutInPlace();
    }

    private void Enter(string path, Change change) =>
        _logged[path] = _logged.TryGetValue(path, out var earlier) ? earlier.Then(change) : change;

    private Task? Work()
    {
        if (_log is null)
            return null;
        lock (_lock)
            if (!patient)
                return _logged.Count == 0 ? _work : _work ??= Task.Run(PutInPlace);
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
                if (_logged.Count == 0 && Try(() => RandomAccess.SetLength(_log!, 0)))
                    _logEnd = 0;
                if (_logged.Count == 0 || !fine)
                {
                    _work = null;
                    return;
                }
                batch = [.. _logged];
            }
            fine = patient || Try(() => RandomAccess.FlushToDisk(_log!));
            foreach (var (path, change) in batch)
                if (Try(() => PutInPlace(Full(path), change)))
                    lock (_lock)
                    {
                        if (_logged[path] == change)
                            _logged.Remove(path);
                    }
                else
                    fine = false;
        }
    }

    /// <summary>What fails stays in the log, for the next commit or the next start.</summary>
    private bool Try(Action write)
    {
        try
        {
            write();
            return true;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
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
            Fill(Full("incoming"), change.Content, 0);
            File.Move(Full("incoming"), file, overwrite: true);
        }
    }

    private void Fill(string file, byte[] content, long at)
    {
        using var handle = File.OpenHandle(file, FileMode.OpenOrCreate, FileAccess.Write, FileShare.Read);
        RandomAccess.SetLength(handle, at);
        RandomAccess.Write(handle, content, at);
        if (!patient)
            RandomAccess.FlushToDisk(handle);
    }
}
