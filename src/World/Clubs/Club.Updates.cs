using Morvane.Rules;
using Morvane.World.People;

namespace Morvane.World.Clubs;

// Updates a club after it was loaded, and removes outdated data before it is saved.
internal sealed partial class Club
{
    /// <summary>Maximum number of history entries to keep. Planned events don't count: their entries have a time in the future.</summary>
    private const int MaxHistoryEntries = 2 * ClubChat.MaxEntriesInResponse;

    /// <summary>Real members who leave and return within this time can still read the earlier messages.</summary>
    private static readonly TimeSpan _formerMemberAccessPeriod = TimeSpan.FromDays(7);

    /// <summary>
    /// Updates a loaded club to the current time. Plans which simulated players join and leave, and corrects data from a time when the clock was wrong.
    /// </summary>
    public void BringUpToDate(Population people, DateTime now)
    {
        RemoveMissingPlayers(people, now);
        CorrectFutureTimes(now);
        PlanSimulatedJoinsAndDepartures(people, now);
    }

    /// <summary>Removes simulated players who don't exist at this time, e.g. because the clock was set back.</summary>
    private void RemoveMissingPlayers(Population people, DateTime now)
    {
        members.RemoveAll(member => !Exists(member.player, member.joined));
        applications.RemoveAll(application => !Exists(application.player, application.asked));
        notes.RemoveAll(entry => !Exists(entry.player, entry.at));
        helps.RemoveAll(help => !Exists(help.asked));

        bool Exists(int playerId, DateTime plannedAt = default)
        {
            var isRealPlayer = playerId < SimulatedPlayer.FirstId;
            return isRealPlayer || people.Contains(playerId, now) && plannedAt < now + _maxSimulationLookahead;
        }
    }

    /// <summary>Changes the times of real members' actions to the current time if they are in the future, as the clock was wrong then.</summary>
    private void CorrectFutureTimes(DateTime now)
    {
        met = LimitToNow(met);
        foreach (var member in members.Where(member => member.real))
        {
            member.joined = LimitToNow(member.joined);
            member.seen = LimitToNow(member.seen);
            member.lastHelp = LimitToNow(member.lastHelp);
            if (member.left < DateTime.MaxValue)
                member.left = LimitToNow(member.left);
        }
        foreach (var application in applications.Where(application => application.real))
            application.asked = LimitToNow(application.asked);
        foreach (var entry in notes.Where(entry => entry.player < SimulatedPlayer.FirstId))
            entry.at = LimitToNow(entry.at);
        foreach (var request in requests)
        {
            request.asked = LimitToNow(request.asked);
            request.posted = LimitToNow(request.posted);
        }
        foreach (var help in helps)
            help.at = LimitToNow(help.at);

        DateTime LimitToNow(DateTime time) => time < now ? time : now;
    }

    /// <summary>Removes outdated data, and simulated players who were going to join but no longer can, as the club is full.</summary>
    /// <param name="historyLength">How long chat entries are kept.</param>
    public void RemoveOutdatedData(DateTime now, TimeSpan historyLength)
    {
        RemoveSurplusFutureMembers(now);
        notes.RemoveAll(entry => now - entry.at > historyLength);
        var surplusEntries = notes.Where(entry => entry.at <= now).SkipLast(MaxHistoryEntries).ToList();
        notes.RemoveAll(surplusEntries.Contains);
        helps.RemoveAll(help => now - help.at > 2 * _helpRequestLifetime);
        // Keep simulated members for a year after they left, so that real players who return after months still get the correct results of their
        // last tournament.
        members.RemoveAll(member => member.left < now && now - member.left > (member.real ? _formerMemberAccessPeriod : _year));
        applications.RemoveAll(application => !application.real && now - application.asked > _simulatedPlayerApplicationLifetime);
        requests.RemoveAll(request => FindMember(request.player, now) is null);
    }

    private void RemoveSurplusFutureMembers(DateTime now)
    {
        var freePlaceCount = Math.Max(0, ClubChoices.MaxMembers - GetMembers(now).Count());
        var futureMembers = members.Where(member => member.joined > now).OrderBy(member => member.joined);
        var surplusMembers = futureMembers.Skip(freePlaceCount).ToList();
        members.RemoveAll(surplusMembers.Contains);
        notes.RemoveAll(entry => entry.at > now && surplusMembers.Exists(member => member.player == entry.player));
    }
}
