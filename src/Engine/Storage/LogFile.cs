using System.Text;

namespace Morvane.Engine;

/// <summary>
/// Text log for diagnosing errors. Each line is written immediately, so that it isn't lost in a crash. A full log is renamed
/// (see <see cref="GetPreviousLogPath"/>), and a new one is started. Can be called from any thread.
/// </summary>
/// <param name="maxBytes">Size in bytes from which the log counts as full.</param>
public sealed class LogFile(string path, long maxBytes = 1 << 20) : IDisposable
{
    private readonly Lock _lock = new();
    private FileStream? _file;
    private bool _isClosed;

    public static string GetPreviousLogPath(string path) => Path.ChangeExtension(path, $"1{Path.GetExtension(path)}");

    /// <summary>Returns false if the line couldn't be written.</summary>
    public bool Write(string line)
    {
        lock (_lock)
            try
            {
                if (_isClosed)
                    return false;
                if (_file?.Position > maxBytes)
                    RotateLog();
                _file ??= Open();
                _file.Write(Encoding.UTF8.GetBytes(line + "\n"));
                return true;
            }
            catch (Exception error) when (error is IOException or UnauthorizedAccessException)
            {
                return false;
            }
    }

    private void RotateLog()
    {
        _file?.Dispose();
        _file = null;
        try
        {
            File.Move(path, GetPreviousLogPath(path), overwrite: true);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            // Another program may have locked the previous log. Keep writing to the full log, and try to rename it again before the next line.
        }
    }

    private FileStream Open()
    {
        Storage.CreatePrivateFolder(Path.GetDirectoryName(path)!);
        // The stream has no buffer, so that no line is lost when the process is killed.
        var file = Storage.OpenFile(path, FileAccess.Write, FileShare.ReadWrite | FileShare.Delete);
        file.Seek(0, SeekOrigin.End);
        return file;
    }

    public void Dispose()
    {
        lock (_lock)
        {
            _isClosed = true;
            _file?.Dispose();
        }
    }
}
