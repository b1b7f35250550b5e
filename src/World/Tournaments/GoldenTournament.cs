using System.Globalization;
using Morvane.Rules;
using Morvane.World.People;
using Morvane.World.Rankings;

namespace Morvane.World.Tournaments;

/// <summary>The tournament in which up to a hundred players compete for the most golden tiles.</summary>
internal static class GoldenTournament
{
    /// <summary>Maximum number of golden tiles in a level.</summary>
    private const int MaxTilesPerLevel = 9;

    /// <summary>Extra time after the end of a tournament, for games that couldn't report a win immediately.</summary>
    public static readonly TimeSpan GracePeriod = TimeSpan.FromMinutes(10);

    /// <summary>Adds the golden tiles of a won level to the player's score. The player joins the tournament with their first golden tiles.</summary>
    /// <param name="context">Context of the request. The player's position is added to the response.</param>
    /// <param name="tileCount">Number reported by the game. Ignored unless it is 3, 6 or 9.</param>
    public static void AddTiles(RequestContext context, int tileCount)
    {
        var now = context.Now;
        var player = context.Player;
        var database = context.Database;
        var tournament = EventCalendar.GetTournament(now - GracePeriod);
        var score = database.FindTournamentEntry(tournament.StartDayNumber, player.id);
        // If the server's clock was ahead for a while, the reward may already have been paid before the tournament ends.
        if (now < tournament.Start || score is { IsRewardPaid: true })
            return;
        // Ignore tiles that were won before the tournament started, but are only reported now.
        if (tileCount is 3 or 6 or MaxTilesPerLevel && context.ActionTime >= tournament.Start && IsTileCountPlausible(context, tournament, tileCount))
        {
            if (score is null)
                database.JoinTournament(tournament.StartDayNumber, player.id, player.rhythm.GetLevelsPerDay(now),
                    TournamentGroup.MaxSize, TournamentGroup.GetMinGroupSizeForPaceMatching(context.World));
            database.AddTiles(tournament.StartDayNumber, player.id, tileCount);
            Objectives.AddProgress(context, E_ObjectiveType.play_golden_tile_tournament);
        }
        if (GetPositionInGroup(context, tournament, now) is > 0 and var position)
            context.Add("golden_tournament", new PositionUpdate(position));
    }

    /// <summary>
    /// Whether a fast player could have won this many tiles since the start of the tournament, or since their first session if that was later.
    /// Without this check, cheaters would take the positions of honest players.
    /// </summary>
    /// <param name="tileCount">Golden tiles of the reported level.</param>
    private static bool IsTileCountPlausible(RequestContext context, Period tournament, int tileCount)
    {
        if (context.World.Settings.IsBuiltInServer)
            return true;
        var began = context.Player.diary.began;
        var until = context.Now < tournament.End ? context.Now : tournament.End;
        var countedTiles = context.Database.FindTournamentEntry(tournament.StartDayNumber, context.Player.id)?.TileCount ?? 0;
        return countedTiles + tileCount <= MaxTilesPerLevel * WinLimit.GetMaxWins(until - (began > tournament.Start ? began : tournament.Start));
    }

    /// <summary>Restores a score that the server has lost. The player may end up in a different group.</summary>
    public static void RestoreScore(RequestContext context, Period tournament, int tileCount)
    {
        var player = context.Player;
        var database = context.Database;
        if (database.FindTournamentEntry(tournament.StartDayNumber, player.id) is not null)
            return;
        database.JoinTournament(tournament.StartDayNumber, player.id, player.diary.GetLevelsPerDay(context.Now),
            TournamentGroup.MaxSize, TournamentGroup.GetMinGroupSizeForPaceMatching(context.World));
        database.AddTiles(tournament.StartDayNumber, player.id, tileCount);
    }

    private sealed record PositionUpdate(int position);

    /// <summary>The player's position; 0 if they don't take part.</summary>
    private static int GetPositionInGroup(RequestContext context, Period tournament, DateTime at) =>
        GetStandings(context, tournament, at).Find(one => one.Id == context.Player.id).Position;

    private static List<Standing> GetStandings(RequestContext context, Period tournament, DateTime at) =>
        context.Database.FindTournamentEntry(tournament.StartDayNumber, context.Player.id) is { } score
            ? TournamentGroup.GetStandings(context.World, tournament, (score.GroupNumber, score.LevelsPerDay), at)
            : [];

    private static bool IsRewardPaid(RequestContext context, Period tournament) =>
        context.Database.FindTournamentEntry(tournament.StartDayNumber, context.Player.id) is { IsRewardPaid: true };

    /// <summary>
    /// The finished tournament whose results the player gets next; null if there is none. See <see cref="Database.GetTournamentDayForNextResults"/>.
    /// </summary>
    private static Period? FindFinishedTournament(RequestContext context) =>
        context.Database.GetTournamentDayForNextResults(context.Player.id, EventCalendar.GetTournament(context.Now).StartDayNumber,
            context.Player.season.awaited) is > 0 and var day
            ? EventCalendar.GetTournament(day)
            : null;

    /// <summary>The finished tournament whose results the player is still waiting for; null if there is none.</summary>
    private static Period? FindTournamentWithPendingResults(RequestContext context) =>
        FindFinishedTournament(context) is { } finished
            && (!IsRewardPaid(context, finished) || finished.StartDayNumber == context.Player.season.awaited) ? finished : null;

    /// <summary>
    /// Number of flowers that the player has won in the current season. While the results of a tournament are pending, returns the number for that
    /// tournament's season instead, without the flowers from the tournament itself: the game adds them when it receives the results.
    /// </summary>
    private static int GetFlowerCount(RequestContext context)
    {
        var record = context.Player.season;
        if (FindTournamentWithPendingResults(context) is not { } pendingTournament)
            return record.GetFlowerCount(EventCalendar.GetSeason(context.Now));
        var flowerCount = record.GetFlowerCount(GetSeason(pendingTournament));
        return IsRewardPaid(context, pendingTournament)
            ? flowerCount - TournamentRewards.GetFlowerCount(GetPositionInGroup(context, pendingTournament, pendingTournament.End)) : flowerCount;
    }

    private static Season GetSeason(Period tournament) => EventCalendar.GetSeason(tournament.Start);

    /// <summary>Responds with the current season and the standings of the player's group.</summary>
    public static void RespondWithRankings(RequestContext context)
    {
        AddSeasonToResponse(context, EventCalendar.GetSeason(context.Now));
        context.Add("flowers", GetFlowerCount(context)).Add("rankings", CreateRows(context, EventCalendar.GetTournament(context.Now), context.Now));
    }

    private static void AddSeasonToResponse(RequestContext context, Season season) => context
        .Add("season", season.Name).Add("season_start", FormatDate(season.Period.Start)).Add("season_end", FormatDate(season.Period.End));

    /// <summary>
    /// Responds with the results of the finished tournament. The reward is only granted once, but the game can request the results again until the
    /// next tournament starts.
    /// </summary>
    public static void RespondWithResults(RequestContext context)
    {
        if (FindFinishedTournament(context) is not { } finished
            || FindTournamentWithPendingResults(context) is null && EventCalendar.GetTournament(context.Now).Contains(context.Now))
            return;
        var record = context.Player.season;
        var season = GetSeason(finished);
        var rows = CreateRows(context, finished, finished.End);
        var own = rows.Find(row => row.is_self == 1)!;
        if (!IsRewardPaid(context, finished))
        {
            context.Database.MarkRewardPaid(finished.StartDayNumber, context.Player.id);
            record.AddFlowers(season, own.reward.flowers);
            context.Player.wallet.ChangeBalance(E_RewardType.coin, own.reward.coins);
            if (own.position == 1)
                Objectives.AddProgress(context, E_ObjectiveType.rank_1st_golden_tile_tournament);
        }
        // The season may be over even if this wasn't its last tournament, as the player may have skipped later ones.
        var isOver = season.SequenceNumber != EventCalendar.GetSeason(context.Now).SequenceNumber;
        AddSeasonToResponse(context, season);
        context.Add("season_finished", isOver ? 1 : 0).Add("rankings", rows).Add("reward", own.reward);
        if (isOver)
            context.Add("season_crown", record.GetCrownName(season));
    }

    private sealed record Reward(int coins, int flowers);

    /// <param name="flowers">Number of flowers that the player gets for this position.</param>
    /// <param name="score">Number of golden tiles that the player has won in the tournament.</param>
    private sealed record RankingRow(string user_id, string username, int avatar, string avatar_url, int flowers, int score, int position,
        int crown_level, Reward reward, int is_self);

    private static List<RankingRow> CreateRows(RequestContext context, Period tournament, DateTime at) =>
        GetStandings(context, tournament, at).ConvertAll(one =>
        {
            var profile = PublicProfile.Create(context.World, one.Id, context.Player);
            var reward = new Reward(TournamentRewards.GetCoins(one.Position), TournamentRewards.GetFlowerCount(one.Position));
            return new RankingRow($"{one.Id}", profile.Name, profile.Avatar, "", reward.flowers, one.TileCount, one.Position, profile.CrownLevel, reward,
                one.Id == context.Player.id ? 1 : 0);
        });

    private static string FormatDate(DateTime time) => time.ToString("yyyy-MM-dd", CultureInfo.InvariantCulture);

    public static void AddToResponse(RequestContext context)
    {
        var now = context.Now;
        var pendingTournament = FindTournamentWithPendingResults(context);
        var season = EventCalendar.GetSeason(now);
        var tournament = EventCalendar.GetTournament(now);
        if (context.SaveData is not null)
            context.Player.season.awaited = pendingTournament?.StartDayNumber ?? 0;
        context.Add("flowers", GetFlowerCount(context)).Add("golden_tournament", new TournamentStatus(
            tournament.GetSecondsUntilStart(now), tournament.GetSecondsUntilEnd(now), tournament.LengthInSeconds, pendingTournament is null ? 0 : 1,
            IsRewardPaid(context, tournament) ? 0 : GetPositionInGroup(context, tournament, now),
            season.Name, FormatDate(season.Period.Start), FormatDate(season.Period.End),
            pendingTournament is { } last && GetSeason(last).Period.End == last.End ? 1 : 0,
            context.Player.season.thunderPack == tournament.StartDayNumber ? 0 : 1));
    }

    /// <param name="tournament_starts">Seconds until the current or next tournament starts; 0 if it has started.</param>
    /// <param name="tournament_ends">Seconds until the tournament ends; 0 if it hasn't started.</param>
    /// <param name="event_length">Duration of the tournament in seconds.</param>
    /// <param name="tournament_has_finished">1 if the game hasn't received the results of an earlier tournament yet, otherwise 0.</param>
    /// <param name="position">The player's current position; 0 if they don't take part.</param>
    /// <param name="season_has_finished">1 if that earlier tournament was the last one of its season, otherwise 0.</param>
    /// <param name="pack_tournament_thunder_available">
    /// 1 if the player can still buy the special pack of thunder boosters for this tournament, otherwise 0.
    /// </param>
    private sealed record TournamentStatus(int tournament_starts, int tournament_ends, int event_length, int tournament_has_finished, int position,
        string season, string season_start, string season_end, int season_has_finished, int pack_tournament_thunder_available);
}
