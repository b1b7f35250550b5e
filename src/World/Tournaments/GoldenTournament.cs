using System.Globalization;
using Morvane.Rules;
using Morvane.World.People;
using Morvane.World.Rankings;
using Morvane.World.Storage;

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
        var tournament = EventCalendar.GetTournament(now - GracePeriod);
        var entry = FindEntry(context, tournament);
        // If the server's clock was ahead for a while, the reward may already have been paid before the tournament ends.
        var isRewardPaid = entry?.IsRewardPaid == true;
        if (now < tournament.Start || isRewardPaid)
            return;
        // Ignore tiles that were won before the tournament started, but are only reported now.
        var wereWonInTournament = tileCount is 3 or 6 or MaxTilesPerLevel && context.ActionTime >= tournament.Start;
        if (wereWonInTournament && IsTileCountPlausible(context, tournament, tileCount + (entry?.TileCount ?? 0)))
        {
            if (entry is null)
                JoinTournament(context, tournament, player.rhythm.GetLevelsPerDay());
            context.Database.Tournaments.AddTiles(tournament.StartDayNumber, player.id, tileCount);
            Objectives.AddProgress(context, E_ObjectiveType.play_golden_tile_tournament);
        }
        // If the player has only just joined the tournament, their entry isn't loaded yet.
        entry ??= FindEntry(context, tournament);
        if (entry is not null)
            context.Add("golden_tournament", new PositionUpdate(GetPosition(context, tournament, entry, now)));
    }

    private sealed record PositionUpdate(int position);

    private static void JoinTournament(RequestContext context, Period tournament, double levelsPerDay) =>
        context.Database.Tournaments.Join(tournament.StartDayNumber, context.Player.id, levelsPerDay,
            TournamentGroup.MaxSize, TournamentGroup.GetMinGroupSizeForPaceMatching(context.World));

    /// <summary>
    /// Whether a fast player could have won this many tiles since the start of the tournament, or since their first session if that was later.
    /// Without this check, cheaters would take the positions of honest players.
    /// </summary>
    private static bool IsTileCountPlausible(RequestContext context, Period tournament, int totalTileCount)
    {
        if (context.World.Settings.IsBuiltInServer)
            return true;
        var firstSessionTime = context.Player.diary.began;
        var from = firstSessionTime > tournament.Start ? firstSessionTime : tournament.Start;
        var until = context.Now < tournament.End ? context.Now : tournament.End;
        return totalTileCount <= MaxTilesPerLevel * WinLimit.GetMaxWins(until - from);
    }

    /// <summary>Restores a score that the server has lost. The player may end up in a different group.</summary>
    public static void RestoreScore(RequestContext context, Period tournament, int tileCount)
    {
        var player = context.Player;
        if (FindEntry(context, tournament) is not null)
            return;
        JoinTournament(context, tournament, player.diary.GetLevelsPerDay(context.Now));
        context.Database.Tournaments.AddTiles(tournament.StartDayNumber, player.id, tileCount);
    }

    /// <returns>Null if the player doesn't take part in the tournament.</returns>
    private static TournamentEntry? FindEntry(RequestContext context, Period tournament) =>
        context.Database.Tournaments.FindEntry(tournament.StartDayNumber, context.Player.id);

    /// <summary>The player's position in their group.</summary>
    private static int GetPosition(RequestContext context, Period tournament, TournamentEntry entry, DateTime at) =>
        TournamentGroup.GetStandings(context.World, tournament, entry, at).Find(one => one.Id == context.Player.id).Position;

    /// <summary>A finished tournament in which the player took part.</summary>
    /// <param name="Entry">The player's participation.</param>
    /// <param name="AreResultsPending">
    /// Whether the game is still waiting for the results. On the built-in server, the reward may already be paid, see
    /// <see cref="SeasonRecord.awaited"/>.
    /// </param>
    private sealed record FinishedTournament(Period Period, TournamentEntry Entry, bool AreResultsPending);

    /// <summary>
    /// The finished tournament whose results the player gets next; null if there is none. See <see cref="TournamentTables.GetDayForNextResults"/>.
    /// </summary>
    private static FinishedTournament? FindFinishedTournament(RequestContext context)
    {
        var player = context.Player;
        var currentDay = EventCalendar.GetTournament(context.Now).StartDayNumber;
        var finishedDay = context.Database.Tournaments.GetDayForNextResults(player.id, currentDay, player.season.awaited);
        if (finishedDay == 0)
            return null;
        var entry = context.Database.Tournaments.FindEntry(finishedDay, player.id)!;
        var isAwaited = finishedDay == player.season.awaited;
        return new(EventCalendar.GetTournament(finishedDay), entry, AreResultsPending: isAwaited || !entry.IsRewardPaid);
    }

    /// <summary>
    /// Number of flowers that the player has won in the current season. While the results of a tournament are pending, returns the number for that
    /// tournament's season instead, without the flowers from the tournament itself: the game adds them when it receives the results.
    /// </summary>
    private static int GetFlowerCount(RequestContext context, FinishedTournament? finished)
    {
        var record = context.Player.season;
        if (finished is not { AreResultsPending: true })
            return record.GetFlowerCount(EventCalendar.GetSeason(context.Now));
        var flowerCount = record.GetFlowerCount(GetSeason(finished.Period));
        if (!finished.Entry.IsRewardPaid)
            return flowerCount;
        var finalPosition = GetPosition(context, finished.Period, finished.Entry, finished.Period.End);
        return flowerCount - TournamentRewards.GetFlowerCount(finalPosition);
    }

    private static Season GetSeason(Period tournament) => EventCalendar.GetSeason(tournament.Start);

    /// <summary>Responds with the current season and the standings of the player's group. There are none if the player doesn't take part.</summary>
    public static void RespondWithRankings(RequestContext context)
    {
        var tournament = EventCalendar.GetTournament(context.Now);
        var entry = FindEntry(context, tournament);
        AddSeasonToResponse(context, EventCalendar.GetSeason(context.Now));
        context.Add("flowers", GetFlowerCount(context, FindFinishedTournament(context)))
            .Add("rankings", entry is null ? [] : CreateRows(context, tournament, entry, context.Now));
    }

    private static void AddSeasonToResponse(RequestContext context, Season season) => context
        .Add("season", season.Name).Add("season_start", FormatDate(season.Period.Start)).Add("season_end", FormatDate(season.Period.End));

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

        var rows = CreateRows(context, finished.Period, finished.Entry, finished.Period.End);
        var ownRow = rows.Find(row => row.is_self == 1)!;
        if (!finished.Entry.IsRewardPaid)
            PayReward(context, finished.Period, ownRow.position);

        var season = GetSeason(finished.Period);
        // The season may be over even if this wasn't its last tournament, as the player may have skipped later ones.
        var isSeasonOver = season.SequenceNumber != EventCalendar.GetSeason(context.Now).SequenceNumber;
        AddSeasonToResponse(context, season);
        context.Add("season_finished", isSeasonOver ? 1 : 0).Add("rankings", rows).Add("reward", ownRow.reward);
        if (isSeasonOver)
            context.Add("season_crown", context.Player.season.GetCrownName(season));
    }

    private static void PayReward(RequestContext context, Period tournament, int finalPosition)
    {
        var player = context.Player;
        context.Database.Tournaments.MarkRewardPaid(tournament.StartDayNumber, player.id);
        player.season.AddFlowers(GetSeason(tournament), TournamentRewards.GetFlowerCount(finalPosition));
        player.wallet.ChangeBalance(E_RewardType.coin, TournamentRewards.GetCoins(finalPosition));
        if (finalPosition == 1)
            Objectives.AddProgress(context, E_ObjectiveType.rank_1st_golden_tile_tournament);
    }

    private sealed record Reward(int coins, int flowers);

    /// <param name="flowers">Number of flowers that the player gets for this position.</param>
    /// <param name="score">Number of golden tiles that the player has won in the tournament.</param>
    private sealed record RankingRow(string user_id, string username, int avatar, string avatar_url, int flowers, int score, int position,
        int crown_level, Reward reward, int is_self);

    private static List<RankingRow> CreateRows(RequestContext context, Period tournament, TournamentEntry entry, DateTime at) =>
        TournamentGroup.GetStandings(context.World, tournament, entry, at).ConvertAll(one =>
        {
            var profile = PublicProfile.Create(context.World, one.Id, context.Player);
            var reward = new Reward(TournamentRewards.GetCoins(one.Position), TournamentRewards.GetFlowerCount(one.Position));
            return new RankingRow($"{one.Id}", profile.Name, profile.Avatar, avatar_url: "", reward.flowers, one.TileCount, one.Position,
                profile.CrownLevel, reward, is_self: one.Id == context.Player.id ? 1 : 0);
        });

    private static string FormatDate(DateTime time) => time.ToString("yyyy-MM-dd", CultureInfo.InvariantCulture);

    public static void AddToResponse(RequestContext context)
    {
        var now = context.Now;
        var record = context.Player.season;
        var season = EventCalendar.GetSeason(now);
        var tournament = EventCalendar.GetTournament(now);
        var entry = FindEntry(context, tournament);
        var finished = FindFinishedTournament(context);
        var pendingTournament = finished is { AreResultsPending: true } ? finished.Period : (Period?)null;
        var wasLastOfSeason = pendingTournament is { } pending && GetSeason(pending).Period.End == pending.End;
        if (context.SaveData is not null)
            record.awaited = pendingTournament?.StartDayNumber ?? 0;
        context.Add("flowers", GetFlowerCount(context, finished)).Add("golden_tournament", new TournamentStatus(
            tournament_starts: tournament.GetSecondsUntilStart(now),
            tournament_ends: tournament.GetSecondsUntilEnd(now),
            event_length: tournament.LengthInSeconds,
            tournament_has_finished: pendingTournament is null ? 0 : 1,
            position: entry is null or { IsRewardPaid: true } ? 0 : GetPosition(context, tournament, entry, now),
            season.Name,
            season_start: FormatDate(season.Period.Start),
            season_end: FormatDate(season.Period.End),
            season_has_finished: wasLastOfSeason ? 1 : 0,
            pack_tournament_thunder_available: record.thunderPack == tournament.StartDayNumber ? 0 : 1));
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
