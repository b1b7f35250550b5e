using System.Collections.Concurrent;
using System.IO.Pipes;
using System.Net.Sockets;
using System.Runtime.InteropServices;
using System.Text;
using Morvane.Base;

namespace Morvane.Engine;

/// <summary>Data that a second start of the program sends to the running instance.</summary>
/// <param name="Token">
/// Token that Wayland requires to bring a window to the front. The desktop gives it to the new process. As that process opens no window, it sends
/// the token to the running instance.
/// </param>
internal sealed record Caller(string[] Arguments, string Token);

/// <summary>Sends the arguments of a second start of the program to the running instance, which then comes to the front.</summary>
internal sealed partial class FrontDoor : IDisposable
{
    private const int LongestCall = 1 << 16, LongestAnswer = 1 << 10;

    /// <summary>Maximum length in bytes of a socket's path that works on all systems.</summary>
    private const int LongestPath = 100;

    /// <summary>Milliseconds to wait for a running instance to accept the connection, and then for a message.</summary>
    private const int Silence = 500, Patience = 5000;

    /// <summary>Minimum and maximum milliseconds to wait after an error before listening again.</summary>
    private const int ShortestWait = 100, LongestWait = 60_000;

    /// <summary>Only processes of the same user can connect.</summary>
    private const PipeOptions Options = PipeOptions.Asynchronous | PipeOptions.CurrentUserOnly;

    private readonly ConcurrentQueue<Caller> _callers = new();
    private readonly CancellationTokenSource _closed = new();
    private readonly Action _ring;
    private readonly byte[] _answer = Encoding.UTF8.GetBytes('\0' + string.Join('\0', Screens));

    /// <param name="ring">
    /// Called on another thread when the program was started again. <see cref="Open"/> then returns the data of that start.
    /// </param>
    public FrontDoor(App app, Action ring)
    {
        _ring = ring;
        foreach (var place in PlacesFor(app))
            _ = Listen(place);
    }

    /// <summary>
    /// Names of the pipes on which the running instance listens. On Linux, these are two sockets: one in the program's home folder, which may be on
    /// a drive that doesn't support sockets, and one in the session's runtime folder, which processes outside of the session can't find. The
    /// temporary folder is only used if these paths are too long, because other users could block the name there.
    /// </summary>
    private static string[] PlacesFor(App app)
    {
        var name = $"{app.Options.Name}-{Sha1.Hex(app.Storage.Home)[..16]}";
        if (OperatingSystem.IsWindows())
            return [name];
        var session = OperatingSystem.IsLinux() ? Environment.GetEnvironmentVariable("XDG_RUNTIME_DIR") : null;
        string[] places = [.. Directory.Exists(session) ? [Path.Combine(session, name)] : Array.Empty<string>(), Path.Combine(app.Storage.Home, "door")];
        return [.. places.Select(place => Encoding.UTF8.GetByteCount(place) > LongestPath ? name : place).Distinct()];
    }

    /// <returns>Data of the next start that hasn't been handled yet. Null if there is none.</returns>
    public Caller? Open() => _callers.TryDequeue(out var caller) ? caller : null;

    private async Task Listen(string place)
    {
        for (var wait = ShortestWait; !_closed.IsCancellationRequested; wait = Math.Min(2 * wait, LongestWait))
            try
            {
                using var pipe = new NamedPipeServerStream(place, PipeDirection.InOut, 1, PipeTransmissionMode.Byte, Options);
                wait = ShortestWait;
                await pipe.WaitForConnectionAsync(_closed.Token);
                await Hear(pipe);
            }
            catch (Exception error) when (error is IOException or SocketException or UnauthorizedAccessException or OperationCanceledException)
            {
                // Try again later: the new process has given up, or the pipe's name is still in use by an instance that is ending, or can't be used
                // at all.
                await Task.Delay(wait);
            }
    }

    private async Task Hear(Stream caller)
    {
        // Use a timeout, so that a process that connects but sends nothing doesn't block others.
        using var patience = CancellationTokenSource.CreateLinkedTokenSource(_closed.Token);
        patience.CancelAfter(Patience);
        var length = new byte[sizeof(int)];
        await caller.ReadExactlyAsync(length, patience.Token);
        var text = new byte[Math.Clamp(BitConverter.ToInt32(length), 0, LongestCall)];
        await caller.ReadExactlyAsync(text, patience.Token);
        var words = Encoding.UTF8.GetString(text).Split('\0');
        _callers.Enqueue(new Caller([.. words[1..].Where(static word => word.Length > 0)], words[0]));
        _ring();
        await caller.WriteAsync(_answer, patience.Token);
    }

    /// <summary>
    /// Names of the X11 and Wayland displays of this process. One user may be logged in on several displays, e.g. by remote desktop.
    /// </summary>
    private static string[] Screens => !OperatingSystem.IsLinux() ? [] :
    [
        .. new[] { "DISPLAY", "WAYLAND_DISPLAY" }.Select(Environment.GetEnvironmentVariable).OfType<string>()
            .Select(static name => name.EndsWith(".0", StringComparison.Ordinal) ? name[..^2] : name).Where(static name => name.Length > 0),
    ];

    /// <summary>Sends the arguments of this start to the running instance.</summary>
    /// <returns>False if no instance has answered.</returns>
    /// <exception cref="CannotStartException">The running instance is on another display, so its window wouldn't appear on this one.</exception>
    public static bool Knock(App app)
    {
        var answer = PlacesFor(app).Select(place => Knock(place, app.Options.Arguments)).FirstOrDefault(static answer => answer is not null);
        // Either side may have no display to compare: earlier versions don't send theirs, and a process started by a scheduler has none.
        if (answer is { Length: > 0 } && Screens is { Length: > 0 } here && !here.Intersect(answer).Any())
            throw new CannotStartException(
                $"{app.Options.Name} is already running on another screen of this account. Close it there, then start it here.");
        return answer is not null;
    }

    /// <returns>Displays of the running instance. Null if no instance has answered.</returns>
    private static string[]? Knock(string place, IReadOnlyList<string> arguments)
    {
        try
        {
            using var pipe = new NamedPipeClientStream(".", place, PipeDirection.InOut, Options);
            pipe.Connect(Silence);
            // On Windows, only the process in the foreground can bring another window to the front. Allow the running instance to do so.
            if (OperatingSystem.IsWindows())
                AllowSetForegroundWindow(-1);
            var token = Environment.GetEnvironmentVariable("XDG_ACTIVATION_TOKEN") ?? Environment.GetEnvironmentVariable("DESKTOP_STARTUP_ID");
            var text = Encoding.UTF8.GetBytes(string.Join('\0', [token, .. arguments]));
            pipe.Write([.. BitConverter.GetBytes(text.Length), .. text]);
            using var patience = new CancellationTokenSource(Patience);
            var answer = new byte[LongestAnswer];
            var length = pipe.ReadAsync(answer, patience.Token).AsTask().GetAwaiter().GetResult();
            return length > 0 ? Encoding.UTF8.GetString(answer, 0, length).Split('\0', StringSplitOptions.RemoveEmptyEntries) : null;
        }
        catch (Exception error) when (error is IOException or SocketException or TimeoutException or OperationCanceledException or UnauthorizedAccessException)
        {
            return null;
        }
    }

    [LibraryImport("user32")]
    private static partial int AllowSetForegroundWindow(int process);

    public void Dispose() => _closed.Cancel();
}
