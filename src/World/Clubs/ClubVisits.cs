namespace Morvane.World.Clubs;

/// <summary>
/// Records when real members visit their club. Members who are absent for too long can't lead the club any more, and are removed if the club's rules say
/// so.
/// </summary>
internal static class ClubVisits
{
    /// <summary>
    /// A visit starts a new day if the club's first visit of the previous day was at least this long ago. Otherwise, it counts for that day. The
    /// interval is less than 24 hours, as a member may come at nine on one day, and at eight on the next.
    /// </summary>
    private static readonly TimeSpan _minVisitInterval = TimeSpan.FromHours(22);

    /// <summary>Records the player's visit, and removes members who have been absent for too long.</summary>
    public static void Record(GameWorld world, Club club, int playerId)
    {
        var now = world.Now;
        var member = club.FindMember(playerId, now);
        if (member is null || !TryRecord(club, member, now))
            return;
        // Do this after the visit is recorded, so that the visitor isn't removed.
        var absentMembers = club.GetMembers(now).Where(other => club.HasBeenAbsentTooLong(other, now)).ToList();
        foreach (var absentMember in absentMembers)
            club.RemoveMember(absentMember, ChatEntryKind.Left, now);
        ClubRepository.Save(world, club);
    }

    /// <returns>False if the member has already visited the club today.</returns>
    private static bool TryRecord(Club club, ClubMember member, DateTime now)
    {
        var realMembers = club.GetMembers(now).Where(static member => member.real).ToList();
        var isFirstVisitOfDay = now - club.met >= _minVisitInterval;
        if (isFirstVisitOfDay)
        {
            club.met = now;
            realMembers.ForEach(static member => member.missed++);
        }
        var hasVisitedToday = member.missed == 0;
        if (hasVisitedToday)
            return false;
        // If this member is still in the club after a long absence, nobody else has visited it in the meantime. Reset the absence of all members,
        // otherwise this visit would remove the others.
        if (club.HasBeenAbsentTooLong(member, now))
            realMembers.ForEach(absentMember => absentMember.seen = now);
        member.seen = now;
        member.missed = 0;
        return true;
    }

    /// <summary>
    /// Moves the start of each real member's absence forward by the server's downtime since the last call, so that downtime doesn't count as absence.
    /// </summary>
    /// <param name="totalDowntimeSeconds">Total downtime of the server in seconds, see <see cref="GameWorld.DowntimeSeconds"/>.</param>
    public static void ExcludeDowntimeFromAbsence(Club club, long totalDowntimeSeconds)
    {
        foreach (var member in club.members.Where(static member => member.real))
            member.seen += TimeSpan.FromSeconds(totalDowntimeSeconds - club.rested);
        club.rested = totalDowntimeSeconds;
    }
}
