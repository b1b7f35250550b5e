using Morvane.Rules;
using Morvane.World.People;

namespace Morvane.World.Clubs;

/// <summary>
/// The help requests of a club's real and simulated members. A request is complete after a fixed number of helps, and the member then gets a reward.
/// </summary>
internal sealed class ClubHelpRequests(Club club, SimulatedMembers simulatedMembers)
{
    /// <summary>
    /// Fraction of simulated members who help other simulated members. It is low, so that enough requests are left for real members, even in large clubs:
    /// a weekly objective asks them to help five times.
    /// </summary>
    private const double HelpfulMemberFraction = .12;

    /// <summary>How long help requests of simulated members last. Those of real members don't expire.</summary>
    public static readonly TimeSpan SimulatedRequestLifetime = TimeSpan.FromDays(1);

    private readonly SimulatedHelp _simulatedHelp = new(simulatedMembers);

    /// <summary>All current help requests, and how often members have helped with each.</summary>
    public IEnumerable<ChatEntry> GetAll(DateTime now)
    {
        foreach (var request in club.requests)
            yield return new(request.id, ChatEntryKind.HelpRequest, request.player, request.posted, HelpCount: GetHelpCount(request, now));
        foreach (var (requestId, personId, at) in _simulatedHelp.GetHelpRequests(now - SimulatedRequestLifetime, now))
        {
            if (!simulatedMembers.IsMemberAt(personId, now))
                continue;
            var realHelpCount = club.helps.Count(help => help.request == requestId);
            var simulatedHelpCount = _simulatedHelp.GetHelpers(requestId, personId, at, HelpfulMemberFraction).Count(helper => helper.At <= now);
            var helpCount = Math.Min(ClubHelp.RequiredHelpers, realHelpCount + simulatedHelpCount);
            yield return new(requestId, ChatEntryKind.HelpRequest, personId, at, HelpCount: helpCount);
        }
    }

    /// <summary>How many times members have helped with a real member's request.</summary>
    private int GetHelpCount(HelpRequest request, DateTime now)
    {
        var realHelpCount = request.before + request.helpers.Count;
        var simulatedHelpCount = GetSimulatedHelpers(request).Count(helper => helper.At <= now);
        return Math.Min(ClubHelp.RequiredHelpers, realHelpCount + simulatedHelpCount);
    }

    private IEnumerable<(int PersonId, DateTime At)> GetSimulatedHelpers(HelpRequest request) =>
        _simulatedHelp.GetHelpers(request.id, request.player, request.asked);

    /// <summary>Progress of real members' help requests: an entry for each simulated member who helps.</summary>
    public IEnumerable<ChatEntry> GetProgress() =>
        from request in club.requests
        from helper in GetSimulatedHelpers(request)
        select new ChatEntry(request.id, ChatEntryKind.HelpRequest, request.player, helper.At, HelpCount: GetHelpCount(request, helper.At), IsHelpProgress: true);

    /// <summary>Messages in which simulated members ask for help, say that they have helped, or thank others.</summary>
    public IEnumerable<SimulatedMessage> GetComments(DateTime after, DateTime until)
    {
        foreach (var message in club.requests.SelectMany(GetHelpGivenMessages))
            yield return message;
        foreach (var request in GetAll(until))
        {
            var isOpen = request.HelpCount < ClubHelp.RequiredHelpers;
            var isSimulated = request.PlayerId >= SimulatedPlayer.FirstId;
            if (isOpen && isSimulated && _simulatedHelp.CreateHelpRequestMessage(request.Id, request.PlayerId, request.Time) is { } plea)
                yield return plea;
        }
        foreach (var help in club.helps.Where(help => help.asked > 0 && after - help.at < SimulatedRequestLifetime))
            if (_simulatedHelp.CreateThankYouMessage(help.number, help.asked, help.at) is { } thanks)
                yield return thanks;
    }

    /// <summary>Messages in which simulated members say that they have helped with this request. Only the first helper writes one.</summary>
    private IEnumerable<SimulatedMessage> GetHelpGivenMessages(HelpRequest request) =>
        from helper in GetSimulatedHelpers(request).Take(1)
        let textKey = ChatTopic.HelpGiven.GetTextKey(helper.PersonId)
        select new SimulatedMessage($"{request.id}-h", helper.At.AddSeconds(8), helper.PersonId, textKey, NumberInText: 0);

    /// <summary>Whether a real member has helped with this request since it was last posted.</summary>
    public bool HasHelped(int playerId, string requestId)
    {
        var hasHelpedSimulatedMember = club.helps.Exists(help => help.player == playerId && help.request == requestId);
        return hasHelpedSimulatedMember || club.requests.Exists(request => request.id == requestId && request.helpers.Contains(playerId));
    }

    /// <summary>Creates a help request, or posts the member's existing one again at the end of the chat.</summary>
    public ChatEntry Post(int playerId, DateTime now)
    {
        var request = club.requests.Find(request => request.player == playerId) ?? Create(playerId, now);
        request.posted = now;
        // Each time a request is posted, all real members can help again. Otherwise, a club of three real players could never complete a request, which
        // needs help five times. Simulated members only help once.
        request.before += request.helpers.Count;
        request.helpers.Clear();
        return new(request.id, ChatEntryKind.HelpRequest, playerId, now, HelpCount: GetHelpCount(request, now));
    }

    private HelpRequest Create(int playerId, DateTime now)
    {
        club.lastNote++;
        var request = new HelpRequest { id = $"{club.id}-{club.lastNote}", player = playerId, asked = now };
        club.requests.Add(request);
        return request;
    }

    /// <summary>
    /// Removes the member's help request if it is complete, so that it can't be rewarded again. Returns false if there is no complete request.
    /// </summary>
    public bool TryRemoveCompleted(int playerId, DateTime now)
    {
        var request = club.requests.Find(request => request.player == playerId);
        if (request is null || GetHelpCount(request, now) < ClubHelp.RequiredHelpers)
            return false;
        // Simulated members' messages about a request are computed from it. Save them now, otherwise they would disappear from the chat.
        foreach (var message in GetHelpGivenMessages(request).Where(message => message.Time <= now))
            club.AddSimulatedMessage(message);
        club.requests.Remove(request);
        return true;
    }

    /// <summary>
    /// Finds a request of another member with which the player hasn't helped yet. Prefers an incomplete request, but returns a complete one if there is
    /// no other. Null if the member has no request, or the player has already helped.
    /// </summary>
    public ChatEntry? Find(int requesterId, int helperId, DateTime now)
    {
        if (helperId == requesterId)
            return null;
        // Simulated members can have two requests within a day. Choose an incomplete one if possible.
        return GetAll(now)
            .Where(request => request.PlayerId == requesterId && !HasHelped(helperId, request.Id))
            .OrderBy(static request => request.HelpCount < ClubHelp.RequiredHelpers).LastOrDefault();
    }

    /// <summary>Records that a real member has helped with an incomplete request.</summary>
    /// <returns>News about the progress for the member who made the request.</returns>
    public ChatEntry AddHelp(ChatEntry request, int helperId, DateTime now)
    {
        var realRequest = club.requests.Find(known => known.id == request.Id);
        if (realRequest is not null)
            realRequest.helpers.Add(helperId);
        else
        {
            club.lastNote++;
            club.helps.Add(new() { request = request.Id, player = helperId, at = now, asked = request.PlayerId, number = club.lastNote });
        }
        return request with { Time = now, HelpCount = request.HelpCount + 1, IsHelpProgress = true };
    }
}
