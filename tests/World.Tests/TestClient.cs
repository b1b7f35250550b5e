using Morvane.Base;

namespace Morvane.World.Tests;

/// <summary>A minimal game client, which registers a player, logs in and sends requests.</summary>
public sealed class TestClient
{
    public const string Salt = "0123456789abcdefghijklmn";

    private readonly GameWorld _world;
    private readonly List<string> _received = [];
    private readonly Session _session;
    private readonly Func<DateTime> _clock;
    private int _id = 1;

    /// <param name="world">Server to connect to.</param>
    /// <param name="as">Client whose player logs in again; null to register a new player.</param>
    public TestClient(GameWorld world, TestClient? @as = null)
        : this(world, @as is null ? null : (@as.UserId, @as.Token), @as?.DeviceId ?? $"{Guid.NewGuid():N}")
    {
    }

    /// <param name="credentials">Id and access token of a player; null to register a new one.</param>
    /// <param name="deviceId">Device id.</param>
    /// <param name="clock">Returns the time by the player's own clock.</param>
    public TestClient(GameWorld world, (string, string)? credentials, string deviceId, Func<DateTime>? clock = null)
    {
        _world = world;
        _clock = clock ?? (static () => new(2026, 12, 25));
        DeviceId = deviceId;
        _session = new Session(_received.Add, () => IsDisconnected = true);
        (UserId, Token) = credentials ?? Register(deviceId);
        LoginResponse = SendRequest("user_auth", -1, ("user_id", UserId), ("access_token", Token), ("device_id", deviceId), ("app_version", "1.0"));
    }

    public string UserId { get; private set; }
    public string Token { get; private set; }
    public string DeviceId { get; }
    public bool IsDisconnected { get; private set; }

    /// <summary>Bytes by which requests of this client have made the data file grow.</summary>
    public long DatabaseGrowthInBytes => _session.DatabaseGrowthInBytes;

    /// <summary>Response to the registration.</summary>
    public JsonData RegistrationResponse { get; private set; }

    /// <summary>Earlier account on the same device, which was offered to the new player.</summary>
    public JsonData FoundAccount => RegistrationResponse["recoverable_account"];

    /// <summary>Time to send with the next requests, as if they had been stored since; null for the current time.</summary>
    public DateTime? RequestTime { get; set; }

    /// <summary>Response to the login.</summary>
    public JsonData LoginResponse { get; }

    /// <summary>The last message that was sent.</summary>
    public string LastSent { get; private set; } = "";

    /// <summary>Received push messages.</summary>
    public IReadOnlyList<string> PushMessages => _received;

    private (string, string) Register(string deviceId)
    {
        RegistrationResponse = SendRequest("user_register", -1, ("platform", "test"), ("device_id", deviceId), ("language", "en"), ("app_version", "1.0"));
        return (RegistrationResponse["user_id"].Text, RegistrationResponse["access_token"].Text);
    }

    public JsonData Request(string request, params (string Key, object Value)[] parameters) => SendRequest(request, _id++, parameters);

    /// <param name="line">The request and its parameters, as in `level_start type=normal level=1`.</param>
    public JsonData RequestLine(string line)
    {
        var words = line.Split(' ');
        return Request(words[0], [.. words[1..].Select(static word => word.Split('=', 2)).Select(static pair => (pair[0], (object)pair[1]))]);
    }

    private JsonData SendRequest(string request, int id, params (string Key, object Value)[] parameters) => Send(Envelope.CreateMessage(request, id,
        parameters.Select(parameter => KeyValuePair.Create(parameter.Key, (string?)$"{parameter.Value}")), RequestTime ?? _clock(), Salt));

    /// <returns>The response; an empty value if there is none.</returns>
    public JsonData Send(string message, PlayerSaveData? saveData = null)
    {
        LastSent = message;
        var before = _received.Count;
        _world.Process(_session, message, saveData);
        _world.Commit();
        // Push messages may arrive before the response. They have no request id.
        var at = _received.FindIndex(before, message => message.Contains("\"request_id\""));
        if (at < 0)
            return default;
        JsonData.TryParse(_received[at], out var response);
        _received.RemoveAt(at);
        return response;
    }

    public void Disconnect() => _world.Disconnect(_session);
}
