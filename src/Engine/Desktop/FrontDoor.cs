using System.Collections.Concurrent;
using System.IO.Pipes;
using System.Net.Sockets;
using System.Runtime.InteropServices;
using System.Text;
using Morvane.Base;

namespace Morvane.Engine;

/// <summary>Who has started the program again.</summary>
/// <param name="Arguments">What the user asked for.</param>
/// <param name="Token">What Wayland demands of who brings a window to the front. The desktop gives it to the start, which has no window.</param>
internal sealed record Caller(string[] Arguments, string Token);

/// <summary>Where a second start of a program finds the first, hands over its arguments and ends.</summary>
internal sealed partial class FrontDoor : IDisposable
{
    private const int LongestCall = 1 << 16, LongestAnswer = 1 << 10;

    /// <summary>Bytes that the path of a socket may have on every system.</summary>
    private const int LongestPath = 100;

    /// <summary>Milliseconds to wait for somebody behind the door, and then for what they have to say.</summary>
    private const int Silence = 500, Patience = 5000;

    /// <summary>Milliseconds before a place is tried again that could not be had.</summary>
    private const int ShortestWait = 100, LongestWait = 60_000;

    /// <summary>Only the same user comes in.</summary>
    private const PipeOptions Options = PipeOptions.Asynchronous | PipeOptions.CurrentUserOnly;

    private readonly ConcurrentQueue<Caller> _callers = new();
    private readonly CancellationTokenSource _closed = new();
    private readonly Action _ring;
    private readonly byte[] _answer = Encoding.UTF8.GetBytes('\0' + string.Join('\0', Screens));

    /// <param name="ring">Called from another thread when there is a caller for <see cref="Open"/>.</param>
    public FrontDoor(App app, Action ring)
    {
        _ring = ring;
        foreach (var place in PlacesFor(app))
            _ = Listen(place);
    }

    /// <summary>
    /// A file in the home folder, and on Linux also in the folder that a session has for such: some homes, as those of schools on a server, hold
    /// none, and a start from outside of the session doesn't know its folder. In the one for temporary files another user could take its name
    /// first. Windows keeps no files for it.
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

    /// <returns>The next caller, if there is one.</returns>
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
                // This caller gave up, or the place is taken by a program that ends, or can never be had.
                await Task.Delay(wait);
            }
    }

    private async Task Hear(Stream caller)
    {
        // Whoever says nothing must not keep the others out.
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
    /// What the screen is called at which the user sits, by X11 and by Wayland. One account may be open at several: where pupils share it, or where
    /// somebody uses his computer from afar.
    /// </summary>
    private static string[] Screens => !OperatingSystem.IsLinux() ? [] :
    [
        .. new[] { "DISPLAY", "WAYLAND_DISPLAY" }.Select(Environment.GetEnvironmentVariable).OfType<string>()
            .Select(static name => name.EndsWith(".0", StringComparison.Ordinal) ? name[..^2] : name).Where(static name => name.Length > 0),
    ];

    /// <summary>Calls the program that runs already.</summary>
    /// <returns>Whether it has answered.</returns>
    /// <exception cref="CannotStartException">It is at another screen: here its user would wait for nothing.</exception>
    public static bool Knock(App app)
    {
        var answer = PlacesFor(app).Select(place => Knock(place, app.Options.Arguments)).FirstOrDefault(static answer => answer is not null);
        // Earlier versions don't name theirs, and a timetable has none.
        if (answer is { Length: > 0 } && Screens is { Length: > 0 } here && !here.Intersect(answer).Any())
            throw new CannotStartException($"{app.Options.Name} runs already, at another screen of this account. End it there, then start it here.");
        return answer is not null;
    }

    /// <returns>The screens of who has answered, if anybody has.</returns>
    private static string[]? Knock(string place, IReadOnlyList<string> arguments)
    {
        try
        {
            using var pipe = new NamedPipeClientStream(".", place, PipeDirection.InOut, Options);
            pipe.Connect(Silence);
            // Windows lets only the program that has the user's attention put another one in front.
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
