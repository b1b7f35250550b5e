/*
 * Turns stored chat entries and club applicants into the records sent to one particular player,
 * whose id decides the self flag and whose language decides the text, so a result can't be shared
 * between readers.
 */
using System.Globalization;
using Morvane.World.People;

namespace Morvane.World.Clubs;

/// <summary>A chat entry as sent to the game.</summary>
internal sealed record Message(string chat_id, string user_id, string username, bool self, int avatar, string avatar_url,
    string chat_type, Message.Payload data, int time_ago, int crown_level)
{
    internal sealed record Payload(string data, int received, bool already_helped);

    /// <summary>
    /// The age is in whole seconds and never negative: an entry 90.7 seconds old gives 90, and one
    /// timed after world.Now gives 0.
    /// </summary>
    public static Message Of(GameWorld world, Entry entry, Player reader)
    {
        var face = Face.Of(world, entry.Player, reader);
        return new(entry.Id, $"{entry.Player}", face.Name, entry.Player == reader.id, face.Avatar, "",
            entry.Kind, new(TextOf(world, entry, reader), entry.Received, false),
            Math.Max(0, (int)(world.Now - entry.At).TotalSeconds), face.CrownLevel);
    }

    /// <summary>Text of the entry. Messages of simulated players are translated into the reader's language.</summary>
    private static string TextOf(GameWorld world, Entry entry, Player reader)
    {
        // Without a key, the text is sent as it stands, so a typed "{level}" isn't replaced.
        if (entry.Key.Length == 0)
            return entry.Text;
        // The same number fills either placeholder: with 12, both "{level}" and "{amount}" become
        // "12".
        var number = entry.Number.ToString(CultureInfo.InvariantCulture);
        return world.Words.Say(reader.Language, entry.Key).Replace("{level}", number).Replace("{amount}", number);
    }
}

/// <summary>An applicant as sent to the leader's game.</summary>
internal sealed record Applicant(string username, string user_id, int avatar, string avatar_url, int crown_level)
{
    /// <summary>
    /// The id sent is the one in the face, as a string.
    /// </summary>
    public static Applicant Of(GameWorld world, int player, Player leader)
    {
        var face = Face.Of(world, player, leader);
        return new(face.Name, $"{face.Id}", face.Avatar, "", face.CrownLevel);
    }
}
