using System.Net;
using System.Net.Sockets;
using System.Text;

namespace Morvane.Engine.Tests;

public sealed class HttpTests : IDisposable
{
    private readonly TcpListener _server = new(IPAddress.Loopback, 0);
    private readonly App _app = TestApp.Start();
    private readonly string _address;

    public HttpTests()
    {
        _server.Start();
        _address = $"http://{_server.LocalEndpoint}";
        _ = Serve();
    }

    public void Dispose()
    {
        _app.Dispose();
        _server.Stop();
    }

    /// <summary>
    /// Responds to requests until the test ends. Some paths select an error or a picture. All others return the body of the request, followed by "é".
    /// </summary>
    private async Task Serve()
    {
        while (true)
        {
            using var client = await _server.AcceptTcpClientAsync();
            var buffer = new byte[10_000];
            var requestText = "";
            while (!requestText.Contains("\r\n\r\n") || requestText.StartsWith("POST") && !requestText.EndsWith('}'))
                requestText += Encoding.UTF8.GetString(buffer, 0, await client.GetStream().ReadAsync(buffer));
            var path = requestText.Split(' ')[1];
            if (path == "/never")
                continue;
            var body = path == "/picture" ? ContentTests.CreateTestPicture() : Encoding.UTF8.GetBytes(requestText.Split("\r\n\r\n")[1] + "é");
            var code = path == "/404" ? "404 Not here" : path == "/away" ? "302 Found\r\nLocation: http://192.0.2.1/" : "200 OK";
            var length = path == "/long" ? Http.MaxResponseLength + 1 : path == "/torn" ? 1000 : body.Length;
            await client.GetStream().WriteAsync(Encoding.UTF8.GetBytes($"HTTP/1.1 {code}\r\nContent-Length: {length}\r\nConnection: close\r\n\r\n"));
            await client.GetStream().WriteAsync(body);
            if (path != "/torn")
                continue;
            // Let the beginning of the response arrive before the connection breaks.
            await Task.Delay(300);
            client.Client.Close(0);
        }
    }

    private HttpRequest CompleteRequest(HttpRequest request)
    {
        Assert.False(request.IsDone);
        _app.Step(0.01f);
        return request;
    }

    [Theory]
    [InlineData("/text", HttpResult.Success, 200, "é")]
    [InlineData("/404", HttpResult.ProtocolError, 404, "é")]
    [InlineData("/never", HttpResult.ConnectionError, 0, "")]
    [InlineData("/long", HttpResult.DataError, 0, "")]
    [InlineData("/torn", HttpResult.ConnectionError, 0, "")]
    public void Requests_report_success_or_the_kind_of_error(string path, HttpResult result, int code, string text)
    {
        var request = CompleteRequest(_app.Http.Get(_address + path));
        Assert.Equal((result, code, text), (request.Result, request.StatusCode, request.BodyText));
    }

    /// <param name="pausesInSeconds">Seconds before each byte.</param>
    [Theory]
    [InlineData(true, 20, 29, 29, 20)]
    [InlineData(false, 20, 31, 1)]
    public async Task A_response_times_out_only_if_no_data_arrives_for_30_seconds(bool succeeds, params int[] pausesInSeconds)
    {
        var clock = new StreamClock();
        using var stop = new CancellationTokenSource(TimeSpan.FromSeconds(30), clock);
        using var responseContent = new StreamContent(new SlowStream(pausesInSeconds, clock));
        var readTask = Http.ReadBody(responseContent, 30, stop);
        if (succeeds)
            Assert.Equal(pausesInSeconds.Length, (await readTask).Length);
        else
            await Assert.ThrowsAnyAsync<OperationCanceledException>(() => readTask);
    }

    private sealed class SlowStream(int[] pausesInSeconds, StreamClock clock) : MemoryStream(new byte[pausesInSeconds.Length])
    {
        public override ValueTask<int> ReadAsync(Memory<byte> buffer, CancellationToken stop = default)
        {
            if (Position < Length)
                clock.Advance(pausesInSeconds[Position]);
            return base.ReadAsync(buffer[..1], stop);
        }
    }

    /// <summary>Clock with a single timer. It advances only while <see cref="SlowStream"/> simulates waiting for data.</summary>
    private sealed class StreamClock : TimeProvider, ITimer
    {
        private Action _callback = static () => { };
        private TimeSpan _remainingTime;

        public void Advance(int seconds)
        {
            _remainingTime -= TimeSpan.FromSeconds(seconds);
            if (_remainingTime <= TimeSpan.Zero)
                _callback();
        }

        public override ITimer CreateTimer(TimerCallback callback, object? state, TimeSpan dueTime, TimeSpan period)
        {
            _callback = () => callback(state);
            _remainingTime = dueTime;
            return this;
        }

        public bool Change(TimeSpan dueTime, TimeSpan period)
        {
            _remainingTime = dueTime;
            return true;
        }

        public void Dispose()
        {
        }

        public ValueTask DisposeAsync() => default;
    }

    /// <summary>On most systems, the first address of localhost is an IPv6 address, on which this server doesn't listen.</summary>
    [Fact]
    public void A_server_is_reached_at_any_address_of_its_host_name() =>
        Assert.Equal(HttpResult.Success, CompleteRequest(_app.Http.Get($"http://localhost:{((IPEndPoint)_server.LocalEndpoint).Port}/text")).Result);

    /// <summary>Of the servers behind a host name, some may not respond, and others may refuse the connection.</summary>
    [Fact]
    public async Task A_connection_uses_the_first_address_that_responds()
    {
        Assert.SkipUnless(OperatingSystem.IsLinux(), "Other systems have only one local address, or take seconds to refuse a connection");
        using var respondingServer = new TcpListener(IPAddress.Parse("127.0.0.2"), 0);
        respondingServer.Start();
        var port = ((IPEndPoint)respondingServer.LocalEndpoint).Port;
        using var fullServer = new TcpListener(IPAddress.Parse("127.0.0.3"), port);
        fullServer.Start(backlog: 0);
        // This connection is never accepted, and fills the backlog. So the next connection to this address gets no response.
        using var queuedConnection = new TcpClient("127.0.0.3", port);
        var refusingAddresses = Enumerable.Repeat(IPAddress.Parse("127.0.0.4"), 200);
        using var stop = new CancellationTokenSource(TimeSpan.FromSeconds(30));
        using var connectedSocket = await TcpConnector.ConnectToFirstReachable(
            [IPAddress.Parse("127.0.0.3"), .. refusingAddresses, IPAddress.Parse("127.0.0.2")], port, stop.Token);
        Assert.Equal(respondingServer.LocalEndpoint, connectedSocket.RemoteEndPoint);
    }

    [Theory]
    [InlineData("http://192.0.2.1/")]
    [InlineData("file:///etc/hostname")]
    [InlineData("no address")]
    public void Unencrypted_requests_to_other_machines_and_invalid_addresses_fail(string address) =>
        Assert.Equal(HttpResult.ConnectionError, CompleteRequest(_app.Http.Get(address)).Result);

    [Fact]
    public void Downloaded_pictures_are_decoded_and_other_data_is_an_error()
    {
        Assert.Equal(3, CompleteRequest(_app.Http.GetPicture(_address + "/picture")).Picture!.Width);
        Assert.Equal(HttpResult.DataError, CompleteRequest(_app.Http.GetPicture(_address + "/text")).Result);
    }

    [Fact]
    public void A_POST_request_sends_its_text() => Assert.Equal("{\"a\":1}é", CompleteRequest(_app.Http.Post(_address + "/", "{\"a\":1}")).BodyText);
}
