using System.Net.WebSockets;
using System.Text;
using Morvane.Base;
using Morvane.World;

namespace Morvane.Bench;

/// <summary>Credentials with which a client logs in.</summary>
internal sealed record Account(string Id, string Token);

/// <summary>A minimal client that sends requests and reads responses. Also used by the tests of the server.</summary>
internal sealed class SocketGuest : IDisposable
{
    public const string Salt = "0123456789abcdefghijklmn";

    private readonly ClientWebSocket _socket = new();
    private byte[] _buffer = new byte[1024];
    private int _id = 1;

    /// <summary>Credentials of the player, with which another client can log in later.</summary>
    public Account Account { get; private set; } = new("", "");

    /// <summary>Timeout for the connection, and for each part of a message.</summary>
    private TimeSpan _patience = Timeout.InfiniteTimeSpan;

    /// <param name="as">Player to log in as; null to register a new one.</param>
    /// <param name="from">Address to send in the X-Forwarded-For header, as a proxy does; null to send none.</param>
    /// <param name="patience">Timeout for the connection, and for each part of a message; null for none.</param>
    public static async Task<SocketGuest> Open(string address, Account? @as = null, string? from = null, TimeSpan? patience = null)
    {
        var client = new SocketGuest { _patience = patience ?? Timeout.InfiniteTimeSpan };
        try
        {
            await client.Enter(new Uri(address), @as, from);
            return client;
        }
        catch
        {
            client.Dispose();
            throw;
        }
    }

    private async Task Enter(Uri address, Account? known, string? from)
    {
        if (from is not null)
            _socket.Options.SetRequestHeader("X-Forwarded-For", from);
        _socket.Options.RemoteCertificateValidationCallback = (_, _, _, _) => true;
        using (var patience = new CancellationTokenSource(_patience))
            await _socket.ConnectAsync(address, patience.Token);
        if (known is null)
        {
            var player = await Say("user_register", -1, ("device_id", $"{Guid.NewGuid():N}"), ("language", "en"));
            known = new(player["user_id"].Text, player["access_token"].Text);
        }
        Account = known;
        await Say("user_auth", -1, ("user_id", known.Id), ("access_token", known.Token));
    }

    public Task<JsonData> Ask(string request, params (string Key, object Value)[] parameters) => Say(request, _id++, parameters);

    private async Task<JsonData> Say(string request, int id, params (string Key, object Value)[] parameters)
    {
        await Send(Write(request, id, parameters));
        return await Hear();
    }

    public static string Write(string request, int id, (string Key, object Value)[] parameters) =>
        Envelope.Write(request, id, parameters.Select(parameter => KeyValuePair.Create(parameter.Key, (string?)$"{parameter.Value}")), default, Salt);

    public Task Send(string message) => _socket.SendAsync(Encoding.UTF8.GetBytes(message), WebSocketMessageType.Text, true, default);

    /// <summary>Returns the next response, and skips push messages.</summary>
    /// <returns>An empty value if the server has closed the connection.</returns>
    public async Task<JsonData> Hear()
    {
        for (var length = 0; ;)
        {
            using var patience = new CancellationTokenSource(_patience);
            var got = await _socket.ReceiveAsync(_buffer.AsMemory(length), patience.Token);
            if (got.MessageType == WebSocketMessageType.Close)
                return default;
            length += got.Count;
            if (!got.EndOfMessage)
            {
                if (length == _buffer.Length)
                    Array.Resize(ref _buffer, 2 * length);
                continue;
            }
            JsonData.TryParse(Encoding.UTF8.GetString(_buffer, 0, length), out var answer);
            if (answer["request_id"].Exists)
                return answer;
            length = 0;
        }
    }

    /// <summary>Discards all messages until the server closes the connection.</summary>
    public async Task Ignore()
    {
        while ((await _socket.ReceiveAsync(_buffer.AsMemory(), default)).MessageType != WebSocketMessageType.Close)
        {
        }
    }

    public void Dispose() => _socket.Dispose();
}
