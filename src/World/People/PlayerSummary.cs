using Morvane.World.Tournaments;

namespace Morvane.World.People;

/// <summary>Data of a real player that is shown in lists and chats.</summary>
internal sealed record PlayerSummary(string Name, string LanguageCode, int Avatar, string CountryCode, SeasonRecord SeasonRecord, int Wisdom)
{
    public static PlayerSummary Create(Player player) =>
        new(player.Name, player.LanguageCode, player.Avatar, player.CountryCode, player.season, player.wallet.wisdom);
}
