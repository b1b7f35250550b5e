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

    /// <summary>Answers by path: its last part is the code, a post gets its own text back.</summary>
    private async Task Serve()
    {
        while (true)
        {
            using var client = await _server.AcceptTcpClientAsync();
            var buffer = new byte[10_000];
            var asked = "";
            while (!asked.Contains("\r\n\r\n") || asked.StartsWith("POST") && !asked.EndsWith('}'))
                asked += Encoding.UTF8.GetString(buffer, 0, await client.GetStream().ReadAsync(buffer));
            var path = asked.Split(' ')[1];
            if (path == "/never")
                continue;
            var body = path == "/picture" ? ContentTests.TestPicture() : Encoding.UTF8.GetBytes(asked.Split("\r\n\r\n")[1] + "é");
            var code = path == "/404" ? "404 Not here" : path == "/away" ? "302 Found\r\nLocation: http://192.0.2.1/" : "200 OK";
            var length = path == "/long" ? Http.LongestAnswer + 1 : path == "/torn" ? 1000 : body.Length;
            await client.GetStream().WriteAsync(Encoding.UTF8.GetBytes($"HTTP/1.1 {code}\r\nContent-Length: {length}\r\nConnection: close\r\n\r\n"));
            await client.GetStream().WriteAsync(body);
            if (path != "/torn")
                continue;
            // Once its beginning has arrived.
            await Task.Delay(300);
            client.Client.Close(0);
        }
    }

    private HttpRequest Finish(HttpRequest request)
    {
        Assert.False(request.Done);
        _app.Step(0.01f);
        return request;
    }

    [Theory]
    [InlineData("/text", HttpResult.Success, 200, "é")]
    [InlineData("/404", HttpResult.ProtocolError, 404, "é")]
    [InlineData("/never", HttpResult.ConnectionError, 0, "")]
    [InlineData("/long", HttpResult.DataError, 0, "")]
    [InlineData("/torn", HttpResult.ConnectionError, 0, "")]
    public void Each_request_ends_with_one_result(string path, HttpResult result, int code, string text)
    {
        var request = Finish(_app.Http.Get(_address + path));
        Assert.Equal((result, code, text), (request.Result, request.Code, request.Text));
    }

    /// <param name="pauses">Seconds before each byte.</param>
    [Theory]
    [InlineData(true, 20, 29, 29, 20)]
    [InlineData(false, 20, 31, 1)]
    public async Task A_slow_line_is_waited_for_as_long_as_something_comes(bool comes, params int[] pauses)
    {
        var clock = new LineClock();
        using var stop = new CancellationTokenSource(TimeSpan.FromSeconds(30), clock);
        using var answer = new StreamContent(new SlowLine(pauses, clock));
        var reading = Http.Read(answer, 30, stop);
        if (comes)
            Assert.Equal(pauses.Length, (await reading).Length);
        else
            await Assert.ThrowsAnyAsync<OperationCanceledException>(() => reading);
    }

    private sealed class SlowLine(int[] pauses, LineClock clock) : MemoryStream(new byte[pauses.Length])
    {
        public override ValueTask<int> ReadAsync(Memory<byte> buffer, CancellationToken stop = default)
        {
            if (Position < Length)
                clock.Pass(pauses[Position]);
            return base.ReadAsync(buffer[..1], stop);
        }
    }

    /// <summary>Time passes only while somebody waits for the line.</summary>
    private sealed class LineClock : TimeProvider, ITimer
    {
        private Action _ring = static () => { };
        private TimeSpan _left;

        public void Pass(int seconds)
        {
            _left -= TimeSpan.FromSeconds(seconds);
            if (_left <= TimeSpan.Zero)
                _ring();
        }

        public override ITimer CreateTimer(TimerCallback callback, object? state, TimeSpan dueTime, TimeSpan period)
        {
            (_ring, _left) = (() => callback(state), dueTime);
            return this;
        }

        public bool Change(TimeSpan dueTime, TimeSpan period)
        {
            _left = dueTime;
            return true;
        }

        public void Dispose()
        {
        }

        public ValueTask DisposeAsync() => default;
    }

    /// <summary>Most systems have two for this one, of which nobody answers at the first.</summary>
    [Fact]
    public void A_server_is_found_at_any_address_of_its_name() =>
        Assert.Equal(HttpResult.Success, Finish(_app.Http.Get($"http://localhost:{((IPEndPoint)_server.LocalEndpoint).Port}/text")).Result);

    /// <summary>One of its machines may be dead, and say nothing; others refuse.</summary>
    [Fact]
    public async Task The_first_machine_that_answers_is_found_among_dead_ones()
    {
        Assert.SkipUnless(OperatingSystem.IsLinux(), "Others have one address of their own, or take seconds to refuse");
        using var alive = new TcpListener(IPAddress.Parse("127.0.0.2"), 0);
        alive.Start();
        var port = ((IPEndPoint)alive.LocalEndpoint).Port;
        using var dead = new TcpListener(IPAddress.Parse("127.0.0.3"), port);
        dead.Start(backlog: 0);
        // Nobody takes it, so there is no room for a second one.
        using var full = new TcpClient("127.0.0.3", port);
        var refuses = Enumerable.Repeat(IPAddress.Parse("127.0.0.4"), 200);
        using var stop = new CancellationTokenSource(TimeSpan.FromSeconds(30));
        using var found = await Dialer.FirstToAnswer([IPAddress.Parse("127.0.0.3"), .. refuses, IPAddress.Parse("127.0.0.2")], port, stop.Token);
        Assert.Equal(alive.LocalEndpoint, found.RemoteEndPoint);
    }

    [Theory]
    [InlineData("http://192.0.2.1/")]
    [InlineData("file:///etc/hostname")]
    [InlineData("no address")]
    public void Only_this_machine_is_asked_without_encryption(string address) =>
        Assert.Equal(HttpResult.ConnectionError, Finish(_app.Http.Get(address)).Result);

    [Fact]
    public void Pictures_come_ready_to_draw()
    {
        Assert.Equal(3, Finish(_app.Http.GetPicture(_address + "/picture")).Picture!.Width);
        Assert.Equal(HttpResult.DataError, Finish(_app.Http.GetPicture(_address + "/text")).Result);
    }

    [Fact]
    public void A_post_carries_its_text() => Assert.Equal("{\"a\":1}é", Finish(_app.Http.Post(_address + "/", "{\"a\":1}")).Text);
}
