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
            var id = announcement.id;
            var isUsedTwice = announcements.Count(other => other.id == id) > 1;
            if (string.IsNullOrEmpty(id) || IsReservedId(id) || isUsedTwice)
                throw new InvalidDataException($"An announcement has the id \"{id}\", which is empty, reserved or used twice");
            ValidateText(announcement.title);
            if (!string.IsNullOrEmpty(announcement.description))
                ValidateText(announcement.description);
            ValidateGift(announcement);

            void ValidateText(string? key)
            {
                if (key is null || !texts.ContainsKey(key))
                    throw new InvalidDataException($"The announcement {id} uses the text \"{key}\", which doesn't exist");
            }
        }
    }

    /// <summary>Whether the server uses this id for its own announcements.</summary>
    private static bool IsReservedId(string id) => id == WelcomeId || id.StartsWith(SeasonIdPrefix, StringComparison.Ordinal);

    private static void ValidateGift(Announcement announcement)
    {
        var type = announcement.gift_type;
        var amount = announcement.gift_amount;
        var isGift = !string.IsNullOrEmpty(type);
        if (isGift && RewardNames.ParseNameInResponse(type) == E_RewardType.none)
            throw new InvalidDataException($"The announcement {announcement.id} has gift_type \"{type}\", which doesn't exist");
        var isAmountValid = isGift ? amount > 0 : amount == 0;
        if (!isAmountValid)
            throw new InvalidDataException($"The announcement {announcement.id} has gift_type \"{type}\", but gift_amount {amount}");
    }

    public static void AddToResponse(RequestContext context) => context.Add("announcements", GetAnnouncements(context).ToList());

    /// <summary>All current announcements, except for those whose gifts the player has collected.</summary>
    private static IEnumerable<Announcement> GetAnnouncements(RequestContext context)
    {
        var collectedIds = context.Player.collected;
        var currentLevel = context.Database.Progress.GetHighestWonLevel(context.Player.id) + 1;
        if (currentLevel >= MinLevelForWelcome && !collectedIds.Contains(WelcomeId))
            yield return new(WelcomeId, "announcement_hello_title", "announcement_hello_desc", RewardNames.GetNameInRequests(E_RewardType.coin), WelcomeCoins);

        var season = EventCalendar.GetSeason(context.Now);
        var seasonStart = season.Period.Start;
        var hasSeasonJustStarted = context.Now >= seasonStart && context.Now < seasonStart.AddDays(SeasonAnnouncementDays);
        if (currentLevel >= UnlockLevels.Tournaments && hasSeasonJustStarted)
            yield return new($"{SeasonIdPrefix}{season.SequenceNumber}", "announcement_season_title", $"announcement_{season.Name}_desc");

        foreach (var announcement in context.World.Settings.Announcements)
            if (!collectedIds.Contains(announcement.id))
                yield return announcement;
    }

    /// <summary>Credits the gift of an announcement, if the player hasn't collected it yet.</summary>
    public static void CollectGift(RequestContext context)
    {
        var announcement = GetAnnouncements(context).FirstOrDefault(announcement => announcement.id == context["id"]);
        if (announcement is null || announcement.gift_amount <= 0)
            return;
        context.Player.collected.Add(announcement.id);
        context.Player.wallet.ChangeBalance(announcement.gift_type, announcement.gift_amount);
    }
}
