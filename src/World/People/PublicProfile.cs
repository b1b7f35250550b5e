namespace Morvane.World.People;

/// <summary>The data about a player, real or simulated, that others see in lists and chats.</summary>
internal sealed record PublicProfile(int Id, string Name, int Avatar, string CountryCode, int CrownLevel)
{
    public static PublicProfile Create(GameWorld world, int id, Player viewer)
    {
        if (world.People.Contains(id, world.Now))
        {
            var person = world.People[id];
            return new(id, world.People.GetName(id), person.Avatar, person.Country.Code, person.Profile.GetCrownLevel(world.Now));
        }
        var summary = id == viewer.id ? PlayerSummary.Create(viewer) : world.FindPlayerSummary(id);
        // The player has deleted their account.
        if (summary is null)
            return new(id, Name: "…", Avatar: 1, CountryCode: "", CrownLevel: 0);
        var crownLevel = summary.SeasonRecord.GetCrownLevel(EventCalendar.GetSeason(world.Now));
        return new(id, GetName(world, id, summary, viewer), summary.Avatar, summary.CountryCode, crownLevel);
    }

    /// <summary>
    /// The player's name, as <paramref name="viewer"/> sees it. Players without a name see themselves as "You", and others see a nickname.
    /// </summary>
    private static string GetName(GameWorld world, int id, PlayerSummary summary, Player viewer)
    {
        var isViewerWithoutName = id == viewer.id && summary.Name.Length == 0;
        return isViewerWithoutName ? world.LocalizedTexts.GetText(viewer.LanguageCode, "you") : GetName(id, summary);
    }

    /// <summary>A real player's name as others see it. If the player has no name, it is a nickname that is derived from their id.</summary>
    public static string GetName(int id, PlayerSummary summary)
    {
        if (summary.Name.Length > 0)
            return summary.Name;
        var nicknames = NameList.Get(LocalizedTexts.ParseLanguage(summary.LanguageCode)).nick;
        return new SeededRandom(0)[id].Choose(nicknames);
    }
}
