namespace Morvane.World.People;

/// <summary>The data about a player, real or simulated, that others see in lists and chats.</summary>
internal sealed record PublicProfile(int Id, string Name, int Avatar, string CountryCode, int CrownLevel)
{
    public static PublicProfile Create(GameWorld world, int id, Player viewer)
    {
        if (world.People.Contains(id, world.Now))
        {
            var person = world.People[id];
            return new(id, person.CreateName(world.People.GetNames(person.Country.Language)),
                person.Avatar, person.Country.Code, person.GetCrownLevel(world.Now));
        }
        return (id == viewer.id ? PlayerSummary.Create(viewer) : world.FindPlayerSummary(id)) is { } summary
            ? new(id, GetName(world, id, summary, viewer), summary.Avatar, summary.CountryCode,
                summary.SeasonRecord.GetCrownLevel(EventCalendar.GetSeason(world.Now)))
            : new(id, "…", 1, "", 0);
    }

    /// <summary>
    /// The player's name, as <paramref name="viewer"/> sees it. Players without a name see themselves as "You", and others see a nickname.
    /// </summary>
    private static string GetName(GameWorld world, int id, PlayerSummary summary, Player viewer) =>
        summary.Name.Length == 0 && id == viewer.id ? world.LocalizedTexts.GetText(viewer.LanguageCode, "you") : GetName(id, summary);

    /// <summary>A real player's name as others see it. If the player has no name, it is a nickname that is derived from their id.</summary>
    public static string GetName(int id, PlayerSummary summary) =>
        summary.Name.Length > 0 ? summary.Name : new SeededRandom(0)[id].Choose(NameList.Get(LocalizedTexts.ParseLanguage(summary.LanguageCode)).nick);
}
