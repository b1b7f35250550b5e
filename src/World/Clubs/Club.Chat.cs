using System.Globalization;
using Morvane.Rules;
using Morvane.World.People;

namespace Morvane.World.Clubs;

/// <summary>A chat entry, or an application to the club.</summary>
/// <param name="Kind">"text", "help", "join", "leave", "kick", or <see cref="MembershipApplicationKind"/>. Applications are only sent to the leader.</param>
/// <param name="TextKey">Key of a text in the language files; empty if a real member wrote the text.</param>
/// <param name="NumberInText">Number of a level, or amount of golden tiles, that the text mentions.</param>
/// <param name="HelpCount">How many times members have helped with a help request.</param>
/// <param name="IsHelpProgress">
/// Whether this is news about a help request that the game already shows. Only sent to the member who made the request.
/// </param>
internal sealed record ChatEntry(
    string Id, string Kind, int PlayerId, DateTime Time, string Text = "", string TextKey = "", int NumberInText = 0, int HelpCount = 0,
    bool IsHelpProgress = false)
{
    public const string MembershipApplicationKind = "apply";
}

// Chat messages, and help between members.
internal sealed partial class Club
{
    /// <summary>
    /// Fraction of simulated members who help other simulated members. It is low, so that some requests are left for real members.
    /// </summary>
    private const double HelpfulMemberFraction = .3;

    /// <summary>Maximum number of history entries to keep. Planned events don't count: their entries have a time in the future.</summary>
    private const int MaxHistoryEntries = 2 * ClubChat.MaxEntriesInResponse;

    /// <summary>How long help requests of simulated members last. Those of real members don't expire.</summary>
    private static readonly TimeSpan _helpRequestLifetime = TimeSpan.FromDays(1);

    /// <summary>Real members who leave and return within this time can still read the earlier messages.</summary>
    private static readonly TimeSpan _formerMemberAccessPeriod = TimeSpan.FromDays(7);

    /// <summary>Minimum time between two messages from the same player that both get replies.</summary>
    private static readonly TimeSpan _minReplyInterval = TimeSpan.FromMinutes(10);

    private SimulatedChat CreateSimulatedChat(Population people) => new(people, id,
        [.. members.Where(member => !member.real).Select(member => new SimulatedMember(member.player, member.joined, member.left))]);

    public HistoryEntry AddMessage(int playerId, string text, DateTime now) => AddHistoryEntry("text", playerId, now, text);

    /// <summary>
    /// Chat entries of this period that the reader can see, oldest first. Help requests show their progress at the end of the period. The reader's
    /// own request is included until its reward is collected, and other requests until they are complete or the reader has helped.
    /// </summary>
    public List<ChatEntry> GetChatEntries(int readerId, Population people, DateTime after, DateTime until)
    {
        var chat = CreateSimulatedChat(people);
        return [.. GetMessages(chat, after, until).Concat(GetHelpRequests(chat, until))
            .Where(entry => entry.Time <= until && (entry.Kind == "help" && entry.PlayerId == readerId || entry.Time > after && IsVisibleTo(readerId, entry)))
            .OrderBy(entry => entry.Time)];
    }

    private bool IsVisibleTo(int readerId, ChatEntry entry) =>
        entry.Kind != "help" || entry.HelpCount < ClubHelp.RequiredHelpers && !HasHelped(readerId, entry.Id);

    /// <summary>Chat entries that simulated members will add in this period, unless the club changes before.</summary>
    public List<ChatEntry> GetUpcomingEntries(Population people, DateTime after, DateTime until)
    {
        var chat = CreateSimulatedChat(people);
        return [.. GetMessages(chat, after, until)
            .Concat(chat.GetHelpRequests(after, until).Select(request => new ChatEntry(request.Id, "help", request.PersonId, request.At)))
            .Where(entry => entry.PlayerId >= SimulatedPlayer.FirstId).Concat(GetSimulatedHelpEntries(chat))
            .Concat(applications.Where(application => !application.real)
                .Select(application => new ChatEntry("", ChatEntry.MembershipApplicationKind, application.player, application.asked)))
            .Where(entry => entry.Time > after && entry.Time <= until).OrderBy(entry => entry.Time)];
    }

    /// <summary>Progress of real members' help requests: an entry for each simulated member who helps.</summary>
    private IEnumerable<ChatEntry> GetSimulatedHelpEntries(SimulatedChat chat) =>
        from request in requests
        from helper in chat.GetHelpers(request.id, request.player, request.asked)
        select new ChatEntry(request.id, "help", request.player, helper.At, HelpCount: GetHelpCount(request, chat, helper.At), IsHelpProgress: true);

    private IEnumerable<ChatEntry> GetMessages(SimulatedChat chat, DateTime after, DateTime until) => notes
        .Select(entry => new ChatEntry(entry.id, entry.kind, entry.player, entry.at, entry.text))
        .Concat(chat.GetMessages(after, until).Concat(GetSimulatedReplies(chat, after, until))
            .Select(line => new ChatEntry(line.Id, "text", line.PersonId, line.Time, "", line.TextKey, line.NumberInText)));

    /// <summary>Messages with which simulated members react to events in the club: greetings, answers, and comments on help.</summary>
    private IEnumerable<SimulatedMessage> GetSimulatedReplies(SimulatedChat chat, DateTime after, DateTime until)
    {
        var lastReplyTimes = new Dictionary<int, DateTime>();
        foreach (var entry in notes.Where(entry => entry.at <= until && after - entry.at < _helpRequestLifetime))
        {
            // Use the number in the entry's id, so that consecutive entries get different answers.
            var entryNumber = int.Parse(entry.id.AsSpan(entry.id.IndexOf('-') + 1), CultureInfo.InvariantCulture);
            if (entry.kind == "join")
            {
                foreach (var line in chat.GetReplies(entry.id, entry.at, ChatTopic.Welcome, 3 * entryNumber).Where(line => line.PersonId != entry.player))
                    yield return line;
                if (chat.CreateGreeting(entry.id, entry.player, entry.at, entryNumber) is { } greeting)
                    yield return greeting;
            }
            else if (entry.kind == "text" && entry.at - lastReplyTimes.GetValueOrDefault(entry.player) > _minReplyInterval)
            {
                lastReplyTimes[entry.player] = entry.at;
                var (topic, textNumber) = entry.text.Length <= 3 ? (ChatTopic.Emoticon, entryNumber) : (ChatTopic.Answer, 3 * entryNumber);
                foreach (var line in chat.GetReplies(entry.id, entry.at, topic, textNumber))
                    yield return line;
            }
        }
        foreach (var request in requests)
            foreach (var (helperId, at) in chat.GetHelpers(request.id, request.player, request.asked).Take(1))
                yield return new($"{request.id}-h", at.AddSeconds(8), helperId, ChatTopic.HelpGiven.GetTextKey(request.player), 0);
        foreach (var request in GetHelpRequests(chat, until)
            .Where(request => request.PlayerId >= SimulatedPlayer.FirstId && request.HelpCount < ClubHelp.RequiredHelpers))
            if (chat.CreateHelpRequestMessage(request.Id, request.PlayerId, request.Time) is { } message)
                yield return message;
        foreach (var help in helps.Where(help => help.asked > 0 && after - help.at < _helpRequestLifetime))
            if (chat.CreateThankYouMessage(help.number, help.asked, help.at) is { } thanks)
                yield return thanks;
    }

    /// <summary>All current help requests of real and simulated members, and how often members have helped with each.</summary>
    private IEnumerable<ChatEntry> GetHelpRequests(SimulatedChat chat, DateTime now)
    {
        foreach (var request in requests)
            yield return new(request.id, "help", request.player, request.posted, HelpCount: GetHelpCount(request, chat, now));
        foreach (var (requestId, personId, at) in chat.GetHelpRequests(now - _helpRequestLifetime, now)
            .Where(request => chat.IsMemberAt(request.PersonId, now)))
        {
            var helpCount = helps.Count(help => help.request == requestId)
                + chat.GetHelpers(requestId, personId, at, HelpfulMemberFraction).Count(helper => helper.At <= now);
            yield return new(requestId, "help", personId, at, HelpCount: Math.Min(ClubHelp.RequiredHelpers, helpCount));
        }
    }

    private static int GetHelpCount(HelpRequest request, SimulatedChat chat, DateTime now) =>
        Math.Min(ClubHelp.RequiredHelpers,
            request.before + request.helpers.Count + chat.GetHelpers(request.id, request.player, request.asked).Count(helper => helper.At <= now));

    private bool HasHelped(int playerId, string requestId) => helps.Exists(help => help.player == playerId && help.request == requestId)
        || requests.Exists(one => one.id == requestId && one.helpers.Contains(playerId));

    /// <summary>Creates a help request, or posts the member's existing one again at the end of the chat.</summary>
    public ChatEntry PostHelpRequest(int playerId, Population people, DateTime now)
    {
        var request = requests.Find(request => request.player == playerId);
        if (request is null)
            requests.Add(request = new() { id = $"{id}-{++lastNote}", player = playerId, asked = now });
        request.posted = now;
        // Each time a request is posted, all real members can help again. Otherwise, a club of three real players could never complete a request, which
        // needs help five times. Simulated members only help once.
        request.before += request.helpers.Count;
        request.helpers.Clear();
        return new(request.id, "help", playerId, now, HelpCount: GetHelpCount(request, CreateSimulatedChat(people), now));
    }

    /// <summary>
    /// Removes the member's help request if it is complete, so that it can't be rewarded again. Returns false if there is no complete request.
    /// </summary>
    public bool TryRemoveCompletedRequest(int playerId, Population people, DateTime now) => requests.Find(request => request.player == playerId) is { } request
        && GetHelpCount(request, CreateSimulatedChat(people), now) >= ClubHelp.RequiredHelpers && requests.Remove(request);

    /// <summary>
    /// Adds a member's help to a request, unless the request is already complete. Returns the request as it was before; null if there is none that
    /// the member can help with.
    /// </summary>
    public ChatEntry? AddHelp(int helperId, int requesterId, Population people, DateTime now)
    {
        // Simulated members can have two requests within a day. Choose an incomplete one if possible.
        var request = helperId == requesterId ? null : GetHelpRequests(CreateSimulatedChat(people), now)
            .Where(request => request.PlayerId == requesterId && !HasHelped(helperId, request.Id))
            .OrderBy(static request => request.HelpCount < ClubHelp.RequiredHelpers).LastOrDefault();
        if (request is null || request.HelpCount >= ClubHelp.RequiredHelpers)
            return request;
        if (requests.Find(real => real.id == request.Id) is { } real)
            real.helpers.Add(helperId);
        else
            helps.Add(new() { request = request.Id, player = helperId, at = now, asked = requesterId, number = ++lastNote });
        return request;
    }

    /// <summary>Removes outdated data, and simulated players who were going to join but no longer can, as the club is full.</summary>
    /// <param name="historyLength">How long chat entries are kept.</param>
    public void RemoveOutdatedData(DateTime now, TimeSpan historyLength)
    {
        var surplusMembers = members.Where(member => member.joined > now).OrderBy(member => member.joined)
            .Skip(Math.Max(0, ClubChoices.MaxMembers - GetMembers(now).Count())).ToList();
        members.RemoveAll(surplusMembers.Contains);
        notes.RemoveAll(entry => entry.at > now && surplusMembers.Exists(member => member.player == entry.player));
        notes.RemoveAll(entry => now - entry.at > historyLength);
        notes = [.. notes.Except(notes.Where(entry => entry.at <= now).SkipLast(MaxHistoryEntries).ToList())];
        helps.RemoveAll(help => now - help.at > 2 * _helpRequestLifetime);
        // Keep simulated members for a year after they left, so that real players who return after months still get the correct results of their
        // last tournament.
        members.RemoveAll(member => member.left < now && now - member.left > (member.real ? _formerMemberAccessPeriod : _year));
        applications.RemoveAll(application => !application.real && now - application.asked > _simulatedPlayerApplicationLifetime);
        requests.RemoveAll(request => FindMember(request.player, now) is null);
    }
}
