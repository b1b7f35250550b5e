using System.Globalization;
using Morvane.Rules;
using Morvane.World.People;

namespace Morvane.World.Tournaments;

/// <summary>The tournament of golden tiles: who collects most among a hundred.</summary>
internal static class GoldenTournament
{
    /// <summary>For games that could not tell at once.</summary>
    public static readonly TimeSpan Late = TimeSpan.FromMinutes(10);

    /// <summary>A level was won. With his first golden tiles the player takes part.</summary>
    /// <param name="tiles">As the game says: nobody can collect more than nine in a level.</param>
    public static void Count(Call call, int tiles)
    {
        var now = call.Now;
        var tournament = Calendar.Tournament(now - Late);
        if (now < tournament.Start)
            return;
        var (day, player) = (Calendar.Day(tournament), call.Player);
        if (tiles is 3 or 6 or 9)
        {
            RecordOf(call);
            if (call.Store.ScoreOf(day, player.id) is null)
                call.Store.JoinTournament(day, player.id, player.rhythm.LevelsADay(now), Group.Size);
            call.Store.AddTiles(day, player.id, tiles);
            Objectives.Count(call, E_ObjectiveType.play_golden_tile_tournament);
        }
        if (PositionOf(call, tournament) is > 0 and var position)
            call.Tell("golden_tournament", new Position(position));
    }

    private sealed record Position(int position);

    private static int PositionOf(Call call, Period tournament) =>
        call.Store.ScoreOf(Calendar.Day(tournament), call.Player.id) is { } score
            ? Group.Standings(call.World, tournament, (score.Group, score.LevelsADay), call.Now).Find(one => one.Id == call.Player.id).Position
            : 0;

    /// <summary>The last tournament that is over and in which the player took part.</summary>
    private static Period? Ended(Call call) => call.Store.LastTournament(call.Player.id, Calendar.Day(Calendar.Tournament(call.Now))) is > 0 and var day ? Calendar.Tournament(day) : null;

    /// <summary>Whose reward he has not had yet.</summary>
    private static Period? Unrewarded(Call call) => Ended(call) is { } ended && Calendar.Day(ended) > call.Player.season.rewarded ? ended : null;

    /// <summary>His flowers and crowns, in the season of now: a new one begins when the last tournament of the old one is rewarded.</summary>
    public static SeasonRecord RecordOf(Call call)
    {
        var (record, season) = (call.Player.season, Calendar.Season(call.Now));
        if (record.number != season.Number && !(Unrewarded(call) is { } open && SeasonOf(open).Number == record.number))
            record.Begin(season);
        return record;
    }

    private static Season SeasonOf(Period tournament) => Calendar.Season(tournament.Start);
    private static bool EndsSeason(Period tournament) => SeasonOf(tournament).Period.End <= tournament.End;

    public static void Rankings(Call call)
    {
        var (record, season, tournament) = (RecordOf(call), Calendar.Season(call.Now), Calendar.Tournament(call.Now));
        call.Tell("season", season.Name).Tell("season_start", Date(season.Period.Start)).Tell("season_end", Date(season.Period.End)).Tell("flowers", record.flowers)
            .Tell("rankings", Rows(call, tournament, call.Now));
    }

    /// <summary>The end of his last tournament. It is rewarded once, though told until the next one starts.</summary>
    public static void Result(Call call)
    {
        if (Ended(call) is not { } ended || Calendar.Day(ended) <= call.Player.season.rewarded && Calendar.Tournament(call.Now).Holds(call.Now))
            return;
        var (record, season, rows) = (RecordOf(call), SeasonOf(ended), Rows(call, ended, ended.End));
        var reward = rows.Find(row => row.is_self == 1)!.reward;
        var isLast = EndsSeason(ended);
        if (Calendar.Day(ended) > record.rewarded)
        {
            record.rewarded = Calendar.Day(ended);
            call.Player.wallet.Give(E_RewardType.coin, reward.coins);
            record.flowers += reward.flowers;
            if (rows[0].is_self == 1)
                Objectives.Count(call, E_ObjectiveType.rank_1st_golden_tile_tournament);
            if (isLast)
                record.Begin(Calendar.Season(call.Now));
        }
        call.Tell("season", season.Name).Tell("season_start", Date(season.Period.Start)).Tell("season_end", Date(season.Period.End))
            .Tell("season_finished", isLast ? 1 : 0).Tell("rankings", rows).Tell("reward", reward);
        if (isLast)
            call.Tell("season_crown", $"{season.Name}_{record.lastCrown}");
    }

    private sealed record Reward(int coins, int flowers);

    private sealed record Row(string user_id, string username, int avatar, string avatar_url, int flowers, int score, int position, int crown_level, Reward reward, int is_self);

    private static List<Row> Rows(Call call, Period tournament, DateTime at)
    {
        if (call.Store.ScoreOf(Calendar.Day(tournament), call.Player.id) is not { } score)
            return [];
        return Group.Standings(call.World, tournament, (score.Group, score.LevelsADay), at).ConvertAll(one =>
        {
            var (face, reward) = (Face.Of(call.World, one.Id, call.Player), new Reward(Prizes.Coins(one.Position), Prizes.Flowers(one.Position)));
            return new Row($"{one.Id}", face.Name, face.Avatar, "", reward.flowers, one.Tiles, one.Position, face.CrownLevel, reward, one.Id == call.Player.id ? 1 : 0);
        });
    }

    private static string Date(DateTime time) => time.ToString("yyyy-MM-dd", CultureInfo.InvariantCulture);

    public static void Tell(Call call)
    {
        var (record, now) = (RecordOf(call), call.Now);
        var (season, tournament, open) = (Calendar.Season(now), Calendar.Tournament(now), Unrewarded(call));
        call.Tell("flowers", record.flowers).Tell("golden_tournament", new Block(Seconds(tournament.Start - now), tournament.Holds(now) ? Seconds(tournament.End - now) : 0,
            Seconds(tournament.End - tournament.Start), open is null ? 0 : 1, PositionOf(call, tournament), season.Name, Date(season.Period.Start), Date(season.Period.End),
            open is { } ended && EndsSeason(ended) ? 1 : 0, record.thunderPack == Calendar.Day(tournament) ? 0 : 1));
    }

    private sealed record Block(int tournament_starts, int tournament_ends, int event_length, int tournament_has_finished, int position, string season,
        string season_start, string season_end, int season_has_finished, int pack_tournament_thunder_available);

    /// <summary>From now on; 0 for what lies behind.</summary>
    internal static int Seconds(TimeSpan time) => Math.Max(0, (int)Math.Ceiling(time.TotalSeconds));
}
