using System.Globalization;
using Morvane.Rules;
using Morvane.Rules.Making;
using Morvane.World.Rankings;
using Morvane.World.Tournaments;
using Morvane.World.ZenEvent;

namespace Morvane.World;

/// <summary>Processes the game's reports of started and won levels.</summary>
internal static class Progress
{
    private const string RegularLevelType = "normal", DailyChallenge = "daily_challenge";

    /// <summary>Players are asked to rate each level whose number is a multiple of this.</summary>
    private const int LevelsBetweenRatingRequests = 20;

    /// <summary>
    /// When players start this level for the first time, they get coins. The game credits the coins without a request, so the server has to do the
    /// same.
    /// </summary>
    private const int WelcomeCoinsLevel = 13;

    /// <summary>
    /// Maximum number of golden triples (three matching golden tiles) in a level. There is one for each thunder booster that is used at the start of
    /// the level.
    /// </summary>
    public const int MaxGoldenTriplesPerLevel = 3;

    private static readonly DateOnly _firstDailyChallengeDate = new(2023, 1, 1);

    public static void StartLevel(RequestContext context)
    {
        var player = context.Player;
        player.goldenLeft = Math.Min(player.goldenLeft + MaxGoldenTriplesPerLevel, 10 * MaxGoldenTriplesPerLevel);
        player.hasPlayed = true;
        if (context["type"] != RegularLevelType)
            return;
        var level = context.GetInt("level");
        if (context.GetInt("timer_challenge") == Prices.TimeLimit && player.wallet.TryPayCoins(Prices.TimeLimit))
            player.timeLimitOn = level;
        if (level == WelcomeCoinsLevel && !player.isWelcomed)
        {
            player.isWelcomed = true;
            player.wallet.ChangeBalance(E_RewardType.coin, CoinRewards.WelcomeBonus);
        }
        if (level > 0 && level % LevelsBetweenRatingRequests == 0)
            context.Add("ask_level_feedback", 1);
    }

    public static void HandleWin(RequestContext context)
    {
        context.Player.diary.games++;
        if (context["type"] == RegularLevelType)
            CompleteLevel(context);
        else if (context["type"] == DailyChallenge && DateOnly.TryParse(context["date"], CultureInfo.InvariantCulture, out var day))
            CompleteDailyChallenge(context, day);
    }

    private static void CompleteLevel(RequestContext context)
    {
        var player = context.Player;
        var level = context.GetInt("level");
        var nextLevel = context.Database.GetHighestWonLevel(context.Player.id) + 1;
        if (level < 1 || level > LevelNumbering.MAX_LEVEL || level > nextLevel && !CanHaveUnrecordedWins(context, level, nextLevel))
            return;
        context.Database.AddWonLevels(player.id, [.. Enumerable.Range(nextLevel, Math.Max(level - nextLevel, 0)).Select(static before => (before, 1)),
            (level, Math.Clamp(context.GetInt("stars"), 1, 3))]);
        ZenEvents.RecordWin(context, isFirstWin: level >= nextLevel);
        if (level >= nextLevel)
        {
            RecordWin(context, TileCounter.GetTileCount(level), level);
            Objectives.CountWonLevel(context, level);
            Shop.StartOfferAfterLevel(context, level);
            for (; nextLevel <= level; nextLevel++)
                CreditSubchapterReward(player.wallet, nextLevel);
        }
        if (player.timeLimitOn == level && context["timer_challenge_reward_item"] == RewardNames.GetNameInRequests(E_RewardType.coin))
            player.wallet.ChangeBalance(E_RewardType.coin, Math.Clamp(context.GetInt("timer_challenge"), 0, CoinRewards.WinWithinTimeLimit));
        player.timeLimitOn = 0;
    }

    /// <summary>
    /// Whether the player may have won levels of which the server has no record. That happens if the server was restored from a backup that is older
    /// than the player's first win. Returns false if the player would have won more than one level per minute, as nobody is that fast.
    /// </summary>
    private static bool CanHaveUnrecordedWins(RequestContext context, int level, int nextLevel) =>
        nextLevel == 1 && level - 1 <= (context.Now - context.Player.diary.began).TotalMinutes;

    private static void CreditSubchapterReward(Wallet wallet, int level)
    {
        var chapter = LevelNumbering.GetChapterOfLevel(level);
        var subchapter = LevelNumbering.GetSubchapterOfLevel(level);
        if (level == LevelNumbering.GetFinalSubchapterLevel(chapter, subchapter) && LevelTables.GetSubchapterReward(chapter, subchapter) is var reward)
            wallet.ChangeBalance(reward.reward, reward.amount);
    }

    private static void CompleteDailyChallenge(RequestContext context, DateOnly day)
    {
        if (day < _firstDailyChallengeDate || day > context.ActionDate || !context.Database.TryAddWonDailyChallenge(context.Player.id, day))
            return;
        RecordWin(context, TileCounter.GetDailyChallengeTileCount(day), context.Database.GetHighestWonLevel(context.Player.id) + 1);
        Objectives.AddProgress(context, E_ObjectiveType.complete_daily_challenges);
        var diary = context.Player.diary;
        diary.challenges++;
        if (context.Database.CountWonDailyChallenges(context.Player.id, day.Year, day.Month) < DateTime.DaysInMonth(day.Year, day.Month))
            return;
        diary.trophies.Add($"{day.Year}-{day.Month}");
        Objectives.AddProgress(context, E_ObjectiveType.change_full_month_daily_challenges);
    }

    /// <param name="level">The level that was won. For a daily challenge, the player's current regular level.</param>
    private static void RecordWin(RequestContext context, int tileCount, int level)
    {
        var wallet = context.Player.wallet;
        var wisdom = WinRewards.Wisdom(tileCount);
        wallet.wisdom += wisdom;
        wallet.piggyBank = WinRewards.PiggyBank(wallet.piggyBank, level);
        Objectives.AddProgress(context, E_ObjectiveType.match_tiles, tileCount);
        context.Player.rhythm.RecordWin(context.Now);
        // All wins count for the player's own wisdom. But rankings and tournaments ignore wins above a limit that no honest player reaches.
        var isCounted = context.World.Settings.IsBuiltInServer || context.Player.pace.TryCountWin(context.Player.diary.began, context.Now);
        if (isCounted)
            Leaderboards.AddWisdom(context, wisdom);
        else
            context.Player.pace.uncounted += wisdom;
        GoldenTournament.AddTiles(context, isCounted ? context.GetInt("golden_tiles_collected") : 0);
        ClubTournament.CreditTilesToClub(context);
    }

    public static void CreditGoldenMatch(RequestContext context)
    {
        if (context.Player.goldenLeft == 0)
            return;
        context.Player.goldenLeft--;
        context.Player.wallet.ChangeBalance(E_RewardType.coin, CoinRewards.GoldenMatch);
        Objectives.AddProgress(context, E_ObjectiveType.match_golden_tiles, 2);
    }

    public static void SaveLevelFeedback(RequestContext context)
    {
        if (context.GetInt("level") is > 0 and var level && level <= context.Database.GetHighestWonLevel(context.Player.id))
            context.Database.SaveLevelFeedback(context.Player.id, level, context["rating"] == "1");
    }

    public static void AddToResponse(RequestContext context)
    {
        // Only send the list of won levels if the game's totals differ, as a list of thousands would take more time than the rest of a login. Older
        // versions of the game send no totals, so they always get the list. Never send an empty list, as it would reset a game that is in its first
        // level.
        if (context.Database.GetWinTotals(context.Player.id) is { Levels: > 0 } won && won != (context.GetInt("levels"), context.GetInt("stars")))
            context.AddJson("levels", context.Database.GetWonLevelsJson(context.Player.id));
        // If the game's list of won daily challenges is incomplete, send the whole list.
        if (context.SaveData is { } home && context.Database.GetWonDailyChallenges(context.Player.id) is var days && days.Count > home.WonDailyChallenges.Count)
            context.Add("daily_challenges", days);
    }
}
