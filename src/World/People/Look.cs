using Morvane.Rules;

namespace Morvane.World.People;

/// <summary>What lists and chats show of a real player.</summary>
internal sealed record Look(string Name, string Language, int Avatar, string Country, int CrownLevel, int Wisdom)
{
    public static Look Of(Player player, DateTime now) => new(player.Name, player.Language, player.Avatar, player.Country,
        Crowns.LevelAt(player.season.FlowersOf(Calendar.Season(now))), player.wallet.wisdom);
}
