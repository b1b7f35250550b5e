using System.Globalization;
using Morvane.Rules;
using Morvane.World.People;
using Morvane.World.Rankings;

namespace Morvane.World.Tournaments;

/// <summary>The tournament in which up to a hundred players compete for the most golden tiles.</summary>
internal static class GoldenTournament
{
    /// <summary>Maximum number of golden tiles in a level.</summary>
    private const int MostTiles = 9;

    /// <summary>Extra time after the end of a tournament, for games that couldn't report a win at once.</summary>
    public static readonly TimeSpan Late = TimeSpan.FromMinutes(10);

    /// <summary>Counts the golden tiles of a won level. The player takes part in the tournament from the first golden tiles on.</summary>
    /// <param name="call">The player's position is added to the response.</param>
    /// <param name="tiles">Number reported by the game. Ignored unless it is 3, 6 or 9.</param>
    public static void Count(Call call, int tiles)
    {
        var (now, player, store) = (call.Now, call.Player, call.Store);
        var tournament = Calendar.Tournament(now - Late);
        var score = store.ScoreOf(tournament.Day, player.id);
        // The reward can already be paid before the tournament ends, if the clock was ahead.
        if (now < tournament.Start || score is { IsPaid: true })
            return;
        // Ignore tiles that were won before the start, but are only reported now.
        if (tiles is 3 or 6 or MostTiles && call.When >= tournament.Start && CanBe(call, tournament, tiles))
        {
            if (score is null)
                store.JoinTournament(tournament.Day, player.id, player.rhythm.LevelsADay(now), Group.Size, Group.Company(call.World));
            store.AddTiles(tournament.Day, player.id, tiles);
            Objectives.Count(call, E_ObjectiveType.play_golden_tile_tournament);
        }
        if (PositionOf(call, tournament, now) is > 0 and var position)
            call.Tell("golden_tournament", new Position(position));
    }

    /// <summary>
    /// Whether a fast player could have won this many tiles since the start of the tournament, or since their first session. Otherwise, cheaters
    /// would take the positions of others.
    /// </summary>
    private static bool CanBe(Call call, Period tournament, int tiles)
    {
        if (call.World.Settings.AtHome)
            return true;
        var (began, until) = (call.Player.diary.began, call.Now < tournament.End ? call.Now : tournament.End);
        var known = call.Store.ScoreOf(tournament.Day, call.Player.id)?.Tiles ?? 0;
        return known + tiles <= MostTiles * Pace.MostIn(until - (began > tournament.Start ? began : tournament.Start));
    }

    /// <summary>Restores a score that the server has lost. The player may get into a group with other rivals.</summary>
    public static void Return(Call call, Period tournament, int tiles)
    {
        var (player, store) = (call.Player, call.Store);
        if (store.ScoreOf(tournament.Day, player.id) is not null)
            return;
        store.JoinTournament(tournament.Day, player.id, player.diary.LevelsADay(call.Now), Group.Size, Group.Company(call.World));
        store.AddTiles(tournament.Day, player.id, tiles);
    }

    private sealed record Position(int position);

    /// <summary>The player's position; 0 if they don't take part.</summary>
    private static int PositionOf(Call call, Period tournament, DateTime at) =>
        Standings(call, tournament, at).Find(one => one.Id == call.Player.id).Position;

    private static List<Standing> Standings(Call call, Period tournament, DateTime at) =>
        call.Store.ScoreOf(tournament.Day, call.Player.id) is { } score
            ? Group.Standings(call.World, tournament, (score.Group, score.LevelsADay), at)
            : [];

    private static bool IsPaid(Call call, Period tournament) => call.Store.ScoreOf(tournament.Day, call.Player.id) is { IsPaid: true };

    /// <summary>The finished tournament whose results the player gets next, see <see cref="Store.NextResults"/>.</summary>
    private static Period? Ended(Call call) =>
        call.Store.NextResults(call.Player.id, Calendar.Tournament(call.Now).Day, call.Player.season.awaited) is > 0 and var day
            ? Calendar.Tournament(day)
            : null;

    /// <summary>The finished tournament whose results the player is still waiting for; null if there is none.</summary>
    private static Period? Open(Call call) =>
        Ended(call) is { } ended && (!IsPaid(call, ended) || ended.Day == call.Player.season.awaited) ? ended : null;

    /// <summary>
    /// The player's flowers in this season. While the game is waiting for the results of a tournament, these are the flowers in that tournament's
    /// season, without its reward, as the game adds that itself.
    /// </summary>
    private static int Flowers(Call call)
    {
        var record = call.Player.season;
        if (Open(call) is not { } open)
            return record.FlowersOf(Calendar.Season(call.Now));
        return record.FlowersOf(SeasonOf(open)) - (IsPaid(call, open) ? Prizes.Flowers(PositionOf(call, open, open.End)) : 0);
    }

    private static Season SeasonOf(Period tournament) => Calendar.Season(tournament.Start);

    public static void Rankings(Call call)
    {
        TellSeason(call, Calendar.Season(call.Now));
        call.Tell("flowers", Flowers(call)).Tell("rankings", Rows(call, Calendar.Tournament(call.Now), call.Now));
    }

    private static void TellSeason(Call call, Season season) => call
        .Tell("season", season.Name).Tell("season_start", Date(season.Period.Start)).Tell("season_end", Date(season.Period.End));

    /// <summary>
    /// Sends the results of the finished tournament. The reward is granted once, but the results can be requested again until the next tournament
    /// starts.
    /// </summary>
    public static void Result(Call call)
    {
        if (Ended(call) is not { } ended || Open(call) is null && Calendar.Tournament(call.Now).Holds(call.Now))
            return;
        var (record, season, rows) = (call.Player.season, SeasonOf(ended), Rows(call, ended, ended.End));
        var own = rows.Find(row => row.is_self == 1)!;
        if (!IsPaid(call, ended))
        {
            call.Store.Pay(ended.Day, call.Player.id);
            record.Win(season, own.reward.flowers);
            call.Player.wallet.Give(E_RewardType.coin, own.reward.coins);
            if (own.position == 1)
                Objectives.Count(call, E_ObjectiveType.rank_1st_golden_tile_tournament);
        }
        // The season may have ended after this tournament, with a later one that the player missed.
        var isOver = season.Number != Calendar.Season(call.Now).Number;
        TellSeason(call, season);
        call.Tell("season_finished", isOver ? 1 : 0).Tell("rankings", rows).Tell("reward", own.reward);
        if (isOver)
            call.Tell("season_crown", record.CrownOf(season));
    }

    private sealed record Reward(int coins, int flowers);

    private sealed record Row(string user_id, string username, int avatar, string avatar_url, int flowers, int score, int position,
        int crown_level, Reward reward, int is_self);

    private static List<Row> Rows(Call call, Period tournament, DateTime at) => Standings(call, tournament, at).ConvertAll(one =>
    {
        var face = Face.Of(call.World, one.Id, call.Player);
        var reward = new Reward(Prizes.Coins(one.Position), Prizes.Flowers(one.Position));
        return new Row($"{one.Id}", face.Name, face.Avatar, "", reward.flowers, one.Tiles, one.Position, face.CrownLevel, reward,
            one.Id == call.Player.id ? 1 : 0);
    });

    private static string Date(DateTime time) => time.ToString("yyyy-MM-dd", CultureInfo.InvariantCulture);

    public static void Tell(Call call)
    {
        var (now, open) = (call.Now, Open(call));
        var (season, tournament) = (Calendar.Season(now), Calendar.Tournament(now));
        if (call.Home is not null)
            call.Player.season.awaited = open?.Day ?? 0;
        call.Tell("flowers", Flowers(call)).Tell("golden_tournament", new Block(
            tournament.StartsIn(now), tournament.EndsIn(now), tournament.Length, open is null ? 0 : 1,
            IsPaid(call, tournament) ? 0 : PositionOf(call, tournament, now),
            season.Name, Date(season.Period.Start), Date(season.Period.End), open is { } last && SeasonOf(last).Period.End == last.End ? 1 : 0,
            call.Player.season.thunderPack == tournament.Day ? 0 : 1));
    }

    private sealed record Block(int tournament_starts, int tournament_ends, int event_length, int tournament_has_finished, int position,
        string season, string season_start, string season_end, int season_has_finished, int pack_tournament_thunder_available);
}
