using System.Text;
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

    /// <summary>Somebody may have planned hundreds, and one may fail each time: neither holds up anybody else.</summary>
    [Fact]
    public void Accounts_are_deleted_one_a_second_the_longest_due_first()
    {
        using var test = new TestWorld();
        var guests = Enumerable.Range(0, 4).Select(_ =>
        {
            var guest = test.Guest();
            guest.Leave();
            return int.Parse(guest.UserId);
        }).ToList();
        var store = test.World.Store;
        foreach (var (guest, hours) in guests.Zip([3, 1, 4, 2]))
            store.PlanDeletion(guest, test.Now.AddHours(hours));
        store.SaveState(guests[1], "is damaged");
        test.World.Commit();
        test.Now = test.Now.AddHours(3.5);
        Assert.ThrowsAny<InvalidOperationException>(test.World.Tick);
        string Second()
        {
            test.Now = test.Now.AddSeconds(1);
            test.World.Tick();
            return string.Join(' ', guests.Where(guest => store.StateOf(guest) is not null).Select(guest => guests.IndexOf(guest)));
        }
        Assert.Equal(["0 1 2", "1 2", "1 2"], Enumerable.Range(0, 3).Select(_ => Second()));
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
        Assert.Null(Ask($"select 1 from done where player = {guest.UserId}"));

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

    [Fact]
    public void The_name_of_a_deleted_player_is_not_left_in_the_file_either()
    {
        using var test = new TestWorld();
        var guest = test.Guest();
        guest.Ask("settings_update", ("username", "Annabella"));
        test.Restart();
        Assert.Contains("Annabella", Bytes());
        test.Guest(@as: guest).Ask("recoverable_account_used");
        test.Restart();
        Assert.DoesNotContain("Annabella", Bytes());

        // The world has it open.
        string Bytes()
        {
            using var file = new StreamReader(new FileStream(test.File, FileMode.Open, FileAccess.Read, FileShare.ReadWrite), Encoding.Latin1);
            return file.ReadToEnd();
        }
    }
}
