using Morvane.World.People;

namespace Morvane.World.Clubs;

/// <summary>Help requests of a club's simulated members, their help for others, and what they write about it.</summary>
internal sealed class SimulatedHelp(SimulatedMembers members)
{
    private readonly Population _people = members.People;
    private readonly SeededRandom _random = members.Random;

    /// <summary>Help requests of simulated members in this period.</summary>
    public IEnumerable<(string Id, int PersonId, DateTime At)> GetHelpRequests(DateTime after, DateTime until)
    {
        // Requests are planned by the members' local dates, which may be a day earlier or later than the UTC date.
        var lastDay = DateOnly.FromDateTime(until).DayNumber + 1;
        for (var localDay = DateOnly.FromDateTime(after).DayNumber - 1; localDay <= lastDay; localDay++)
            foreach (var member in members.All)
            {
                var random = _random["asks"][member.PersonId][localDay];
                if (!random.Chance(.12))
                    continue;
                var at = _people[member.PersonId].GetRandomPlayTime(localDay, random);
                if (at > after && at <= until && member.IsMemberAt(at))
                    yield return ($"h{localDay:x}-{member.PersonId - SimulatedPlayer.FirstId:x}", member.PersonId, at);
            }
    }

    /// <summary>The first five members who help with a request, and when.</summary>
    /// <param name="helpfulFraction">Fraction of members who are willing to help. The lower it is, the longer requests stay open.</param>
    public IEnumerable<(int PersonId, DateTime At)> GetHelpers(string requestId, int requesterId, DateTime requestTime, double helpfulFraction = 1) =>
        members.GetNextVisitors(requestTime, _random["help"][requestId], helpfulFraction).Where(visitor => visitor.PersonId != requesterId).Take(5);

    /// <summary>
    /// Message in which a simulated member asks for help, shortly before their request. Null for members who only post the request.
    /// </summary>
    public SimulatedMessage? CreateHelpRequestMessage(string requestId, int personId, DateTime requestTime)
    {
        if (!_random["plea"][requestId].Chance(.4))
            return null;
        return new($"{requestId}-plea", requestTime.AddSeconds(-9), personId, ChatTopic.HelpRequest.GetTextKey(personId), NumberInText: 0);
    }

    /// <summary>
    /// Message in which a simulated member thanks somebody for help, at once or in their next session. Null if they have left the club by then.
    /// </summary>
    /// <param name="helpNumber">Number that identifies this help in the club.</param>
    public SimulatedMessage? CreateThankYouMessage(int helpNumber, int personId, DateTime helpTime)
    {
        var person = _people[personId];
        var random = _random["thanks"][helpNumber];
        var at = person.IsPlaying(helpTime) ? helpTime.AddSeconds(8 + 15 * random.Fraction) : person.GetNextClubVisit(helpTime, random);
        if (!members.IsMemberAt(personId, at))
            return null;
        return new($"{members.ClubId}-{helpNumber}-thanks", at, personId, ChatTopic.Thanks.GetTextKey(helpNumber), NumberInText: 0);
    }
}
