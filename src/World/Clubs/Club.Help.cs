using Morvane.Rules;
using Morvane.World.People;

namespace Morvane.World.Clubs;

// Help between members. A request is complete after a fixed number of helps, and the member then gets a reward.
internal sealed partial class Club
{
    /// <summary>
    /// Fraction of simulated members who help other simulated members. It is low, so that some requests are left for real members.
    /// </summary>
    private const double HelpfulMemberFraction = .3;

    /// <summary>How long help requests of simulated members last. Those of real members don't expire.</summary>
    private static readonly TimeSpan _helpRequestLifetime = TimeSpan.FromDays(1);

    /// <summary>All current help requests of real and simulated members, and how often members have helped with each.</summary>
    private IEnumerable<ChatEntry> GetHelpRequests(SimulatedChat chat, DateTime now)
    {
        foreach (var request in requests)
            yield return new(request.id, "help", request.player, request.posted, HelpCount: GetHelpCount(request, chat, now));
        foreach (var (requestId, personId, at) in chat.GetHelpRequests(now - _helpRequestLifetime, now))
        {
            if (!chat.IsMemberAt(personId, now))
                continue;
            var realHelpCount = helps.Count(help => help.request == requestId);
            var simulatedHelpCount = chat.GetHelpers(requestId, personId, at, HelpfulMemberFraction).Count(helper => helper.At <= now);
            yield return new(requestId, "help", personId, at, HelpCount: Math.Min(ClubHelp.RequiredHelpers, realHelpCount + simulatedHelpCount));
        }
    }

    /// <summary>How many times members have helped with a real member's request.</summary>
    private static int GetHelpCount(HelpRequest request, SimulatedChat chat, DateTime now)
    {
        var realHelpCount = request.before + request.helpers.Count;
        var simulatedHelpCount = chat.GetHelpers(request.id, request.player, request.asked).Count(helper => helper.At <= now);
        return Math.Min(ClubHelp.RequiredHelpers, realHelpCount + simulatedHelpCount);
    }

    /// <summary>Progress of real members' help requests: an entry for each simulated member who helps.</summary>
    private IEnumerable<ChatEntry> GetHelpProgress(SimulatedChat chat) =>
        from request in requests
        from helper in chat.GetHelpers(request.id, request.player, request.asked)
        select new ChatEntry(request.id, "help", request.player, helper.At, HelpCount: GetHelpCount(request, chat, helper.At), IsHelpProgress: true);

    /// <summary>Messages in which simulated members ask for help, say that they have helped, or thank others.</summary>
    private IEnumerable<SimulatedMessage> GetCommentsOnHelp(SimulatedChat chat, DateTime after, DateTime until)
    {
        // Only the first helper says so.
        foreach (var request in requests)
            foreach (var (helperId, at) in chat.GetHelpers(request.id, request.player, request.asked).Take(1))
                yield return new($"{request.id}-h", at.AddSeconds(8), helperId, ChatTopic.HelpGiven.GetTextKey(request.player), NumberInText: 0);
        foreach (var request in GetHelpRequests(chat, until))
        {
            var isOpen = request.HelpCount < ClubHelp.RequiredHelpers;
            if (isOpen && request.PlayerId >= SimulatedPlayer.FirstId && chat.CreateHelpRequestMessage(request.Id, request.PlayerId, request.Time) is { } plea)
                yield return plea;
        }
        foreach (var help in helps.Where(help => help.asked > 0 && after - help.at < _helpRequestLifetime))
            if (chat.CreateThankYouMessage(help.number, help.asked, help.at) is { } thanks)
                yield return thanks;
    }

    private bool HasHelped(int playerId, string requestId)
    {
        var hasHelpedSimulatedMember = helps.Exists(help => help.player == playerId && help.request == requestId);
        return hasHelpedSimulatedMember || requests.Exists(request => request.id == requestId && request.helpers.Contains(playerId));
    }

    /// <summary>Creates a help request, or posts the member's existing one again at the end of the chat.</summary>
    public ChatEntry PostHelpRequest(int playerId, Population people, DateTime now)
    {
        var request = requests.Find(request => request.player == playerId) ?? AddHelpRequest(playerId, now);
        request.posted = now;
        // Each time a request is posted, all real members can help again. Otherwise, a club of three real players could never complete a request, which
        // needs help five times. Simulated members only help once.
        request.before += request.helpers.Count;
        request.helpers.Clear();
        return new(request.id, "help", playerId, now, HelpCount: GetHelpCount(request, CreateSimulatedChat(people), now));
    }

    private HelpRequest AddHelpRequest(int playerId, DateTime now)
    {
        lastNote++;
        var request = new HelpRequest { id = $"{id}-{lastNote}", player = playerId, asked = now };
        requests.Add(request);
        return request;
    }

    /// <summary>
    /// Removes the member's help request if it is complete, so that it can't be rewarded again. Returns false if there is no complete request.
    /// </summary>
    public bool TryRemoveCompletedRequest(int playerId, Population people, DateTime now)
    {
        var request = requests.Find(request => request.player == playerId);
        if (request is null || GetHelpCount(request, CreateSimulatedChat(people), now) < ClubHelp.RequiredHelpers)
            return false;
        requests.Remove(request);
        return true;
    }

    /// <summary>
    /// Adds a member's help to a request, unless the request is already complete. Returns the request as it was before; null if there is none that
    /// the member can help with.
    /// </summary>
    public ChatEntry? AddHelp(int helperId, int requesterId, Population people, DateTime now)
    {
        if (helperId == requesterId)
            return null;
        // Simulated members can have two requests within a day. Choose an incomplete one if possible.
        var request = GetHelpRequests(CreateSimulatedChat(people), now)
            .Where(request => request.PlayerId == requesterId && !HasHelped(helperId, request.Id))
            .OrderBy(static request => request.HelpCount < ClubHelp.RequiredHelpers).LastOrDefault();
        if (request is null || request.HelpCount >= ClubHelp.RequiredHelpers)
            return request;
        var realRequest = requests.Find(known => known.id == request.Id);
        if (realRequest is not null)
            realRequest.helpers.Add(helperId);
        else
        {
            lastNote++;
            helps.Add(new() { request = request.Id, player = helperId, at = now, asked = requesterId, number = lastNote });
        }
        return request;
    }
}
