using System.Net.WebSockets;
using System.Text;
using Morvane.Base;
using Morvane.World;

namespace Morvane.Bench;

/// <summary>Credentials with which a client logs in.</summary>
internal sealed record Account(string Id, string Token);

/// <summary>A minimal client that sends requests and reads responses. The server's tests also use it.</summary>
internal sealed class TestClient : IDisposable
{
    public const string Salt = "0123456789abcdefghijklmn";

    private readonly ClientWebSocket _socket = new();
    private byte[] _buffer = new byte[1024];
    private int _nextRequestId = 1;

    /// <summary>How long to wait for the connection, and later for each part of a message.</summary>
    private TimeSpan _timeout = Timeout.InfiniteTimeSpan;

    /// <summary>Credentials of this client's player. Another client can log in with them later.</summary>
    public Account Account { get; private set; } = new("", "");

    /// <param name="account">Player to log in as; null to register a new one.</param>
    /// <param name="clientAddress">Client address to send in the X-Forwarded-For header, as a proxy does; null to send none.</param>
    /// <param name="timeout">How long to wait for the connection, and later for each part of a message; null to wait forever.</param>
    public static async Task<TestClient> Connect(string address, Account? account = null, string? clientAddress = null, TimeSpan? timeout = null)
    {
        var client = new TestClient { _timeout = timeout ?? Timeout.InfiniteTimeSpan };
        try
        {
            await client.LogIn(new Uri(address), account, clientAddress);
            return client;
        }
        catch
        {
            client.Dispose();
            throw;
        }
    }

    private async Task LogIn(Uri address, Account? account, string? clientAddress)
    {
        if (clientAddress is not null)
            _socket.Options.SetRequestHeader("X-Forwarded-For", clientAddress);
        _socket.Options.RemoteCertificateValidationCallback = (_, _, _, _) => true;
        using (var timeout = new CancellationTokenSource(_timeout))
            await _socket.ConnectAsync(address, timeout.Token);
        if (account is null)
        {
            var player = await SendRequest("user_register", -1, ("device_id", $"{Guid.NewGuid():N}"), ("language", "en"));
            account = new(player["user_id"].Text, player["access_token"].Text);
        }
        Account = account;
        await SendRequest("user_auth", -1, ("user_id", account.Id), ("access_token", account.Token));
    }

    public Task<JsonData> SendRequest(string requestName, params (string Key, object Value)[] parameters) =>
        SendRequest(requestName, _nextRequestId++, parameters);

    private async Task<JsonData> SendRequest(string requestName, int requestId, params (string Key, object Value)[] parameters)
    {
        await Send(CreateMessage(requestName, requestId, parameters));
        return await ReadResponse();
    }

    public static string CreateMessage(string requestName, int requestId, (string Key, object Value)[] parameters)
    {
        var texts = parameters.Select(parameter => KeyValuePair.Create(parameter.Key, (string?)$"{parameter.Value}"));
        return Envelope.CreateMessage(requestName, requestId, texts, default, Salt);
    }

    public Task Send(string message) => _socket.SendAsync(Encoding.UTF8.GetBytes(message), WebSocketMessageType.Text, true, default);

    /// <summary>Returns the next response, and skips push messages.</summary>
    /// <returns>An empty value if the server has closed the connection.</returns>
    public async Task<JsonData> ReadResponse()
    {
        var length = 0;
        while (true)
        {
            using var timeout = new CancellationTokenSource(_timeout);
            var received = await _socket.ReceiveAsync(_buffer.AsMemory(length), timeout.Token);
            if (received.MessageType == WebSocketMessageType.Close)
                return default;
            length += received.Count;
            if (!received.EndOfMessage)
            {
                if (length == _buffer.Length)
                    Array.Resize(ref _buffer, 2 * length);
                continue;
            }
            JsonData.TryParse(Encoding.UTF8.GetString(_buffer, 0, length), out var message);
            var isResponse = message["request_id"].Exists;
            if (isResponse)
                return message;
            length = 0;
        }
    }

    /// <summary>Discards all messages until the server closes the connection.</summary>
    public async Task DiscardMessages()
    {
        ValueWebSocketReceiveResult received;
        do
            received = await _socket.ReceiveAsync(_buffer.AsMemory(), default);
        while (received.MessageType != WebSocketMessageType.Close);
    }

    public void Dispose() => _socket.Dispose();
}
