namespace Morvane.World.Clubs;

// Visits of real members. Members who are absent for too long can't lead the club any more, and are removed if the club's rules say so.
internal sealed partial class Club
{
    /// <summary>
    /// Number of days after which an absent leader is replaced, in clubs that never remove absent members. Only days on which other members visit the
    /// club count.
    /// </summary>
    private const int DefaultMaxLeaderAbsenceDays = 30;

    /// <summary>
    /// Minimum time between the first visit of one day and the first visit of the next. Earlier visits count for the same day. It is less than 24
    /// hours, as a member may come at nine on one day, and at eight on the next.
    /// </summary>
    private static readonly TimeSpan _minVisitInterval = TimeSpan.FromHours(22);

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
