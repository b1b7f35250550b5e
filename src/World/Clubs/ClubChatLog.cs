using System.Globalization;
using Morvane.Rules;
using Morvane.World.People;

namespace Morvane.World.Clubs;

/// <summary>A chat entry, or an application to the club.</summary>
/// <param name="Kind">One of the <see cref="ChatEntryKind"/> texts.</param>
/// <param name="TextKey">Key of a text in the language files; empty if a real member wrote the text.</param>
/// <param name="NumberInText">Number of a level, or amount of golden tiles, that the text mentions.</param>
/// <param name="HelpCount">How many times members have helped with a help request.</param>
/// <param name="IsHelpProgress">
/// Whether this is news about a help request that the game already shows. Only sent to the member who made the request.
/// </param>
internal sealed record ChatEntry(
    string Id, string Kind, int PlayerId, DateTime Time, string Text = "", string TextKey = "", int NumberInText = 0, int HelpCount = 0,
    bool IsHelpProgress = false);

/// <summary>
/// All entries in a club's chat. The messages of real members are stored in the club, and those of simulated members are computed.
/// </summary>
internal sealed class ClubChatLog
{
    /// <summary>Minimum time between two messages from the same player that both get replies.</summary>
    private static readonly TimeSpan _minReplyInterval = TimeSpan.FromMinutes(10);

    /// <summary>
    /// After a new member was welcomed, simulated players who join within this time aren't. Otherwise, members would repeat themselves when the leader
    /// accepts several applications in a row.
    /// </summary>
    private static readonly TimeSpan _minWelcomeInterval = TimeSpan.FromMinutes(5);

    /// <summary>How long simulated members may take to reply to a message, or to welcome a new member.</summary>
    private static readonly TimeSpan _replyPeriod = TimeSpan.FromDays(1);

    private readonly Club _club;
    private readonly SimulatedChat _simulatedChat;
    private readonly SimulatedReplies _simulatedReplies;
    private readonly SimulatedHelp _simulatedHelp;
    private readonly ClubHelpRequests _helpRequests;

    public ClubChatLog(Club club, Population people)
    {
        _club = club;
        var simulatedMembers = SimulatedMembers.Create(club, people);
        _simulatedChat = new SimulatedChat(simulatedMembers);
        _simulatedReplies = new SimulatedReplies(simulatedMembers);
        _simulatedHelp = new SimulatedHelp(simulatedMembers);
        _helpRequests = new ClubHelpRequests(club, simulatedMembers);
    }

    /// <summary>
    /// Chat entries of this period that the reader can see, oldest first. Help requests show their progress at the end of the period. The reader's
    /// own request is included until its reward is collected, and other requests until they are complete or the reader has helped.
    /// </summary>
    public List<ChatEntry> GetEntries(int readerId, DateTime after, DateTime until)
    {
        var entries = GetMessages(after, until).Concat(_helpRequests.GetAll(until));
        return [.. entries.Where(IsShown).OrderBy(entry => entry.Time)];

        bool IsShown(ChatEntry entry)
        {
            if (entry.Time > until)
                return false;
            if (entry.Kind != ChatEntryKind.HelpRequest)
                return entry.Time > after;
            var isOwnRequest = entry.PlayerId == readerId;
            if (isOwnRequest)
                return true;
            var canHelp = entry.HelpCount < ClubHelp.RequiredHelpers && !_helpRequests.HasHelped(readerId, entry.Id);
            return canHelp && entry.Time > after;
        }
    }

    /// <summary>Chat entries that simulated members will add in this period, unless the club changes before.</summary>
    public List<ChatEntry> GetUpcomingEntries(DateTime after, DateTime until)
    {
        var messages = GetMessages(after, until).Where(entry => entry.PlayerId >= SimulatedPlayer.FirstId);
        var helpRequests = _simulatedHelp.GetHelpRequests(after, until)
            .Select(request => new ChatEntry(request.Id, ChatEntryKind.HelpRequest, request.PersonId, request.At));
        var newApplications = _club.applications.Where(application => !application.real)
            .Select(application => new ChatEntry("", ChatEntryKind.Application, application.player, application.asked));
        IEnumerable<ChatEntry> entries = [.. messages, .. helpRequests, .. _helpRequests.GetProgress(), .. newApplications];
        return [.. entries.Where(entry => entry.Time > after && entry.Time <= until).OrderBy(entry => entry.Time)];
    }

    /// <summary>The club's history, and the messages of simulated members in this period.</summary>
    private IEnumerable<ChatEntry> GetMessages(DateTime after, DateTime until)
    {
        var history = _club.notes.Select(entry => new ChatEntry(entry.id, entry.kind, entry.player, entry.at, entry.text, entry.textKey));
        var simulatedMessages = _simulatedChat.GetMessages(after, until).Concat(GetSimulatedReplies(after, until));
        return history.Concat(simulatedMessages.Select(message => new ChatEntry(
            message.Id, ChatEntryKind.Text, message.PersonId, message.Time, TextKey: message.TextKey, NumberInText: message.NumberInText)));
    }

    /// <summary>Messages with which simulated members react to events in the club: greetings, answers, and comments on help.</summary>
    private List<SimulatedMessage> GetSimulatedReplies(DateTime after, DateTime until)
    {
        var replies = new List<SimulatedMessage>();
        var lastReplyTimes = new Dictionary<int, DateTime>();
        var lastWelcomeTime = DateTime.MinValue;
        // Sort the entries, as those of planned joins aren't stored in chronological order.
        foreach (var entry in _club.notes.Where(entry => entry.at <= until && after - entry.at < _replyPeriod).OrderBy(entry => entry.at))
            if (entry.kind == ChatEntryKind.Joined)
            {
                var isRealPlayer = entry.player < SimulatedPlayer.FirstId;
                if (isRealPlayer || entry.at - lastWelcomeTime > _minWelcomeInterval)
                {
                    var welcomeMessages = GetWelcomeMessages(entry).ToList();
                    // If nobody has welcomed this member, the next one is welcomed instead.
                    if (welcomeMessages.Count > 0)
                        lastWelcomeTime = entry.at;
                    replies.AddRange(welcomeMessages);
                }
                if (_simulatedReplies.CreateGreeting(entry.id, entry.player, entry.at, GetEntryNumber(entry)) is { } greeting)
                    replies.Add(greeting);
            }
            else if (entry.text.Length > 0 && entry.at - lastReplyTimes.GetValueOrDefault(entry.player) > _minReplyInterval)
            {
                lastReplyTimes[entry.player] = entry.at;
                replies.AddRange(GetAnswers(entry));
            }
        replies.AddRange(_helpRequests.GetComments(after, until));
        return replies;
    }

    /// <summary>Messages from members who welcome a new one, unless the new member has left again by then.</summary>
    private IEnumerable<SimulatedMessage> GetWelcomeMessages(HistoryEntry entry)
    {
        var departure = _club.notes.Find(later =>
            later.kind is ChatEntryKind.Left or ChatEntryKind.Kicked && later.player == entry.player && later.at >= entry.at);
        var departureTime = departure?.at ?? DateTime.MaxValue;
        foreach (var message in _simulatedReplies.GetReplies(entry.id, entry.at, ChatTopic.Welcome, 3 * GetEntryNumber(entry)))
            if (message.PersonId != entry.player && message.Time <= departureTime)
                yield return message;
    }

    /// <summary>Answers to a real member's message. Very short messages, such as emoticons, are answered with emoticons.</summary>
    private IEnumerable<SimulatedMessage> GetAnswers(HistoryEntry entry)
    {
        var entryNumber = GetEntryNumber(entry);
        if (entry.text.Length <= 3)
            return _simulatedReplies.GetReplies(entry.id, entry.at, ChatTopic.Emoticon, entryNumber);
        // In small clubs, most messages get a single answer, so let the first answer go through all six texts. With this step, two consecutive messages
        // never get the same answer.
        return _simulatedReplies.GetReplies(entry.id, entry.at, ChatTopic.Answer, entryNumber, textNumberStep: 4);
    }

    /// <summary>Number of the entry within the club. Used to choose the texts of replies, so that consecutive entries get different ones.</summary>
    private static int GetEntryNumber(HistoryEntry entry) => int.Parse(entry.id.AsSpan(entry.id.IndexOf('-') + 1), CultureInfo.InvariantCulture);
}
