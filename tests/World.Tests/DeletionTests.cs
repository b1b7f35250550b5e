using Microsoft.Data.Sqlite;

namespace Morvane.World.Tests;

public sealed class DeletionTests
{
    [Fact]
    public void An_account_is_deleted_also_if_the_server_rests_at_night()
    {
        using var test = new TestWorld();
        var guest = test.Guest();
        guest.Ask("user_reload");
        test.World.Store.PlanDeletion(int.Parse(guest.UserId), test.Now.AddDays(7));
        test.World.Commit();
        for (var day = 0; day < 9; day++)
        {
            test.Now = test.Now.Date.AddDays(1).AddHours(8);
            test.Restart();
            for (var hour = 0; hour < 10; hour++)
            {
                test.Now = test.Now.AddHours(1);
                test.World.Tick();
                test.World.Commit();
            }
        }
        Assert.Null(test.World.Store.StateOf(int.Parse(guest.UserId)));
    }

    [Fact]
    public void Tables_that_come_later_forget_a_deleted_player_too()
    {
        using var test = new TestWorld();
        var guest = test.Guest();
        using var file = new SqliteConnection($"Data Source={test.File};Pooling=false");
        file.Open();
        Ask($"create table later(player integer, lives text); insert into later values({guest.UserId}, 'in Rome')");
        Assert.Equal("in Rome", Ask("select lives from later"));
        guest.Ask("recoverable_account_used");
        Assert.Null(Ask("select lives from later"));

        object? Ask(string sql) => new SqliteCommand(sql, file).ExecuteScalar();
    }

    [Fact]
    public void What_a_deleted_player_has_said_is_gone_also_from_clubs_that_he_had_left()
    {
        using var test = new TestWorld();
        var (guest, mate) = (test.Guest(), test.Guest());
        mate.Ask("club_join", ("club_id", guest.Ask("club_create", ("club_name", "Owls"))["club_id"].Int));
        guest.Ask("club_chat", ("text", "I live in Rome"));
        guest.Ask("club_create", ("club_name", "Larks"));
        Assert.Contains(mate.Ask("club_chats")["chats"], static line => line["data"]["data"].Text == "I live in Rome");
        guest.Ask("recoverable_account_used");
        Assert.DoesNotContain(mate.Ask("club_chats")["chats"], static line => line["data"]["data"].Text == "I live in Rome");
    }
}
