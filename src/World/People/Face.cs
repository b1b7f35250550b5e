namespace Morvane.World.People;

/// <summary>The data about a player, real or simulated, that others see in lists and chats.</summary>
internal sealed record Face(int Id, string Name, int Avatar, string Country, int CrownLevel)
{
    public static Face Of(GameWorld world, int id, Player reader)
    {
        if (world.People.Has(id, world.Now))
        {
            var person = world.People[id];
            return new(id, person.NameBy(world.People.NamesOf(person.Country.Language)), person.Avatar, person.Country.Code, person.CrownLevel(world.Now));
        }
        return (id == reader.id ? Look.Of(reader) : world.LookOf(id)) is { } look
            ? new(id, NameOf(world, id, look, reader), look.Avatar, look.Country, look.Season.CrownIn(Calendar.Season(world.Now)))
            : new(id, "…", 1, "", 0);
    }

    /// <summary>The player's name for this reader. Players without a name see themselves as "You", and others see a friendly nickname.</summary>
    private static string NameOf(GameWorld world, int id, Look look, Player reader) =>
        look.Name.Length == 0 && id == reader.id ? world.Words.Say(reader.Language, "you") : NameOf(id, look);

    /// <summary>A real player's name as others see it.</summary>
    public static string NameOf(int id, Look look) =>
        look.Name.Length > 0 ? look.Name : new Luck(0)[id].Of(Names.Of(Words.Language(look.Language)).nick);
}
