using System.Diagnostics;
using System.Net;
using System.Net.WebSockets;
using System.Runtime.CompilerServices;
using System.Text;
using Morvane.Base;
using Morvane.Bench;
using Morvane.World;
using Morvane.World.Storage;

namespace Morvane.Server.Tests;

public sealed class ServerTests
{
    private static CancellationToken Stop => TestContext.Current.CancellationToken;

    /// <summary>Server operators can then move all data to another machine by copying world.db alone.</summary>
    [Fact]
    public async Task Closing_the_terminal_stops_the_server_and_leaves_all_data_in_one_file()
    {
        Assert.SkipWhen(OperatingSystem.IsWindows(), "Windows has no SIGHUP");
        var folder = Directory.CreateTempSubdirectory("window");
        // If the tests run under nohup, processes that they start ignore this signal, too.
        string[] options = OperatingSystem.IsLinux() ? ["--default-signal=HUP"] : [];
        using var server = Process.Start(new ProcessStartInfo("env",
            [.. options, "dotnet", Path.Combine(AppContext.BaseDirectory, "Morvane.Server.dll"), folder.FullName])
        {
            RedirectStandardOutput = true, Environment = { ["MORVANE_PORT"] = "0" },
        })!;
        await server.StandardOutput.ReadLineAsync(Stop);
        using var closing = Process.Start("kill", ["-HUP", $"{server.Id}"]);
        await server.WaitForExitAsync(Stop);
        Assert.Equal((0, false), (server.ExitCode, File.Exists(Path.Combine(folder.FullName, "world.db-wal"))));
        folder.Delete(recursive: true);
    }

    [Fact]
    public async Task A_killed_server_keeps_all_progress_that_it_has_confirmed()
    {
        using var process = new ServerProcess();
        var clients = await Task.WhenAll(Enumerable.Range(0, 20).Select(_ => TestClient.Connect(process.Address)));
        var responseCounts = new int[clients.Length];
        var playTask = Task.WhenAll(clients.Select(async (client, i) =>
        {
            try
            {
                while (true)
                {
                    var response = await client.SendRequest("level_complete", ("type", "normal"), ("level", responseCounts[i] + 1), ("stars", 3));
                    if (!response.Exists)
                        return;
                    responseCounts[i]++;
                }
            }
            catch (WebSocketException)
            {
                // The server was killed.
            }
        }));
        // On a busy machine, the first responses take a while.
        do
            await Task.Delay(1500, Stop);
        while (responseCounts.Sum() <= 20 && !playTask.IsCompleted);
        process.Kill();
        await playTask;
        Assert.True(responseCounts.Sum() > 20);

        process.Start();
        for (var i = 0; i < clients.Length; i++)
        {
            using var reconnectedClient = await TestClient.Connect(process.Address, account: clients[i].Account);
            Assert.InRange((await reconnectedClient.SendRequest("user_reload"))["levels"].Count, responseCounts[i], responseCounts[i] + 1);
            clients[i].Dispose();
        }
    }

    [Fact]
    public async Task The_data_file_is_unlocked_if_the_server_cannot_start()
    {
        var folder = Directory.CreateTempSubdirectory("server").FullName;
        var settings = new ServerSettings { Port = 0, DataFile = Path.Combine(folder, "world.db") };
        await File.WriteAllTextAsync(settings.DataFile, "damaged", Stop);
        Assert.Throws<DataFileException>(() => new GameServer(settings, static _ => { }));
        File.Delete(settings.DataFile);
        await new GameServer(settings, static _ => { }).DisposeAsync();
        Directory.Delete(folder, recursive: true);
    }

    [Fact]
    public async Task The_server_does_not_start_with_a_read_only_data_file()
    {
        Assert.SkipWhen(Environment.IsPrivilegedProcess, "This user can also write read-only files");
        var folder = Directory.CreateTempSubdirectory("server").FullName;
        var settings = new ServerSettings { Port = 0, DataFile = Path.Combine(folder, "world.db") };
        await new GameServer(settings, static _ => { }).DisposeAsync();
        File.SetAttributes(settings.DataFile, FileAttributes.ReadOnly);
        Assert.Throws<UnauthorizedAccessException>(() => new GameServer(settings, static _ => { }));
        Directory.Delete(folder, recursive: true);
    }

    [Fact]
    public async Task Browsers_can_only_load_public_files_and_cannot_open_a_game_connection()
    {
        await using var server = await TestServer.Start(isEncrypted: false);
        using var socket = new ClientWebSocket();
        socket.Options.SetRequestHeader("Origin", "https://example.org");
        await Assert.ThrowsAsync<WebSocketException>(() => socket.ConnectAsync(new Uri(server.Address), Stop));

        Directory.CreateDirectory(server.GetPath("games"));
        File.WriteAllText(server.GetPath("games/Morvane-linux-x64.tar.gz"), "the game");
        using var browser = new HttpClient { BaseAddress = new Uri(server.Address.Replace("ws:", "http:")) };
        foreach (var (path, code, type) in new[]
        {
            ("/terms?lang=de", 200, "text/html"), ("/games/vostrand", 200, "text/html"), ("/json/morvane/fr", 200, "application/json"),
            ("/Seasons/ember/ember_1.png", 200, "image/png"), ("/Holiday_Icons/christmas.png", 200, "image/png"), ("/", 404, null),
            ("/json/morvane/../../server", 404, null), ("/%2e%2e/server.json", 404, null), ("/..%2fserver.json", 404, null), ("/world.db", 404, null),
            ("/download/Morvane-linux-x64.tar.gz", 200, "application/octet-stream"), ("/download/..%2fworld.db", 404, null),
        })
        {
            var response = await browser.GetAsync(path, Stop);
            Assert.Equal((path, (HttpStatusCode)code, type), (path, response.StatusCode, response.Content.Headers.ContentType?.MediaType));
        }
        // Files that the game already has aren't sent again.
        var textResponse = await browser.GetAsync("/json/morvane/fr", Stop);
        Assert.Equal($"\"{Sha1.ComputeHex(await textResponse.Content.ReadAsStringAsync(Stop))}\"", $"{textResponse.Headers.ETag}");
        browser.DefaultRequestHeaders.IfNoneMatch.Add(textResponse.Headers.ETag!);
        Assert.Equal(HttpStatusCode.NotModified, (await browser.GetAsync("/json/morvane/fr", Stop)).StatusCode);
        Assert.Equal(HttpStatusCode.OK, (await browser.GetAsync("/json/morvane/de", Stop)).StatusCode);
    }

    [Fact]
    public async Task Oversized_and_invalid_messages_only_end_their_own_connection()
    {
        await using var server = await TestServer.Start(isEncrypted: false);
        using var good = await TestClient.Connect(server.Address);
        foreach (var invalidMessage in new[] { "nonsense", new string('x', 100_000) })
        {
            using var bad = await TestClient.Connect(server.Address);
            await bad.Send(invalidMessage);
            JsonData response = default;
            try
            {
                response = await bad.ReadResponse();
            }
            catch (WebSocketException)
            {
                // The server has closed the connection during the message.
            }
            Assert.False(response.Exists);
        }
        Assert.Equal("hello", (await good.SendRequest("hello"))["response"].Text);
        Assert.Empty(server.Faults);
    }

    [Theory]
    [InlineData(null, "on this machine")]
    [InlineData("203.0.113.7", "at 203.0.113.7")]
    public async Task Games_with_a_different_salt_are_reported_in_the_servers_log(string? clientAddress, string place)
    {
        await using var server = await TestServer.Start(isEncrypted: false);
        using var game = new ClientWebSocket();
        if (clientAddress is not null)
            game.Options.SetRequestHeader("X-Forwarded-For", clientAddress);
        await game.ConnectAsync(new Uri(server.Address), Stop);
        // The signature doesn't match the changed message, as if the game had another salt.
        var message = TestClient.CreateMessage("user_register", -1, []).Replace("user_register", "user_auth");
        await game.SendAsync(Encoding.UTF8.GetBytes(message), WebSocketMessageType.Text, true, Stop);
        Assert.Equal(WebSocketMessageType.Close, (await game.ReceiveAsync(new byte[100], Stop)).MessageType);
        await game.CloseAsync(WebSocketCloseStatus.NormalClosure, null, Stop);
        Assert.True(SpinWait.SpinUntil(() => server.Faults.Count > 0, 60_000));
        Assert.Contains(place, Assert.Single(server.Faults));
    }

    [Fact]
    public async Task Registrations_beyond_the_limit_per_address_are_rejected_as_temporarily_unavailable()
    {
        await using var server = await TestServer.Start(isEncrypted: false);
        WebSocketCloseStatus? closeStatus;
        do
        {
            using var game = new ClientWebSocket();
            game.Options.SetRequestHeader("X-Forwarded-For", "203.0.113.7");
            await game.ConnectAsync(new Uri(server.Address), Stop);
            await game.SendAsync(Encoding.UTF8.GetBytes(TestClient.CreateMessage("user_register", -1, [])), WebSocketMessageType.Text, true, Stop);
            await game.ReceiveAsync(new byte[1 << 16], Stop);
            closeStatus = game.CloseStatus;
        }
        while (closeStatus is null);
        Assert.Equal(WebSocketCloseStatus.EndpointUnavailable, closeStatus);
    }

    /// <summary>The server in a process of its own, as an operator starts it.</summary>
    private sealed class ServerProcess : IDisposable
    {
        private readonly string _folder = Directory.CreateTempSubdirectory("server").FullName;
        private readonly int _port = FindFreePort();
        private Process? _process;

        public ServerProcess() => Start();

        public string Address => $"ws://localhost:{_port}";

        private static int FindFreePort()
        {
            using var free = new System.Net.Sockets.TcpListener(IPAddress.Loopback, 0);
            free.Start();
            return ((IPEndPoint)free.LocalEndpoint).Port;
        }

        public void Start()
        {
            var start = new ProcessStartInfo("dotnet", [Path.Combine(AppContext.BaseDirectory, "Morvane.Server.dll")]) { RedirectStandardOutput = true };
            (start.Environment["MORVANE_PORT"], start.Environment["MORVANE_SALT"]) = ($"{_port}", TestClient.Salt);
            start.Environment["MORVANE_DATAFILE"] = Path.Combine(_folder, "world.db");
            _process = Process.Start(start)!;
            Assert.Contains(Address, _process.StandardOutput.ReadLine());
        }

        public void Kill()
        {
            _process?.Kill();
            _process?.WaitForExit();
            _process?.Dispose();
            _process = null;
        }

        public void Dispose()
        {
            Kill();
            Directory.Delete(_folder, recursive: true);
        }
    }

    [UnsafeAccessor(UnsafeAccessorKind.Method)]
    private static extern void QueueMessage(GameConnection connection, string message);

    /// <summary>One commit sends the responses of many games, while any of them can disconnect. An error would keep the others from getting theirs.</summary>
    [Fact]
    public async Task Sending_a_response_to_a_game_that_has_just_disconnected_causes_no_error()
    {
        var folder = Directory.CreateTempSubdirectory("server");
        using (var world = new GameWorld(new() { DataFile = Path.Combine(folder.FullName, "world.db"), SignatureSalt = TestClient.Salt }))
        {
            // Reading from an empty stream means that the connection is lost.
            using var socket = WebSocket.CreateFromStream(Stream.Null, new WebSocketCreationOptions { IsServer = true });
            using var commitSignal = new SemaphoreSlim(0);
            var connection = new GameConnection(world, socket, new RequestScheduler(), commitSignal, new Client(0), isRemote: true);
            await connection.RunAndGetRejectionReason(serverStopping: Stop);
            QueueMessage(connection, "{}");
        }
        folder.Delete(recursive: true);
    }
}
