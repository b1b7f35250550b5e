using Morvane.Rules;
using Morvane.Rules.Making;
using Morvane.World.Rankings;
using Morvane.World.Tournaments;
using Morvane.World.ZenEvent;

namespace Morvane.World;

/// <summary>The levels that a player starts and wins.</summary>
internal static class Progress
{
    /// <summary>Half of the players that reach them are asked how they liked such levels.</summary>
    private const int LevelsBetweenQuestions = 20;

    /// <summary>The level at whose first start every player gets a gift that no request tells.</summary>
    private const int WelcomeLevel = 13, WelcomeCoins = 720;

    public static void Start(Call call)
    {
        if (call["type"] != "normal")
            return;
        var (player, level) = (call.Player, call.Int("level"));
        player.wallet.Give(E_RewardType.coin, -Math.Max(0, call.Int("timer_challenge")));
        if (level == WelcomeLevel && !player.isWelcomed)
        {
            player.isWelcomed = true;
            player.wallet.Give(E_RewardType.coin, WelcomeCoins);
        }
        if (level > 0 && level % LevelsBetweenQuestions == 0)
            call.Tell("ask_level_feedback", 1);
    }

    public static void Complete(Call call)
    {
        if (call["type"] != "normal")
            return;
        var (player, level) = (call.Player, call.Int("level"));
        var stars = Math.Clamp(call.Int("stars"), 1, 3);
        var next = call.Store.LastWin(player.id) + 1;
        if (level < 1 || level > next)
            return;
        call.Store.Win(player.id, [(level, stars)]);
        if (level != next)
            return;
        var wisdom = player.wallet.wisdom;
        Ledger.BookWin(player.wallet, level);
        Leaderboards.Count(call, player.wallet.wisdom - wisdom);
        ZenEvents.Count(call);
        Compete(call);
    }

    /// <summary>A level or a day's challenge was won for the first time: its golden tiles count.</summary>
    private static void Compete(Call call)
    {
        call.Player.rhythm.Win(call.Now);
        GoldenTournament.Count(call, call.Int("golden_tiles_collected"));
        ClubTournament.Count(call);
    }

    public static void Tell(Call call)
    {
        // An empty list would reset a game that is in its first level.
        if (call.Store.Wins(call.Player.id) is { Count: > 0 } wins)
            call.Tell("levels", wins.Select(win => new WonLevel(win.Level, win.Stars, 0)).ToList());
    }

    private sealed record WonLevel(int level, int stars, int points);
}
