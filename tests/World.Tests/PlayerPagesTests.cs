using System.Text;
using Microsoft.Data.Sqlite;

namespace Morvane.World.Tests;

public class PlayerPagesTests
{
    /// <summary>Token with which the game opens the player's pages in the browser.</summary>
    private static string CreatePageToken(TestClient client, string key) =>
        Uri.EscapeDataString(Convert.ToBase64String(Encoding.UTF8.GetBytes($"MV-{key}-{client.UserId}")));

    [Fact]
    public void An_account_can_only_be_deleted_with_its_own_page_token_and_after_a_week_to_cancel()
    {
        using var test = new TestWorld();
        var client = test.Connect();
        var other = test.Connect();
        var token = CreatePageToken(client, client.Token.Split('-')[^1]);
        Assert.Contains($"<td>{client.UserId}\n", test.World.RenderPage($"data/{token}", "en"));
        foreach (var wrong in (string[])[CreatePageToken(client, other.Token.Split('-')[^1]), CreatePageToken(client, ""), "", "%%%"])
            Assert.Null(test.World.RenderPage($"delete/{wrong}", "en", action: PageAction.Delete));

        // Opening the page deletes nothing. After the confirmation, the player has a week to cancel.
        test.World.RenderPage($"delete/{token}", "en");
        test.World.RenderPage($"delete/{token}", "en", action: PageAction.Delete);
        Assert.DoesNotContain("December 30, 2026", test.World.RenderPage($"delete/{token}", "en", action: PageAction.Keep));
        Assert.Contains("December 30, 2026", test.World.RenderPage($"delete/{token}", "en", action: PageAction.Delete));
        foreach (var (language, day) in (ReadOnlySpan<(string, string)>)[("de", "30. Dezember 2026"), ("ru", "30 декабря 2026"), ("ja", "2026年12月30日")])
            Assert.Contains(day, test.World.RenderPage($"delete/{token}", language));
        // The next login tells the player of the planned deletion, which can be cancelled in the game, too.
        var player = test.Connect(@as: client);
        Assert.Equal("2026-12-30", player.LoginResponse["deletion_planned"].Text);
        player.Request("account_keep");
        Assert.False(test.Connect(@as: client).LoginResponse["deletion_planned"].Exists);
        test.World.RenderPage($"delete/{token}", "en", action: PageAction.Delete);
        test.Now += TimeSpan.FromDays(6);
        test.World.Tick();
        Assert.NotNull(test.World.RenderPage($"data/{token}", "en"));
        test.Now += TimeSpan.FromDays(2);
        test.World.Tick();
        Assert.Null(test.World.RenderPage($"data/{token}", "en"));
        Assert.Equal("", other.Request("user_reload")["error"].Text);

        // The token is revoked, so that the game starts anew. The player's id isn't used again.
        Assert.Equal("authentication_failure", test.Connect(@as: client).LoginResponse["error"].Text);
        Assert.Equal(3, new[] { client, other, test.Connect() }.Select(static player => player.UserId).Distinct().Count());
    }

    [Fact]
    public void The_data_page_shows_everything_a_player_has_written_and_nothing_by_others()
    {
        using var test = new TestWorld();
        var client = test.Connect();
        var mate = test.Connect();
        var left = client.Request("club_create", ("club_name", "Larks"), ("club_description", "Sing at dawn"))["club_id"].Int;
        mate.Request("club_join", ("club_id", left));
        client.Request("club_chat", ("text", "I live in Rome"));
        mate.Request("club_chat", ("text", "I live in Paris"));
        client.Request("club_create", ("club_name", "Owls"), ("club_description", "Hunt <at> night"));
        client.Request("club_chat", ("text", "Now in Oslo"));
        client.Request("level_complete", ("type", "normal"), ("level", 1), ("stars", 3));
        client.Request("level_feedback", ("level", 1), ("rating", 1));
        mate.Request("friend_joined", ("friend_code", client.Request("user_reload")["friend_code"].Text));

        string Page(TestClient player) => test.World.RenderPage($"data/{CreatePageToken(player, player.Token.Split('-')[^1])}", "en")!;
        var own = Page(client);
        var others = Page(mate);
        Assert.All(
            ["Wednesday, December 23, 2026, 12:00 UTC: I live in Rome\n", "12:00 UTC: Now in Oslo", "<td>Owls", "Hunt &lt;at&gt; night", "<td>1: 3", "<td>1: +",
                "2026-12: ", $"<th>friends<td>{mate.UserId}"],
            part => Assert.Contains(part, own));
        Assert.All(["Paris", "Larks", "Sing at dawn"], part => Assert.DoesNotContain(part, own));
        Assert.All(["I live in Paris", "<td>Larks", $"<th>invited by<td>{client.UserId}"], part => Assert.Contains(part, others));
        Assert.All(["Rome", "Oslo", "Owls"], part => Assert.DoesNotContain(part, others));
    }

    /// <summary>If the disk is full, SQLite undoes everything since the last commit, including what other requests have reported.</summary>
    [Fact]
    public void Reports_count_once_even_if_the_disk_is_full_when_somebody_wants_to_delete_an_account()
    {
        using var test = new TestWorld();
        using var world = new GameWorld(new() { DataFile = $"{test.File}2", SignatureSalt = TestClient.Salt });
        var client = new TestClient(world);
        using (var file = new SqliteConnection($"Data Source={test.File}2;Pooling=false"))
        {
            file.Open();
            using var command = file.CreateCommand();
            command.CommandText = "create trigger full before insert on leaving begin select raise(rollback, 'The disk is full'); end";
            command.ExecuteNonQuery();
        }
        var session = new Session(static _ => { }, static () => { });
        Process("user_auth", -1, ("user_id", client.UserId), ("access_token", client.Token));
        world.Commit();

        var report = Process("golden_match", 1);
        var page = world.RenderPage($"delete/{CreatePageToken(client, client.Token.Split('-')[^1])}", "en", action: PageAction.Delete);
        Assert.Contains("answer=Delete", page);
        var laterReport = Process("golden_match", 2);
        world.Commit();

        client = new TestClient(world, @as: client);
        client.Send(report);
        client.Send(laterReport);
        Assert.Equal(2 * 6, client.Request("user_reload")["coins"].Int);

        string Process(string request, int id, params (string Key, string? Value)[] parameters)
        {
            var message = Envelope.CreateMessage(
                request, id, parameters.Select(static one => KeyValuePair.Create(one.Key, one.Value)), default, TestClient.Salt);
            world.Process(session, message);
            return message;
        }
    }
}
