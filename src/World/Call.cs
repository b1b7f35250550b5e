using System.Globalization;
using System.Text;
using Morvane.Base;
using Morvane.Rules;

namespace Morvane.World;

/// <summary>A request that is being processed, and its response.</summary>
internal sealed class Call(GameWorld world, Visit visit, Envelope request, HomeCopy? home)
{
    private readonly StringBuilder _more = new();
    private string? _error, _before;
    private int _gifts;

    public GameWorld World => world;
    public Visit Visit => visit;

    /// <summary>The player who has sent the request, as known from the login. Never trust a parameter for this.</summary>
    public Player Player => field ??= world.Player(visit.Player) ?? throw new InvalidOperationException($"{request.Request} needs a login");

    public Store Store => world.Store;
    public DateTime Now { get; } = world.Now;

    public string Request => request.Request;
    public string Signature => request.Signature;

    /// <summary>Maximum number of days that somebody can have played offline before the player was registered on this server.</summary>
    private const int Unmet = 14;

    /// <summary>Local time of the request, by the player's own clock. Null if it is invalid.</summary>
    public DateTime? Told =>
        DateTime.TryParse(request["request_time"], CultureInfo.InvariantCulture, out var told) && told.Year is > 1970 and < 3000 ? told : null;

    /// <summary>
    /// Local date of the reported action, by the player's own clock. It can be days ago if the game was offline, but is never in the future.
    /// </summary>
    public DateOnly Today => DateOnly.FromDateTime(
        Told is not { } told || told >= Now.AddHours(14) ? Now
        : (Player.diary.began - told).TotalDays > Unmet ? Player.diary.began
        : told);

    /// <summary>Time of the reported action, in UTC. If the game was offline, the action may belong to an earlier week.</summary>
    public DateTime When => visit.Replays && Told - visit.Ahead is { } when && when < Now && (Player.diary.began - when).TotalDays < Unmet ? when : Now;

    /// <summary>The player's data from the game's own files. Only set on the built-in server, and only for some requests.</summary>
    public HomeCopy? Home => home;

    /// <summary>Value of a parameter; empty if it is missing.</summary>
    public string this[string name] => request[name];

    /// <summary>Value of a parameter as a number; 0 if it is missing or invalid.</summary>
    public int Int(string name) => int.TryParse(request[name], NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out var value) ? value : 0;

    /// <summary>Adds a member to the response.</summary>
    public Call Tell<T>(string name, T value) => TellJson(name, Json.Write(value));

    public Call TellJson(string name, string json)
    {
        _more.Append(",\"").Append(name).Append("\":").Append(json);
        return this;
    }

    /// <summary>
    /// Credits a reward on the server and, by the response, in the game. If only one of them knew about the reward, it could be lost at the next
    /// start.
    /// </summary>
    public void Give(E_RewardType item, int amount)
    {
        Player.wallet.Give(item, amount);
        Tell(_gifts++ == 0 ? "gift" : $"gift_{_gifts}", new Gift(RewardNames.InAnswers(item), amount));
    }

    /// <summary>
    /// Runs work that adds optional members to the response. If it fails, the error is reported, and the response is sent without them.
    /// </summary>
    public void Try(Action<Call> work)
    {
        var length = _more.Length;
        try
        {
            work(this);
        }
        catch (Exception error) when (!Store.IsFaultOfFile(error))
        {
            _more.Length = length;
            world.Settings.Report(error);
        }
    }

    /// <summary>
    /// Records this request as the last one of the player. If the server is ever restored from a backup, the game repeats all later requests.
    /// </summary>
    /// <param name="isNew">
    /// False if the game had stored the request while it was offline. It may come from an old copy of the game's files, so it is recorded in
    /// addition to the last new request.
    /// </param>
    public void NoteAsLast(bool isNew)
    {
        if (!world.Settings.AtHome)
            Player.lastTold = isNew ? Signature : $"{Player.lastTold.Split(' ')[0]} {Signature}";
    }

    /// <summary>Responds with one of the <see cref="Errors"/>.</summary>
    public void Refuse(string error) => _error = error;

    /// <summary>Responds to a repeated request, without processing it again.</summary>
    /// <param name="answer">The earlier response; empty if it had no content.</param>
    public void Repeat(string answer) => _before = answer.Length > 0 ? answer : null;

    /// <summary>True if the response has no content, and isn't an error.</summary>
    public bool IsPlain => _error is null && _more.Length == 0;

    public string Answer => _before ?? (_error is null
        ? $$"""{"response":{{Json.Write(request.Request)}},"request_id":{{Json.Write(request.Id)}}{{_more}}}"""
        : $$"""{"response":"error","request_id":{{Json.Write(request.Id)}},"error":"{{_error}}"{{_more}}}""");
}

internal sealed record Gift(string item, int amount);
