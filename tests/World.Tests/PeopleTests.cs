using System.Globalization;
using Morvane.World.People;

namespace Morvane.World.Tests;

public class PeopleTests
{
    private static readonly Population People = new(1);
    private static readonly DateTime Friday = new(2026, 12, 18, 10, 0, 0, DateTimeKind.Utc);

    private static readonly DateTime[] Months =
        [.. Enumerable.Range(0, 120).Select(static month => new DateTime(2027, 1, 1, 0, 0, 0, DateTimeKind.Utc).AddMonths(month))];

    [Fact]
    public void Nobodys_counts_ever_fall()
    {
        // All countries, at midnight, at noon and in the evening of each; and when somebody has enough.
        foreach (var person in People.At(Friday).Where(static person => person.Number % 59 == 0))
            foreach (var (start, step) in ((DateTime, int)[])[(Friday, 10), (person.Stops.AddHours(-36), 30)])
            {
                var last = new int[7];
                for (var at = start; at < start.AddHours(72); at = at.AddMinutes(step))
                {
                    int[] counts = [person.Levels(at), person.GoldenTiles(start, at), person.Wisdom(at), person.Helps(at),
                        person.DailyChallenges(at), person.Trophies(at).Count(), person.CrownsWon(at).Count()];
                    Assert.True(counts.Zip(last).All(static count => count.First >= count.Second), $"{person.Number} loses something at {at:u}");
                    last = counts;
                }
                Assert.True(start == Friday || last[0] == person.Levels(start.AddYears(5)) && !person.Plays(person.Stops.AddDays(1)));
            }
    }

    [Fact]
    public void People_begin_and_stop_all_the_time_and_nobody_sees_the_last_level()
    {
        var before = People.At(Friday).Select(static person => person.Number).ToHashSet();
        foreach (var month in Months)
        {
            var now = People.At(month).Select(static person => person.Number).ToHashSet();
            Assert.InRange(now.Count(number => !before.Contains(number)), month == Months[0] ? 0 : now.Count / 100, now.Count / 15);
            before = now;
            if (month.Month != 12)
                continue;
            var best = Population.Best(People.At(month), 100, person => person.Levels(month)).ToList();
            Assert.InRange(best[0].Value, 1.2 * best[99].Value, .95 * Rules.LevelNumbering.MAX_LEVEL);
            Assert.True(month.Year < 2030 || best.Exists(static one => People[one.Number].Began > Friday));
        }
        // Nobody knows who is going to come.
        Assert.All(before, static number => Assert.Equal(People[number].Since < Friday, People.Has(number, Friday)));
    }

    [Fact]
    public void Nobody_stands_twice_among_a_hundred_or_in_a_club()
    {
        for (var group = 1; group <= 50; group++)
            Assert.Equal(99, People.Rivals(group, group, 99, Friday.AddDays(70 * group))
                .Select(static number => People[number].Name.ToUpperInvariant()).Distinct().Count());
        foreach (var year in Months.Where(static month => month.Month == 6))
            foreach (var club in People.Clubs)
            {
                var members = club.MembersAt(year, People);
                Assert.InRange(members.Count, 7, 45);
                Assert.Equal(members.Count, members.Select(static member => member.Name.ToUpperInvariant()).Distinct().Count());
                Assert.All(members, member => Assert.True(member.Began < year.AddDays(-14) && member.Stops > year));
            }
    }

    [Fact]
    public void Worlds_of_one_number_are_equal_and_others_are_not()
    {
        static string Face(Population people) =>
            string.Join('|', people.Rivals(7, 4, 99, Friday).Select(number => $"{people[number].Name} {people[number].Levels(Friday)}"));
        Assert.Equal(Face(People), Face(new Population(1)));
        Assert.NotEqual(Face(People), Face(new Population(2)));
    }

    /// <summary>Without a single thunder.</summary>
    [Theory, InlineData(1), InlineData(4), InlineData(15), InlineData(40)]
    public void Who_plays_as_always_ends_in_the_middle_of_a_tournament_and_thrice_as_much_makes_the_top_ten(int levelsADay)
    {
        for (var group = 1; group <= 20; group++)
        {
            var tiles = People.Rivals(group, levelsADay, 99, Friday).Select(number => People[number].GoldenTiles(Friday, Friday.AddDays(3))).ToList();
            int Place(int levels) => 1 + tiles.Count(theirs => theirs > 3 * levels);
            Assert.InRange(Place(3 * levelsADay), 25, 55);
            Assert.InRange(Place(9 * levelsADay), 1, 12);
        }
    }

    [Fact]
    public void Rivals_agree_with_what_their_profiles_say()
    {
        foreach (var number in People.Rivals(3, 8, 99, Friday))
        {
            var person = People[number];
            Assert.InRange(person.Name.Length, 1, Names.Longest);
            Assert.InRange(person.Avatar, 1, 48);
            Assert.InRange(person.CrownLevel(Friday), 0, 15);
            Assert.All(person.CrownsWon(Friday), crown => Assert.Matches("^(sakura|lagoon|ember)_([1-9]|1[0-5])$", crown));
            Assert.All(person.Trophies(Friday), month => Assert.True(DateTime.Parse(month + "-1", CultureInfo.InvariantCulture) >= person.Began.AddDays(-1)));
        }
    }

    [Theory]
    [InlineData("en")]
    [InlineData("ko")]
    public void Friends_without_a_name_are_told_apart(string language)
    {
        var names = Enumerable.Range(100001, 10).Select(id => Face.NameOf(id, new Look("", language, 1, "", new(), 0)));
        Assert.InRange(names.Distinct().Count(), 6, 10);
    }

    [Fact]
    public void Who_has_no_typeface_for_a_language_still_reads_its_names()
    {
        var people = new Population(1, canWrite: signs => signs[0] < '\u0900');
        foreach (var person in people.At(Friday))
            Assert.All(person.NameBy(people.NamesOf(person.Country.Language)), sign => Assert.True(sign < '\u0900'));
        Assert.All(people.Clubs, club =>
            Assert.All(club.Rules.Name + club.Rules.Description, sign => Assert.True(sign is < '\u0900' or > '\u2000' and < '\u2100')));
    }
}
