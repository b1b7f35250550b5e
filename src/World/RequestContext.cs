using System.Globalization;
using System.Text;
using Morvane.Base;
using Morvane.Rules;
using Morvane.World.Storage;

namespace Morvane.World;

/// <summary>A request that is being processed, and its response.</summary>
internal sealed class RequestContext(GameWorld world, Session session, Envelope request, PlayerSaveData? saveData)
{
    /// <summary>Maximum number of days that a player can have played offline before they were registered on this server.</summary>
    private const int MaxDaysPlayedBeforeRegistration = 14;

    private readonly StringBuilder _responseJson = new();
    private string? _errorCode, _storedResponse;
    private int _giftCount;

    public GameWorld World => world;
    public Session Session => session;

    /// <summary>The player who has sent the request, as identified by the login. Never trust an id from the parameters instead.</summary>
    public Player Player => field ??= world.FindPlayer(session.PlayerId) ?? throw new InvalidOperationException($"{request.RequestName} needs a login");

    public Database Database => world.Database;
    public DateTime Now { get; } = world.Now;

    public string RequestName => request.RequestName;
    public string Signature => request.Signature;

    /// <summary>Local time of the request, by the player's own clock. Null if it is invalid.</summary>
    public DateTime? RequestTime =>
        DateTime.TryParse(request["request_time"], CultureInfo.InvariantCulture, out var time) && time.Year is > 1970 and < 3000 ? time : null;

    /// <summary>
    /// Date of the reported action in the player's time zone. It can be days ago if the game was offline, but is never in the future.
    /// </summary>
    public DateOnly ActionDate
    {
        get
        {
            // No time zone is more than 14 hours ahead of UTC.
            if (RequestTime is not { } time || time >= Now.AddHours(14))
                return DateOnly.FromDateTime(Now);
            var firstSessionTime = Player.diary.began;
            var isTooEarly = (firstSessionTime - time).TotalDays > MaxDaysPlayedBeforeRegistration;
            return DateOnly.FromDateTime(isTooEarly ? firstSessionTime : time);
        }
    }

    /// <summary>Time of the reported action, in UTC. Earlier than <see cref="Now"/> if the game was offline, and has stored the request until now.</summary>
    public DateTime ActionTime
    {
        get
        {
            if (!session.IsReplaying || RequestTime is not { } localTime)
                return Now;
            var time = localTime - session.ClockOffset;
            var isPlausible = time < Now && (Player.diary.began - time).TotalDays < MaxDaysPlayedBeforeRegistration;
            return isPlausible ? time : Now;
        }
    }

    /// <summary>The player's data from the game's own files. Only set on the built-in server, and only for some requests.</summary>
    public PlayerSaveData? SaveData => saveData;

    /// <summary>Value of a parameter; empty if it is missing.</summary>
    public string this[string name] => request[name];

    /// <summary>Value of a parameter as a number; 0 if it is missing or invalid.</summary>
    public int GetInt(string name) => int.TryParse(request[name], NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out var value) ? value : 0;

    /// <summary>Adds a name and a value to the response, which is a JSON object.</summary>
    public RequestContext Add<T>(string name, T value) => AddJson(name, Json.Write(value));

    public RequestContext AddJson(string name, string json)
    {
        _responseJson.Append(",\"").Append(name).Append("\":").Append(json);
        return this;
    }

    /// <summary>
    /// Credits a reward on the server, and adds it to the response, so that the game credits it, too. If only the game or only the server credited the
    /// reward, it could be lost at the next start.
    /// </summary>
    public void CreditReward(E_RewardType item, int amount)
    {
        Player.wallet.ChangeBalance(item, amount);
        _giftCount++;
        Add(_giftCount == 1 ? "gift" : $"gift_{_giftCount}", new Gift(RewardNames.GetNameInResponses(item), amount));
    }

    /// <summary>
    /// Calls a method that adds optional data to the response. If the method fails, the error is reported, and the response is sent without this data.
    /// What the method has changed in the database or in players before isn't undone.
    /// </summary>
    public void AddOptionalData(Action<RequestContext> addToResponse)
    {
        var length = _responseJson.Length;
        try
        {
            addToResponse(this);
        }
        catch (Exception error) when (!GameWorld.IsDataFileError(error))
        {
            _responseJson.Length = length;
            world.Settings.ReportError(error);
        }
    }

    /// <summary>
    /// Records this request as the player's last one. If the server is ever restored from a backup, the game repeats all later requests.
    /// </summary>
    /// <param name="isReplayed">
    /// True if the game had stored the request while it was offline. Then the last request that was sent immediately stays recorded, too. It may be the
    /// newer one, as stored requests can come from an old copy of the game's files.
    /// </param>
    public void RecordAsLastRequest(bool isReplayed)
    {
        if (!world.Settings.IsBuiltInServer)
            Player.lastTold = isReplayed ? $"{Player.lastTold.Split(' ')[0]} {Signature}" : Signature;
    }

    /// <summary>Responds with one of the <see cref="Errors"/>.</summary>
    public void Refuse(string errorCode) => _errorCode = errorCode;

    /// <summary>Responds to a repeated request, without processing it again.</summary>
    /// <param name="storedResponse">The earlier response; empty if it had no content.</param>
    public void UseStoredResponse(string storedResponse) => _storedResponse = storedResponse.Length > 0 ? storedResponse : null;

    /// <summary>Whether the response has no content, and isn't an error.</summary>
    public bool HasEmptyResponse => _errorCode is null && _responseJson.Length == 0;

    /// <summary>The complete response as JSON.</summary>
    public string Response
    {
        get
        {
            if (_storedResponse is not null)
                return _storedResponse;
            var requestId = Json.Write(request.Id);
            return _errorCode is null
                ? $$"""{"response":{{Json.Write(request.RequestName)}},"request_id":{{requestId}}{{_responseJson}}}"""
                : $$"""{"response":"error","request_id":{{requestId}},"error":"{{_errorCode}}"{{_responseJson}}}""";
        }
    }
}

internal sealed record Gift(string item, int amount);
