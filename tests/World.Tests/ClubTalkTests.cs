using Morvane.World.Clubs;
using Morvane.World.People;

namespace Morvane.World.Tests;

public class ClubTalkTests
{
    private static readonly Population People = new(1);
    private static readonly DateTime Now = new(2026, 12, 23, 18, 0, 0, DateTimeKind.Utc);

    [Fact]
    public void Simulated_club_members_chat_every_day_without_flooding_or_repeating_each_other()
    {
        var (said, repeated) = (0, 0);
        foreach (var club in People.Clubs)
        {
            var members = club.MembersAt(Now, People).Select(static member => member.Number).ToList();
            var talk = new ClubTalk(People, club.Id, [.. members.Select(static member => new Mate(member))]);
            var lines = talk.Lines(Now.AddDays(-14), Now).ToList();
            // On average, 1 to 25 messages a day.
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
            // The same messages are computed each time.
            Assert.Equal(lines.Where(line => line.At > Now.AddHours(-5)), talk.Lines(Now.AddHours(-5), Now));
        }
        // Texts are only repeated around midnight, and rarely.
        Assert.InRange(repeated, 0, said / 200);
    }

    [Fact]
    public void Simulated_club_members_respond_to_every_message_and_help_request_within_a_day()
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
