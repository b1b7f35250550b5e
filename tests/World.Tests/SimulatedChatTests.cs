/*
 * Checks the chat, replies and help of simulated club members, which are computed from the club,
 * its members and the time. One part of the tests works on the clubs of a shared population and
 * asks SimulatedChat, SimulatedReplies and SimulatedHelp directly. The other part fills a Club
 * with members and entries and reads the result through ClubChatLog, as one merged list. Texts are
 * recognized by the beginning of their key, such as talk_hello or talk_welcome. All times derive
 * from a fixed date, so a failure can be repeated.
 */
using Morvane.World.Clubs;
using Morvane.World.People;

namespace Morvane.World.Tests;

public class SimulatedChatTests
{
    /// <summary>
    /// Shared by all tests and created from a fixed number, so each run sees the same people and
    /// clubs.
    /// </summary>
    private static readonly Population People = new(1);
    private static readonly DateTime Now = new(2026, 12, 23, 18, 0, 0, DateTimeKind.Utc);

    /// <summary>
    /// Uses the members that the club has at the fixed time, even if a test then asks about days
    /// before or after it.
    /// </summary>
    private static SimulatedMembers CreateMembers(SimulatedClub club) =>
        new(People, club.Id, [.. club.GetMembers(Now).Select(static member => new SimulatedMember(member.Id))]);

    [Fact]
    public void Simulated_club_members_chat_every_day_without_flooding_or_repeating_each_other()
    {
        var lineCount = 0;
        var repeated = 0;
        foreach (var club in People.Clubs)
        {
            var members = club.GetMembers(Now).Select(static member => member.Id).ToList();
            var chat = new SimulatedChat(CreateMembers(club));
            var lines = chat.GetMessages(Now.AddDays(-14), Now).ToList();
            // On average, 1 to 25 messages a day.
            Assert.InRange(lines.Count, 14, 14 * 25);
            Assert.Equal(lines.Count, lines.Select(line => line.Id).Distinct().Count());
            for (var i = 0; i < lines.Count; i++)
            {
                Assert.Contains(lines[i].PersonId, members);
                // The number in such a message must be the sender's level count at the time of
                // writing, not at the time of reading.
                if (lines[i].TextKey.Contains("level_won"))
                    Assert.Equal(People[lines[i].PersonId].CountWonLevels(lines[i].Time), lines[i].NumberInText);
                lineCount++;
                // Counts earlier lines with the same text that are still visible together with
                // this one. The line itself takes one place, hence the subtraction.
                repeated += lines.Take(i).TakeLast(SimulatedChat.VisibleMessageCount - 1).Count(line => line.TextKey == lines[i].TextKey);
            }
            // The same messages are computed each time.
            Assert.Equal(lines.Where(line => line.Time > Now.AddHours(-5)), chat.GetMessages(Now.AddHours(-5), Now));
        }
        // Texts are only repeated around midnight, and rarely.
        Assert.InRange(repeated, 0, lineCount / 200);
    }

    [Fact]
    public void Simulated_club_members_only_talk_about_a_new_season_once_it_has_begun()
    {
        var seasonStart = new DateTime(2027, 1, 1, 10, 0, 0, DateTimeKind.Utc);
        // The range covers a week on either side of the start, so messages that come too early
        // would be found as well.
        var seasonMessages = People.Clubs
            .SelectMany(club => new SimulatedChat(CreateMembers(club)).GetMessages(seasonStart.AddDays(-7), seasonStart.AddDays(7)))
            .Where(static message => message.TextKey.StartsWith("talk_season"))
            .ToList();
        // Needed because the check below also passes for an empty list.
        Assert.NotEmpty(seasonMessages);
        Assert.All(seasonMessages, message => Assert.InRange(message.Time, seasonStart, seasonStart.AddDays(3)));
    }

    [Fact]
    public void Simulated_club_members_respond_to_every_message_and_help_request_within_a_day()
    {
        foreach (var club in People.Clubs)
        {
            var members = CreateMembers(club);
            var replies = new SimulatedReplies(members);
            var help = new SimulatedHelp(members);
            // Eight times of day, three hours apart, so that requests also arrive while many
            // members are asleep.
            for (var hour = 0; hour < 24; hour += 3)
            {
                var requestTime = Now.AddHours(hour);
                var responses = replies.GetReplies($"{hour}", requestTime, ChatTopic.Answer, hour).ToList();
                Assert.InRange(responses.Count, 1, 3);
                // Nobody answers within the first ten seconds, and even a message written at night
                // gets its last reply within 14 hours.
                Assert.All(responses, response => Assert.InRange(response.Time, requestTime.AddSeconds(10), requestTime.AddHours(14)));
                var helpers = help.GetHelpers($"{hour}", requesterId: 1, requestTime).ToList();
                Assert.InRange(helpers.Count, 4, 5);
                Assert.Equal(helpers.Count, helpers.Select(helper => helper.PersonId).Distinct().Count());
                Assert.All(helpers, helper => Assert.InRange(helper.At, requestTime.AddSeconds(10), requestTime.AddHours(24)));
            }
        }
    }

    [Fact]
    public void The_only_simulated_member_of_a_club_varies_their_answers()
    {
        var club = new Club { id = 1 };
        club.AddSimulatedMember(People.Clubs[0].GetMembers(Now)[0].Id, Now);
        // One message on each of six days. Reading until the eighth day leaves enough time for the
        // answer to the last one.
        for (var day = 1; day <= 6; day++)
            club.AddHistoryEntry(ChatEntryKind.Text, playerId: 1, Now.AddDays(day), "Hello there");
        var answers = new ClubChatLog(club, People).GetEntries(readerId: 1, after: Now, until: Now.AddDays(8))
            .Select(static entry => entry.TextKey).Where(static textKey => textKey.StartsWith("talk_answer")).ToList();
        // Exactly one answer per message, since there is only one member who could write it. With
        // several members, different authors could hide a repeated text.
        Assert.Equal(6, answers.Count);
        Assert.Distinct(answers);
    }

    [Fact]
    public void New_simulated_members_say_hello_only_once_in_their_first_days()
    {
        foreach (var person in People.Clubs[0].GetMembers(Now))
        {
            var club = new Club { id = 1 };
            club.AddSimulatedMember(person.Id, Now);
            var entries = new ClubChatLog(club, People).GetEntries(readerId: 1, after: Now, until: Now.AddDays(3));
            // Three days are read to make sure that the greeting isn't repeated each day.
            Assert.Single(entries, static entry => entry.TextKey.StartsWith("talk_hello"));
        }
    }

    /// <summary>A leader can accept applicants at any time, even while they are offline.</summary>
    [Fact]
    public void New_simulated_members_say_hello_when_they_next_play_unless_they_have_left_the_club()
    {
        foreach (var person in People.Clubs[0].GetMembers(Now))
            for (var hour = 0; hour < 24; hour += 3)
            {
                var joinTime = Now.AddHours(hour);
                var club = new Club { id = 1 };
                club.AddSimulatedMember(person.Id, joinTime);
                var greeting = Assert.Single(GetGreetings());
                // The greeting must fall into a time when this person plays, however late that is
                // after joining.
                Assert.True(person.IsPlaying(greeting.Time), $"{person.Id} has joined at {joinTime} and said hello at {greeting.Time}");
                // Leaving one second before the greeting must remove it. The log is computed anew
                // from the club on each call, so the second call sees the change.
                club.RemoveMember(club.members[0], ChatEntryKind.Kicked, greeting.Time.AddSeconds(-1));
                Assert.Empty(GetGreetings());

                List<ChatEntry> GetGreetings() => new ClubChatLog(club, People).GetEntries(readerId: 1, after: joinTime, until: joinTime.AddDays(1))
                    .FindAll(static entry => entry.TextKey.StartsWith("talk_hello"));
            }
    }

    [Fact]
    public void Members_write_a_single_round_of_welcomes_when_several_simulated_players_join_in_a_row()
    {
        foreach (var simulatedClub in People.Clubs.Take(20))
        {
            var club = new Club { id = 1 };
            var joinTime = Now;
            // Five players join at 0, 3, 6, 9 and 12 seconds. If each arrival had its own round of
            // welcomes, some members would write several times.
            foreach (var person in simulatedClub.GetMembers(Now).Take(5))
            {
                club.AddSimulatedMember(person.Id, joinTime);
                joinTime = joinTime.AddSeconds(3);
            }
            var welcomeMessages = new ClubChatLog(club, People).GetEntries(readerId: 1, after: Now, until: Now.AddDays(1))
                .FindAll(static entry => entry.TextKey.StartsWith("talk_welcome"));
            Assert.NotEmpty(welcomeMessages);
            // No member may welcome more than once, whichever of the newcomers it is meant for.
            Assert.Distinct(welcomeMessages.Select(static entry => entry.PlayerId));
        }
    }

    [Fact]
    public void Help_requests_of_the_same_player_get_different_replies()
    {
        var club = People.Clubs[0].CreateStoredClub(Now);
        var textKeys = new HashSet<string>();
        for (var day = 0; day < 10; day++)
        {
            var requestTime = Now.AddDays(day);
            // Replaces the request of the previous day, so each log contains a single one. The id
            // differs from day to day while the player stays the same.
            club.requests = [new() { id = $"{club.id}-{day}", player = 1, asked = requestTime, posted = requestTime }];
            var entries = new ClubChatLog(club, People).GetEntries(readerId: 1, after: requestTime, until: requestTime.AddDays(1));
            textKeys.Add(Assert.Single(entries, static entry => entry.TextKey.StartsWith("talk_helped")).TextKey);
        }
        // Ten requests must bring at least two different texts. Some repetition is allowed.
        Assert.True(textKeys.Count > 1);
    }

    [Fact]
    public void Simulated_club_members_never_help_with_their_own_requests()
    {
        foreach (var club in People.Clubs)
        {
            var help = new SimulatedHelp(CreateMembers(club));
            // The requests come from members of the same club, so the person asking is also a
            // candidate for helping and has to be left out explicitly.
            foreach (var (requestId, requesterId, requestTime) in help.GetHelpRequests(Now.AddDays(-1), Now))
                Assert.DoesNotContain(requesterId, help.GetHelpers(requestId, requesterId, requestTime).Select(static helper => helper.PersonId));
        }
    }
}
