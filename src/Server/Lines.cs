using System.Globalization;
using System.IO.Pipelines;
using System.Net;
using Microsoft.AspNetCore.Connections;
using Microsoft.AspNetCore.Http.Features;

namespace Morvane.Server;

/// <summary>
/// Limits the number of open connections. Each one is an open file, and .NET ends the process if the system allows no more of them. Surplus
/// connections are closed before the next one is accepted, as clients can connect faster than requests are handled.
/// </summary>
/// <param name="system">Accepts the connections.</param>
/// <param name="files">Maximum number of files that this process can have open.</param>
internal sealed class Lines(IConnectionListenerFactory system, int files) : IConnectionListenerFactory
{
    /// <summary>Files reserved for the program, the database and downloads.</summary>
    private const int OtherFiles = 250;

    private readonly int _room = Math.Max(OtherFiles, files - OtherFiles);
    private int _open;

    /// <summary>Whether to reject new games. Some connections are still free then: they are needed to send the rejection.</summary>
    public bool AreFull => Volatile.Read(ref _open) > _room / 4 * 3;

    /// <summary>
    /// Maximum number of files that this process can have open. Only read on Linux: servers on other systems hardly have enough players to reach it.
    /// </summary>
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

    /// <summary>A connection that counts as open until its socket is closed. That happens some time after the client has disconnected.</summary>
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
