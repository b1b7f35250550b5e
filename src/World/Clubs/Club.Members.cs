using Morvane.Rules;
using Morvane.World.People;

namespace Morvane.World.Clubs;

// Joining, leaving and leading a club.
internal sealed partial class Club
{
    /// <summary>Maximum number of pending applications from real players.</summary>
    private const int MaxRealApplicants = 100;

    /// <summary>Time after which a simulated player's application expires.</summary>
    private static readonly TimeSpan _simulatedPlayerApplicationLifetime = TimeSpan.FromDays(2);

    /// <summary>How long real members must have been in the club before <see cref="IsEstablished"/> counts them.</summary>
    private static readonly TimeSpan _minMembershipForEstablishedClub = TimeSpan.FromDays(14);

    /// <summary>
    /// Minimum time between the first visit of one day and the first visit of the next. Earlier visits count for the same day. It is less than 24
    /// hours, as a member may come at nine on one day, and at eight on the next.
    /// </summary>
    private static readonly TimeSpan _minVisitInterval = TimeSpan.FromHours(22);

    /// <summary>
    /// Number of days after which an absent leader is replaced, in clubs that never remove absent members. Only days on which other members visit the
    /// club count.
    /// </summary>
    private const int DefaultMaxLeaderAbsenceDays = 30;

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

    /// <summary>Adds a real player's application, unless they have already applied.</summary>
    /// <param name="firstAppliedAt">When the player first applied to this club, see <see cref="Application.askedFirst"/>.</param>
    public void AddRealApplicant(int playerId, Population people, DateTime firstAppliedAt, DateTime now)
    {
        if (applications.Exists(application => application.player == playerId))
            return;
        var application = new Application { player = playerId, real = true, asked = now, askedFirst = firstAppliedAt };
        application.accepted = GetAcceptanceTime(application, people, now);
        applications.Add(application);
    }

    /// <summary>
    /// When a real player's application is accepted: at once in a deserted club, and after 2 to 40 minutes by a simulated leader. MaxValue if a real
    /// leader has to decide.
    /// </summary>
    public DateTime GetAcceptanceTime(Application application, Population people, DateTime now)
    {
        var isAlreadyDecided = application.accepted < DateTime.MaxValue;
        if (isAlreadyDecided)
            return application.accepted;
        if (IsDeserted(now))
            return now;
        if (FindLeader(now) is { real: true })
            return DateTime.MaxValue;
        var random = people.Random["answer"][id][application.player][application.asked.Ticks];
        return application.asked.AddMinutes(2 + 38 * Math.Pow(random.Fraction, 2));
    }

    /// <summary>Applications that wait for the leader's decision. Those of simulated players expire after two days.</summary>
    public IEnumerable<Application> GetPendingApplications(DateTime now) =>
        applications.Where(application => application.asked <= now && (application.real || now - application.asked < _simulatedPlayerApplicationLifetime));

    /// <summary>Accepts a simulated player's application.</summary>
    public HistoryEntry AcceptApplication(Application application, DateTime now)
    {
        applications.Remove(application);
        AddSimulatedMember(application.player, now);
        return notes[^1];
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

    /// <summary>
    /// If the club has too many applications from real players, returns the oldest one, which a new application can replace. Otherwise null.
    /// </summary>
    /// <param name="applicantId">The new applicant. If they have already applied, the result is null, as they don't need a new place.</param>
    public Application? FindApplicationToReplace(int applicantId)
    {
        var realApplications = applications.FindAll(application => application.real);
        var hasApplied = realApplications.Exists(application => application.player == applicantId);
        if (hasApplied || realApplications.Count < MaxRealApplicants)
            return null;
        return realApplications.MinBy(application => application.FirstAppliedAt);
    }

    /// <summary>Whether players have to apply before they can join. In a deserted club, nobody could accept them.</summary>
    public bool RequiresApplication(DateTime now) => byRequest && !IsDeserted(now);

    private bool IsDeserted(DateTime now) => GetMembers(now).All(member => HasBeenAbsentTooLong(member, now));

    /// <summary>
    /// Whether a real member has been absent for longer than the club allows. The server's downtime doesn't count. Always false if the club doesn't
    /// remove absent members.
    /// </summary>
    private bool HasBeenAbsentTooLong(Member member, DateTime now) => member.real && autoLeave > 0 && now - member.seen > TimeSpan.FromDays(autoLeave);

    /// <summary>
    /// Whether a member has been absent for too long to lead the club. Besides the time, this checks on how many days other members visited the club
    /// without this member. On a server that only runs for a few hours a day, the time alone would take months to reach its limit, as it excludes
    /// downtime.
    /// </summary>
    private bool HasBeenAbsentTooLongToLead(Member member, DateTime now)
    {
        var maxMissedDays = autoLeave > 0 ? autoLeave : DefaultMaxLeaderAbsenceDays;
        return member.missed > maxMissedDays || HasBeenAbsentTooLong(member, now);
    }

    /// <summary>
    /// Moves the start of each real member's absence forward by the server's downtime since the last call, so that downtime doesn't count as absence.
    /// </summary>
    /// <param name="totalDowntimeSeconds">Total downtime of the server in seconds, see <see cref="GameWorld.DowntimeSeconds"/>.</param>
    public void ExcludeDowntimeFromAbsence(long totalDowntimeSeconds)
    {
        foreach (var member in members.Where(static member => member.real))
            member.seen += TimeSpan.FromSeconds(totalDowntimeSeconds - rested);
        rested = totalDowntimeSeconds;
    }

    /// <summary>Records a visit by a member who is a real player.</summary>
    /// <returns>False if the member has already visited the club today.</returns>
    public bool TryRecordVisit(Member member, DateTime now)
    {
        var realMembers = GetMembers(now).Where(static member => member.real).ToList();
        var isFirstVisitOfDay = now - met >= _minVisitInterval;
        if (isFirstVisitOfDay)
        {
            met = now;
            realMembers.ForEach(static member => member.missed++);
        }
        var hasVisitedToday = member.missed == 0;
        if (hasVisitedToday)
            return false;
        // If this member is still in the club after a long absence, nobody else has visited it in the meantime. Reset the absence of all members,
        // otherwise this visit would remove the others.
        if (HasBeenAbsentTooLong(member, now))
            realMembers.ForEach(absentMember => absentMember.seen = now);
        member.seen = now;
        member.missed = 0;
        return true;
    }

    /// <summary>
    /// Removes real members who have been absent for too long. Must be called after the current visit is recorded, so that the visitor isn't removed.
    /// </summary>
    public void RemoveLongAbsentMembers(DateTime now)
    {
        var absentMembers = GetMembers(now).Where(member => HasBeenAbsentTooLong(member, now)).ToList();
        foreach (var member in absentMembers)
            RemoveMember(member, "leave", now);
    }
}
