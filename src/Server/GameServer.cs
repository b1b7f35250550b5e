using System.Data.Common;
using System.Net;
using System.Net.Sockets;
using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Connections;
using Microsoft.AspNetCore.Hosting;
using Microsoft.AspNetCore.Hosting.Server;
using Microsoft.AspNetCore.Hosting.Server.Features;
using Microsoft.AspNetCore.Server.Kestrel.Core;
using Microsoft.AspNetCore.Server.Kestrel.Https;
using Microsoft.AspNetCore.Server.Kestrel.Transport.Sockets;
using Microsoft.Extensions.DependencyInjection;
using Microsoft.Extensions.Hosting;
using Microsoft.Extensions.Logging.Abstractions;
using Microsoft.Extensions.Options;
using Morvane.World;

namespace Morvane.Server;

/// <summary>Web server that connects games to a <see cref="GameWorld"/> through web sockets. It also serves pictures and web pages.</summary>
public sealed class GameServer : IAsyncDisposable
{
    private readonly ServerSettings _settings;
    private readonly FileStream _lockFile;
    private readonly GameWorld _world;
    private readonly WebApplication _webApplication;
    private readonly ConnectionLimiter _connectionLimiter;
    private readonly WebGateway _gateway;
    private readonly ClientAddressResolver _addressResolver;
    private readonly ClientRegistry _clients = new();
    private readonly SemaphoreSlim _commitSignal = new(0);
    private readonly CancellationTokenSource _cancellation = new();
    private readonly FaultLog _faultLog;
    private readonly Certificate? _certificate;
    private readonly TaskCompletionSource _stopRequest = new(TaskCreationOptions.RunContinuationsAsynchronously);
    private Task[] _backgroundTasks = [];

    /// <param name="settings">Settings of the server. Port 0 selects any free port.</param>
    /// <param name="log">Called with errors and other messages for the server operator.</param>
    /// <param name="clock">Returns the current time in UTC. Null to use the system clock.</param>
    public GameServer(ServerSettings settings, Action<string> log, Func<DateTime>? clock = null)
    {
        _settings = settings;
        _faultLog = new FaultLog(log);
        _addressResolver = new ClientAddressResolver(settings.Proxies, _faultLog);
        if (settings.Certificate.Length > 0)
            _certificate = new Certificate(settings.Certificate, settings.Key, _faultLog);
        _lockFile = LockDataFile(settings.DataFile);
        var folder = Path.GetDirectoryName(Path.GetFullPath(settings.DataFile))!;
        _world = OpenWorld(CreateWorldSettings(downloadFolder: Path.Combine(folder, "games"), clock ?? (() => DateTime.UtcNow)));
        var scheduler = new RequestScheduler();
        var webFiles = new WebFiles(_world, scheduler, new DailyPictures(Path.Combine(folder, "daily")));
        var socketFactory = new SocketTransportFactory(Options.Create(new SocketTransportOptions()), NullLoggerFactory.Instance);
        _connectionLimiter = new ConnectionLimiter(socketFactory, ConnectionLimiter.GetMaxOpenFiles());
        _gateway = new WebGateway(_world, webFiles, _addressResolver, _clients, _connectionLimiter, scheduler, _commitSignal, _faultLog);
        _webApplication = BuildWebApplication();
    }

    /// <summary>Locks the data file. Otherwise, a second server could use the same file, and both would overwrite each other's changes.</summary>
    private static FileStream LockDataFile(string dataFilePath)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(dataFilePath)!);
        // Fail now if the file is read-only, e.g. because a restored copy belongs to another user. Otherwise, players could log in, but nothing
        // would be saved.
        if (File.Exists(dataFilePath))
            File.OpenWrite(dataFilePath).Dispose();
        try
        {
            return new FileStream($"{dataFilePath}.lock", FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None);
        }
        catch (IOException error) when (error is not FileNotFoundException and not DirectoryNotFoundException)
        {
            throw new IOException($"{dataFilePath} can't be used: another server is using it, or its folder is write-protected.", error);
        }
    }

    private GameWorld OpenWorld(WorldSettings settings)
    {
        try
        {
            return new GameWorld(settings);
        }
        catch
        {
            _lockFile.Dispose();
            throw;
        }
    }

    private WorldSettings CreateWorldSettings(string downloadFolder, Func<DateTime> clock) => new()
    {
        DataFile = _settings.DataFile,
        SignatureSalt = _settings.Salt,
        DownloadFolder = downloadFolder,
        GetPublicAddress = () => PublicAddress.Replace("wss:", "https:"),
        HasSimulatedPlayers = _settings.People,
        GrantsFreePurchases = _settings.PlayMoney,
        // Only allowed without a certificate: with one, players on other machines can connect, and a name doesn't prove who they are.
        AllowsLocalSignIn = _settings is { LocalIdentities: true, Certificate: "" },
        AsksForConsent = _settings.AskConsent,
        EnablesCrashDetection = _settings.WatchGames,
        IdentityProviders = _settings.IdentityProviders,
        Announcements = _settings.Announcements,
        MinGameVersion = _settings.OldestVersion,
        LatestGameVersion = _settings.NewestVersion,
        Clock = clock,
        ReportError = ReportError,
    };

    private void ReportError(Exception error)
    {
        if (error is DbException or IOException)
            _faultLog.Report($"Can't write {_settings.DataFile}. Games repeat their requests until this works: {error.Message}");
        else
            _faultLog.Report(error);
    }

    private WebApplication BuildWebApplication()
    {
        var builder = WebApplication.CreateEmptyBuilder(new());
        builder.WebHost.UseKestrelCore().ConfigureKestrel(ConfigureKestrel);
        if (_settings.Certificate.Length > 0)
            builder.WebHost.UseKestrelHttpsConfiguration();
        builder.Services.Configure<HostOptions>(options => options.ShutdownTimeout = TimeSpan.FromSeconds(5));
        builder.Services.AddSingleton<IConnectionListenerFactory>(_connectionLimiter);
        var application = builder.Build();
        // Keep-alive messages detect connections that were lost without being closed.
        application.UseWebSockets(new() { KeepAliveInterval = TimeSpan.FromSeconds(60), KeepAliveTimeout = TimeSpan.FromSeconds(20) });
        var serverStopping = application.Lifetime.ApplicationStopping;
        application.Run(context => _gateway.HandleRequest(context, serverStopping));
        return application;
    }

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
            listen.Use(next => connection => _gateway.HandleConnection(connection, next));
            listen.UseHttps(new TlsHandshakeCallbackOptions { OnConnection = _ => ValueTask.FromResult(_certificate!.TlsOptions) });
        });
    }

    public async Task Start()
    {
        await _webApplication.StartAsync();
        _backgroundTasks = [Task.Run(RunCommitLoop), Task.Run(RunTickLoop)];
    }

    /// <summary>Saves changes to disk until the server stops. All requests that are processed during one commit are saved by the next.</summary>
    private async Task RunCommitLoop()
    {
        while (!_cancellation.IsCancellationRequested)
        {
            await _commitSignal.WaitAsync(_cancellation.Token).ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing);
            // One commit saves the changes of all requests so far, so reset the signal.
            while (_commitSignal.Wait(0))
            {
            }
            try
            {
                _world.Commit();
            }
            catch (Exception error)
            {
                // No progress is lost: games only get a response after their changes are saved. Either the next commit saves the changes, or the games
                // repeat their requests.
                ReportError(error);
                await Task.Delay(1000);
            }
        }
    }

    private async Task RunTickLoop()
    {
        using var timer = new PeriodicTimer(TimeSpan.FromSeconds(1));
        while (!_cancellation.IsCancellationRequested)
        {
            _world.Tick();
            _commitSignal.Release();
            _certificate?.CheckForRenewal();
            _clients.LimitUnsentData();
            try
            {
                await timer.WaitForNextTickAsync(_cancellation.Token);
            }
            catch (OperationCanceledException)
            {
            }
        }
    }

    /// <summary>Makes <see cref="WaitForShutdown"/> return.</summary>
    public void Stop() => _stopRequest.TrySetResult();

    /// <summary>Waits until the server is stopped or fails.</summary>
    /// <returns>True if the server was stopped on purpose, false after a fault.</returns>
    public async Task<bool> WaitForShutdown()
    {
        var shutdownTask = Task.WhenAny(_webApplication.WaitForShutdownAsync(), _stopRequest.Task);
        // The background tasks only end before the shutdown if they fail.
        var finishedTask = await Task.WhenAny([shutdownTask, .. _backgroundTasks]);
        if (finishedTask == shutdownTask)
            return true;
        _faultLog.Report($"The server stops after an error: {finishedTask.Exception?.InnerException}");
        return false;
    }

    public async ValueTask DisposeAsync()
    {
        await _webApplication.StopAsync();
        await _cancellation.CancelAsync();
        await Task.WhenAll(_backgroundTasks).ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing);
        await _webApplication.DisposeAsync();
        _world.Dispose();
        await _lockFile.DisposeAsync();
    }

    /// <summary>Address for games on this machine.</summary>
    public string LocalAddress
    {
        get
        {
            var addresses = _webApplication.Services.GetRequiredService<IServer>().Features.Get<IServerAddressesFeature>()!.Addresses;
            return addresses.First().Replace("http", "ws").Replace("[::]", "localhost").Replace("127.0.0.1", "localhost");
        }
    }

    /// <summary>Address for games on other machines. Empty if the settings contain neither an address nor a certificate.</summary>
    public string PublicAddress
    {
        get
        {
            if (_settings.Address.Length > 0)
                return _settings.Address.TrimEnd('/');
            if (_certificate is null)
                return "";
            var host = _certificate.HostName;
            if (host.Length == 0)
                host = GetLocalNetworkAddress();
            var port = new Uri(LocalAddress).Port;
            // This leaves out the port if it is the default one.
            return new Uri($"wss://{host}:{port}").GetLeftPart(UriPartial.Authority);
        }
    }

    /// <summary>
    /// Whether games on other machines can only connect within the local network, as neither the settings nor the certificate contain a public
    /// address.
    /// </summary>
    public bool IsLimitedToLocalNetwork => _settings.Address.Length == 0 && _certificate is { HostName: "" };

    /// <summary>
    /// SHA-256 fingerprint of the server's self-signed certificate, by which game clients recognise the server. Empty if there is no such certificate,
    /// or if a trusted proxy runs on another machine, as clients then see the proxy's certificate.
    /// </summary>
    public string CertificateFingerprint => _addressResolver.HasRemoteProxy ? "" : _certificate?.Fingerprint ?? "";

    /// <summary>Returns the IP address of this machine in the local network. Without a network, returns its host name.</summary>
    private static string GetLocalNetworkAddress()
    {
        using var socket = new Socket(AddressFamily.InterNetwork, SocketType.Dgram, ProtocolType.Udp);
        try
        {
            // Connecting a UDP socket sends nothing, but makes the system choose the local address.
            socket.Connect(IPAddress.Parse("192.0.2.1"), 9);
            return $"{((IPEndPoint)socket.LocalEndPoint!).Address}";
        }
        catch (SocketException)
        {
            return Dns.GetHostName();
        }
    }
}
