using System.Globalization;
using System.IO.Pipelines;
using System.Net;
using Microsoft.AspNetCore.Connections;
using Microsoft.AspNetCore.Http.Features;

namespace Morvane.Server;

/// <summary>
/// Counts the open lines of all players. Each is an open file, and where the system allows no more of them, .NET ends the process. They may come
/// faster than anybody can look at them, so that those who are too many have to go before the next one is taken.
/// </summary>
/// <param name="system">Takes them.</param>
/// <param name="files">That this process may have open.</param>
internal sealed class Lines(IConnectionListenerFactory system, int files) : IConnectionListenerFactory
{
    /// <summary>Those of the program and of the world, and of whoever loads pictures.</summary>
    private const int OtherFiles = 250;

    private readonly int _room = Math.Max(OtherFiles, files - OtherFiles);
    private int _open;

    /// <summary>Whoever comes now can still be told that he is too many.</summary>
    public bool AreFull => Volatile.Read(ref _open) > _room / 4 * 3;

    /// <summary>That this process may have open. Other systems than Linux have no such page, and hardly such crowds.</summary>
    public static int MostFiles() => OperatingSystem.IsLinux()
        && File.ReadLines("/proc/self/limits").FirstOrDefault(static line => line.StartsWith("Max open files", StringComparison.Ordinal)) is { } line
        && int.TryParse(line.Split(' ', StringSplitOptions.RemoveEmptyEntries)[3], CultureInfo.InvariantCulture, out var most) ? most : int.MaxValue;

    public async ValueTask<IConnectionListener> BindAsync(EndPoint endpoint, CancellationToken cancellationToken = default) =>
        new Listener(await system.BindAsync(endpoint, cancellationToken), this);

    private sealed class Listener(IConnectionListener listener, Lines lines) : IConnectionListener
    {
        public EndPoint EndPoint => listener.EndPoint;

        public async ValueTask<ConnectionContext?> AcceptAsync(CancellationToken cancellationToken = default)
        {
            while (await listener.AcceptAsync(cancellationToken) is { } line)
            {
                var counted = new Line(line, lines);
                if (Interlocked.Increment(ref lines._open) <= lines._room / 8 * 7)
                    return counted;
                counted.Abort();
                await counted.DisposeAsync();
            }
            return null;
        }

        public ValueTask UnbindAsync(CancellationToken cancellationToken = default) => listener.UnbindAsync(cancellationToken);
        public ValueTask DisposeAsync() => listener.DisposeAsync();
    }

    /// <summary>Counts until its file is closed: that is later than the other side hangs up.</summary>
    private sealed class Line(ConnectionContext line, Lines lines) : ConnectionContext
    {
        public override string ConnectionId { get => line.ConnectionId; set => line.ConnectionId = value; }
        public override IFeatureCollection Features => line.Features;
        public override IDictionary<object, object?> Items { get => line.Items; set => line.Items = value; }
        public override IDuplexPipe Transport { get => line.Transport; set => line.Transport = value; }
        public override CancellationToken ConnectionClosed { get => line.ConnectionClosed; set => line.ConnectionClosed = value; }
        public override EndPoint? LocalEndPoint { get => line.LocalEndPoint; set => line.LocalEndPoint = value; }
        public override EndPoint? RemoteEndPoint { get => line.RemoteEndPoint; set => line.RemoteEndPoint = value; }

        public override void Abort(ConnectionAbortedException abortReason) => line.Abort(abortReason);

        public override async ValueTask DisposeAsync()
        {
            try
            {
                await line.DisposeAsync();
            }
            finally
            {
                Interlocked.Decrement(ref lines._open);
            }
        }
    }
}
