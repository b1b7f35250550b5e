using System.Net;
using Microsoft.AspNetCore.Connections;
using Microsoft.AspNetCore.Http;
using Morvane.World;

namespace Morvane.Server;

/// <summary>
/// Accepts connections, and limits them. Web sockets of games are passed to a <see cref="GameConnection"/>, and all other requests to
/// <see cref="WebFiles"/>.
/// </summary>
/// <param name="commitSignal">Released after each request of a game, so that the server saves the changes.</param>
internal sealed class WebGateway(
    GameWorld world, WebFiles webFiles, ClientAddressResolver addressResolver, ClientRegistry clients, ConnectionLimiter connectionLimiter,
    RequestScheduler scheduler, SemaphoreSlim commitSignal, FaultLog faultLog)
{
    /// <summary>Maximum number of open connections per client address, so that nobody can use up all connections of the server.</summary>
    private const int MaxConnectionsPerAddress = 300;

    /// <summary>Handles a new connection, or closes it if the client has too many.</summary>
    public async Task HandleConnection(ConnectionContext connection, ConnectionDelegate next)
    {
        var address = (connection.RemoteEndPoint as IPEndPoint)?.Address;
        // All players behind a proxy have the proxy's address, so there is no limit for trusted proxies.
        var maxConnections = addressResolver.IsTrustedProxy(address) ? int.MaxValue : MaxConnectionsPerAddress;
        var client = clients.TryAcquireConnectionSlot(address, maxConnections);
        if (client is null)
        {
            connection.Abort();
            return;
        }
        try
        {
            await next(connection);
        }
        finally
        {
            clients.ReleaseConnectionSlot(client);
        }
    }

    /// <param name="serverStopping">Cancelled when the server is about to stop. Connections to games then end.</param>
    public async Task HandleRequest(HttpContext context, CancellationToken serverStopping)
    {
        var address = addressResolver.ResolveAddress(context);
        // Only games may open web sockets. A request with an Origin header comes from a web page in a browser.
        var isFromGame = context.WebSockets.IsWebSocketRequest && context.Request.Headers.Origin.Count == 0;
        if (isFromGame)
            await ConnectGame(context, address, serverStopping);
        else
            await SendFileOrPage(context, address);
    }

    /// <param name="address">Address of the client; null if it runs on this machine.</param>
    private async Task SendFileOrPage(HttpContext context, IPAddress? address)
    {
        var client = clients.TryUseDownloadQuota(address, WebFiles.GetDownloadQuotaCost($"{context.Request.Path}"));
        if (client is null)
            context.Response.StatusCode = StatusCodes.Status429TooManyRequests;
        else
            await webFiles.HandleRequest(context, client, isRemote: address is not null);
    }

    /// <param name="address">Address of the client; null if it runs on this machine.</param>
    private async Task ConnectGame(HttpContext context, IPAddress? address, CancellationToken serverStopping)
    {
        if (scheduler.IsOverloaded || connectionLimiter.IsNearlyFull)
        {
            // The game continues offline, and tries to reconnect later.
            context.Response.StatusCode = StatusCodes.Status503ServiceUnavailable;
            context.Response.Headers.Connection = "close";
            return;
        }
        var client = clients.TryAcquireWebSocketSlot(address);
        if (client is null)
        {
            context.Response.StatusCode = StatusCodes.Status429TooManyRequests;
            return;
        }
        try
        {
            using var socket = await context.WebSockets.AcceptWebSocketAsync();
            var connection = new GameConnection(world, socket, scheduler, commitSignal, client, isRemote: address is not null);
            var rejectionReason = await connection.RunAndGetRejectionReason(serverStopping);
            var place = address is null ? "on this machine" : $"at {address}";
            if (rejectionReason is not null)
                faultLog.Report($"A game {place} was rejected: {rejectionReason}.", isCausedByClient: true);
        }
        finally
        {
            clients.ReleaseWebSocketSlot(client);
        }
    }
}
