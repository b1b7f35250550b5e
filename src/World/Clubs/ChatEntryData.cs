using System.Globalization;
using Morvane.World.People;

namespace Morvane.World.Clubs;

/// <summary>A chat entry as sent to the game.</summary>
internal sealed record ChatEntryData(string chat_id, string user_id, string username, bool self, int avatar, string avatar_url,
    string chat_type, ChatEntryData.EntryDetails data, int time_ago, int crown_level)
{
    /// <param name="data">Text of the entry.</param>
    /// <param name="received">How many times members have helped with the request.</param>
    /// <param name="already_helped">Always false, as requests with which the reader has already helped aren't sent.</param>
    internal sealed record EntryDetails(string data, int received, bool already_helped);

    public static ChatEntryData Create(GameWorld world, ChatEntry entry, Player reader)
    {
        var profile = PublicProfile.Create(world, entry.PlayerId, reader);
        var secondsAgo = Math.Max(0, (int)(world.Now - entry.Time).TotalSeconds);
        var details = new EntryDetails(GetText(world, entry, reader), entry.HelpCount, already_helped: false);
        return new(entry.Id, $"{entry.PlayerId}", profile.Name, self: entry.PlayerId == reader.id, profile.Avatar, avatar_url: "",
            entry.Kind, details, secondsAgo, profile.CrownLevel);
    }

    /// <summary>Text of the entry. Messages of simulated players are translated into the reader's language.</summary>
    private static string GetText(GameWorld world, ChatEntry entry, Player reader)
    {
        if (entry.TextKey.Length == 0)
            return entry.Text;
        var number = entry.NumberInText.ToString(CultureInfo.InvariantCulture);
        return world.LocalizedTexts.GetText(reader.LanguageCode, entry.TextKey).Replace("{level}", number).Replace("{amount}", number);
    }
}

/// <summary>A player who has applied to a club, as sent to the club's leader.</summary>
internal sealed record Applicant(string username, string user_id, int avatar, string avatar_url, int crown_level)
{
    public static Applicant Create(GameWorld world, int playerId, Player leader)
    {
        var profile = PublicProfile.Create(world, playerId, leader);
        return new(profile.Name, $"{profile.Id}", profile.Avatar, "", profile.CrownLevel);
    }
}
