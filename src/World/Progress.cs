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
        var nextLevel = context.Database.Progress.GetHighestWonLevel(player.id) + 1;
        var isPossible = level <= nextLevel || CanHaveUnrecordedWins(context, level, nextLevel);
        if (level < 1 || level > LevelNumbering.MAX_LEVEL || !isPossible)
            return;
        var isFirstWin = level >= nextLevel;
        // Levels between the last recorded win and this one must have been won, too. Their stars are unknown.
        for (var unrecordedLevel = nextLevel; unrecordedLevel < level; unrecordedLevel++)
            context.Database.Progress.AddWonLevel(player.id, unrecordedLevel, stars: 1);
        context.Database.Progress.AddWonLevel(player.id, level, Math.Clamp(context.GetInt("stars"), 1, 3));
        ZenEvents.RecordWin(context, isFirstWin);
        if (isFirstWin)
        {
            RecordWin(context, TileCounter.GetTileCount(level), level);
            Objectives.CountWonLevel(context, level);
            Shop.StartOfferAfterLevel(context, level);
            for (var newLevel = nextLevel; newLevel <= level; newLevel++)
                CreditSubchapterReward(player.wallet, newLevel);
        }
        CreditTimeLimitReward(context, level);
    }

    /// <summary>
    /// Whether the player may have won levels of which the server has no record. That happens if the server was restored from a backup that is older
    /// than the player's first win. Returns false if the player would have won more than one level per minute, as nobody is that fast.
    /// </summary>
    private static bool CanHaveUnrecordedWins(RequestContext context, int level, int nextLevel) =>
        nextLevel == 1 && level - 1 <= (context.Now - context.Player.diary.began).TotalMinutes;

    /// <summary>Credits the reward for the last level of a subchapter.</summary>
    private static void CreditSubchapterReward(Wallet wallet, int level)
    {
        var chapter = LevelNumbering.GetChapterOfLevel(level);
        var subchapter = LevelNumbering.GetSubchapterOfLevel(level);
        if (level != LevelNumbering.GetFinalSubchapterLevel(chapter, subchapter))
            return;
        var reward = LevelTables.GetSubchapterReward(chapter, subchapter);
        wallet.ChangeBalance(reward.reward, reward.amount);
    }

    /// <summary>Credits the reward for winning a level within a time limit, if the player has bought this challenge. It is then over.</summary>
    private static void CreditTimeLimitReward(RequestContext context, int level)
    {
        var player = context.Player;
        // Players can replay earlier levels, and then continue the one with the time limit.
        if (player.timeLimitOn != level)
            return;
        var hasWonCoins = context["timer_challenge_reward_item"] == RewardNames.GetNameInRequests(E_RewardType.coin);
        if (hasWonCoins)
            player.wallet.ChangeBalance(E_RewardType.coin, Math.Clamp(context.GetInt("timer_challenge"), 0, CoinRewards.WinWithinTimeLimit));
        player.timeLimitOn = 0;
    }

    private static void CompleteDailyChallenge(RequestContext context, DateOnly day)
    {
        var database = context.Database;
        var player = context.Player;
        if (day < _firstDailyChallengeDate || day > context.ActionDate || !database.Progress.TryAddWonDailyChallenge(player.id, day))
            return;
        var currentLevel = database.Progress.GetHighestWonLevel(player.id) + 1;
        RecordWin(context, TileCounter.GetDailyChallengeTileCount(day), currentLevel);
        Objectives.AddProgress(context, E_ObjectiveType.complete_daily_challenges);
        player.diary.challenges++;
        var isMonthComplete = database.Progress.CountWonDailyChallenges(player.id, day.Year, day.Month) >= DateTime.DaysInMonth(day.Year, day.Month);
        if (isMonthComplete)
        {
            player.diary.trophies.Add($"{day.Year}-{day.Month}");
            Objectives.AddProgress(context, E_ObjectiveType.change_full_month_daily_challenges);
        }
    }

    /// <summary>Credits the rewards for the first win of a level or daily challenge, and counts the win in rankings and tournaments.</summary>
    /// <param name="level">The level that was won. For a daily challenge, the player's current regular level.</param>
    private static void RecordWin(RequestContext context, int tileCount, int level)
    {
        var player = context.Player;
        var wisdom = WinRewards.Wisdom(tileCount);
        player.wallet.wisdom += wisdom;
        player.wallet.piggyBank = WinRewards.PiggyBank(player.wallet.piggyBank, level);
        Objectives.AddProgress(context, E_ObjectiveType.match_tiles, tileCount);
        player.rhythm.RecordWin(context.ActionTime, context.Now);
        // All wins count for the player's own wisdom. But rankings and tournaments ignore wins above a limit that no honest player reaches.
        var isCounted = context.World.Settings.IsBuiltInServer || player.pace.TryCountWin(player.diary.began, context.Now);
        if (isCounted)
            Leaderboards.AddWisdom(context, wisdom);
        else
            player.pace.uncounted += wisdom;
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
        var level = context.GetInt("level");
        var isWon = level > 0 && level <= context.Database.Progress.GetHighestWonLevel(context.Player.id);
        if (isWon)
            context.Database.Progress.SaveLevelFeedback(context.Player.id, level, isLiked: context["rating"] == "1");
    }

    public static void AddToResponse(RequestContext context)
    {
        var playerId = context.Player.id;
        // Only send the list of won levels if the game's totals differ, as a list of thousands would take more time than the rest of a login. Older
        // versions of the game send no totals, so they always get the list. Never send an empty list, as it would reset a game that is in its first
        // level.
        var totals = context.Database.Progress.GetWinTotals(playerId);
        var totalsInGame = (context.GetInt("levels"), context.GetInt("stars"));
        if (totals.Levels > 0 && totals != totalsInGame)
            context.AddJson("levels", context.Database.Progress.GetWonLevelsJson(playerId));

        if (context.SaveData is null)
            return;
        // If the game's list of won daily challenges is incomplete, send the whole list.
        var wonChallenges = context.Database.Progress.GetWonDailyChallenges(playerId);
        if (wonChallenges.Count > context.SaveData.WonDailyChallenges.Count)
            context.Add("daily_challenges", wonChallenges);
    }
}
