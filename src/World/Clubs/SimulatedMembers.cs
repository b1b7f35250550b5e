using Morvane.World.People;

namespace Morvane.World.Clubs;

/// <summary>A simulated member of a club, with the period of membership.</summary>
internal readonly record struct SimulatedMember(int PersonId, DateTime Joined, DateTime Left)
{
    public SimulatedMember(int personId) : this(personId, DateTime.MinValue, DateTime.MaxValue) { }

    public bool IsMemberAt(DateTime at) => at >= Joined && at < Left;
}

/// <summary>
/// All simulated members of a club. Their messages and their help for others are computed from this data when needed, with the same result each time.
/// </summary>
internal sealed class SimulatedMembers(Population people, int clubId, IReadOnlyList<SimulatedMember> members)
{
    public static SimulatedMembers Create(Club club, Population people)
    {
        var simulatedMembers = club.members.Where(member => !member.real)
            .Select(member => new SimulatedMember(member.player, member.joined, member.left));
        return new(people, club.id, [.. simulatedMembers]);
    }

    public int ClubId => clubId;
    public Population People => people;
    public IReadOnlyList<SimulatedMember> All => members;

    /// <summary>Source of all random decisions in the club's chat.</summary>
    public SeededRandom Random { get; } = people.Random["talk"][clubId];

    public bool IsMemberAt(int personId, DateTime at) => members.Any(member => member.PersonId == personId && member.IsMemberAt(at));

    /// <summary>Members who are playing at that time, in random order.</summary>
    public IEnumerable<int> GetPlaying(DateTime at, SeededRandom random) => members
        .Where(member => member.IsMemberAt(at) && people[member.PersonId].IsPlaying(at))
        .Select(member => member.PersonId).OrderBy(personId => random[personId].Fraction);

    /// <summary>Members with the time of their next visit to the club, earliest first.</summary>
    /// <param name="memberFraction">Fraction of members to include.</param>
    public IEnumerable<(int PersonId, DateTime At)> GetNextVisitors(DateTime after, SeededRandom random, double memberFraction) =>
        from member in members
        where random["cares"][member.PersonId].Chance(memberFraction)
        let at = people[member.PersonId].GetNextClubVisit(after > member.Joined ? after : member.Joined, random[member.PersonId])
        where member.IsMemberAt(at)
        orderby at
        select (member.PersonId, at);
}
