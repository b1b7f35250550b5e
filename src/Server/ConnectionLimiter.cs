using System.Globalization;
using System.IO.Pipelines;
using System.Net;
using Microsoft.AspNetCore.Connections;
using Microsoft.AspNetCore.Http.Features;

namespace Morvane.Server;

/// <summary>
/// Limits the number of open connections. The system counts each connection as an open file, and .NET ends the process if it can't open any more
/// files. Surplus connections are closed before the next one is accepted, as clients can connect faster than requests are handled.
/// </summary>
/// <param name="innerFactory">Accepts the connections.</param>
/// <param name="maxOpenFiles">Maximum number of files that this process can have open.</param>
internal sealed class ConnectionLimiter(IConnectionListenerFactory innerFactory, int maxOpenFiles) : IConnectionListenerFactory
{
    /// <summary>Number of file descriptors that are reserved for the program itself, the database and downloads.</summary>
    private const int ReservedFileDescriptorCount = 250;

    private readonly int _maxConnections = Math.Max(ReservedFileDescriptorCount, maxOpenFiles - ReservedFileDescriptorCount);
    private int _openConnectionCount;

    /// <summary>Number of connections above which new web sockets are rejected. The remaining ones are reserved for sending the rejections.</summary>
    private int MaxConnectionsForWebSockets => _maxConnections / 4 * 3;

    /// <summary>Number of connections above which new ones are closed at once, without a response.</summary>
    private int MaxAcceptedConnections => _maxConnections / 8 * 7;

    /// <summary>Whether to reject new web sockets.</summary>
    public bool IsNearlyFull => Volatile.Read(ref _openConnectionCount) > MaxConnectionsForWebSockets;

    /// <summary>
    /// Returns the maximum number of files that this process can have open. Only implemented on Linux. On other systems, returns
    /// <see cref="int.MaxValue"/>, as servers there rarely have enough players to reach the real limit.
    /// </summary>
    public static int GetMaxOpenFiles()
    {
        if (!OperatingSystem.IsLinux())
            return int.MaxValue;
        // The line is "Max open files", followed by the soft limit, the hard limit and the unit. The soft limit can be "unlimited".
        var line = File.ReadLines("/proc/self/limits").FirstOrDefault(static line => line.StartsWith("Max open files", StringComparison.Ordinal));
        var softLimit = line?.Split(' ', StringSplitOptions.RemoveEmptyEntries)[3];
        return int.TryParse(softLimit, CultureInfo.InvariantCulture, out var maxFiles) ? maxFiles : int.MaxValue;
    }

    public async ValueTask<IConnectionListener> BindAsync(EndPoint endpoint, CancellationToken cancellationToken = default) =>
        new Listener(await innerFactory.BindAsync(endpoint, cancellationToken), this);

    private sealed class Listener(IConnectionListener listener, ConnectionLimiter limiter) : IConnectionListener
    {
        public EndPoint EndPoint => listener.EndPoint;

        public async ValueTask<ConnectionContext?> AcceptAsync(CancellationToken cancellationToken = default)
        {
            while (await listener.AcceptAsync(cancellationToken) is { } connection)
            {
                var counted = new CountedConnection(connection, limiter);
                if (Interlocked.Increment(ref limiter._openConnectionCount) <= limiter.MaxAcceptedConnections)
                    return counted;
                counted.Abort();
                await counted.DisposeAsync();
            }
            return null;
        }

        public ValueTask UnbindAsync(CancellationToken cancellationToken = default) => listener.UnbindAsync(cancellationToken);
        public ValueTask DisposeAsync() => listener.DisposeAsync();
    }

    /// <summary>A connection that counts as open until its socket is closed, which happens some time after the client has disconnected.</summary>
    private sealed class CountedConnection(ConnectionContext connection, ConnectionLimiter limiter) : ConnectionContext
    {
        public override string ConnectionId { get => connection.ConnectionId; set => connection.ConnectionId = value; }
        public override IFeatureCollection Features => connection.Features;
        public override IDictionary<object, object?> Items { get => connection.Items; set => connection.Items = value; }
        public override IDuplexPipe Transport { get => connection.Transport; set => connection.Transport = value; }
        public override CancellationToken ConnectionClosed { get => connection.ConnectionClosed; set => connection.ConnectionClosed = value; }
        public override EndPoint? LocalEndPoint { get => connection.LocalEndPoint; set => connection.LocalEndPoint = value; }
        public override EndPoint? RemoteEndPoint { get => connection.RemoteEndPoint; set => connection.RemoteEndPoint = value; }

        public override void Abort(ConnectionAbortedException abortReason) => connection.Abort(abortReason);

        public override async ValueTask DisposeAsync()
        {
            try
            {
                await connection.DisposeAsync();
            }
            finally
            {
                Interlocked.Decrement(ref limiter._openConnectionCount);
            }
        }
    }
}
