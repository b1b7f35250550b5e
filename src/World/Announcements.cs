using Morvane.Rules;

namespace Morvane.World;

/// <summary>News that the game shows once to each player.</summary>
/// <param name="id">Unique id, by which the game remembers what the player has seen.</param>
/// <param name="title">Key of a localised text.</param>
/// <param name="description">Key of a localised text; empty for none.</param>
/// <param name="gift_type">Reward such as "coins" or "booster_undo"; empty for news without a gift.</param>
/// <param name="force_offline">Whether games must stay offline until they are restarted.</param>
public sealed record Announcement(string id, string title, string description = "", string gift_type = "", int gift_amount = 0, bool force_offline = false);

/// <summary>The server's own announcements, and those of its operator.</summary>
internal static class Announcements
{
    private const string WelcomeId = "hello", SeasonIdPrefix = "season_";
    private const int MinLevelForWelcome = 5, WelcomeCoins = 50, SeasonAnnouncementDays = 10;

    /// <summary>Validates the operator's announcements when the server starts, as all players would see a mistake.</summary>
    /// <exception cref="InvalidDataException">An announcement is invalid.</exception>
    public static void Validate(IReadOnlyList<Announcement> announcements, LocalizedTexts texts)
    {
        foreach (var announcement in announcements)
        {
            if (string.IsNullOrEmpty(announcement.id) || announcement.id == WelcomeId || announcement.id.StartsWith(SeasonIdPrefix, StringComparison.Ordinal)
                || announcements.Count(other => other.id == announcement.id) > 1)
                throw new InvalidDataException($"An announcement has the id \"{announcement.id}\", which is empty, reserved or used twice");
            string?[] textKeys = string.IsNullOrEmpty(announcement.description) ? [announcement.title] : [announcement.title, announcement.description];
            foreach (var key in textKeys)
                if (key is null || !texts.ContainsKey(key))
                    throw new InvalidDataException($"The announcement {announcement.id} uses the text \"{key}\", which doesn't exist");
            var isGift = !string.IsNullOrEmpty(announcement.gift_type);
            if (isGift && RewardNames.ParseNameInResponse(announcement.gift_type) == E_RewardType.none)
                throw new InvalidDataException($"The announcement {announcement.id} has gift_type \"{announcement.gift_type}\", which doesn't exist");
            if (isGift ? announcement.gift_amount <= 0 : announcement.gift_amount != 0)
                throw new InvalidDataException(
                    $"The announcement {announcement.id} has gift_type \"{announcement.gift_type}\", but gift_amount {announcement.gift_amount}");
        }
    }

    public static void AddToResponse(RequestContext context) => context.Add("announcements", GetAnnouncements(context).ToList());

    private static IEnumerable<Announcement> GetAnnouncements(RequestContext context)
    {
        var level = context.Database.GetHighestWonLevel(context.Player.id) + 1;
        if (level >= MinLevelForWelcome && !context.Player.collected.Contains(WelcomeId))
            yield return new(WelcomeId, "announcement_hello_title", "announcement_hello_desc", RewardNames.GetNameInRequests(E_RewardType.coin), WelcomeCoins);
        var season = EventCalendar.GetSeason(context.Now);
        if (level >= UnlockLevels.Tournaments && context.Now >= season.Period.Start && context.Now < season.Period.Start.AddDays(SeasonAnnouncementDays))
            yield return new($"{SeasonIdPrefix}{season.SequenceNumber}", "announcement_season_title", $"announcement_{season.Name}_desc");
        foreach (var announcement in context.World.Settings.Announcements)
            if (!context.Player.collected.Contains(announcement.id))
                yield return announcement;
    }

    /// <summary>Credits the gift of an announcement, if the player hasn't collected it yet.</summary>
    public static void CollectGift(RequestContext context)
    {
        if (GetAnnouncements(context).FirstOrDefault(announcement => announcement.id == context["id"]) is not { gift_amount: > 0 } announcement)
            return;
        context.Player.collected.Add(announcement.id);
        context.Player.wallet.ChangeBalance(announcement.gift_type, announcement.gift_amount);
    }
}
