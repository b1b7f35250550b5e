using Morvane.Rules;
using Morvane.World.Clubs;
using Morvane.World.People;
using Morvane.World.Storage;

namespace Morvane.World.Tournaments;

/// <summary>The club tournament: thirty clubs of similar strength compete for the most golden tiles.</summary>
internal static class ClubTournament
{
    /// <summary>Minimum number of members that a club needs to take part.</summary>
    private const int MinMembers = 10;

    /// <summary>
    /// Makes the player's golden tiles also count for their club. Must be called after the tiles of a won level have been added to the player's own
    /// score.
    /// </summary>
    public static void CreditTilesToClub(RequestContext context)
    {
        var player = context.Player;
        var database = context.Database;
        var tournament = EventCalendar.GetTournament(context.Now);
        if (!tournament.Contains(context.Now))
            return;
        var entry = database.Tournaments.FindEntry(tournament.StartDayNumber, player.id);
        if (entry is null || entry.IsClubRewardPaid)
            return;
        var club = ClubRepository.FindPlayerClub(context);
        if (club is null || !IsParticipant(player, club, tournament, context.Now))
            return;
        if (entry.ClubId != club.id)
            database.Tournaments.SetClub(tournament.StartDayNumber, player.id, club.id);
        var hasLeague = database.Tournaments.GetLeagueNumber(tournament.StartDayNumber, club.id) > 0;
        if (!hasLeague)
            database.Tournaments.JoinLeague(tournament.StartDayNumber, club.id, ChooseLeague(context, club, tournament.StartDayNumber));
        context.Add("club_tournament", new PositionUpdate(GetPositionInLeague(context, club.id, tournament)));
    }

    private sealed record PositionUpdate(int position);

    /// <summary>
    /// Called when a player leaves their club or is removed from it. In the current tournament, their golden tiles no longer count for the club, even if
    /// they return. Past tournaments stay the same.
    /// </summary>
    public static void EndParticipation(GameWorld world, Player player)
    {
        var tournament = EventCalendar.GetTournament(world.Now);
        world.Database.Tournaments.SetClub(tournament.StartDayNumber, player.id, clubId: 0);
    }

    /// <summary>
    /// Whether the player's tiles count for the club. For that, the player must have been a member when the tournament started, and the club must be
    /// large enough.
    /// </summary>
    private static bool IsParticipant(Player player, Club club, Period tournament, DateTime now)
    {
        var wasMemberAtStart = club.FindMember(player.id, now)?.joined <= tournament.Start;
        return wasMemberAtStart && club.GetMembers(now).Count() >= MinMembers;
    }

    /// <summary>The league with clubs of similar strength. If real clubs have already filled it, another league with the same simulated clubs.</summary>
    private static int ChooseLeague(RequestContext context, Club club, int tournamentDay)
    {
        var leagues = context.World.Leagues;
        var members = club.GetMembers(context.Now).ToList();
        var realMemberCount = members.Count(member => member.real);
        var simulatedMemberIds = members.Where(member => !member.real).Select(member => member.player);
        // Assume that other real members play as much as this one, and win four golden tiles per level.
        var strength = SimulatedLeagues.ComputeGoldenTilesPerDay(context.World.People, simulatedMemberIds)
            + realMemberCount * 4 * context.Player.rhythm.GetLevelsPerDay();
        var league = leagues.FindLeagueNumber(strength);
        while (context.Database.Tournaments.GetClubIdsInLeague(tournamentDay, league).Count >= SimulatedLeagues.ClubsPerLeague)
            league += leagues.Count;
        return league;
    }

    /// <summary>Positions of all clubs in a league at the given time.</summary>
    private static List<Standing> GetStandings(GameWorld world, Period tournament, int league, DateTime at)
    {
        // Skip clubs that don't exist any more, as they were deserted and have been deleted.
        var realClubs = world.Database.Tournaments.GetClubIdsInLeague(tournament.StartDayNumber, league)
            .Select(id => ClubRepository.Find(world, id)).OfType<Club>().ToList();
        var simulatedClubs = world.Leagues[league].Where(club => !realClubs.Exists(realClub => realClub.id == club.Id))
            .Take(SimulatedLeagues.ClubsPerLeague - realClubs.Count);
        return TournamentGroup.Rank(
        [
            .. realClubs.Select(club => (club.id, GetMemberStandings(world, club, tournament, at).Sum(member => member.TileCount))),
            .. simulatedClubs.Select(club => (club.Id, world.Leagues.GetTileCount(club, tournament, at))),
        ]);
    }

    /// <summary>Positions of a club's members, by the golden tiles that they have won for the club.</summary>
    private static List<Standing> GetMemberStandings(GameWorld world, Club club, Period tournament, DateTime at)
    {
        // If members have equal numbers of tiles, real ones come first.
        var members = club.GetMembers(at).OrderByDescending(member => member.real);
        return TournamentGroup.Rank(members.Select(member => (member.player, GetTileCount(member))));

        int GetTileCount(ClubMember member)
        {
            if (!member.real)
            {
                var since = member.joined > tournament.Start ? member.joined : tournament.Start;
                return world.People[member.player].CountGoldenTiles(since, at);
            }
            var entry = world.Database.Tournaments.FindEntry(tournament.StartDayNumber, member.player);
            return entry?.ClubId == club.id ? entry.TileCount : 0;
        }
    }

    private static int GetPositionInLeague(RequestContext context, int clubId, Period tournament)
    {
        var league = context.Database.Tournaments.GetLeagueNumber(tournament.StartDayNumber, clubId);
        return GetStandings(context.World, tournament, league, context.Now).Find(one => one.Id == clubId).Position;
    }

    /// <summary>Responds with the standings in the club's league, and with the standings among the club's members.</summary>
    public static void RespondWithRankings(RequestContext context)
    {
        var tournament = EventCalendar.GetTournament(context.Now);
        var club = FindParticipatingClub(context, tournament);
        if (club is not null)
            AddStandingsToResponse(context, ComputeStandings(context.World, club, tournament, context.Now));
    }

    /// <summary>The club for which the player takes part in a tournament; null if there is none, or if the player has left the club.</summary>
    private static Club? FindParticipatingClub(RequestContext context, Period tournament)
    {
        var entry = context.Database.Tournaments.FindEntry(tournament.StartDayNumber, context.Player.id);
        if (entry is null || entry.ClubId == 0)
            return null;
        var club = ClubRepository.FindPlayerClub(context);
        return club?.id == entry.ClubId ? club : null;
    }

    /// <summary>The standings in a club's league, and among the club's members.</summary>
    private sealed record ClubStandings(Club Club, List<Standing> ClubsInLeague, List<Standing> Members)
    {
        /// <summary>The club's prize for its current position, in coins.</summary>
        private readonly int _prize = TournamentRewards.GetClubCoins(ClubsInLeague.Find(one => one.Id == Club.id).Position);
        private readonly int _totalTileCount = Members.Sum(member => member.TileCount);

        /// <summary>A member's share of the prize, in coins. Members share it in proportion to their tiles.</summary>
        public int GetCoinShare(Standing member) => (int)((long)_prize * member.TileCount / Math.Max(1, _totalTileCount));
    }

    private static ClubStandings ComputeStandings(GameWorld world, Club club, Period tournament, DateTime at)
    {
        var league = world.Database.Tournaments.GetLeagueNumber(tournament.StartDayNumber, club.id);
        return new(club, GetStandings(world, tournament, league, at), GetMemberStandings(world, club, tournament, at));
    }

    private static void AddStandingsToResponse(RequestContext context, ClubStandings standings)
    {
        var world = context.World;
        context.Add("rankings", standings.ClubsInLeague.ConvertAll(CreateClubRow));
        context.Add("clubmates", standings.Members.ConvertAll(CreateMemberRow));

        ClubRow CreateClubRow(Standing club)
        {
            var isOwnClub = club.Id == standings.Club.id;
            var rules = isOwnClub ? standings.Club.Rules : ClubRepository.Find(world, club.Id)!.Rules;
            var reward = new Reward(TournamentRewards.GetClubCoins(club.Position));
            return new(club.Id, rules.Name, rules.Color, rules.Icon, club.TileCount, club.Position, reward, is_self: isOwnClub ? 1 : 0);
        }

        MemberRow CreateMemberRow(Standing member)
        {
            var profile = PublicProfile.Create(world, member.Id, context.Player);
            return new($"{member.Id}", profile.Name, profile.Avatar, avatar_url: "", member.TileCount, member.Position, profile.CrownLevel,
                new Reward(standings.GetCoinShare(member)), is_self: member.Id == context.Player.id ? 1 : 0);
        }
    }

    private sealed record Reward(int coins);

    private sealed record ClubRow(int club_id, string club_name, int club_color, int club_icon, int score, int position, Reward reward,
        int is_self);

    private sealed record MemberRow(string user_id, string username, int avatar, string avatar_url, int score, int position,
        int crown_level, Reward reward, int is_self);

    /// <summary>A finished tournament in which the player's tiles counted for their current club.</summary>
    /// <param name="AreResultsPending">
    /// Whether the game is still waiting for the results. On the built-in server, the reward may already be paid, see
    /// <see cref="SeasonRecord.awaitedWithClub"/>.
    /// </param>
    private sealed record FinishedTournament(Period Period, Club Club, bool IsRewardPaid, bool AreResultsPending);

    /// <summary>
    /// The finished tournament whose results the player gets next; null if there is none. See <see cref="TournamentTables.GetDayForNextClubResults"/>.
    /// </summary>
    private static FinishedTournament? FindFinishedTournament(RequestContext context)
    {
        var player = context.Player;
        var club = ClubRepository.FindPlayerClub(context);
        if (club is null)
            return null;
        var currentDay = EventCalendar.GetTournament(context.Now).StartDayNumber;
        var finishedDay = context.Database.Tournaments.GetDayForNextClubResults(player.id, club.id, currentDay, player.season.awaitedWithClub);
        if (finishedDay == 0)
            return null;
        var isRewardPaid = context.Database.Tournaments.FindEntry(finishedDay, player.id)!.IsClubRewardPaid;
        var isAwaited = finishedDay == player.season.awaitedWithClub;
        return new(EventCalendar.GetTournament(finishedDay), club, isRewardPaid, AreResultsPending: isAwaited || !isRewardPaid);
    }

    /// <summary>
    /// Responds with the results of the finished tournament. The reward is only granted once, but the game can request the results again until the
    /// next tournament starts.
    /// </summary>
    public static void RespondWithResults(RequestContext context)
    {
        if (FindFinishedTournament(context) is not { } finished)
            return;
        var hasNextTournamentStarted = EventCalendar.GetTournament(context.Now).Contains(context.Now);
        if (hasNextTournamentStarted && !finished.AreResultsPending)
            return;
        var tournament = finished.Period;
        var standings = ComputeStandings(context.World, finished.Club, tournament, tournament.End);
        AddStandingsToResponse(context, standings);
        var share = standings.GetCoinShare(standings.Members.Find(member => member.Id == context.Player.id));
        context.Add("season", EventCalendar.GetSeason(tournament.Start).Name).Add("reward", new Reward(share));
        if (finished.IsRewardPaid)
            return;
        context.Database.Tournaments.MarkClubRewardPaid(tournament.StartDayNumber, context.Player.id);
        context.Player.wallet.ChangeBalance(E_RewardType.coin, share);
    }

    public static void AddToResponse(RequestContext context)
    {
        var now = context.Now;
        var player = context.Player;
        var tournament = EventCalendar.GetTournament(now);
        var finished = FindFinishedTournament(context);
        var pendingTournamentDay = finished is { AreResultsPending: true } ? finished.Period.StartDayNumber : 0;
        if (context.SaveData is not null)
            player.season.awaitedWithClub = pendingTournamentDay;
        var wasMemberAtStart = ClubRepository.FindPlayerClub(context)?.FindMember(player.id, now)?.joined <= tournament.Start;
        // If the server's clock was ahead for a while, the reward may already have been paid before the tournament ends.
        var isRewardPaid = context.Database.Tournaments.FindEntry(tournament.StartDayNumber, player.id) is { IsClubRewardPaid: true };
        var participatingClub = isRewardPaid ? null : FindParticipatingClub(context, tournament);
        context.Add("club_tournament", new TournamentStatus(
            tournament_starts: tournament.GetSecondsUntilStart(now),
            tournament_ends: tournament.GetSecondsUntilEnd(now),
            tournament_has_finished: pendingTournamentDay > 0 ? 1 : 0,
            position: participatingClub is null ? 0 : GetPositionInLeague(context, participatingClub.id, tournament),
            can_participate: wasMemberAtStart ? 1 : 0));
    }

    /// <param name="tournament_starts">Seconds until the current or next tournament starts; 0 if it has started.</param>
    /// <param name="tournament_ends">Seconds until the tournament ends; 0 if it hasn't started.</param>
    /// <param name="tournament_has_finished">1 if the game hasn't received the results of an earlier tournament yet, otherwise 0.</param>
    /// <param name="position">Current position of the player's club; 0 if the player doesn't take part.</param>
    /// <param name="can_participate">1 if the player was a member of the club when the tournament started, otherwise 0.</param>
    private sealed record TournamentStatus(int tournament_starts, int tournament_ends, int tournament_has_finished, int position,
        int can_participate);
}
