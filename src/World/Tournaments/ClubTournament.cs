using Morvane.Rules;
using Morvane.World.Clubs;
using Morvane.World.People;

namespace Morvane.World.Tournaments;

/// <summary>The club tournament: thirty clubs of similar strength compete for the most golden tiles.</summary>
internal static class ClubTournament
{
    private const int FewestMembers = 10;

    /// <summary>
    /// Makes the player's golden tiles count for the club, too. Called after each won level, when its tiles are already in the player's own score.
    /// </summary>
    public static void Count(Call call)
    {
        var (now, player, store) = (call.Now, call.Player, call.Store);
        var tournament = Calendar.Tournament(now);
        if (!tournament.Holds(now) || store.ScoreOf(tournament.Day, player.id) is not { IsClubPaid: false } score
            || ClubBook.Of(call) is not { } club || !CountsFor(player, club, tournament, now))
            return;
        if (score.Club != club.id)
            store.PlayFor(tournament.Day, player.id, club.id);
        if (store.LeagueOf(tournament.Day, club.id) == 0)
            store.JoinLeague(tournament.Day, club.id, LeagueFor(call, club, tournament.Day));
        call.Tell("club_tournament", new Position(PositionOf(call, club.id, tournament)));
    }

    private sealed record Position(int position);

    /// <summary>
    /// Whether the player's tiles count for the club: the player was a member when the tournament started, and the club is large enough.
    /// </summary>
    private static bool CountsFor(Player player, Club club, Period tournament, DateTime now) =>
        club.Find(player.id, now) is { } member && member.joined <= tournament.Start && club.At(now).Count() >= FewestMembers;

    /// <summary>The league with clubs of similar strength, or another one if real clubs have already filled it.</summary>
    private static int LeagueFor(Call call, Club club, int day)
    {
        var leagues = call.World.Leagues;
        var members = club.At(call.Now).ToLookup(member => member.real, member => member.player);
        // Assume that other real members play as much as this one.
        var strength = Leagues.Strength(call.World.People, members[false]) + members[true].Count() * 4 * call.Player.rhythm.LevelsADay(call.Now);
        var league = leagues.Of(strength);
        while (call.Store.ClubsIn(day, league).Count >= Leagues.Size)
            league += leagues.Count;
        return league;
    }

    private static List<Standing> Standings(GameWorld world, Period tournament, int league, DateTime at)
    {
        // Skip missing clubs, as deserted ones may have been deleted.
        var real = world.Store.ClubsIn(tournament.Day, league).Select(id => ClubBook.Find(world, id)).OfType<Club>().ToList();
        var others = world.Leagues[league].Where(club => !real.Exists(one => one.id == club.Id)).Take(Leagues.Size - real.Count);
        return Group.Ranked(
        [
            .. real.Select(club => (club.id, Members(world, club, tournament, at).Sum(member => member.Tiles))),
            .. others.Select(club => (club.Id, world.Leagues.TilesOf(club, tournament, at))),
        ]);
    }

    private static List<Standing> Members(GameWorld world, Club club, Period tournament, DateTime at)
    {
        return Group.Ranked(club.At(at).OrderByDescending(member => member.real).Select(member => (member.player, TilesOf(member))));

        int TilesOf(Club.Member member)
        {
            if (member.real)
                return world.Store.ScoreOf(tournament.Day, member.player) is { } score && score.Club == club.id ? score.Tiles : 0;
            var since = member.joined > tournament.Start ? member.joined : tournament.Start;
            return world.People[member.player].GoldenTiles(since, at);
        }
    }

    private static int PositionOf(Call call, int club, Period tournament) =>
        Standings(call.World, tournament, call.Store.LeagueOf(tournament.Day, club), call.Now).Find(one => one.Id == club).Position;

    public static void Rankings(Call call)
    {
        var tournament = Calendar.Tournament(call.Now);
        if (Playing(call, tournament) is { } club)
            Show(call, club, tournament, call.Now);
    }

    /// <summary>The club for which the player takes part in a tournament. Null if they have left it.</summary>
    private static Club? Playing(Call call, Period tournament) =>
        call.Store.ScoreOf(tournament.Day, call.Player.id) is { Club: > 0 and var id } && ClubBook.Of(call) is { } club && club.id == id
            ? club
            : null;

    /// <returns>The player's share of the club's prize.</returns>
    private static int Show(Call call, Club own, Period tournament, DateTime at)
    {
        var world = call.World;
        var clubs = Standings(world, tournament, call.Store.LeagueOf(tournament.Day, own.id), at);
        var members = Members(world, own, tournament, at);
        var prize = Prizes.ClubCoins(clubs.Find(one => one.Id == own.id).Position);
        var tiles = Math.Max(1, members.Sum(member => member.Tiles));
        int Share(Standing member) => (int)((long)prize * member.Tiles / tiles);

        call.Tell("rankings", clubs.ConvertAll(one =>
        {
            var rules = one.Id == own.id ? own.Rules : ClubBook.Find(world, one.Id)!.Rules;
            return new ClubRow(one.Id, rules.Name, rules.Color, rules.Icon, one.Tiles, one.Position,
                new(Prizes.ClubCoins(one.Position)), one.Id == own.id ? 1 : 0);
        }));
        call.Tell("clubmates", members.ConvertAll(one =>
        {
            var face = Face.Of(world, one.Id, call.Player);
            return new MemberRow($"{one.Id}", face.Name, face.Avatar, "", one.Tiles, one.Position, face.CrownLevel,
                new(Share(one)), one.Id == call.Player.id ? 1 : 0);
        }));
        return Share(members.Find(member => member.Id == call.Player.id));
    }

    private sealed record Reward(int coins);

    private sealed record ClubRow(int club_id, string club_name, int club_color, int club_icon, int score, int position, Reward reward,
        int is_self);

    private sealed record MemberRow(string user_id, string username, int avatar, string avatar_url, int score, int position,
        int crown_level, Reward reward, int is_self);

    /// <summary>
    /// The finished tournament whose results the player gets next, see <see cref="Store.NextResultsOfClub"/>. Only tournaments with the player's
    /// current club count.
    /// </summary>
    private static (Period Tournament, Club Club)? Ended(Call call) => ClubBook.Of(call) is { } club
        && call.Store.NextResultsOfClub(call.Player.id, club.id, Calendar.Tournament(call.Now).Day, call.Player.season.awaitedWithClub) is > 0 and var day
            ? (Calendar.Tournament(day), club)
            : null;

    private static bool IsPaid(Call call, Period tournament) => call.Store.ScoreOf(tournament.Day, call.Player.id) is { IsClubPaid: true };

    /// <summary>Whether the player is still waiting for the results.</summary>
    private static bool IsOpen(Call call, Period tournament) =>
        !IsPaid(call, tournament) || tournament.Day == call.Player.season.awaitedWithClub;

    /// <summary>
    /// Sends the results of the finished tournament. The reward is granted once, but the results can be requested again until the next tournament
    /// starts.
    /// </summary>
    public static void Result(Call call)
    {
        if (Ended(call) is not var (tournament, club))
            return;
        if (!IsOpen(call, tournament) && Calendar.Tournament(call.Now).Holds(call.Now))
            return;
        var share = Show(call, club, tournament, tournament.End);
        call.Tell("reward", new Reward(share));
        if (IsPaid(call, tournament))
            return;
        call.Store.PayForClub(tournament.Day, call.Player.id);
        call.Player.wallet.Give(E_RewardType.coin, share);
    }

    public static void Tell(Call call)
    {
        var now = call.Now;
        var tournament = Calendar.Tournament(now);
        var open = Ended(call) is { } ended && IsOpen(call, ended.Tournament) ? ended.Tournament.Day : 0;
        if (call.Home is not null)
            call.Player.season.awaitedWithClub = open;
        var joined = ClubBook.Of(call)?.Find(call.Player.id, now)?.joined;
        call.Tell("club_tournament", new Block(tournament.StartsIn(now), tournament.EndsIn(now), open > 0 ? 1 : 0,
            !IsPaid(call, tournament) && Playing(call, tournament) is { } club ? PositionOf(call, club.id, tournament) : 0,
            joined <= tournament.Start ? 1 : 0));
    }

    private sealed record Block(int tournament_starts, int tournament_ends, int tournament_has_finished, int position,
        int can_participate);
}
