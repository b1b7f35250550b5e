using Morvane.Rules;
using Morvane.World.People;

namespace Morvane.World.Clubs;

/// <summary>
/// A club as it is stored, and its members. Its lists also contain planned actions: simulated players who will join, apply or leave. Ignore entries
/// whose time hasn't come yet.
/// </summary>
/// <remarks>The names of the fields are saved, and must not change.</remarks>
internal sealed class Club
{
    /// <summary>
    /// Number of days after which an absent leader is replaced, in clubs that never remove absent members. Only days on which other members visit the
    /// club count.
    /// </summary>
    private const int DefaultMaxLeaderAbsenceDays = 30;

    /// <summary>How long real members must have been in the club before <see cref="IsEstablished"/> counts them.</summary>
    private static readonly TimeSpan _minMembershipForEstablishedClub = TimeSpan.FromDays(14);

    public int id;

    // The settings of the club, see ClubRules.
    public int color, icon, wisdomRequired, autoLeave;
    public bool byRequest;
    public string name = "", description = "";

    /// <summary>Last used number. History entries, help requests and <see cref="HelpForSimulatedMember"/> records are numbered in one sequence.</summary>
    public int lastNote;

    /// <summary>
    /// Code of the club's home country. Most simulated members come from there, or from countries with the same language and a similar time zone.
    /// </summary>
    public string home = "";
    public List<ClubMember> members = [];
    public List<ClubApplication> applications = [];

    /// <summary>
    /// The club's history, including the chat messages of real members. Those of simulated members are computed, see <see cref="SimulatedChat"/>,
    /// unless <see cref="AddSimulatedMessage"/> has saved them.
    /// </summary>
    public List<HistoryEntry> notes = [];

    /// <summary>Current help requests of real members.</summary>
    public List<HelpRequest> requests = [];

    /// <summary>Help that real members gave to simulated members in the last two days.</summary>
    public List<HelpForSimulatedMember> helps = [];

    /// <summary>Usual number of members. If the club has fewer, simulated players join.</summary>
    public int size;

    /// <summary>Start of the first week for which the joining and leaving of simulated players isn't planned yet. Always a Monday.</summary>
    public DateTime planned;

    /// <summary>Value of <see cref="GameWorld.DowntimeSeconds"/> up to which <see cref="ClubMember.seen"/> is corrected for the server's downtime.</summary>
    public long rested;

    /// <summary>Start of the latest day with visits: the time of that day's first visit by a real member.</summary>
    public DateTime met;

    /// <summary>The settings of the club as one value.</summary>
    public ClubRules Rules
    {
        get => new(name, description, color, icon, wisdomRequired, byRequest, autoLeave);
        set => (name, description, color, icon, wisdomRequired, byRequest, autoLeave) = value;
    }

    public IEnumerable<ClubMember> GetMembers(DateTime now) => members.Where(member => member.IsMemberAt(now));
    public ClubMember? FindMember(int playerId, DateTime now) => GetMembers(now).FirstOrDefault(member => member.player == playerId);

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
    public ClubMember? FindLeader(DateTime now) => GetMembers(now)
        .OrderBy(member => HasBeenAbsentTooLongToLead(member, now)).ThenByDescending(member => member.leads)
        .ThenByDescending(member => member.real).ThenBy(member => member.joined).FirstOrDefault();

    public bool IsLedBy(int playerId, DateTime now) => FindLeader(now)?.player == playerId;

    /// <summary>Whether all members have been absent for too long, so that nobody could accept an application.</summary>
    public bool IsDeserted(DateTime now) => GetMembers(now).All(member => HasBeenAbsentTooLong(member, now));

    /// <summary>
    /// Whether a real member has been absent for more days than the club allows. Only full days count, otherwise members who play once a week would lose
    /// their club when they begin a little later than the last time. The server's downtime doesn't count. Always false if the club doesn't remove absent
    /// members.
    /// </summary>
    public bool HasBeenAbsentTooLong(ClubMember member, DateTime now) => member.real && autoLeave > 0 && (now - member.seen).Days > autoLeave;

    /// <summary>
    /// Whether a member has been absent for too long to lead the club. Besides the time, this checks on how many days other members visited the club
    /// without this member. On a server that only runs for a few hours a day, the time alone would take months to reach its limit, as it excludes
    /// downtime.
    /// </summary>
    private bool HasBeenAbsentTooLongToLead(ClubMember member, DateTime now)
    {
        var maxMissedDays = autoLeave > 0 ? autoLeave : DefaultMaxLeaderAbsenceDays;
        return member.missed > maxMissedDays || HasBeenAbsentTooLong(member, now);
    }

    /// <summary>Whether players have to apply before they can join. In a deserted club, nobody could accept them.</summary>
    public bool RequiresApplication(DateTime now) => byRequest && !IsDeserted(now);

    /// <summary>Applications that wait for the leader's decision.</summary>
    public IEnumerable<ClubApplication> GetPendingApplications(DateTime now) => applications.Where(application => application.IsPending(now));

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
        return AddHistoryEntry(ChatEntryKind.Joined, playerId, now);
    }

    /// <summary>Lets the least active simulated member leave. Never chooses the leader, or a member who is already going to leave.</summary>
    private void RemoveLeastActiveSimulatedMember(Population people, DateTime now, DateTime leaveTime)
    {
        var candidates = GetMembers(now).Where(member => !member.real && !member.leads && member.left == DateTime.MaxValue);
        var leastActiveMember = candidates.MinBy(member => people[member.player].LevelsPerDay);
        if (leastActiveMember is not null)
            RemoveMember(leastActiveMember, ChatEntryKind.Left, leaveTime);
    }

    /// <summary>Lets a simulated player join or apply, depending on the current rules.</summary>
    public void JoinOrApply(int personId, DateTime at)
    {
        if (byRequest)
            applications.Add(new() { player = personId, asked = at });
        else
            AddSimulatedMember(personId, at);
    }

    public HistoryEntry AddSimulatedMember(int personId, DateTime at)
    {
        members.Add(new() { player = personId, joined = at });
        return AddHistoryEntry(ChatEntryKind.Joined, personId, at);
    }

    /// <param name="entryKind">Kind of the history entry: <see cref="ChatEntryKind.Left"/> or <see cref="ChatEntryKind.Kicked"/>.</param>
    public HistoryEntry RemoveMember(ClubMember member, string entryKind, DateTime at)
    {
        // If the member was going to leave later, remove the history entry about that.
        notes.RemoveAll(entry => entry.kind == ChatEntryKind.Left && entry.player == member.player && entry.at > at);
        member.left = at;
        return AddHistoryEntry(entryKind, member.player, at);
    }

    /// <summary>Changes the club's rules. Simulated players who were about to join or apply then join if the new rules allow it, and apply otherwise.</summary>
    public void ChangeRules(ClubRules rules, DateTime now)
    {
        List<(int PersonId, DateTime At)> plannedJoins =
        [
            .. members.Where(member => member.joined > now).Select(member => (member.player, member.joined)),
            .. applications.Where(application => application.asked > now).Select(application => (application.player, application.asked)),
        ];
        members.RemoveAll(member => member.joined > now);
        applications.RemoveAll(application => application.asked > now);
        notes.RemoveAll(entry => entry.at > now && entry.kind == ChatEntryKind.Joined);
        Rules = rules;
        foreach (var (personId, at) in plannedJoins)
            JoinOrApply(personId, at);
    }

    /// <summary>Adds an entry to the club's history.</summary>
    /// <param name="kind">One of the <see cref="ChatEntryKind"/> texts.</param>
    public HistoryEntry AddHistoryEntry(string kind, int playerId, DateTime at, string text = "")
    {
        lastNote++;
        var entry = new HistoryEntry { id = $"{id}-{lastNote}", kind = kind, player = playerId, at = at, text = text };
        notes.Add(entry);
        return entry;
    }

    /// <summary>Saves a simulated member's message that can't be computed any more.</summary>
    public void AddSimulatedMessage(SimulatedMessage message) =>
        notes.Add(new() { id = message.Id, kind = ChatEntryKind.Text, player = message.PersonId, at = message.Time, textKey = message.TextKey });
}
