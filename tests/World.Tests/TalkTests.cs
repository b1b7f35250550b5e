using Morvane.World.Clubs;
using Morvane.World.People;

namespace Morvane.World.Tests;

public class TalkTests
{
    private static readonly Population People = new(1);
    private static readonly DateTime Now = new(2026, 12, 23, 18, 0, 0, DateTimeKind.Utc);

    [Fact]
    public void Club_mates_talk_like_people()
    {
        var (said, repeated) = (0, 0);
        foreach (var club in People.Clubs)
        {
            var members = club.MembersAt(Now, People).Select(static member => member.Number).ToList();
            var talk = new ClubTalk(People, club.Id, [.. members.Select(static member => new Mate(member))]);
            var lines = talk.Lines(Now.AddDays(-14), Now).ToList();
            // Some life each day, and never a flood.
            Assert.InRange(lines.Count, 14, 14 * 25);
            Assert.Equal(lines.Count, lines.Select(line => line.Id).Distinct().Count());
            for (var i = 0; i < lines.Count; i++)
            {
                Assert.Contains(lines[i].Person, members);
                if (lines[i].Key.Contains("level_won"))
                    Assert.Equal(People[lines[i].Person].Levels(lines[i].At), lines[i].Number);
                said++;
                repeated += lines.Take(i).TakeLast(ClubTalk.InView - 1).Count(line => line.Key == lines[i].Key);
            }
            // Whenever one looks, it is the same.
            Assert.Equal(lines.Where(line => line.At > Now.AddHours(-5)), talk.Lines(Now.AddHours(-5), Now));
        }
        // Only around midnight, and rarely.
        Assert.InRange(repeated, 0, said / 200);
    }

    [Fact]
    public void Who_speaks_or_asks_for_help_is_not_left_alone()
    {
        foreach (var club in People.Clubs)
        {
            var members = club.MembersAt(Now, People).Select(static member => member.Number).ToList();
            var talk = new ClubTalk(People, club.Id, [.. members.Select(static member => new Mate(member))]);
            for (var hour = 0; hour < 24; hour += 3)
            {
                var asked = Now.AddHours(hour);
                var answers = talk.Answers($"{hour}", asked, Topic.Answer, hour).ToList();
                Assert.InRange(answers.Count, 1, 3);
                Assert.All(answers, answer => Assert.InRange(answer.At, asked.AddSeconds(10), asked.AddHours(14)));
                var helpers = talk.Helpers($"{hour}", asked).ToList();
                Assert.InRange(helpers.Count, 4, 5);
                Assert.Equal(helpers.Count, helpers.Select(helper => helper.Person).Distinct().Count());
                Assert.All(helpers, helper => Assert.InRange(helper.At, asked.AddSeconds(10), asked.AddHours(24)));
            }
        }
    }
}
