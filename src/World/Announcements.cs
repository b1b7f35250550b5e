using Morvane.Rules;

namespace Morvane.World;

/// <summary>Something that players are told once, when they come home.</summary>
/// <param name="id">By which his game knows whether he has seen it.</param>
/// <param name="title">The key of a text in the game's own tables.</param>
/// <param name="description">The same; there may be none.</param>
/// <param name="gift_type">Such as "coins" or "booster_undo"; empty for news without a gift.</param>
/// <param name="force_offline">The game is to leave the server in peace until it is started again.</param>
public sealed record Announcement(string id, string title, string description = "", string gift_type = "", int gift_amount = 0, bool force_offline = false);

/// <summary>What the world tells by itself, and what its keepers have to say.</summary>
internal static class Announcements
{
    private const string Hello = "hello", Season = "season_";
    private const int HelloLevel = 5, HelloCoins = 50, SeasonDays = 10;

    /// <summary>A slip in one of them would reach all players at once.</summary>
    /// <exception cref="InvalidDataException">There is one.</exception>
    public static void Check(IReadOnlyList<Announcement> announcements, Words words)
    {
        foreach (var one in announcements)
        {
            if (string.IsNullOrEmpty(one.id) || one.id == Hello || one.id.StartsWith(Season, StringComparison.Ordinal)
                || announcements.Count(other => other.id == one.id) > 1)
                throw new InvalidDataException($"An announcement has the id \"{one.id}\", but each needs one of its own");
            foreach (var key in string.IsNullOrEmpty(one.description) ? (string?[])[one.title] : [one.title, one.description])
                if (key is null || !words.Has(key))
                    throw new InvalidDataException($"The announcement {one.id} says \"{key}\", and there is no such text");
            var isGift = !string.IsNullOrEmpty(one.gift_type);
            if (isGift && RewardNames.FromAnswer(one.gift_type) == E_RewardType.none)
                throw new InvalidDataException($"The announcement {one.id} gives \"{one.gift_type}\", and there is no such gift");
            if (isGift ? one.gift_amount <= 0 : one.gift_amount != 0)
                throw new InvalidDataException($"The announcement {one.id} gives {one.gift_amount} of \"{one.gift_type}\": that is no gift");
        }
    }

    public static void Tell(Call call) => call.Tell("announcements", For(call).ToList());

    private static IEnumerable<Announcement> For(Call call)
    {
        var level = call.Store.LastWin(call.Player.id) + 1;
        if (level >= HelloLevel && !call.Player.collected.Contains(Hello))
            yield return new(Hello, "announcement_hello_title", "announcement_hello_desc", RewardNames.Item(E_RewardType.coin), HelloCoins);
        var season = Calendar.Season(call.Now);
        if (level >= FirstLevels.Tournaments && call.Now >= season.Period.Start && call.Now < season.Period.Start.AddDays(SeasonDays))
            yield return new($"{Season}{season.Number}", "announcement_season_title", $"announcement_{season.Name}_desc");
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
