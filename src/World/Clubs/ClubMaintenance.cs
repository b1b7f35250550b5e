using Morvane.Rules;
using Morvane.World.People;

namespace Morvane.World.Clubs;

/// <summary>Updates a club after it was loaded, and removes outdated data before it is saved.</summary>
internal static class ClubMaintenance
{
    /// <summary>Maximum number of history entries to keep. Planned events don't count: their entries have a time in the future.</summary>
    private const int MaxHistoryEntries = 2 * ClubChat.MaxEntriesInResponse;

    /// <summary>
    /// How long members who are part of tournament results are kept after they left. Real players may return for these results after months.
    /// </summary>
    private static readonly TimeSpan _tournamentMemberLifetime = TimeSpan.FromDays(7 * 52);

    /// <summary>
    /// Updates a loaded club to the current time. Plans which simulated players join and leave, and corrects data from a time when the clock was wrong.
    /// </summary>
    public static void BringUpToDate(Club club, Population people, DateTime now)
    {
        RemoveMissingPlayers(club, people, now);
        CorrectFutureTimes(club, now);
        new SimulatedMemberPlanner(club, people).PlanUntilEndOfWeek(now);
    }

    /// <summary>Removes simulated players who don't exist at this time, e.g. because the clock was set back.</summary>
    private static void RemoveMissingPlayers(Club club, Population people, DateTime now)
    {
        club.members.RemoveAll(member => !Exists(member.player, member.joined));
        club.applications.RemoveAll(application => !Exists(application.player, application.asked));
        club.notes.RemoveAll(entry => !Exists(entry.player, entry.at));
        club.helps.RemoveAll(help => !Exists(help.asked));

        bool Exists(int playerId, DateTime plannedAt = default)
        {
            var isRealPlayer = playerId < SimulatedPlayer.FirstId;
            return isRealPlayer || people.Contains(playerId, now) && plannedAt < now + SimulatedMemberPlanner.MaxLookahead;
        }
    }

    /// <summary>
    /// Finds real members' actions whose recorded times are in the future, because the clock was wrong. Sets these times to the current time.
    /// </summary>
    private static void CorrectFutureTimes(Club club, DateTime now)
    {
        club.met = LimitToNow(club.met);
        foreach (var member in club.members.Where(member => member.real))
        {
            member.joined = LimitToNow(member.joined);
            member.seen = LimitToNow(member.seen);
            member.lastHelp = LimitToNow(member.lastHelp);
            if (member.left < DateTime.MaxValue)
                member.left = LimitToNow(member.left);
        }
        foreach (var application in club.applications.Where(application => application.real))
            application.asked = LimitToNow(application.asked);
        foreach (var entry in club.notes.Where(entry => entry.player < SimulatedPlayer.FirstId))
            entry.at = LimitToNow(entry.at);
        foreach (var request in club.requests)
        {
            request.asked = LimitToNow(request.asked);
            request.posted = LimitToNow(request.posted);
        }
        foreach (var help in club.helps)
            help.at = LimitToNow(help.at);

        DateTime LimitToNow(DateTime time) => time < now ? time : now;
    }

    /// <summary>Removes outdated data, and simulated players who were going to join but no longer can, as the club is full.</summary>
    /// <param name="historyLength">How long chat entries are kept.</param>
    public static void RemoveOutdatedData(Club club, DateTime now, TimeSpan historyLength)
    {
        RemoveSurplusFutureMembers(club, now);
        club.notes.RemoveAll(entry => now - entry.at > historyLength);
        var surplusEntries = club.notes.Where(entry => entry.at <= now).SkipLast(MaxHistoryEntries).ToList();
        club.notes.RemoveAll(surplusEntries.Contains);
        club.helps.RemoveAll(help => now - help.at > 2 * ClubHelpRequests.SimulatedRequestLifetime);
        club.members.RemoveAll(member => now - member.left > GetFormerMemberLifetime(member));
        club.applications.RemoveAll(
            application => !application.real && now - application.asked > ClubApplication.SimulatedPlayerApplicationLifetime);
        club.requests.RemoveAll(request => club.FindMember(request.player, now) is null);
    }

    /// <summary>How long a member is kept after they left.</summary>
    private static TimeSpan GetFormerMemberLifetime(ClubMember member)
    {
        // The results of a tournament only contain those who were members at its end. Remove all others earlier. Otherwise, a script that keeps joining
        // and leaving would fill the club's data with thousands of members.
        var lastTournamentEnd = EventCalendar.GetWeekStart(member.left);
        var isInTournamentResults = member.joined <= lastTournamentEnd;
        return isInTournamentResults ? _tournamentMemberLifetime : ClubChat.FormerMemberAccessPeriod;
    }

    private static void RemoveSurplusFutureMembers(Club club, DateTime now)
    {
        var freePlaceCount = Math.Max(0, ClubChoices.MaxMembers - club.GetMembers(now).Count());
        var futureMembers = club.members.Where(member => member.joined > now).OrderBy(member => member.joined);
        var surplusMembers = futureMembers.Skip(freePlaceCount).ToList();
        club.members.RemoveAll(surplusMembers.Contains);
        club.notes.RemoveAll(entry => entry.at > now && surplusMembers.Exists(member => member.player == entry.player));
    }
}
