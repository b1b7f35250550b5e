using System.Text;

namespace Morvane.Engine;

/// <summary>
/// Lines for whoever wants to know later what happened. Each is in the file when the call returns, so that it outlives a crash;
/// a full file becomes the former one, and the former one goes. Callable from any thread.
/// </summary>
/// <param name="limit">Bytes.</param>
public sealed class LogFile(string path, long limit = 1 << 20) : IDisposable
{
    private readonly Lock _lock = new();
    private FileStream? _file;
    private bool _closed;

    public static string Former(string path) => Path.ChangeExtension(path, $"1{Path.GetExtension(path)}");

    /// <summary>False if the disk would not take it.</summary>
    public bool Write(string line)
    {
        lock (_lock)
            try
            {
                if (_closed)
                    return false;
                if (_file?.Position > limit)
                {
                    _file.Dispose();
                    _file = null;
                    File.Move(path, Former(path), overwrite: true);
                }
                _file ??= Open();
                _file.Write(Encoding.UTF8.GetBytes(line + "\n"));
                return true;
            }
            catch (Exception error) when (error is IOException or UnauthorizedAccessException)
            {
                return false;
            }
    }

    private FileStream Open()
    {
        Storage.CreateFolder(Path.GetDirectoryName(path)!);
        // No buffer: what is written must not be lost with the process.
        var file = Storage.OpenFile(path, FileAccess.Write, FileShare.ReadWrite | FileShare.Delete);
        file.Seek(0, SeekOrigin.End);
        return file;
    }

    public void Dispose()
    {
        lock (_lock)
        {
            _closed = true;
            _file?.Dispose();
        }
    }
}
