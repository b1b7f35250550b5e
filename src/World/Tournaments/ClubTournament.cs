using Morvane.Rules;
using Morvane.World.Clubs;
using Morvane.World.People;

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
        var now = context.Now;
        var player = context.Player;
        var database = context.Database;
        var tournament = EventCalendar.GetTournament(now);
        if (!tournament.Contains(now) || database.FindTournamentEntry(tournament.StartDayNumber, player.id) is not { IsClubRewardPaid: false } score
            || ClubRepository.FindPlayerClub(context) is not { } club || !IsParticipant(player, club, tournament, now))
            return;
        if (score.ClubId != club.id)
            database.SetTournamentClub(tournament.StartDayNumber, player.id, club.id);
        if (database.GetLeagueNumber(tournament.StartDayNumber, club.id) == 0)
            database.JoinLeague(tournament.StartDayNumber, club.id, ChooseLeague(context, club, tournament.StartDayNumber));
        context.Add("club_tournament", new PositionUpdate(GetPositionInLeague(context, club.id, tournament)));
    }

    private sealed record PositionUpdate(int position);

    /// <summary>
    /// Whether the player's tiles count for the club. For that, the player must have been a member when the tournament started, and the club must be
    /// large enough.
    /// </summary>
    private static bool IsParticipant(Player player, Club club, Period tournament, DateTime now) =>
        club.FindMember(player.id, now) is { } member && member.joined <= tournament.Start && club.GetMembers(now).Count() >= MinMembers;

    /// <summary>The league with clubs of similar strength. If real clubs have already filled it, another league with the same simulated clubs.</summary>
    private static int ChooseLeague(RequestContext context, Club club, int tournamentDay)
    {
        var leagues = context.World.Leagues;
        var members = club.GetMembers(context.Now).ToLookup(member => member.real, member => member.player);
        // Assume that other real members play as much as this one, and win four golden tiles per level.
        var strength = SimulatedLeagues.ComputeGoldenTilesPerDay(context.World.People, members[false])
            + members[true].Count() * 4 * context.Player.rhythm.GetLevelsPerDay(context.Now);
        var league = leagues.FindLeagueNumber(strength);
        while (context.Database.GetClubIdsInLeague(tournamentDay, league).Count >= SimulatedLeagues.ClubsPerLeague)
            league += leagues.Count;
        return league;
    }

    /// <summary>Positions of all clubs in a league at the given time.</summary>
    private static List<Standing> GetStandings(GameWorld world, Period tournament, int league, DateTime at)
    {
        // Skip clubs that don't exist any more, as they were deserted and have been deleted.
        var real = world.Database.GetClubIdsInLeague(tournament.StartDayNumber, league).Select(id => ClubRepository.Find(world, id)).OfType<Club>().ToList();
        var others = world.Leagues[league].Where(club => !real.Exists(one => one.id == club.Id)).Take(SimulatedLeagues.ClubsPerLeague - real.Count);
        return TournamentGroup.Rank(
        [
            .. real.Select(club => (club.id, GetMemberStandings(world, club, tournament, at).Sum(member => member.TileCount))),
            .. others.Select(club => (club.Id, world.Leagues.GetTileCount(club, tournament, at))),
        ]);
    }

    /// <summary>Positions of a club's members, by the golden tiles that they have won for the club.</summary>
    private static List<Standing> GetMemberStandings(GameWorld world, Club club, Period tournament, DateTime at)
    {
        return TournamentGroup.Rank(club.GetMembers(at).OrderByDescending(member => member.real).Select(member => (member.player, GetTiles(member))));

        int GetTiles(Club.Member member)
        {
            if (member.real)
                return world.Database.FindTournamentEntry(tournament.StartDayNumber, member.player) is { } score && score.ClubId == club.id
                    ? score.TileCount
                    : 0;
            var since = member.joined > tournament.Start ? member.joined : tournament.Start;
            return world.People[member.player].CountGoldenTiles(since, at);
        }
    }

    private static int GetPositionInLeague(RequestContext context, int clubId, Period tournament) =>
        GetStandings(context.World, tournament, context.Database.GetLeagueNumber(tournament.StartDayNumber, clubId), context.Now)
            .Find(one => one.Id == clubId).Position;

    /// <summary>Responds with the standings in the club's league, and with the standings among the club's members.</summary>
    public static void RespondWithRankings(RequestContext context)
    {
        var tournament = EventCalendar.GetTournament(context.Now);
        if (FindParticipatingClub(context, tournament) is { } club)
            AddStandingsAndGetCoinShare(context, club, tournament, context.Now);
    }

    /// <summary>The club for which the player takes part in a tournament; null if there is none, or if the player has left the club.</summary>
    private static Club? FindParticipatingClub(RequestContext context, Period tournament) =>
        context.Database.FindTournamentEntry(tournament.StartDayNumber, context.Player.id) is { ClubId: > 0 and var id }
            && ClubRepository.FindPlayerClub(context) is { } club && club.id == id
            ? club
            : null;

    /// <summary>Adds the standings in the club's league to the response, and the standings among the club's members.</summary>
    /// <returns>
    /// The player's share of the club's prize for these standings, in coins. This method doesn't credit it, as the tournament may still be running.
    /// </returns>
    private static int AddStandingsAndGetCoinShare(RequestContext context, Club ownClub, Period tournament, DateTime at)
    {
        var world = context.World;
        var clubs = GetStandings(world, tournament, context.Database.GetLeagueNumber(tournament.StartDayNumber, ownClub.id), at);
        var members = GetMemberStandings(world, ownClub, tournament, at);
        var prize = TournamentRewards.GetClubCoins(clubs.Find(one => one.Id == ownClub.id).Position);
        var tiles = Math.Max(1, members.Sum(member => member.TileCount));
        int GetShare(Standing member) => (int)((long)prize * member.TileCount / tiles);

        context.Add("rankings", clubs.ConvertAll(one =>
        {
            var rules = one.Id == ownClub.id ? ownClub.Rules : ClubRepository.Find(world, one.Id)!.Rules;
            return new ClubRow(one.Id, rules.Name, rules.Color, rules.Icon, one.TileCount, one.Position,
                new(TournamentRewards.GetClubCoins(one.Position)), one.Id == ownClub.id ? 1 : 0);
        }));
        context.Add("clubmates", members.ConvertAll(one =>
        {
            var profile = PublicProfile.Create(world, one.Id, context.Player);
            return new MemberRow($"{one.Id}", profile.Name, profile.Avatar, "", one.TileCount, one.Position, profile.CrownLevel,
                new(GetShare(one)), one.Id == context.Player.id ? 1 : 0);
        }));
        return GetShare(members.Find(member => member.Id == context.Player.id));
    }

    private sealed record Reward(int coins);

    private sealed record ClubRow(int club_id, string club_name, int club_color, int club_icon, int score, int position, Reward reward,
        int is_self);

    private sealed record MemberRow(string user_id, string username, int avatar, string avatar_url, int score, int position,
        int crown_level, Reward reward, int is_self);

    /// <summary>
    /// The finished tournament whose results the player gets next, see <see cref="Database.GetClubTournamentDayForNextResults"/>. Ignores tournaments that
    /// the player played for an earlier club.
    /// </summary>
    private static (Period Tournament, Club Club)? FindFinishedTournament(RequestContext context) => ClubRepository.FindPlayerClub(context) is { } club
        && context.Database.GetClubTournamentDayForNextResults(context.Player.id, club.id, EventCalendar.GetTournament(context.Now).StartDayNumber,
            context.Player.season.awaitedWithClub) is > 0 and var day
            ? (EventCalendar.GetTournament(day), club)
            : null;

    private static bool IsRewardPaid(RequestContext context, Period tournament) =>
        context.Database.FindTournamentEntry(tournament.StartDayNumber, context.Player.id) is { IsClubRewardPaid: true };

    /// <summary>Whether the game is still waiting for the results.</summary>
    private static bool AreResultsPending(RequestContext context, Period tournament) =>
        !IsRewardPaid(context, tournament) || tournament.StartDayNumber == context.Player.season.awaitedWithClub;

    /// <summary>
    /// Responds with the results of the finished tournament. The reward is only granted once, but the game can request the results again until the
    /// next tournament starts.
    /// </summary>
    public static void RespondWithResults(RequestContext context)
    {
        if (FindFinishedTournament(context) is not var (tournament, club))
            return;
        if (!AreResultsPending(context, tournament) && EventCalendar.GetTournament(context.Now).Contains(context.Now))
            return;
        var share = AddStandingsAndGetCoinShare(context, club, tournament, tournament.End);
        context.Add("reward", new Reward(share));
        if (IsRewardPaid(context, tournament))
            return;
        context.Database.MarkClubRewardPaid(tournament.StartDayNumber, context.Player.id);
        context.Player.wallet.ChangeBalance(E_RewardType.coin, share);
    }

    public static void AddToResponse(RequestContext context)
    {
        var now = context.Now;
        var tournament = EventCalendar.GetTournament(now);
        var pendingTournamentDay = FindFinishedTournament(context) is { } ended && AreResultsPending(context, ended.Tournament)
            ? ended.Tournament.StartDayNumber : 0;
        if (context.SaveData is not null)
            context.Player.season.awaitedWithClub = pendingTournamentDay;
        var joined = ClubRepository.FindPlayerClub(context)?.FindMember(context.Player.id, now)?.joined;
        context.Add("club_tournament", new TournamentStatus(
            tournament.GetSecondsUntilStart(now), tournament.GetSecondsUntilEnd(now), pendingTournamentDay > 0 ? 1 : 0,
            !IsRewardPaid(context, tournament) && FindParticipatingClub(context, tournament) is { } club
                ? GetPositionInLeague(context, club.id, tournament) : 0,
            joined <= tournament.Start ? 1 : 0));
    }

    /// <param name="tournament_starts">Seconds until the current or next tournament starts; 0 if it has started.</param>
    /// <param name="tournament_ends">Seconds until the tournament ends; 0 if it hasn't started.</param>
    /// <param name="tournament_has_finished">1 if the game hasn't received the results of an earlier tournament yet, otherwise 0.</param>
    /// <param name="position">Current position of the player's club; 0 if the player doesn't take part.</param>
    /// <param name="can_participate">1 if the player was a member of the club when the tournament started, otherwise 0.</param>
    private sealed record TournamentStatus(int tournament_starts, int tournament_ends, int tournament_has_finished, int position,
        int can_participate);
}
