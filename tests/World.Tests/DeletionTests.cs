using System.Text;
using Microsoft.Data.Sqlite;

namespace Morvane.World.Tests;

public sealed class DeletionTests
{
    [Fact]
    public void Planned_account_deletions_happen_even_if_the_server_does_not_run_at_night()
    {
        using var test = new TestWorld();
        var client = test.Connect();
        client.Request("user_reload");
        test.World.Database.PlannedDeletions.Schedule(int.Parse(client.UserId), test.Now.AddDays(7));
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
        Assert.Null(test.World.Database.Accounts.FindState(int.Parse(client.UserId)));
    }

    /// <summary>Hundreds of deletions may be due at once, and one of them may fail at every attempt. The others must not be delayed.</summary>
    [Fact]
    public void Planned_account_deletions_run_one_per_second_by_due_date_even_if_one_of_them_fails()
    {
        using var test = new TestWorld();
        var players = Enumerable.Range(0, 4).Select(_ =>
        {
            var client = test.Connect();
            client.Disconnect();
            return int.Parse(client.UserId);
        }).ToList();
        var store = test.World.Database;
        foreach (var (player, hours) in players.Zip([3, 1, 4, 2]))
            store.PlannedDeletions.Schedule(player, test.Now.AddHours(hours));
        store.Accounts.SaveState(players[1], "is damaged");
        test.World.Commit();
        test.Now = test.Now.AddHours(3.5);
        Assert.ThrowsAny<InvalidOperationException>(test.World.Tick);
        string AccountsAfterNextSecond()
        {
            test.Now = test.Now.AddSeconds(1);
            test.World.Tick();
            return string.Join(' ', players.Where(player => store.Accounts.FindState(player) is not null).Select(player => players.IndexOf(player)));
        }
        Assert.Equal(["0 1 2", "1 2", "1 2"], Enumerable.Range(0, 3).Select(_ => AccountsAfterNextSecond()));
    }

    [Fact]
    public void Deleting_an_account_removes_its_rows_from_every_table_with_a_player_column()
    {
        using var test = new TestWorld();
        var client = test.Connect();
        using var file = new SqliteConnection($"Data Source={test.File};Pooling=false");
        file.Open();
        Query($"create table later(player integer, lives text); insert into later values({client.UserId}, 'in Rome')");
        Assert.Equal("in Rome", Query("select lives from later"));
        client.Request("recoverable_account_used");
        Assert.Null(Query("select lives from later"));
        Assert.Null(Query($"select 1 from done where player = {client.UserId}"));

        object? Query(string sql) => new SqliteCommand(sql, file).ExecuteScalar();
    }

    [Fact]
    public void Chat_messages_of_deleted_players_disappear_even_from_clubs_they_had_left()
    {
        using var test = new TestWorld();
        var client = test.Connect();
        var mate = test.Connect();
        mate.Request("club_join", ("club_id", client.Request("club_create", ("club_name", "Owls"))["club_id"].Int));
        client.Request("club_chat", ("text", "I live in Rome"));
        client.Request("club_create", ("club_name", "Larks"));
        Assert.Contains(mate.Request("club_chats")["chats"], static line => line["data"]["data"].Text == "I live in Rome");
        client.Request("recoverable_account_used");
        Assert.DoesNotContain(mate.Request("club_chats")["chats"], static line => line["data"]["data"].Text == "I live in Rome");
    }

    [Fact]
    public void The_name_of_a_deleted_player_is_erased_from_the_data_file()
    {
        using var test = new TestWorld();
        var client = test.Connect();
        client.Request("settings_update", ("username", "Annabella"));
        test.Restart();
        Assert.Contains("Annabella", ReadDataFile());
        test.Connect(@as: client).Request("recoverable_account_used");
        test.Restart();
        Assert.DoesNotContain("Annabella", ReadDataFile());

        // Shares the file, as the server has it open.
        string ReadDataFile()
        {
            using var file = new StreamReader(new FileStream(test.File, FileMode.Open, FileAccess.Read, FileShare.ReadWrite), Encoding.Latin1);
            return file.ReadToEnd();
        }
    }
}
