/*
 * Checks that simulated players look plausible over ten years: their statistics only grow, they
 * come and go, their names fit, and tournaments against them are neither hopeless nor trivial.
 * Everything is computed from a population and a point in time, so the tests can ask about any
 * date without running a simulation up to it. The tests share one population, and create others
 * only to compare seeds or to restrict the letters that can be displayed.
 */
using System.Globalization;
using Morvane.World.People;

namespace Morvane.World.Tests;

public class SimulatedPlayerTests
{
    private static readonly Population People = new(1);
    private static readonly DateTime Friday = new(2026, 12, 18, 10, 0, 0, DateTimeKind.Utc);

    /// <summary>
    /// The first day of each month from January 2027 to December 2036.
    /// </summary>
    private static readonly DateTime[] Months =
        [.. Enumerable.Range(0, 120).Select(static month => new DateTime(2027, 1, 1, 0, 0, 0, DateTimeKind.Utc).AddMonths(month))];

    [Fact]
    public void Statistics_of_simulated_players_never_decrease()
    {
        // Check players of all countries over three whole days, and around the time when they stop playing.
        foreach (var person in People.GetPlayers(Friday).Where(static person => person.Id % 59 == 0))
            foreach (var (start, step) in ((DateTime, int)[])[(Friday, 10), (person.ActiveUntil.AddHours(-36), 30)])
            {
                // One place for each of the seven statistics below, in the same order. Starting
                // with zeros makes the first comparison check that none is negative.
                var last = new int[7];
                // In steps of 10 minutes this makes 432 samples from Friday on. The other period
                // takes 144 samples, from 36 hours before the player stops to almost 36 hours
                // after it.
                for (var at = start; at < start.AddHours(72); at = at.AddMinutes(step))
                {
                    int[] counts = [person.CountWonLevels(at), person.CountGoldenTiles(start, at), person.GetWisdom(at), person.CountHelpGiven(at),
                        person.Profile.CountWonDailyChallenges(at), person.Profile.GetTrophies(at).Count(), person.Profile.GetPastCrownNames(at).Count()];
                    Assert.True(counts.Zip(last).All(static count => count.First >= count.Second), $"{person.Id} loses something at {at:u}");
                    last = counts;
                }
                // Applies only to the period around the end: the player wins no more levels in the
                // following years and isn't playing a day after the end. The && binds more tightly
                // than the ||.
                Assert.True(start == Friday || last[0] == person.CountWonLevels(start.AddYears(5)) && !person.IsPlaying(person.ActiveUntil.AddDays(1)));
            }
    }

    [Fact]
    public void Simulated_players_start_and_stop_every_month_and_none_reaches_the_last_level()
    {
        var before = People.GetPlayers(Friday).Select(static person => person.Id).ToHashSet();
        foreach (var month in Months)
        {
            var now = People.GetPlayers(month).Select(static person => person.Id).ToHashSet();
            // Each month between 1% and a fifteenth of the players must be new, for example 30 to
            // 200 of 3000. The first step is only the two weeks from that Friday to January 1, so
            // it has no lower limit.
            Assert.InRange(now.Count(number => !before.Contains(number)), month == Months[0] ? 0 : now.Count / 100, now.Count / 15);
            before = now;
            if (month.Month != 12)
                continue;
            var best = Population.GetBestPlayers(People.GetPlayers(month), 100, person => person.CountWonLevels(month)).ToList();
            // The best player must be at least 20% ahead of the hundredth, and still have 5% of
            // the levels left.
            Assert.InRange(best[0].Value, 1.2 * best[99].Value, .95 * Rules.LevelNumbering.MAX_LEVEL);
            // From December 2030 on, someone who started after that Friday must have reached the
            // top 100, so the ranking doesn't belong to the first generation forever.
            Assert.True(month.Year < 2030 || best.Exists(static one => People[one.Id].ActiveFrom > Friday));
        }
        // Players who replace others after this Friday don't exist on it yet.
        Assert.All(before, static number => Assert.Equal(People[number].SlotTakeoverTime < Friday, People.Contains(number, Friday)));
    }

    [Fact]
    public void Names_of_simulated_players_are_unique_within_a_tournament_group_or_club()
    {
        // The group number also serves as the pace in levels per day, and moves the date on by 70
        // days each time. So the 50 groups cover slow and fast players over more than nine years.
        for (var group = 1; group <= 50; group++)
            Assert.Equal(99, People.ChooseRivalIds(group, group, 99, Friday.AddDays(70 * group))
                .Select(static number => People[number].Name.ToUpperInvariant()).Distinct().Count());
        foreach (var year in Months.Where(static month => month.Month == 6))
            foreach (var club in People.Clubs)
            {
                var members = club.GetMembers(year);
                // Looked at each June, a club must neither die out nor outgrow these limits,
                // although its members are replaced over time.
                Assert.InRange(members.Count, 7, 45);
                Assert.Equal(members.Count, members.Select(static member => member.Name.ToUpperInvariant()).Distinct().Count());
                // Members have been playing for more than two weeks and haven't stopped yet.
                Assert.All(members, member => Assert.True(member.ActiveFrom < year.AddDays(-14) && member.ActiveUntil > year));
            }
    }

    [Fact]
    public void Simulated_players_are_the_same_for_the_same_seed_and_differ_for_others()
    {
        // Combines the choice of rivals, their names and their progress, so a difference in any of
        // them changes the text.
        static string Describe(Population people) =>
            string.Join('|', people.ChooseRivalIds(7, 4, 99, Friday).Select(number => $"{people[number].Name} {people[number].CountWonLevels(Friday)}"));
        Assert.Equal(Describe(People), Describe(new Population(1)));
        Assert.NotEqual(Describe(People), Describe(new Population(2)));
    }

    /// <summary>The player uses no thunders, so each level brings three golden tiles.</summary>
    [Theory, InlineData(1), InlineData(4), InlineData(15), InlineData(40)]
    public void Players_finish_tournaments_mid_table_at_their_usual_pace_and_near_the_top_at_three_times_that_pace(int levelsPerDay)
    {
        for (var group = 1; group <= 20; group++)
        {
            var tiles = People.ChooseRivalIds(group, levelsPerDay, 99, Friday)
                .Select(number => People[number].CountGoldenTiles(Friday, Friday.AddDays(3))).ToList();
            // Only rivals with more tiles are placed ahead, so a tie counts in the player's
            // favour. At 4 levels a day, the usual pace gives 12 levels or 36 tiles in three days,
            // and the triple pace 108 tiles.
            int Place(int levels) => 1 + tiles.Count(theirs => theirs > 3 * levels);
            // Out of 100 participants, including the player.
            Assert.InRange(Place(3 * levelsPerDay), 25, 55);
            Assert.InRange(Place(9 * levelsPerDay), 1, 12);
        }
    }

    [Fact]
    public void Profiles_of_simulated_players_contain_only_valid_values()
    {
        foreach (var number in People.ChooseRivalIds(3, 8, 99, Friday))
        {
            var person = People[number];
            Assert.InRange(person.Name.Length, 1, NameList.MaxPlayerNameLength);
            Assert.InRange(person.Avatar, 1, 48);
            Assert.InRange(person.Profile.GetCrownLevel(Friday), 0, 15);
            Assert.All(person.Profile.GetPastCrownNames(Friday), crown => Assert.Matches("^(sakura|lagoon|ember)_([1-9]|1[0-5])$", crown));
            // A trophy belongs to a month. That month may begin at most one day before the player
            // started, so nobody owns trophies from before their time.
            Assert.All(person.Profile.GetTrophies(Friday),
                month => Assert.True(DateTime.Parse(month + "-1", CultureInfo.InvariantCulture) >= person.ActiveFrom.AddDays(-1)));
        }
    }

    [Theory]
    [InlineData("en")]
    [InlineData("ko")]
    public void Players_without_a_name_mostly_get_different_nicknames(string language)
    {
        // The name is empty, so the nickname depends on the id and language. Ten neighbouring ids
        // may share a few nicknames, but at least six must differ.
        var names = Enumerable.Range(100001, 10).Select(id => PublicProfile.GetName(id, new PlayerSummary("", language, 1, "", new(), 0)));
        Assert.InRange(names.Distinct().Count(), 6, 10);
    }

    [Fact]
    public void Simulated_names_are_in_Latin_letters_if_there_is_no_font_for_their_language()
    {
        // Accepts a text by its first letter alone, while the checks below look at every letter.
        var people = new Population(1, canDisplayText: text => text[0] < '\u0900');
        foreach (var person in people.GetPlayers(Friday))
            Assert.All(people.GetName(person.Id), letter => Assert.True(letter < '\u0900'));
        // Club texts may also contain characters between U+2000 and U+2100, where typographic
        // dashes and quotation marks are found.
        Assert.All(people.Clubs, club =>
            Assert.All(club.Rules.Name + club.Rules.Description, letter => Assert.True(letter is < '\u0900' or > '\u2000' and < '\u2100')));
    }

    /// <summary>The game has no Estonian. Players from Estonia play in Russian, but must not all have Russian names.</summary>
    [Fact]
    public void Simulated_players_have_names_of_their_country_if_the_game_does_not_have_its_language() =>
        Assert.All(People.GetPlayersInCountry(Country.Find("EE")!, Friday), person => Assert.DoesNotMatch(@"\p{IsCyrillic}", person.Name));

    /// <summary>
    /// The pattern matches anywhere in the name, so longer numbers such as 1988 or 690 are ruled
    /// out too.
    /// </summary>
    [Fact]
    public void Names_of_simulated_players_contain_no_offensive_numbers() =>
        Assert.All(People.GetPlayers(Friday), person => Assert.DoesNotMatch("69|88", person.Name));
}
