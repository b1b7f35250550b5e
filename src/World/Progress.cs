using System.Globalization;
using Morvane.Rules;
using Morvane.Rules.Making;
using Morvane.World.Rankings;
using Morvane.World.Tournaments;
using Morvane.World.ZenEvent;

namespace Morvane.World;

/// <summary>The levels that a player starts and wins.</summary>
internal static class Progress
{
    private const string Normal = "normal", DailyChallenge = "daily_challenge";

    /// <summary>At each of these levels players are asked how they liked it.</summary>
    private const int LevelsBetweenQuestions = 20;

    /// <summary>The level at whose first start every player gets a gift that no request tells.</summary>
    private const int WelcomeLevel = 13;

    /// <summary>Thunders strike three times before a level, so there are no more golden triples in it.</summary>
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
    /// The world was lost, and this is an older copy, from before his first win. His game has kept all, and goes on with it: a list without levels
    /// would have told it nothing. It can't be more than somebody wins who does nothing else.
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

    /// <param name="level">The one at which the player stood.</param>
    private static void BookWin(Call call, int tiles, int level)
    {
        var (wallet, wisdom) = (call.Player.wallet, Winnings.Wisdom(tiles));
        wallet.wisdom += wisdom;
        wallet.piggyBank = Winnings.PiggyBank(wallet.piggyBank, level);
        Objectives.Count(call, E_ObjectiveType.match_tiles, tiles);
        call.Player.rhythm.Win(call.Now);
        // All wins are the player's. To compare him with others, only as many count as somebody could have won since he was last here.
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
        // Games say what they have, and mostly that is all: thousands of levels would cost more than the rest of a login. Older ones don't say.
        // An empty list would reset a game that is in its first level.
        if (call.Store.CountWins(call.Player.id) is { Levels: > 0 } won && won != (call.Int("levels"), call.Int("stars")))
            call.TellJson("levels", call.Store.WinsAsJson(call.Player.id));
        // A game whose own list was lost gets it back.
        if (call.Home is { } home && call.Store.WonDays(call.Player.id) is var days && days.Count > home.Days.Count)
            call.Tell("daily_challenges", days);
    }
}
