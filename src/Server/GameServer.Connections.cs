using System.Net;
using Microsoft.AspNetCore.Connections;
using Microsoft.AspNetCore.Hosting;
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.Server.Kestrel.Core;
using Microsoft.AspNetCore.Server.Kestrel.Https;

namespace Morvane.Server;

// Accepts connections, and passes their requests on.
public sealed partial class GameServer
{
    /// <summary>Maximum number of open connections per client address, so that nobody can use up all connections of the server.</summary>
    private const int MaxConnectionsPerAddress = 300;

    private void ConfigureKestrel(KestrelServerOptions options)
    {
        options.AddServerHeader = false;
        options.Limits.MaxRequestBodySize = 0;
        options.Limits.RequestHeadersTimeout = TimeSpan.FromSeconds(10);
        options.Limits.KeepAliveTimeout = TimeSpan.FromSeconds(30);
        if (_settings.Certificate.Length == 0)
        {
            options.Listen(IPAddress.Loopback, _settings.Port, listen => listen.Protocols = HttpProtocols.Http1);
            return;
        }
        options.ListenAnyIP(_settings.Port, listen =>
        {
            listen.Protocols = HttpProtocols.Http1;
            listen.Use(next => connection => HandleConnection(connection, next));
            listen.UseHttps(new TlsHandshakeCallbackOptions { OnConnection = _ => ValueTask.FromResult(_certificate!.TlsOptions) });
        });
    }

    /// <summary>Handles a new connection, or closes it if the client has too many.</summary>
    private async Task HandleConnection(ConnectionContext connection, ConnectionDelegate next)
    {
        var address = (connection.RemoteEndPoint as IPEndPoint)?.Address;
        // All players behind a proxy have the proxy's address, so there is no limit for trusted proxies.
        var maxConnections = _addressResolver.IsTrustedProxy(address) ? int.MaxValue : MaxConnectionsPerAddress;
        var client = _clients.TryAcquireConnectionSlot(address, maxConnections);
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
            _clients.ReleaseConnectionSlot(client);
        }
    }

    private async Task HandleRequest(HttpContext context)
    {
        var address = _addressResolver.ResolveAddress(context);
        // Only games may open web sockets. A request with an Origin header comes from a web page in a browser.
        var isFromGame = context.WebSockets.IsWebSocketRequest && context.Request.Headers.Origin.Count == 0;
        if (isFromGame)
            await ConnectGame(context, address);
        else
            await SendFileOrPage(context, address);
    }

    /// <param name="address">Address of the client; null if it runs on this machine.</param>
    private async Task SendFileOrPage(HttpContext context, IPAddress? address)
    {
        var client = _clients.TryUseDownloadQuota(address, WebFiles.GetDownloadQuotaCost($"{context.Request.Path}"));
        if (client is null)
            context.Response.StatusCode = StatusCodes.Status429TooManyRequests;
        else
            await _webFiles.HandleRequest(context, client, isRemote: address is not null);
    }

    /// <param name="address">Address of the client; null if it runs on this machine.</param>
    private async Task ConnectGame(HttpContext context, IPAddress? address)
    {
        if (_scheduler.IsOverloaded || _connectionLimiter.IsNearlyFull)
        {
            // The game continues offline, and tries to reconnect later.
            context.Response.StatusCode = StatusCodes.Status503ServiceUnavailable;
            context.Response.Headers.Connection = "close";
            return;
        }
        var client = _clients.TryAcquireWebSocketSlot(address);
        if (client is null)
        {
            context.Response.StatusCode = StatusCodes.Status429TooManyRequests;
            return;
        }
        try
        {
            using var socket = await context.WebSockets.AcceptWebSocketAsync();
            var connection = new GameConnection(_world, socket, _scheduler, _commitSignal, client, isRemote: address is not null);
            var rejectionReason = await connection.RunAndGetRejectionReason(_webApplication.Lifetime.ApplicationStopping);
            var place = address is null ? "on this machine" : $"at {address}";
            if (rejectionReason is not null)
                _faultLog.Report($"A game {place} was rejected: {rejectionReason}.", isCausedByClient: true);
        }
        finally
        {
            _clients.ReleaseWebSocketSlot(client);
        }
    }
}
