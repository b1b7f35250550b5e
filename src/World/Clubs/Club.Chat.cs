using System.Globalization;
using Morvane.Rules;
using Morvane.World.People;

namespace Morvane.World.Clubs;

/// <summary>A chat entry, or an application to the club.</summary>
/// <param name="Kind">"text", "help", "join", "leave", "kick", or <see cref="Applies"/>, which only the leader gets.</param>
/// <param name="Key">Key of a text in the language files; empty if a real member wrote the text.</param>
/// <param name="Received">For a help request: how many members have helped.</param>
/// <param name="IsProgress">
/// Whether this is news about a help request that the game already shows. Only sent to the member who made the request.
/// </param>
internal sealed record Entry(
    string Id, string Kind, int Player, DateTime At, string Text = "", string Key = "", int Number = 0, int Received = 0, bool IsProgress = false)
{
    public const string Applies = "apply";
}

// Chat messages, and help between members.
internal sealed partial class Club
{
    /// <summary>Fraction of simulated members who help each other. It is low, so that real members find requests to help with.</summary>
    private const double CareForOthers = .3;

    /// <summary>Maximum number of past notes to keep. It is higher than the number of lines that the chat shows.</summary>
    private const int MostNotes = 2 * ClubChat.LinesShown;

    private static readonly TimeSpan _openFor = TimeSpan.FromDays(1);

    /// <summary>Members who leave and return within this time can still read what was written before.</summary>
    private static readonly TimeSpan _known = TimeSpan.FromDays(7);

    /// <summary>Minimum time between two messages of a player that both get a reply.</summary>
    private static readonly TimeSpan _breath = TimeSpan.FromMinutes(10);

    private ClubTalk Talk(Population people) => new(people, id,
        [.. members.Where(member => !member.real).Select(member => new Mate(member.player, member.joined, member.left))]);

    public Note Say(int player, string text, DateTime now) => Write("text", player, now, text);

    /// <summary>
    /// Chat entries of this period that the reader can see, oldest first. Help requests show their progress at its end. The reader's own request is
    /// included until its reward is collected, and others until they are complete or the reader has helped.
    /// </summary>
    public List<Entry> Read(int reader, Population people, DateTime after, DateTime until)
    {
        var talk = Talk(people);
        return [.. Said(talk, after, until).Concat(Requests(talk, until))
            .Where(entry => entry.At <= until && (entry.Kind == "help" && entry.Player == reader || entry.At > after && IsOpenTo(reader, entry)))
            .OrderBy(entry => entry.At)];
    }

    private bool IsOpenTo(int reader, Entry entry) => entry.Kind != "help" || entry.Received < ClubHelp.Needed && !HasHelped(reader, entry.Id);

    /// <summary>Future messages and actions of simulated members, if nothing else happens in the club.</summary>
    public List<Entry> Foresee(Population people, DateTime after, DateTime until)
    {
        var talk = Talk(people);
        return [.. Said(talk, after, until)
            .Concat(talk.Requests(after, until).Select(request => new Entry(request.Id, "help", request.Person, request.At)))
            .Where(entry => entry.Player >= Person.FirstNumber).Concat(Helps(talk)).Concat(applications.Where(application => !application.real)
                .Select(application => new Entry("", Entry.Applies, application.player, application.asked)))
            .Where(entry => entry.At > after && entry.At <= until).OrderBy(entry => entry.At)];
    }

    /// <summary>News about help that real members get from simulated ones.</summary>
    private IEnumerable<Entry> Helps(ClubTalk talk) =>
        from request in requests
        from helper in talk.Helpers(request.id, request.asked)
        select new Entry(request.id, "help", request.player, helper.At, Received: Received(request, talk, helper.At), IsProgress: true);

    private IEnumerable<Entry> Said(ClubTalk talk, DateTime after, DateTime until) => notes
        .Select(note => new Entry(note.id, note.kind, note.player, note.at, note.text))
        .Concat(talk.Lines(after, until).Concat(Replies(talk, after, until))
            .Select(line => new Entry(line.Id, "text", line.Person, line.At, "", line.Key, line.Number)));

    /// <summary>Messages with which simulated members react to others: greetings, answers, and comments on help.</summary>
    private IEnumerable<Line> Replies(ClubTalk talk, DateTime after, DateTime until)
    {
        var answered = new Dictionary<int, DateTime>();
        foreach (var note in notes.Where(note => note.at <= until && after - note.at < _openFor))
        {
            // Use the number of the note, so that consecutive notes get different answers.
            var number = int.Parse(note.id.AsSpan(note.id.IndexOf('-') + 1), CultureInfo.InvariantCulture);
            if (note.kind == "join")
            {
                foreach (var line in talk.Answers(note.id, note.at, Topic.Welcome, 3 * number).Where(line => line.Person != note.player))
                    yield return line;
                if (talk.Greeting(note.id, note.player, note.at, number) is { } greeting)
                    yield return greeting;
            }
            else if (note.kind == "text" && note.at - answered.GetValueOrDefault(note.player) > _breath)
            {
                answered[note.player] = note.at;
                var (topic, way) = note.text.Length <= 3 ? (Topic.Emoticon, number) : (Topic.Answer, 3 * number);
                foreach (var line in talk.Answers(note.id, note.at, topic, way))
                    yield return line;
            }
        }
        foreach (var request in requests)
            foreach (var (person, at) in talk.Helpers(request.id, request.asked).Take(1))
                yield return new($"{request.id}-h", at.AddSeconds(8), person, Topic.Helped.Key(request.player), 0);
        foreach (var request in Requests(talk, until).Where(request => request.Player >= Person.FirstNumber && request.Received < ClubHelp.Needed))
            if (talk.Plea(request.Id, request.Player, request.At) is { } plea)
                yield return plea;
        foreach (var help in helps.Where(help => help.asked > 0 && after - help.at < _openFor))
            if (talk.Thanks(help.number, help.asked, help.at) is { } thanks)
                yield return thanks;
    }

    /// <summary>All current help requests, and how many members have helped with each.</summary>
    private IEnumerable<Entry> Requests(ClubTalk talk, DateTime now)
    {
        foreach (var request in requests)
            yield return new(request.id, "help", request.player, request.posted, Received: Received(request, talk, now));
        foreach (var (request, person, at) in talk.Requests(now - _openFor, now).Where(request => talk.IsThere(request.Person, now)))
        {
            var received = helps.Count(help => help.request == request)
                + talk.Helpers(request, at, CareForOthers).Count(helper => helper.At <= now);
            yield return new(request, "help", person, at, Received: Math.Min(ClubHelp.Needed, received));
        }
    }

    private static int Received(HelpRequest request, ClubTalk talk, DateTime now) =>
        Math.Min(ClubHelp.Needed, request.before + request.helpers.Count + talk.Helpers(request.id, request.asked).Count(helper => helper.At <= now));

    private bool HasHelped(int player, string request) => helps.Exists(help => help.player == player && help.request == request)
        || requests.Exists(one => one.id == request && one.helpers.Contains(player));

    /// <summary>Creates a help request, or posts the member's existing one again at the end of the chat.</summary>
    public Entry Ask(int player, Population people, DateTime now)
    {
        var request = requests.Find(request => request.player == player);
        if (request is null)
            requests.Add(request = new() { id = $"{id}-{++lastNote}", player = player, asked = now });
        request.posted = now;
        // After each post, all members can help again. Otherwise, a club of three could never complete a request, which needs help five times.
        request.before += request.helpers.Count;
        request.helpers.Clear();
        return new(request.id, "help", player, now, Received: Received(request, Talk(people), now));
    }

    /// <summary>Whether the member's help request is complete. If so, it is removed, so that it can't be rewarded again.</summary>
    public bool Collect(int player, Population people, DateTime now) => requests.Find(request => request.player == player) is { } request
        && Received(request, Talk(people), now) >= ClubHelp.Needed && requests.Remove(request);

    /// <summary>
    /// Adds a member's help to a request. Returns the request as it was before, or null if there is none. If it was already complete, nothing
    /// changes.
    /// </summary>
    public Entry? HelpOut(int helper, int asking, Population people, DateTime now)
    {
        // Simulated members can have two requests within a day. Choose an incomplete one if possible.
        var request = helper == asking ? null : Requests(Talk(people), now)
            .Where(request => request.Player == asking && !HasHelped(helper, request.Id))
            .OrderBy(static request => request.Received < ClubHelp.Needed).LastOrDefault();
        if (request is null || request.Received >= ClubHelp.Needed)
            return request;
        if (requests.Find(real => real.id == request.Id) is { } real)
            real.helpers.Add(helper);
        else
            helps.Add(new() { request = request.Id, player = helper, at = now, asked = asking, number = ++lastNote });
        return request;
    }

    /// <summary>Removes outdated entries, and simulated players who were going to join a club that is full by now.</summary>
    /// <param name="history">How long chat entries can be read.</param>
    public void Forget(DateTime now, TimeSpan history)
    {
        var late = members.Where(member => member.joined > now).OrderBy(member => member.joined)
            .Skip(Math.Max(0, ClubChoices.MostMembers - At(now).Count())).ToList();
        members.RemoveAll(late.Contains);
        notes.RemoveAll(note => note.at > now && late.Exists(member => member.player == note.player));
        notes.RemoveAll(note => now - note.at > history);
        notes = [.. notes.Except(notes.Where(note => note.at <= now).SkipLast(MostNotes).ToList())];
        helps.RemoveAll(help => now - help.at > 2 * _openFor);
        // Keep simulated members for a year after they left, so that returning players get the correct results of their last tournament.
        members.RemoveAll(member => member.left < now && now - member.left > (member.real ? _known : _year));
        applications.RemoveAll(application => !application.real && now - application.asked > _patience);
        requests.RemoveAll(request => Find(request.player, now) is null);
    }
}
