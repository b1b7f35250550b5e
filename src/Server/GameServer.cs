using System.Data.Common;
using System.Net;
using System.Net.Sockets;
using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Connections;
using Microsoft.AspNetCore.Hosting;
using Microsoft.AspNetCore.Hosting.Server;
using Microsoft.AspNetCore.Hosting.Server.Features;
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.Server.Kestrel.Core;
using Microsoft.AspNetCore.Server.Kestrel.Https;
using Microsoft.AspNetCore.Server.Kestrel.Transport.Sockets;
using Microsoft.Extensions.DependencyInjection;
using Microsoft.Extensions.Hosting;
using Microsoft.Extensions.Logging.Abstractions;
using Microsoft.Extensions.Options;
using Morvane.World;

namespace Morvane.Server;

/// <summary>Web server that connects games to a <see cref="GameWorld"/> by web sockets. It also serves pictures and web pages.</summary>
public sealed class GameServer : IAsyncDisposable
{
    /// <summary>Maximum number of open connections per client address, so that nobody can use up all connections of the server.</summary>
    private const int MostLines = 300;

    private readonly ServerSettings _settings;
    private readonly FileStream _lock;
    private readonly GameWorld _world;
    private readonly WebApplication _web;
    private readonly Lines _lines;
    private readonly WebFiles _files;
    private readonly Visitors _visitors;
    private readonly Guests _guests = new();
    private readonly Door _door = new();
    private readonly SemaphoreSlim _work = new(0);
    private readonly CancellationTokenSource _stop = new();
    private readonly FaultLog _faults;
    private readonly Certificate? _certificate;
    private readonly TaskCompletionSource _stopped = new(TaskCreationOptions.RunContinuationsAsynchronously);
    private Task[] _loops = [];

    /// <param name="settings">Settings of the server. Port 0 selects any free port.</param>
    /// <param name="tell">Called with error messages and other news for the server operator.</param>
    /// <param name="clock">Returns the current time in UTC. Null to use the system clock.</param>
    public GameServer(ServerSettings settings, Action<string> tell, Func<DateTime>? clock = null)
    {
        (_settings, _faults) = (settings, new FaultLog(tell));
        _visitors = new Visitors(settings.Proxies, _faults);
        if (settings.Certificate.Length > 0)
            _certificate = new Certificate(settings.Certificate, settings.Key, _faults);
        _lock = Lock(settings.DataFile);
        var folder = Path.GetDirectoryName(Path.GetFullPath(settings.DataFile))!;
        _world = new GameWorld(new()
        {
            DataFile = settings.DataFile,
            Salt = settings.Salt,
            Games = Path.Combine(folder, "games"),
            Pages = () => AddressForOthers.Replace("wss:", "https:"),
            People = settings.People,
            PlayMoney = settings.PlayMoney,
            // With a certificate, other machines can connect, and a name alone doesn't prove who somebody is.
            LocalIdentities = settings is { LocalIdentities: true, Certificate: "" },
            AsksConsent = settings.AskConsent,
            WatchesGames = settings.WatchGames,
            IdentityProviders = settings.IdentityProviders,
            Announcements = settings.Announcements,
            OldestVersion = settings.OldestVersion,
            NewestVersion = settings.NewestVersion,
            Clock = clock ?? (() => DateTime.UtcNow),
            Report = Tell,
        });
        _files = new WebFiles(_world, _door, new(Path.Combine(folder, "daily")));
        var builder = WebApplication.CreateEmptyBuilder(new());
        builder.WebHost.UseKestrelCore().ConfigureKestrel(Listen);
        if (settings.Certificate.Length > 0)
            builder.WebHost.UseKestrelHttpsConfiguration();
        builder.Services.Configure<HostOptions>(options => options.ShutdownTimeout = TimeSpan.FromSeconds(5));
        _lines = new(new SocketTransportFactory(Options.Create(new SocketTransportOptions()), NullLoggerFactory.Instance), Lines.MostFiles());
        builder.Services.AddSingleton<IConnectionListenerFactory>(_lines);
        _web = builder.Build();
        // Detects connections that were lost without being closed.
        _web.UseWebSockets(new() { KeepAliveInterval = TimeSpan.FromSeconds(60), KeepAliveTimeout = TimeSpan.FromSeconds(20) });
        _web.Run(Answer);
    }

    /// <summary>Address for games on this machine.</summary>
    public string Address => _web.Services.GetRequiredService<IServer>().Features.Get<IServerAddressesFeature>()!.Addresses.First()
        .Replace("http", "ws").Replace("[::]", "localhost").Replace("127.0.0.1", "localhost");

    /// <summary>Address for games on other machines. Empty if the settings contain neither an address nor a certificate.</summary>
    public string AddressForOthers => _settings.Address.Length > 0 ? _settings.Address.TrimEnd('/')
        : _certificate is null ? ""
        : new Uri($"wss://{(_certificate.Name is { Length: > 0 } name ? name : OwnAddress())}:{new Uri(Address).Port}").GetLeftPart(UriPartial.Authority);

    /// <summary>
    /// Whether <see cref="AddressForOthers"/> only works in the local network, because neither the settings nor the certificate contain a public
    /// address.
    /// </summary>
    public bool IsKnownAtHomeOnly => _settings.Address.Length == 0 && _certificate is { Name: "" };

    /// <summary>
    /// SHA-256 fingerprint by which games recognise a self-signed certificate. Empty for other certificates. Also empty behind a proxy on another
    /// machine, as games then see the proxy's certificate.
    /// </summary>
    public string Fingerprint => _visitors.ComeFromElsewhere ? "" : _certificate?.Fingerprint ?? "";

    /// <summary>Address of this machine in the local network.</summary>
    private static string OwnAddress()
    {
        using var way = new Socket(AddressFamily.InterNetwork, SocketType.Dgram, ProtocolType.Udp);
        try
        {
            // Connecting a UDP socket sends nothing, but makes the system choose the local address.
            way.Connect(IPAddress.Parse("192.0.2.1"), 9);
            return $"{((IPEndPoint)way.LocalEndPoint!).Address}";
        }
        catch (SocketException)
        {
            return Dns.GetHostName();
        }
    }

    private void Tell(Exception error)
    {
        if (error is DbException or IOException)
            _faults.Tell($"Can't write {_settings.DataFile}. Games repeat their requests until this works: {error.Message}");
        else
            _faults.Tell(error);
    }

    /// <summary>Locks the data file, as two servers that use the same file would overwrite each other's changes.</summary>
    private static FileStream Lock(string file)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        // Fail now if the file is read-only, e.g. because a restored copy belongs to another user. Otherwise, players could log in, but nothing
        // would be saved.
        if (File.Exists(file))
            File.OpenWrite(file).Dispose();
        try
        {
            return new FileStream($"{file}.lock", FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None);
        }
        catch (IOException error) when (error is not FileNotFoundException and not DirectoryNotFoundException)
        {
            throw new IOException($"{file} can't be used: another server is using it, or its folder is write-protected.", error);
        }
    }

    /// <summary>Makes <see cref="End"/> return.</summary>
    public void Stop() => _stopped.TrySetResult();

    /// <summary>Waits until the server is stopped or fails.</summary>
    /// <returns>True if the server was stopped on purpose, false after a fault.</returns>
    public async Task<bool> End()
    {
        var asked = Task.WhenAny(_web.WaitForShutdownAsync(), _stopped.Task);
        if (await Task.WhenAny([asked, .. _loops]) is var first && first == asked)
            return true;
        _faults.Tell($"The server stops after an error: {first.Exception?.InnerException}");
        return false;
    }

    private void Listen(KestrelServerOptions options)
    {
        options.AddServerHeader = false;
        options.Limits.MaxRequestBodySize = 0;
        (options.Limits.RequestHeadersTimeout, options.Limits.KeepAliveTimeout) = (TimeSpan.FromSeconds(10), TimeSpan.FromSeconds(30));
        if (_settings.Certificate.Length == 0)
        {
            options.Listen(IPAddress.Loopback, _settings.Port, listen => listen.Protocols = HttpProtocols.Http1);
            return;
        }
        options.ListenAnyIP(_settings.Port, listen =>
        {
            listen.Protocols = HttpProtocols.Http1;
            listen.Use(next => async line =>
            {
                var address = (line.RemoteEndPoint as IPEndPoint)?.Address;
                // All players behind a proxy share its address, so there is no limit for proxies.
                if (_guests.Connect(address, _visitors.IsProxy(address) ? int.MaxValue : MostLines) is not { } guest)
                {
                    line.Abort();
                    return;
                }
                try
                {
                    await next(line);
                }
                finally
                {
                    _guests.HangUp(guest);
                }
            });
            listen.UseHttps(new TlsHandshakeCallbackOptions { OnConnection = _ => ValueTask.FromResult(_certificate!.Options) });
        });
    }

    public async Task Start()
    {
        await _web.StartAsync();
        _loops = [Task.Run(Commit), Task.Run(Tick)];
    }

    /// <summary>Saves changes to disk until the server stops. Requests that arrive during one commit are saved together by the next.</summary>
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
                // Requests that couldn't be saved get no response, so that games send them again.
                Tell(error);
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
            _certificate?.Look();
            _guests.MakeRoom();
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
        var address = _visitors.AddressOf(context);
        // Web sockets are for games alone. Requests with an Origin header come from a web page in a browser.
        if (!context.WebSockets.IsWebSocketRequest || context.Request.Headers.Origin.Count > 0)
        {
            if (_guests.Load(address, WebFiles.SizeOf($"{context.Request.Path}")) is { } reader)
                await _files.Answer(context, reader, isStranger: address is not null);
            else
                context.Response.StatusCode = StatusCodes.Status429TooManyRequests;
            return;
        }
        if (_door.IsCrowded || _lines.AreFull)
        {
            // The game continues offline, and tries to connect again a little later.
            context.Response.StatusCode = StatusCodes.Status503ServiceUnavailable;
            context.Response.Headers.Connection = "close";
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
            if (await new Connection(_world, socket, _door, _work, guest, isStranger: address is not null).Serve(_web.Lifetime.ApplicationStopping) is { } why)
                _faults.Tell($"A game {(address is null ? "on this machine" : $"at {address}")} was rejected: {why}.", isOfStrangers: true);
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
        await Task.WhenAll(_loops).ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing);
        await _web.DisposeAsync();
        _world.Dispose();
        await _lock.DisposeAsync();
    }
}
