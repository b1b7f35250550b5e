using Morvane.World.People;

namespace Morvane.World.Tests;

public class PeopleTests
{
    private static readonly Population People = new(1);
    private static readonly DateTime Friday = new(2026, 12, 18, 10, 0, 0, DateTimeKind.Utc);

    [Fact]
    public void Nobodys_counts_ever_fall()
    {
        // All countries, at midnight, at noon and in the evening of each.
        for (var i = 0; i < People.All.Length; i += 23)
        {
            var person = People.All[i];
            var (levels, tiles, wisdom, helps) = (0, 0, 0, 0);
            for (var at = Friday; at < Friday.AddHours(72); at = at.AddMinutes(5))
            {
                Assert.True(person.Levels(at) >= levels && person.GoldenTiles(Friday, at) >= tiles && person.Wisdom(at) >= wisdom && person.Helps(at) >= helps,
                    $"{person.Number} loses something at {at:u}");
                (levels, tiles, wisdom, helps) = (person.Levels(at), person.GoldenTiles(Friday, at), person.Wisdom(at), person.Helps(at));
            }
        }
    }

    [Fact]
    public void Nobody_stands_twice_among_a_hundred_or_has_won_more_levels_than_there_are()
    {
        for (var group = 1; group <= 50; group++)
            Assert.Equal(99, People.Rivals(group, group, 99).Select(number => People[number].Name.ToUpperInvariant()).Distinct().Count());
        foreach (ref readonly var person in People.All)
            Assert.InRange(person.Levels(new(2046, 1, 1, 0, 0, 0, DateTimeKind.Utc)), 0, Rules.LevelNumbering.MAX_LEVEL);
        Assert.All(People.Clubs, static club => Assert.InRange(club.Members.Count, 8, 45));
    }

    [Fact]
    public void Worlds_of_one_number_are_equal_and_others_are_not()
    {
        static string Face(Population people) =>
            string.Join('|', people.Rivals(7, 4, 99).Select(number => $"{people[number].Name} {people[number].Levels(Friday)}"));
        Assert.Equal(Face(People), Face(new Population(1)));
        Assert.NotEqual(Face(People), Face(new Population(2)));
    }

    /// <summary>Without a single thunder.</summary>
    [Theory, InlineData(1), InlineData(4), InlineData(15), InlineData(40)]
    public void Who_plays_as_always_ends_in_the_middle_of_a_tournament_and_thrice_as_much_makes_the_top_ten(int levelsADay)
    {
        for (var group = 1; group <= 20; group++)
        {
            var tiles = People.Rivals(group, levelsADay, 99).Select(number => People[number].GoldenTiles(Friday, Friday.AddDays(3))).ToList();
            int Place(int levels) => 1 + tiles.Count(theirs => theirs > 3 * levels);
            Assert.InRange(Place(3 * levelsADay), 25, 55);
            Assert.InRange(Place(9 * levelsADay), 1, 12);
        }
    }

    [Fact]
    public void Rivals_agree_with_what_their_profiles_say()
    {
        foreach (var number in People.Rivals(3, 8, 99))
        {
            var person = People[number];
            Assert.InRange(person.Name.Length, 1, Names.Longest);
            Assert.InRange(person.Avatar, 1, 48);
            Assert.InRange(person.CrownLevel(Friday), 0, 15);
            Assert.All(person.CrownsWon(Friday), crown => Assert.Matches("^(sakura|lagoon|ember)_([1-9]|1[0-5])$", crown));
            Assert.All(person.Trophies(Friday), month => Assert.True(DateTime.Parse(month + "-1") >= person.Began.AddDays(-1)));
        }
    }

    [Fact]
    public void Who_has_no_typeface_for_a_language_still_reads_its_names()
    {
        var people = new Population(1, canWrite: signs => signs[0] < '\u0900');
        foreach (ref readonly var person in people.All)
            Assert.All(person.NameBy(people.NamesOf(person.Country.Language)), sign => Assert.True(sign < '\u0900'));
        Assert.All(people.Clubs, club =>
            Assert.All(club.Rules.Name + club.Rules.Description, sign => Assert.True(sign is < '\u0900' or > '\u2000' and < '\u2100')));
    }
}
