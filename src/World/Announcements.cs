using Morvane.Rules;

namespace Morvane.World;

/// <summary>Something that players are told once, when they come home.</summary>
/// <param name="id">By which his game knows whether he has seen it.</param>
/// <param name="title">The key of a text in the game's own tables.</param>
/// <param name="description">The same.</param>
/// <param name="gift_type">Such as "coins" or "booster_undo"; empty for news without a gift.</param>
/// <param name="force_offline">The game is to leave the server in peace until it is started again.</param>
public sealed record Announcement(string id, string title, string description, string gift_type = "", int gift_amount = 0, bool force_offline = false);

/// <summary>What the world tells by itself, and what its keepers have to say.</summary>
internal static class Announcements
{
    private const string Hello = "hello";
    private const int HelloLevel = 5, HelloCoins = 50, SeasonDays = 10;

    public static void Tell(Call call) => call.Tell("announcements", For(call).ToList());

    private static IEnumerable<Announcement> For(Call call)
    {
        var level = call.Store.LastWin(call.Player.id) + 1;
        if (level >= HelloLevel && !call.Player.collected.Contains(Hello))
            yield return new(Hello, "announcement_hello_title", "announcement_hello_desc", RewardNames.Item(E_RewardType.coin), HelloCoins);
        var season = Calendar.Season(call.Now);
        if (level >= FirstLevels.Tournaments && call.Now >= season.Period.Start && call.Now < season.Period.Start.AddDays(SeasonDays))
            yield return new($"season_{season.Number}", "announcement_season_title", $"announcement_{season.Name}_desc");
        foreach (var announcement in call.World.Settings.Announcements)
            if (!call.Player.collected.Contains(announcement.id))
                yield return announcement;
    }

    public static void Collect(Call call)
    {
        if (For(call).FirstOrDefault(announcement => announcement.id == call["id"]) is not { gift_amount: > 0 } announcement)
            return;
        call.Player.collected.Add(announcement.id);
        call.Player.wallet.Give(announcement.gift_type, announcement.gift_amount);
    }
}
