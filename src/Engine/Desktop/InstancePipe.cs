using System.Collections.Concurrent;
using System.IO.Pipes;
using System.Net.Sockets;
using System.Runtime.InteropServices;
using System.Text;
using Morvane.Base;

namespace Morvane.Engine;

/// <summary>Message that a second instance of the program sends to the running one, before the second one ends.</summary>
/// <param name="Arguments">Command line arguments of the second instance.</param>
/// <param name="ActivationToken">
/// Token that Wayland requires to bring a window to the front. The desktop gives the token to the second instance, which opens no window. So the
/// second instance sends the token to the running one. Empty if the desktop has given none.
/// </param>
internal sealed record LaunchRequest(string[] Arguments, string ActivationToken);

/// <summary>
/// Connects two instances of the program. If the user starts the program again, the second instance only sends its arguments to the running one, whose
/// window then comes to the front.
/// </summary>
internal sealed partial class InstancePipe : IDisposable
{
    private const int MaxRequestBytes = 1 << 16, MaxResponseBytes = 1 << 10;

    /// <summary>Maximum length of a socket's path, in bytes. Some systems don't support longer ones.</summary>
    private const int MaxPathBytes = 100;

    /// <summary>Milliseconds to wait until a running instance accepts the connection.</summary>
    private const int ConnectTimeoutMilliseconds = 500;

    /// <summary>Milliseconds to wait for a message from the other instance.</summary>
    private const int MessageTimeoutMilliseconds = 5000;

    /// <summary>Minimum and maximum milliseconds to wait after an error before listening again.</summary>
    private const int MinRetryDelayMilliseconds = 100, MaxRetryDelayMilliseconds = 60_000;

    /// <summary>Only processes of the same user can connect.</summary>
    private const PipeOptions Options = PipeOptions.Asynchronous | PipeOptions.CurrentUserOnly;

    private readonly ConcurrentQueue<LaunchRequest> _launchRequests = new();
    private readonly CancellationTokenSource _cancellation = new();
    private readonly Action _onLaunchRequested;

    /// <summary>
    /// Response to each launch request: the <see cref="CurrentDisplayNames"/>, separated by null characters. Another null character comes first, so
    /// that the response is never empty.
    /// </summary>
    private readonly byte[] _response = Encoding.UTF8.GetBytes('\0' + string.Join('\0', CurrentDisplayNames));

    /// <param name="onLaunchRequested">
    /// Called on another thread when a second instance has sent a launch request. <see cref="DequeueLaunchRequest"/> then returns this request.
    /// </param>
    public InstancePipe(App app, Action onLaunchRequested)
    {
        _onLaunchRequested = onLaunchRequested;
        foreach (var pipeName in GetPipeNames(app))
            _ = Listen(pipeName);
    }

    /// <summary>
    /// Names of the pipes on which the running instance listens. Linux has two, because either may fail: the home folder may be on a drive that doesn't
    /// support pipes, and the session's runtime folder can't be found from outside the session. If a path is too long, the pipe is in the temporary
    /// folder instead, where another user could take its name first.
    /// </summary>
    private static string[] GetPipeNames(App app)
    {
        var name = $"{app.Options.Name}-{Sha1.ComputeHex(app.Storage.Home)[..16]}";
        if (OperatingSystem.IsWindows())
            return [name];
        var sessionFolder = OperatingSystem.IsLinux() ? Environment.GetEnvironmentVariable("XDG_RUNTIME_DIR") : null;
        string[] paths = [.. Directory.Exists(sessionFolder) ? [Path.Combine(sessionFolder, name)] : Array.Empty<string>(),
            Path.Combine(app.Storage.Home, "door")];
        return [.. paths.Select(pipeName => Encoding.UTF8.GetByteCount(pipeName) > MaxPathBytes ? name : pipeName).Distinct()];
    }

    /// <returns>The oldest launch request that hasn't been handled yet. Null if there is none.</returns>
    public LaunchRequest? DequeueLaunchRequest() => _launchRequests.TryDequeue(out var request) ? request : null;

    private async Task Listen(string pipeName)
    {
        for (var delay = MinRetryDelayMilliseconds; !_cancellation.IsCancellationRequested; delay = Math.Min(2 * delay, MaxRetryDelayMilliseconds))
            try
            {
                using var pipe = new NamedPipeServerStream(pipeName, PipeDirection.InOut, 1, PipeTransmissionMode.Byte, Options);
                delay = MinRetryDelayMilliseconds;
                await pipe.WaitForConnectionAsync(_cancellation.Token);
                await ReceiveLaunchRequest(pipe);
            }
            catch (Exception error) when (error is IOException or SocketException or UnauthorizedAccessException or OperationCanceledException)
            {
                // Listen again later. Either the second instance has disconnected, or the pipe can't be created, e.g. because a previous instance is
                // still ending.
                await Task.Delay(delay);
            }
    }

    private async Task ReceiveLaunchRequest(Stream pipe)
    {
        // Use a timeout, so that a process that connects but sends nothing doesn't block others.
        using var timeout = CancellationTokenSource.CreateLinkedTokenSource(_cancellation.Token);
        timeout.CancelAfter(MessageTimeoutMilliseconds);
        var lengthBytes = new byte[sizeof(int)];
        await pipe.ReadExactlyAsync(lengthBytes, timeout.Token);
        var textBytes = new byte[Math.Clamp(BitConverter.ToInt32(lengthBytes), 0, MaxRequestBytes)];
        await pipe.ReadExactlyAsync(textBytes, timeout.Token);
        var parts = Encoding.UTF8.GetString(textBytes).Split('\0');
        _launchRequests.Enqueue(new LaunchRequest([.. parts[1..].Where(static word => word.Length > 0)], parts[0]));
        _onLaunchRequested();
        await pipe.WriteAsync(_response, timeout.Token);
    }

    /// <summary>
    /// Names of the X11 and Wayland displays of this process, without the optional screen number ".0". One user may be logged in on several displays,
    /// e.g. by remote desktop.
    /// </summary>
    private static string[] CurrentDisplayNames => !OperatingSystem.IsLinux() ? [] :
    [
        .. new[] { "DISPLAY", "WAYLAND_DISPLAY" }.Select(Environment.GetEnvironmentVariable).OfType<string>()
            .Select(static name => name.EndsWith(".0", StringComparison.Ordinal) ? name[..^2] : name).Where(static name => name.Length > 0),
    ];

    /// <summary>Sends the command line arguments of this process to the running instance.</summary>
    /// <returns>False if no instance has responded.</returns>
    /// <exception cref="CannotStartException">The running instance is on another display, so its window wouldn't appear on this one.</exception>
    public static bool TrySendArguments(App app)
    {
        var response = GetPipeNames(app).Select(pipeName => SendArgumentsAndGetDisplaysOfRunningInstance(pipeName, app.Options.Arguments))
            .FirstOrDefault(static response => response is not null);
        // Compare the displays only if those of both instances are known. Earlier versions don't send theirs, and a process started by a scheduler
        // has none.
        if (response is { Length: > 0 } && CurrentDisplayNames is { Length: > 0 } ownDisplays && !ownDisplays.Intersect(response).Any())
            throw new CannotStartException(
                $"{app.Options.Name} is already running on another screen of this account. Close it there, then start it here.");
        return response is not null;
    }

    /// <returns>Names of the displays that the running instance uses. Null if no instance has responded.</returns>
    private static string[]? SendArgumentsAndGetDisplaysOfRunningInstance(string pipeName, IReadOnlyList<string> arguments)
    {
        try
        {
            using var pipe = new NamedPipeClientStream(".", pipeName, PipeDirection.InOut, Options);
            pipe.Connect(ConnectTimeoutMilliseconds);
            // On Windows, only the process in the foreground can bring another window to the front. Allow the running instance to do so.
            if (OperatingSystem.IsWindows())
                AllowSetForegroundWindow(-1);
            var token = Environment.GetEnvironmentVariable("XDG_ACTIVATION_TOKEN") ?? Environment.GetEnvironmentVariable("DESKTOP_STARTUP_ID");
            var textBytes = Encoding.UTF8.GetBytes(string.Join('\0', [token, .. arguments]));
            pipe.Write([.. BitConverter.GetBytes(textBytes.Length), .. textBytes]);
            using var timeout = new CancellationTokenSource(MessageTimeoutMilliseconds);
            var response = new byte[MaxResponseBytes];
            var length = pipe.ReadAsync(response, timeout.Token).AsTask().GetAwaiter().GetResult();
            return length > 0 ? Encoding.UTF8.GetString(response, 0, length).Split('\0', StringSplitOptions.RemoveEmptyEntries) : null;
        }
        catch (Exception error) when (error is IOException or SocketException or TimeoutException or OperationCanceledException or UnauthorizedAccessException)
        {
            return null;
        }
    }

    [LibraryImport("user32")]
    private static partial int AllowSetForegroundWindow(int processId);

    public void Dispose() => _cancellation.Cancel();
}
