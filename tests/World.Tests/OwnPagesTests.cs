using System.Text;

namespace Morvane.World.Tests;

public class OwnPagesTests
{
    private static string Word(Guest guest, string key) => Uri.EscapeDataString(Convert.ToBase64String(Encoding.UTF8.GetBytes($"MV-{key}-{guest.UserId}")));

    [Fact]
    public void Only_the_player_himself_sees_what_is_known_of_him_and_can_end_his_account()
    {
        using var test = new TestWorld();
        var (guest, other) = (test.Guest(), test.Guest());
        var word = Word(guest, guest.Token.Split('-')[^1]);
        Assert.Contains($"<td>{guest.UserId}\n", test.World.Page($"data/{word}", "en"));
        foreach (var stranger in (string[])[Word(guest, other.Token.Split('-')[^1]), Word(guest, ""), "", "%%%"])
            Assert.Null(test.World.Page($"delete/{stranger}", "en", answer: PageAnswer.Delete));

        // Looking at the page ends nothing, and who agreed has a week to change his mind.
        test.World.Page($"delete/{word}", "en");
        test.World.Page($"delete/{word}", "en", answer: PageAnswer.Delete);
        Assert.DoesNotContain("December 30, 2026", test.World.Page($"delete/{word}", "en", answer: PageAnswer.Keep));
        Assert.Contains("December 30, 2026", test.World.Page($"delete/{word}", "en", answer: PageAnswer.Delete));
        foreach (var (language, day) in (ReadOnlySpan<(string, string)>)[("de", "30. Dezember 2026"), ("ru", "30 декабря 2026"), ("ja", "2026年12月30日")])
            Assert.Contains(day, test.World.Page($"delete/{word}", language));
        // Whoever plays on hears of it, and can think again in the game, too.
        var player = test.Guest(@as: guest);
        Assert.Equal("2026-12-30", player.Login["deletion_planned"].Text);
        player.Ask("account_keep");
        Assert.False(test.Guest(@as: guest).Login["deletion_planned"].Exists);
        test.World.Page($"delete/{word}", "en", answer: PageAnswer.Delete);
        test.Now += TimeSpan.FromDays(6);
        test.World.Tick();
        Assert.NotNull(test.World.Page($"data/{word}", "en"));
        test.Now += TimeSpan.FromDays(2);
        test.World.Tick();
        Assert.Null(test.World.Page($"data/{word}", "en"));
        Assert.Equal("", other.Ask("user_reload")["error"].Text);

        // His game begins anew, and nobody else ever gets his number.
        Assert.Equal("authentication_failure", test.Guest(@as: guest).Login["error"].Text);
        Assert.Equal(3, new[] { guest, other, test.Guest() }.Select(static player => player.UserId).Distinct().Count());
    }

    [Fact]
    public void The_player_sees_all_that_he_has_written_and_nothing_of_others()
    {
        using var test = new TestWorld();
        var (guest, mate) = (test.Guest(), test.Guest());
        var left = guest.Ask("club_create", ("club_name", "Larks"), ("club_description", "Sing at dawn"))["club_id"].Int;
        mate.Ask("club_join", ("club_id", left));
        guest.Ask("club_chat", ("text", "I live in Rome"));
        mate.Ask("club_chat", ("text", "I live in Paris"));
        guest.Ask("club_create", ("club_name", "Owls"), ("club_description", "Hunt <at> night"));
        guest.Ask("club_chat", ("text", "Now in Oslo"));
        guest.Ask("level_complete", ("type", "normal"), ("level", 1), ("stars", 3));
        guest.Ask("level_feedback", ("level", 1), ("rating", 1));
        mate.Ask("friend_joined", ("friend_code", guest.Ask("user_reload")["friend_code"].Text));

        string Page(Guest player) => test.World.Page($"data/{Word(player, player.Token.Split('-')[^1])}", "en")!;
        var (own, others) = (Page(guest), Page(mate));
        Assert.All(
            ["Wednesday, December 23, 2026, 12:00 UTC: I live in Rome\n", "12:00 UTC: Now in Oslo", "<td>Owls", "Hunt &lt;at&gt; night", "<td>1: 3", "<td>1: +",
                "2026-12: ", $"<th>friends<td>{mate.UserId}"],
            part => Assert.Contains(part, own));
        Assert.All(["Paris", "Larks", "Sing at dawn"], part => Assert.DoesNotContain(part, own));
        Assert.All(["I live in Paris", "<td>Larks", $"<th>invited by<td>{guest.UserId}"], part => Assert.Contains(part, others));
        Assert.All(["Rome", "Oslo", "Owls"], part => Assert.DoesNotContain(part, others));
    }
}
