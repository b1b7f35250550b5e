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

/// <summary>The world behind a web socket, for many games at once.</summary>
public sealed class GameServer : IAsyncDisposable
{
    /// <summary>The rest is for whoever wants to fill the machine with lines that say nothing.</summary>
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

    /// <param name="settings">Port 0 takes any that is free.</param>
    /// <param name="tell">Hears of faults, and of all else that somebody should know.</param>
    /// <param name="clock">Universal time, for a server that lives on another day.</param>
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
            // Among strangers a name is no proof.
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
        // A socket that is dead without having said so is found within this time.
        _web.UseWebSockets(new() { KeepAliveInterval = TimeSpan.FromSeconds(60), KeepAliveTimeout = TimeSpan.FromSeconds(20) });
        _web.Run(Answer);
    }

    /// <summary>As the settings of games on this machine name it.</summary>
    public string Address => _web.Services.GetRequiredService<IServer>().Features.Get<IServerAddressesFeature>()!.Addresses.First()
        .Replace("http", "ws").Replace("[::]", "localhost").Replace("127.0.0.1", "localhost");

    /// <summary>As those of games elsewhere do. Empty if it speaks to this machine alone, and nobody has said what stands before it.</summary>
    public string AddressForOthers => _settings.Address.Length > 0 ? _settings.Address.TrimEnd('/')
        : _certificate is null ? ""
        : new Uri($"wss://{(_certificate.Name is { Length: > 0 } name ? name : OwnAddress())}:{new Uri(Address).Port}").GetLeftPart(UriPartial.Authority);

    /// <summary>Games at home find it there, but none elsewhere: the settings don't say where that is, nor does the certificate.</summary>
    public bool IsKnownAtHomeOnly => _settings.Address.Length == 0 && _certificate is { Name: "" };

    /// <summary>By which games know it if nobody vouches for its certificate. Empty also behind a proxy elsewhere: they see that one's.</summary>
    public string Fingerprint => _visitors.ComeFromElsewhere ? "" : _certificate?.Fingerprint ?? "";

    /// <summary>That of this machine in its own network.</summary>
    private static string OwnAddress()
    {
        using var way = new Socket(AddressFamily.InterNetwork, SocketType.Dgram, ProtocolType.Udp);
        try
        {
            // Nothing is sent: the system only says by which way it would be.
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
            _faults.Tell($"{_settings.DataFile} can't be written, so that games have to say again what they did: {error.Message}");
        else
            _faults.Tell(error);
    }

    /// <summary>One server at a time: two would each write what the other doesn't know.</summary>
    private static FileStream Lock(string file)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        // A copy that was put in its place may belong to somebody else: read alone, it would let players in and keep nothing of them.
        if (File.Exists(file))
            File.OpenWrite(file).Dispose();
        try
        {
            return new FileStream($"{file}.lock", FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None);
        }
        catch (IOException error) when (error is not FileNotFoundException and not DirectoryNotFoundException)
        {
            throw new IOException($"{file} can't be used: another server has it, or its folder can't be written.", error);
        }
    }

    /// <summary>Somebody wants it to end.</summary>
    public void Stop() => _stopped.TrySetResult();

    /// <summary>The server has ended.</summary>
    /// <returns>Whether somebody wanted it to.</returns>
    public async Task<bool> End()
    {
        var asked = Task.WhenAny(_web.WaitForShutdownAsync(), _stopped.Task);
        if (await Task.WhenAny([asked, .. _loops]) is var first && first == asked)
            return true;
        _faults.Tell($"The server can't go on: {first.Exception?.InnerException}");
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
                // All players of a proxy come from its address.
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
        // The game sends no origin: only a web page in somebody's browser does, which has no business here.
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
            // His game goes on alone, and comes again a little later.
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
                _faults.Tell($"A game {(address is null ? "on this machine" : $"at {address}")} was turned away: {why}.", isOfStrangers: true);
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
