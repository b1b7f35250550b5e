using Morvane.Base;

namespace Morvane.World.Tests;

/// <summary>A game as the world sees it: it registers, logs in, and asks.</summary>
public sealed class Guest
{
    public const string Salt = "0123456789abcdefghijklmn";

    private readonly GameWorld _world;
    private readonly List<string> _heard = [];
    private readonly Visit _visit;
    private readonly Func<DateTime> _clock;
    private int _id = 1;

    /// <param name="world">Where to.</param>
    /// <param name="as">Comes back as this player; otherwise a new one registers.</param>
    public Guest(GameWorld world, Guest? @as = null) : this(world, @as is null ? null : (@as.UserId, @as.Token), @as?.Device ?? $"{Guid.NewGuid():N}")
    {
    }

    /// <param name="known">Number and key of a player; otherwise a new one registers.</param>
    /// <param name="device">Where the game runs.</param>
    /// <param name="clock">The player's own.</param>
    public Guest(GameWorld world, (string, string)? known, string device, Func<DateTime>? clock = null)
    {
        _world = world;
        _clock = clock ?? (static () => new(2026, 12, 25));
        Device = device;
        _visit = new Visit(_heard.Add, () => IsSentAway = true);
        (UserId, Token) = known ?? Register(device);
        Login = Say("user_auth", -1, ("user_id", UserId), ("access_token", Token), ("device_id", device), ("app_version", "1.0"));
    }

    public string UserId { get; private set; }
    public string Token { get; private set; }
    public string Device { get; }
    public bool IsSentAway { get; private set; }

    /// <summary>Bytes by which the file has grown for him.</summary>
    public long Grown => _visit.Grown;

    /// <summary>How the registration was answered.</summary>
    public JsonData Registration { get; private set; }

    /// <summary>What a new player was offered, since his device is known.</summary>
    public JsonData Found => Registration["recoverable_account"];

    /// <summary>When the next requests were made, if that was not now.</summary>
    public DateTime? Made { get; set; }

    /// <summary>How the login was answered.</summary>
    public JsonData Login { get; }

    /// <summary>The last message that was sent.</summary>
    public string LastSent { get; private set; } = "";

    /// <summary>What came without having been asked for.</summary>
    public IReadOnlyList<string> Pushes => _heard;

    private (string, string) Register(string device)
    {
        Registration = Say("user_register", -1, ("platform", "test"), ("device_id", device), ("language", "en"), ("app_version", "1.0"));
        return (Registration["user_id"].Text, Registration["access_token"].Text);
    }

    public JsonData Ask(string request, params (string Key, object Value)[] parameters) => Say(request, _id++, parameters);

    /// <param name="line">A request as tests list them: `level_start type=normal level=1`.</param>
    public JsonData AskLine(string line)
    {
        var words = line.Split(' ');
        return Ask(words[0], [.. words[1..].Select(static word => word.Split('=', 2)).Select(static pair => (pair[0], (object)pair[1]))]);
    }

    private JsonData Say(string request, int id, params (string Key, object Value)[] parameters) => Send(Envelope.Write(request, id,
        parameters.Select(parameter => KeyValuePair.Create(parameter.Key, (string?)$"{parameter.Value}")), Made ?? _clock(), Salt));

    /// <returns>The answer; nothing if there is none.</returns>
    public JsonData Send(string message, HomeCopy? home = null)
    {
        LastSent = message;
        var before = _heard.Count;
        _world.Take(_visit, message, home);
        _world.Commit();
        // News may come before the answer; they have no number.
        var at = _heard.FindIndex(before, heard => heard.Contains("\"request_id\""));
        if (at < 0)
            return default;
        JsonData.TryParse(_heard[at], out var answer);
        _heard.RemoveAt(at);
        return answer;
    }

    public void Leave() => _world.Leave(_visit);
}
