using System.Globalization;
using Morvane.Rules;
using Morvane.Rules.Making;
using Morvane.World.Rankings;
using Morvane.World.Tournaments;
using Morvane.World.ZenEvent;

namespace Morvane.World;

/// <summary>Handles the levels that a player starts and wins.</summary>
internal static class Progress
{
    private const string Normal = "normal", DailyChallenge = "daily_challenge";

    /// <summary>Players are asked to rate each level whose number is a multiple of this.</summary>
    private const int LevelsBetweenQuestions = 20;

    /// <summary>
    /// When players start this level for the first time, they get coins. The game credits them without a request, so the server has to do the same.
    /// </summary>
    private const int WelcomeLevel = 13;

    /// <summary>
    /// Maximum number of golden triples (three matching golden tiles) in a level. A level has one for each thunder that strikes at the start.
    /// </summary>
    public const int GoldInALevel = 3;

    private static readonly DateOnly _firstDay = new(2023, 1, 1);

    public static void Start(Call call)
    {
        var player = call.Player;
        player.goldenLeft = Math.Min(player.goldenLeft + GoldInALevel, 10 * GoldInALevel);
        player.hasPlayed = true;
        if (call["type"] != Normal)
            return;
        var level = call.Int("level");
        if (call.Int("timer_challenge") == Prices.TimeLimit && player.wallet.Pay(Prices.TimeLimit))
            player.timeLimitOn = level;
        if (level == WelcomeLevel && !player.isWelcomed)
        {
            player.isWelcomed = true;
            player.wallet.Give(E_RewardType.coin, CoinsFor.Welcome);
        }
        if (level > 0 && level % LevelsBetweenQuestions == 0)
            call.Tell("ask_level_feedback", 1);
    }

    public static void Complete(Call call)
    {
        call.Player.diary.games++;
        if (call["type"] == Normal)
            CompleteLevel(call);
        else if (call["type"] == DailyChallenge && DateOnly.TryParse(call["date"], CultureInfo.InvariantCulture, out var day))
            CompleteDay(call, day);
    }

    private static void CompleteLevel(Call call)
    {
        var (player, level, next) = (call.Player, call.Int("level"), call.Store.LastWin(call.Player.id) + 1);
        if (level < 1 || level > LevelNumbering.MAX_LEVEL || level > next && !IsAhead(call, level, next))
            return;
        call.Store.Win(player.id, [.. Enumerable.Range(next, Math.Max(level - next, 0)).Select(static before => (before, 1)),
            (level, Math.Clamp(call.Int("stars"), 1, 3))]);
        ZenEvents.Count(call, isNew: level >= next);
        if (level >= next)
        {
            BookWin(call, Boards.Tiles(level), level);
            Objectives.CountLevel(call, level);
            Shop.OfferAfter(call, level);
            for (; next <= level; next++)
                RewardSubchapter(player.wallet, next);
        }
        if (player.timeLimitOn == level && call["timer_challenge_reward_item"] == RewardNames.Item(E_RewardType.coin))
            player.wallet.Give(E_RewardType.coin, Math.Clamp(call.Int("timer_challenge"), 0, CoinsFor.KeptTimeLimit));
        player.timeLimitOn = 0;
    }

    /// <summary>
    /// Whether the player may really have won more levels than the server knows. That happens if the server was restored from a backup from before
    /// the player's first win. Nobody wins more than one level per minute.
    /// </summary>
    private static bool IsAhead(Call call, int level, int next) => next == 1 && level - 1 <= (call.Now - call.Player.diary.began).TotalMinutes;

    private static void RewardSubchapter(Wallet wallet, int level)
    {
        var (chapter, subchapter) = (LevelNumbering.GetChapterOfLevel(level), LevelNumbering.GetSubchapterOfLevel(level));
        if (level == LevelNumbering.GetFinalSubchapterLevel(chapter, subchapter) && LevelTables.RewardOf(chapter, subchapter) is var reward)
            wallet.Give(reward.reward, reward.amount);
    }

    private static void CompleteDay(Call call, DateOnly day)
    {
        if (day < _firstDay || day > call.Today || !call.Store.WinDay(call.Player.id, day))
            return;
        BookWin(call, Boards.Tiles(day), call.Store.LastWin(call.Player.id) + 1);
        Objectives.Count(call, E_ObjectiveType.complete_daily_challenges);
        var diary = call.Player.diary;
        diary.challenges++;
        if (call.Store.DaysWon(call.Player.id, day.Year, day.Month) < DateTime.DaysInMonth(day.Year, day.Month))
            return;
        diary.trophies.Add($"{day.Year}-{day.Month}");
        Objectives.Count(call, E_ObjectiveType.change_full_month_daily_challenges);
    }

    /// <param name="level">The level that was won. For a daily challenge, the player's current regular level.</param>
    private static void BookWin(Call call, int tiles, int level)
    {
        var (wallet, wisdom) = (call.Player.wallet, Winnings.Wisdom(tiles));
        wallet.wisdom += wisdom;
        wallet.piggyBank = Winnings.PiggyBank(wallet.piggyBank, level);
        Objectives.Count(call, E_ObjectiveType.match_tiles, tiles);
        call.Player.rhythm.Win(call.Now);
        // All wins count for the player's own wisdom. But rankings and tournaments ignore wins that come faster than anybody can play.
        var counts = call.World.Settings.AtHome || call.Player.pace.Allows(call.Player.diary.began, call.Now);
        if (counts)
            Leaderboards.Count(call, wisdom);
        else
            call.Player.pace.uncounted += wisdom;
        GoldenTournament.Count(call, counts ? call.Int("golden_tiles_collected") : 0);
        ClubTournament.Count(call);
    }

    public static void GoldenMatch(Call call)
    {
        if (call.Player.goldenLeft == 0)
            return;
        call.Player.goldenLeft--;
        call.Player.wallet.Give(E_RewardType.coin, CoinsFor.GoldenMatch);
        Objectives.Count(call, E_ObjectiveType.match_golden_tiles, 2);
    }

    public static void Rate(Call call)
    {
        if (call.Int("level") is > 0 and var level && level <= call.Store.LastWin(call.Player.id))
            call.Store.Rate(call.Player.id, level, call["rating"] == "1");
    }

    public static void Tell(Call call)
    {
        // Only send the list of won levels if the game's totals differ, as thousands of levels would cost more than the rest of a login. Older
        // versions of the game send no totals, so they always get the list. Never send an empty list, as it would reset a game that is in its first
        // level.
        if (call.Store.CountWins(call.Player.id) is { Levels: > 0 } won && won != (call.Int("levels"), call.Int("stars")))
            call.TellJson("levels", call.Store.WinsAsJson(call.Player.id));
        // If the game has lost some of its won daily challenges, restore them.
        if (call.Home is { } home && call.Store.WonDays(call.Player.id) is var days && days.Count > home.Days.Count)
            call.Tell("daily_challenges", days);
    }
}
