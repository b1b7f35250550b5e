using System.Globalization;
using System.Text;
using Morvane.Base;
using Morvane.Rules;

namespace Morvane.World;

/// <summary>One request while it is answered.</summary>
internal sealed class Call(GameWorld world, Visit visit, Envelope request, HomeCopy? home)
{
    private readonly StringBuilder _more = new();
    private string? _error, _before;
    private int _gifts;

    public GameWorld World => world;
    public Visit Visit => visit;

    /// <summary>Who asks. The login says so, never a parameter.</summary>
    public Player Player => field ??= world.Player(visit.Player) ?? throw new InvalidOperationException($"{request.Request} came before a login");

    public Store Store => world.Store;
    public DateTime Now { get; } = world.Now;

    public string Request => request.Request;
    public string Signature => request.Signature;

    /// <summary>Days for which a game may have been played before it first met the world.</summary>
    private const int Unmet = 14;

    /// <summary>By the player's own clock; none if it never was any time.</summary>
    public DateTime? Told =>
        DateTime.TryParse(request["request_time"], CultureInfo.InvariantCulture, out var told) && told.Year is > 1970 and < 3000 ? told : null;

    /// <summary>The player's own day when it happened. A game without a connection tells it days later, but never before.</summary>
    public DateOnly Today => DateOnly.FromDateTime(
        Told is not { } told || told >= Now.AddHours(14) ? Now
        : (Player.diary.began - told).TotalDays > Unmet ? Player.diary.began
        : told);

    /// <summary>When it happened, in universal time. What a game could not tell at once may belong to a week that is over.</summary>
    public DateTime When => visit.Replays && Told - visit.Ahead is { } when && when < Now && (Player.diary.began - when).TotalDays < Unmet ? when : Now;

    /// <summary>What the player has by the game's own files; only with some requests, and only at home.</summary>
    public HomeCopy? Home => home;

    /// <summary>A parameter; empty if it did not come.</summary>
    public string this[string name] => request[name];

    /// <summary>A parameter as a number; 0 if it is none.</summary>
    public int Int(string name) => int.TryParse(request[name], NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out var value) ? value : 0;

    /// <summary>Adds a member to the answer.</summary>
    public Call Tell<T>(string name, T value) => TellJson(name, Json.Write(value));

    /// <param name="name">That of the member.</param>
    /// <param name="json">Its value, as it is to stand there.</param>
    public Call TellJson(string name, string json)
    {
        _more.Append(",\"").Append(name).Append("\":").Append(json);
        return this;
    }

    /// <summary>
    /// Pays the player here, and by the answer in his game, too: what only one of them knows is gone at the next start.
    /// </summary>
    public void Give(E_RewardType item, int amount)
    {
        Player.wallet.Give(item, amount);
        Tell(_gifts++ == 0 ? "gift" : $"gift_{_gifts}", new Gift(RewardNames.InAnswers(item), amount));
    }

    /// <summary>Does a part of the work without which the answer is still worth something.</summary>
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

    /// <summary>From here on the game will tell again what the player does, if this world is ever replaced by an older copy.</summary>
    /// <param name="isNew">
    /// Else it was stored, and may be old: a copy of the player's files on another computer has it, too. Then it only stands behind the last new one.
    /// </param>
    public void NoteAsLast(bool isNew)
    {
        if (!world.Settings.AtHome)
            Player.lastTold = isNew ? Signature : $"{Player.lastTold.Split(' ')[0]} {Signature}";
    }

    /// <summary>Answers with one of the errors that the game knows.</summary>
    public void Refuse(string error) => _error = error;

    /// <summary>It was answered before.</summary>
    /// <param name="answer">Empty if it said nothing.</param>
    public void Repeat(string answer) => _before = answer.Length > 0 ? answer : null;

    /// <summary>The answer says nothing but that all is well.</summary>
    public bool IsPlain => _error is null && _more.Length == 0;

    public string Answer => _before ?? (_error is null
        ? $$"""{"response":{{Json.Write(request.Request)}},"request_id":{{Json.Write(request.Id)}}{{_more}}}"""
        : $$"""{"response":"error","request_id":{{Json.Write(request.Id)}},"error":"{{_error}}"{{_more}}}""");
}

internal sealed record Gift(string item, int amount);
