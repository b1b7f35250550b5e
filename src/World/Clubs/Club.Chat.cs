using System.Globalization;
using Morvane.Rules;
using Morvane.World.People;

namespace Morvane.World.Clubs;

/// <summary>A line of the chat.</summary>
/// <param name="Kind">"text", "help", "join", "leave" or "kick"; <see cref="Applies"/> is for the leader alone.</param>
/// <param name="Key">Of a text in the tables of words; empty when somebody wrote the text himself.</param>
/// <param name="Received">Helps for a request.</param>
/// <param name="IsProgress">The request is known; only who made it hears that somebody has helped.</param>
internal sealed record Entry(
    string Id, string Kind, int Player, DateTime At, string Text = "", string Key = "", int Number = 0, int Received = 0, bool IsProgress = false)
{
    /// <summary>Somebody wants to join.</summary>
    public const string Applies = "apply";
}

// What is said, and who helps whom.
internal sealed partial class Club
{
    /// <summary>How many would help a simulated member: so few that the player finds somebody whom he can help.</summary>
    private const double CareForOthers = .3;

    /// <summary>Somewhat more than anybody sees of it.</summary>
    private const int MostNotes = 2 * ClubChat.LinesShown;

    private static readonly TimeSpan _openFor = TimeSpan.FromDays(1);

    /// <summary>Who has gone and comes back sooner goes on reading where he was.</summary>
    private static readonly TimeSpan _known = TimeSpan.FromDays(7);

    /// <summary>Who writes many lines in a row gets one answer.</summary>
    private static readonly TimeSpan _breath = TimeSpan.FromMinutes(10);

    private ClubTalk Talk(Population people) => new(people, id,
        [.. members.Where(member => !member.real).Select(member => new Mate(member.player, member.joined, member.left))]);

    public Note Say(int player, string text, DateTime now) => Write("text", player, now, text);

    /// <summary>
    /// All that a member reads of that time, the newest last. Requests show how far they are at its end. His own stays until he has
    /// collected its reward; others' are gone when he has helped.
    /// </summary>
    public List<Entry> Read(int reader, Population people, DateTime after, DateTime until)
    {
        var talk = Talk(people);
        return [.. Said(talk, after, until).Concat(Requests(talk, until))
            .Where(entry => entry.At <= until && (entry.Kind == "help" && entry.Player == reader || entry.At > after && IsOpenTo(reader, entry)))
            .OrderBy(entry => entry.At)];
    }

    private bool IsOpenTo(int reader, Entry entry) => entry.Kind != "help" || entry.Received < ClubHelp.Needed && !HasHelped(reader, entry.Id);

    /// <summary>What simulated members are going to say and ask, if nothing else happens.</summary>
    public List<Entry> Foresee(Population people, DateTime after, DateTime until)
    {
        var talk = Talk(people);
        return [.. Said(talk, after, until)
            .Concat(talk.Requests(after, until).Select(request => new Entry(request.Id, "help", request.Person, request.At)))
            .Where(entry => entry.Player >= Person.FirstNumber).Concat(Helps(talk)).Concat(applications.Where(application => !application.real)
                .Select(application => new Entry("", Entry.Applies, application.player, application.asked)))
            .Where(entry => entry.At > after && entry.At <= until).OrderBy(entry => entry.At)];
    }

    /// <summary>The moments in which simulated members help real ones.</summary>
    private IEnumerable<Entry> Helps(ClubTalk talk) =>
        from request in requests
        from helper in talk.Helpers(request.id, request.asked)
        select new Entry(request.id, "help", request.player, helper.At, Received: Received(request, talk, helper.At), IsProgress: true);

    private IEnumerable<Entry> Said(ClubTalk talk, DateTime after, DateTime until) => notes
        .Select(note => new Entry(note.id, note.kind, note.player, note.at, note.text))
        .Concat(talk.Lines(after, until).Concat(Replies(talk, after, until))
            .Select(line => new Entry(line.Id, "text", line.Person, line.At, "", line.Key, line.Number)));

    /// <summary>What simulated members say because of others: they greet, answer, ask for help and thank for it.</summary>
    private IEnumerable<Line> Replies(ClubTalk talk, DateTime after, DateTime until)
    {
        var answered = new Dictionary<int, DateTime>();
        foreach (var note in notes.Where(note => note.at <= until && after - note.at < _openFor))
        {
            // Neighbours get different answers.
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

    /// <summary>Open requests of all, and how many helps each has received.</summary>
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

    /// <summary>Asks for help, or once more when the helps of last time have not all come.</summary>
    public Entry Ask(int player, Population people, DateTime now)
    {
        var request = requests.Find(request => request.player == player);
        if (request is null)
            requests.Add(request = new() { id = $"{id}-{++lastNote}", player = player, asked = now });
        request.posted = now;
        // In a club of three, five would never come: who has helped can help again.
        request.before += request.helpers.Count;
        request.helpers.Clear();
        return new(request.id, "help", player, now, Received: Received(request, Talk(people), now));
    }

    /// <summary>Whether five have helped, which is rewarded once.</summary>
    public bool Collect(int player, Population people, DateTime now) => requests.Find(request => request.player == player) is { } request
        && Received(request, Talk(people), now) >= ClubHelp.Needed && requests.Remove(request);

    /// <summary>None when there is nothing to help with; otherwise the request as it was before.</summary>
    public Entry? HelpOut(int helper, int asking, Population people, DateTime now)
    {
        // Who has asked twice within a day is helped with what he still needs.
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

    /// <summary>Drops what nobody can read any more, and who was going to come to a club that has no place left.</summary>
    /// <param name="history">For so long its talk can be read.</param>
    public void Forget(DateTime now, TimeSpan history)
    {
        var late = members.Where(member => member.joined > now).OrderBy(member => member.joined)
            .Skip(Math.Max(0, ClubChoices.MostMembers - At(now).Count())).ToList();
        members.RemoveAll(late.Contains);
        notes.RemoveAll(note => note.at > now && late.Exists(member => member.player == note.player));
        notes.RemoveAll(note => now - note.at > history);
        notes = [.. notes.Except(notes.Where(note => note.at <= now).SkipLast(MostNotes).ToList())];
        helps.RemoveAll(help => now - help.at > 2 * _openFor);
        // Who comes back after a long time still finds his last tournament as it ended.
        members.RemoveAll(member => member.left < now && now - member.left > (member.real ? _known : _year));
        applications.RemoveAll(application => !application.real && now - application.asked > _patience);
        requests.RemoveAll(request => Find(request.player, now) is null);
    }
}
