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

// Chat messages of real and simulated members.
internal sealed partial class Club
{
    /// <summary>Minimum time between two messages from the same player that both get replies.</summary>
    private static readonly TimeSpan _minReplyInterval = TimeSpan.FromMinutes(10);

    public HistoryEntry AddMessage(int playerId, string text, DateTime now) => AddHistoryEntry("text", playerId, now, text);

    private HistoryEntry AddHistoryEntry(string kind, int playerId, DateTime at, string text = "")
    {
        lastNote++;
        var entry = new HistoryEntry { id = $"{id}-{lastNote}", kind = kind, player = playerId, at = at, text = text };
        notes.Add(entry);
        return entry;
    }

    private SimulatedChat CreateSimulatedChat(Population people)
    {
        var simulatedMembers = members.Where(member => !member.real).Select(member => new SimulatedMember(member.player, member.joined, member.left));
        return new(people, id, [.. simulatedMembers]);
    }

    /// <summary>
    /// Chat entries of this period that the reader can see, oldest first. Help requests show their progress at the end of the period. The reader's
    /// own request is included until its reward is collected, and other requests until they are complete or the reader has helped.
    /// </summary>
    public List<ChatEntry> GetChatEntries(int readerId, Population people, DateTime after, DateTime until)
    {
        var chat = CreateSimulatedChat(people);
        var entries = GetMessages(chat, after, until).Concat(GetHelpRequests(chat, until));
        return [.. entries.Where(IsShown).OrderBy(entry => entry.Time)];

        bool IsShown(ChatEntry entry)
        {
            if (entry.Time > until)
                return false;
            if (entry.Kind != "help")
                return entry.Time > after;
            var isOwnRequest = entry.PlayerId == readerId;
            if (isOwnRequest)
                return true;
            var canHelp = entry.HelpCount < ClubHelp.RequiredHelpers && !HasHelped(readerId, entry.Id);
            return canHelp && entry.Time > after;
        }
    }

    /// <summary>Chat entries that simulated members will add in this period, unless the club changes before.</summary>
    public List<ChatEntry> GetUpcomingEntries(Population people, DateTime after, DateTime until)
    {
        var chat = CreateSimulatedChat(people);
        var messages = GetMessages(chat, after, until).Where(entry => entry.PlayerId >= SimulatedPlayer.FirstId);
        var helpRequests = chat.GetHelpRequests(after, until).Select(request => new ChatEntry(request.Id, "help", request.PersonId, request.At));
        var newApplications = applications.Where(application => !application.real)
            .Select(application => new ChatEntry("", ChatEntry.MembershipApplicationKind, application.player, application.asked));
        IEnumerable<ChatEntry> entries = [.. messages, .. helpRequests, .. GetHelpProgress(chat), .. newApplications];
        return [.. entries.Where(entry => entry.Time > after && entry.Time <= until).OrderBy(entry => entry.Time)];
    }

    /// <summary>The club's history, and the messages of simulated members in this period.</summary>
    private IEnumerable<ChatEntry> GetMessages(SimulatedChat chat, DateTime after, DateTime until)
    {
        var history = notes.Select(entry => new ChatEntry(entry.id, entry.kind, entry.player, entry.at, entry.text));
        var simulatedMessages = chat.GetMessages(after, until).Concat(GetSimulatedReplies(chat, after, until));
        return history.Concat(simulatedMessages.Select(message => new ChatEntry(
            message.Id, "text", message.PersonId, message.Time, TextKey: message.TextKey, NumberInText: message.NumberInText)));
    }

    /// <summary>Messages with which simulated members react to events in the club: greetings, answers, and comments on help.</summary>
    private List<SimulatedMessage> GetSimulatedReplies(SimulatedChat chat, DateTime after, DateTime until)
    {
        var replies = new List<SimulatedMessage>();
        var lastReplyTimes = new Dictionary<int, DateTime>();
        foreach (var entry in notes.Where(entry => entry.at <= until && after - entry.at < _helpRequestLifetime))
            if (entry.kind == "join")
                replies.AddRange(GetWelcomeMessages(chat, entry));
            else if (entry.kind == "text" && entry.at - lastReplyTimes.GetValueOrDefault(entry.player) > _minReplyInterval)
            {
                lastReplyTimes[entry.player] = entry.at;
                replies.AddRange(GetAnswers(chat, entry));
            }
        replies.AddRange(GetCommentsOnHelp(chat, after, until));
        return replies;
    }

    /// <summary>Messages from members who welcome a new one. A new simulated member also greets the others.</summary>
    private static IEnumerable<SimulatedMessage> GetWelcomeMessages(SimulatedChat chat, HistoryEntry entry)
    {
        var entryNumber = GetEntryNumber(entry);
        foreach (var message in chat.GetReplies(entry.id, entry.at, ChatTopic.Welcome, 3 * entryNumber))
            if (message.PersonId != entry.player)
                yield return message;
        if (chat.CreateGreeting(entry.id, entry.player, entry.at, entryNumber) is { } greeting)
            yield return greeting;
    }

    /// <summary>Answers to a real member's message. Very short messages, such as emoticons, are answered with emoticons.</summary>
    private static IEnumerable<SimulatedMessage> GetAnswers(SimulatedChat chat, HistoryEntry entry)
    {
        var entryNumber = GetEntryNumber(entry);
        return entry.text.Length <= 3
            ? chat.GetReplies(entry.id, entry.at, ChatTopic.Emoticon, entryNumber)
            : chat.GetReplies(entry.id, entry.at, ChatTopic.Answer, 3 * entryNumber);
    }

    /// <summary>Number of the entry within the club. Used to choose the texts of replies, so that consecutive entries get different ones.</summary>
    private static int GetEntryNumber(HistoryEntry entry) => int.Parse(entry.id.AsSpan(entry.id.IndexOf('-') + 1), CultureInfo.InvariantCulture);
}
