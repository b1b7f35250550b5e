using System.Net;
using System.Security.Cryptography.X509Certificates;
using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Hosting;
using Microsoft.AspNetCore.Hosting.Server;
using Microsoft.AspNetCore.Hosting.Server.Features;
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.Server.Kestrel.Core;
using Microsoft.Extensions.DependencyInjection;
using Microsoft.Extensions.Hosting;
using Morvane.World;

namespace Morvane.Server;

/// <summary>The world behind a web socket, for many games at once.</summary>
public sealed class GameServer : IAsyncDisposable
{
    private readonly ServerSettings _settings;
    private readonly GameWorld _world;
    private readonly WebApplication _web;
    private readonly WebFiles _files;
    private readonly Guests _guests = new();
    private readonly SemaphoreSlim _work = new(0);
    private readonly CancellationTokenSource _stop = new();
    private readonly Action<string> _tell;
    private Task _committing = Task.CompletedTask;

    /// <param name="settings">Port 0 takes any that is free.</param>
    /// <param name="tell">Hears of faults.</param>
    /// <param name="clock">Universal time, for a server that lives on another day.</param>
    public GameServer(ServerSettings settings, Action<string> tell, Func<DateTime>? clock = null)
    {
        (_settings, _tell) = (settings, tell);
        _world = new GameWorld(new()
        {
            DataFile = settings.DataFile,
            Salt = settings.Salt,
            People = settings.People,
            PlayMoney = settings.PlayMoney,
            // Among strangers a name is no proof.
            LocalIdentities = settings is { LocalIdentities: true, Certificate: "" },
            AsksConsent = settings.AskConsent,
            WatchesGames = settings.WatchGames,
            IdentityProviders = settings.IdentityProviders,
            Announcements = settings.Announcements,
            OldestVersion = settings.OldestVersion,
            NewestVersion = settings.NewestVersion,
            Clock = clock ?? (() => DateTime.UtcNow),
            Report = error => tell($"{error}"),
        });
        _files = new WebFiles(_world);
        var builder = WebApplication.CreateEmptyBuilder(new());
        builder.WebHost.UseKestrelCore().ConfigureKestrel(Listen);
        if (settings.Certificate.Length > 0)
            builder.WebHost.UseKestrelHttpsConfiguration();
        builder.Services.Configure<HostOptions>(options => options.ShutdownTimeout = TimeSpan.FromSeconds(5));
        _web = builder.Build();
        // A socket that is dead without having said so is found within this time.
        _web.UseWebSockets(new() { KeepAliveInterval = TimeSpan.FromSeconds(60), KeepAliveTimeout = TimeSpan.FromSeconds(20) });
        _web.Run(Answer);
    }

    /// <summary>As the games' settings name it.</summary>
    public string Address => _web.Services.GetRequiredService<IServer>().Features.Get<IServerAddressesFeature>()!.Addresses.First()
        .Replace("http", "ws").Replace("[::]", "localhost").Replace("127.0.0.1", "localhost");

    public Task End => _web.WaitForShutdownAsync();

    private void Listen(KestrelServerOptions options)
    {
        options.AddServerHeader = false;
        options.Limits.MaxRequestBodySize = 0;
        if (_settings.Certificate.Length == 0)
        {
            options.Listen(IPAddress.Loopback, _settings.Port, listen => listen.Protocols = HttpProtocols.Http1);
            return;
        }
        using var certificate = X509Certificate2.CreateFromPemFile(_settings.Certificate, _settings.Key.Length > 0 ? _settings.Key : null);
        // Not all systems can use a key that was never in a file of this kind.
        var usable = X509CertificateLoader.LoadPkcs12(certificate.Export(X509ContentType.Pkcs12), null);
        options.ListenAnyIP(_settings.Port, listen =>
        {
            listen.Protocols = HttpProtocols.Http1;
            listen.UseHttps(usable);
        });
    }

    public async Task Start()
    {
        await _web.StartAsync();
        _committing = Task.WhenAll(Task.Run(Commit), Task.Run(Tick));
    }

    /// <summary>While one commit runs, the next one gathers what comes.</summary>
    private async Task Commit()
    {
        while (!_stop.IsCancellationRequested)
        {
            await _work.WaitAsync(_stop.Token).ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing);
            while (_work.Wait(0))
            {
            }
            try
            {
                _world.Commit();
            }
            catch (Exception error)
            {
                // What is not on disk is not answered: the games will say it again.
                _tell($"{error}");
                await Task.Delay(1000);
            }
        }
    }

    private async Task Tick()
    {
        using var second = new PeriodicTimer(TimeSpan.FromSeconds(1));
        while (!_stop.IsCancellationRequested)
        {
            _world.Tick();
            _work.Release();
            try
            {
                await second.WaitForNextTickAsync(_stop.Token);
            }
            catch (OperationCanceledException)
            {
            }
        }
    }

    private async Task Answer(HttpContext context)
    {
        var address = context.Connection.RemoteIpAddress;
        // The game sends no origin: only a web page in somebody's browser does, which has no business here.
        if (!context.WebSockets.IsWebSocketRequest || context.Request.Headers.Origin.Count > 0)
        {
            if (_guests.MayLoad(address))
                await _files.Answer(context);
            else
                context.Response.StatusCode = StatusCodes.Status429TooManyRequests;
            return;
        }
        if (_guests.Enter(address) is not { } guest)
        {
            context.Response.StatusCode = StatusCodes.Status429TooManyRequests;
            return;
        }
        try
        {
            using var socket = await context.WebSockets.AcceptWebSocketAsync();
            await new Connection(_world, socket, _work, guest).Serve(_web.Lifetime.ApplicationStopping);
        }
        finally
        {
            _guests.Leave(guest);
        }
    }

    public async ValueTask DisposeAsync()
    {
        await _web.StopAsync();
        await _stop.CancelAsync();
        await _committing;
        await _web.DisposeAsync();
        _world.Dispose();
    }
}
