using Morvane.Rules;
using Morvane.World.Clubs;
using Morvane.World.People;

namespace Morvane.World.Tournaments;

/// <summary>The clubs' tournament: thirty of about the same strength compare the golden tiles of their members.</summary>
internal static class ClubTournament
{
    public const int FewestMembers = 10;

    /// <summary>A level was won, and its tiles already count for the player: now they do for his club, too.</summary>
    public static void Count(Call call)
    {
        var now = call.Now;
        var tournament = Calendar.Tournament(now);
        if (!tournament.Holds(now) || call.Store.ScoreOf(Calendar.Day(tournament), call.Player.id) is not { } score || ClubBook.Of(call) is not { } club
            || !CountsFor(call.Player, club, tournament, now))
            return;
        var day = Calendar.Day(tournament);
        if (score.Club != club.id)
            call.Store.PlayFor(day, call.Player.id, club.id);
        if (call.Store.LeagueOf(day, club.id) == 0)
            call.Store.JoinLeague(day, club.id, LeagueFor(call, club, day));
        call.Tell("club_tournament", new Position(PositionOf(call, club.id, tournament, now)));
    }

    private sealed record Position(int position);

    /// <summary>Only who was there from the start plays for the club.</summary>
    private static bool CountsFor(Player player, Club club, Period tournament, DateTime now) =>
        club.Find(player.id, now) is { } member && member.joined <= tournament.Start && club.At(now).Count() >= FewestMembers;

    /// <summary>The one in which it finds its equals; when real clubs have filled it, another one of that strength.</summary>
    private static int LeagueFor(Call call, Club club, int day)
    {
        var (leagues, now) = (call.World.Leagues, call.Now);
        var league = leagues.Of(Leagues.Strength(call.World.People, club.At(now).Where(member => !member.real).Select(member => member.player))
            + club.At(now).Count(member => member.real) * 4 * call.Player.rhythm.LevelsADay(now));
        while (call.Store.ClubsIn(day, league).Count >= Leagues.Size)
            league += leagues.Count;
        return league;
    }

    private static List<Standing> Standings(GameWorld world, Period tournament, int league, DateTime now)
    {
        var until = now < tournament.End ? now : tournament.End;
        var real = world.Store.ClubsIn(Calendar.Day(tournament), league);
        var others = world.Leagues[league].Where(club => !real.Contains(club.Id)).Take(Leagues.Size - real.Count);
        return Group.Ranked(real.Select(id => (id, Members(world, ClubBook.Find(world, id)!, tournament, until).Sum(member => member.Tiles)))
            .Concat(others.Select(club => (club.Id, world.Leagues.TilesOf(club, tournament, until)))));
    }

    private static List<Standing> Members(GameWorld world, Club club, Period tournament, DateTime until)
    {
        var day = Calendar.Day(tournament);
        return Group.Ranked(club.At(until).OrderByDescending(member => member.real).Select(member => (member.player, member.real
            ? world.Store.ScoreOf(day, member.player) is { } score && score.Club == club.id ? score.Tiles : 0
            : world.People[member.player].GoldenTiles(member.joined > tournament.Start ? member.joined : tournament.Start, until))));
    }

    private static int PositionOf(Call call, int club, Period tournament, DateTime now) =>
        Standings(call.World, tournament, call.Store.LeagueOf(Calendar.Day(tournament), club), now).Find(one => one.Id == club).Position;

    public static void Rankings(Call call)
    {
        if (Playing(call, Calendar.Tournament(call.Now)) is { } club)
            Show(call, club, Calendar.Tournament(call.Now), call.Now);
    }

    /// <summary>The club for which the player takes part.</summary>
    private static Club? Playing(Call call, Period tournament) =>
        call.Store.ScoreOf(Calendar.Day(tournament), call.Player.id) is { Club: > 0 and var id } && ClubBook.Of(call) is { } club && club.id == id ? club : null;

    /// <returns>The player's share of what his club wins.</returns>
    private static int Show(Call call, Club own, Period tournament, DateTime at)
    {
        var (world, until) = (call.World, at < tournament.End ? at : tournament.End);
        var clubs = Standings(world, tournament, call.Store.LeagueOf(Calendar.Day(tournament), own.id), until);
        var members = Members(world, own, tournament, until);
        var (prize, tiles) = (Prizes.ClubCoins(clubs.Find(one => one.Id == own.id).Position), Math.Max(1, members.Sum(member => member.Tiles)));
        int Share(Standing member) => (int)((long)prize * member.Tiles / tiles);
        call.Tell("rankings", clubs.ConvertAll(one =>
        {
            var rules = one.Id == own.id ? own.Rules : ClubBook.Find(world, one.Id)!.Rules;
            return new ClubRow(one.Id, rules.Name, rules.Color, rules.Icon, one.Tiles, one.Position, new(Prizes.ClubCoins(one.Position)), one.Id == own.id ? 1 : 0);
        })).Tell("clubmates", members.ConvertAll(one =>
        {
            var face = Face.Of(world, one.Id, call.Player);
            return new MemberRow($"{one.Id}", face.Name, face.Avatar, "", one.Tiles, one.Position, face.CrownLevel, new(Share(one)), one.Id == call.Player.id ? 1 : 0);
        }));
        return Share(members.Find(member => member.Id == call.Player.id));
    }

    private sealed record Reward(int coins);
    private sealed record ClubRow(int club_id, string club_name, int club_color, int club_icon, int score, int position, Reward reward, int is_self);
    private sealed record MemberRow(string user_id, string username, int avatar, string avatar_url, int score, int position, int crown_level, Reward reward, int is_self);

    /// <summary>The last one that is over, if the player is still in the club for which he took part.</summary>
    private static (Period Tournament, Club Club)? Ended(Call call) =>
        call.Store.LastTournament(call.Player.id, Calendar.Day(Calendar.Tournament(call.Now))) is > 0 and var day && Playing(call, Calendar.Tournament(day)) is { } club
            ? (Calendar.Tournament(day), club)
            : null;

    /// <summary>Rewarded once, though told until the next one starts.</summary>
    public static void Result(Call call)
    {
        if (Ended(call) is not { } ended)
            return;
        var (day, record) = (Calendar.Day(ended.Tournament), call.Player.season);
        if (day <= record.rewardedWithClub && Calendar.Tournament(call.Now).Holds(call.Now))
            return;
        var share = Show(call, ended.Club, ended.Tournament, ended.Tournament.End);
        call.Tell("reward", new Reward(share));
        if (day > record.rewardedWithClub)
        {
            record.rewardedWithClub = day;
            call.Player.wallet.Give(E_RewardType.coin, share);
        }
    }

    public static void Tell(Call call)
    {
        var now = call.Now;
        var tournament = Calendar.Tournament(now);
        var club = Playing(call, tournament);
        call.Tell("club_tournament", new Block(GoldenTournament.Seconds(tournament.Start - now), tournament.Holds(now) ? GoldenTournament.Seconds(tournament.End - now) : 0,
            Ended(call) is { } ended && Calendar.Day(ended.Tournament) > call.Player.season.rewardedWithClub ? 1 : 0,
            club is null ? 0 : PositionOf(call, club.id, tournament, now),
            ClubBook.Of(call)?.Find(call.Player.id, now)?.joined <= tournament.Start ? 1 : 0));
    }

    private sealed record Block(int tournament_starts, int tournament_ends, int tournament_has_finished, int position, int can_participate);
}
