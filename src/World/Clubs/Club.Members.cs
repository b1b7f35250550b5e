using Morvane.Rules;
using Morvane.World.People;

namespace Morvane.World.Clubs;

// Joining, leaving and leading a club.
internal sealed partial class Club
{
    /// <summary>How long real members must have been in the club before <see cref="IsEstablished"/> counts them.</summary>
    private static readonly TimeSpan _minMembershipForEstablishedClub = TimeSpan.FromDays(14);

    public IEnumerable<Member> GetMembers(DateTime now) => members.Where(member => member.IsMemberAt(now));
    public Member? FindMember(int playerId, DateTime now) => GetMembers(now).FirstOrDefault(member => member.player == playerId);

    /// <summary>Whether the club has the maximum number of members at this time. Simulated members who will join later don't count.</summary>
    public bool IsFull(DateTime now) => GetMembers(now).Count() >= ClubChoices.MaxMembers;

    /// <summary>
    /// Whether at least two real members joined two weeks ago or earlier. Nobody can fake that by creating many accounts in one evening.
    /// </summary>
    public bool IsEstablished(DateTime now) => GetMembers(now).Count(member => member.real && now - member.joined >= _minMembershipForEstablishedClub) > 1;

    /// <summary>
    /// Time of the next event that requires storing the club again: a simulated member joins or leaves, a real member starts to count for
    /// <see cref="IsEstablished"/>, or a new week has to be planned. Planning starts at a different minute in each club, so that they aren't all
    /// updated at once.
    /// </summary>
    public DateTime GetNextUpdateTime(DateTime now)
    {
        var nextUpdateTime = planned.AddMinutes(id % TimeSpan.MinutesPerDay);
        foreach (var member in members)
        {
            Consider(member.joined);
            Consider(member.left);
            if (member.real)
                Consider(member.joined + _minMembershipForEstablishedClub);
        }
        return nextUpdateTime;

        void Consider(DateTime eventTime)
        {
            if (eventTime > now && eventTime < nextUpdateTime)
                nextUpdateTime = eventTime;
        }
    }

    public bool CanBeJoinedBy(Player player, DateTime now) => !IsFull(now) && wisdomRequired <= player.wallet.wisdom && FindMember(player.id, now) is null;

    /// <summary>
    /// The member who leads the club; null if it has no members. If the leader has left or has been absent for too long, the longest-standing member
    /// takes over, real members first.
    /// </summary>
    public Member? FindLeader(DateTime now) => GetMembers(now)
        .OrderBy(member => HasBeenAbsentTooLongToLead(member, now)).ThenByDescending(member => member.leads)
        .ThenByDescending(member => member.real).ThenBy(member => member.joined).FirstOrDefault();

    public bool IsLedBy(int playerId, DateTime now) => FindLeader(now)?.player == playerId;

    /// <summary>Adds a real player. To make room, a simulated member then leaves within hours, unless the new member is the only real one.</summary>
    public HistoryEntry AddRealMember(int playerId, Population people, DateTime now)
    {
        applications.RemoveAll(application => application.player == playerId);
        if (GetMembers(now).Any(member => member.real))
        {
            var hoursUntilLeaving = 1 + 5 * people.Random["makes room"][id][playerId].Fraction;
            RemoveLeastActiveSimulatedMember(people, now, leaveTime: now.AddHours(hoursUntilLeaving));
        }
        members.Add(new() { player = playerId, real = true, joined = now, seen = now });
        return AddHistoryEntry("join", playerId, now);
    }

    /// <summary>Lets the least active simulated member leave. The leader, and members who are already going to leave, don't count.</summary>
    private void RemoveLeastActiveSimulatedMember(Population people, DateTime now, DateTime leaveTime)
    {
        var candidates = GetMembers(now).Where(member => !member.real && !member.leads && member.left == DateTime.MaxValue);
        var leastActiveMember = candidates.MinBy(member => people[member.player].LevelsPerDay);
        if (leastActiveMember is not null)
            RemoveMember(leastActiveMember, "leave", leaveTime);
    }

    /// <summary>Lets a simulated player join or apply, depending on the current rules.</summary>
    private void JoinOrApply(int personId, DateTime at)
    {
        if (byRequest)
            applications.Add(new() { player = personId, asked = at });
        else
            AddSimulatedMember(personId, at);
    }

    private void AddSimulatedMember(int personId, DateTime at)
    {
        members.Add(new() { player = personId, joined = at });
        AddHistoryEntry("join", personId, at);
    }

    /// <param name="entryKind">Kind of the history entry: "leave" or "kick".</param>
    public HistoryEntry RemoveMember(Member member, string entryKind, DateTime at)
    {
        // If the member was going to leave later, remove the history entry about that.
        notes.RemoveAll(entry => entry.kind == "leave" && entry.player == member.player && entry.at > at);
        member.left = at;
        return AddHistoryEntry(entryKind, member.player, at);
    }

    /// <summary>Changes the club's rules. Simulated players who are about to join or apply will do what the new rules require.</summary>
    public void ChangeRules(ClubRules rules, DateTime now)
    {
        List<(int PersonId, DateTime At)> plannedJoins =
        [
            .. members.Where(member => member.joined > now).Select(member => (member.player, member.joined)),
            .. applications.Where(application => application.asked > now).Select(application => (application.player, application.asked)),
        ];
        members.RemoveAll(member => member.joined > now);
        applications.RemoveAll(application => application.asked > now);
        notes.RemoveAll(entry => entry.at > now && entry.kind == "join");
        Rules = rules;
        foreach (var (personId, at) in plannedJoins)
            JoinOrApply(personId, at);
    }
}
