using Microsoft.Data.Sqlite;

namespace Morvane.World.Tests;

public sealed class LockedFileTests
{
    [Fact]
    public void What_could_not_be_written_is_not_told_as_done()
    {
        var path = Path.Combine(Directory.CreateTempSubdirectory("world").FullName, "world.db");
        using var world = new GameWorld(new() { DataFile = path, Salt = Guest.Salt, PlayMoney = true, Report = static _ => { } });
        var player = new Guest(world);
        var heard = new List<string>();
        var visit = new Visit(heard.Add, static () => { });
        void Say(string request, int id, params (string, string)[] parameters) => world.Take(visit,
            Envelope.Write(request, id, parameters.Select(static one => KeyValuePair.Create(one.Item1, (string?)one.Item2)), default, Guest.Salt));
        Say("user_auth", -1, ("user_id", player.UserId), ("access_token", player.Token));
        world.Commit();
        heard.Clear();
        using var other = new SqliteConnection($"Data Source={path};Pooling=false");
        other.Open();
        using var command = other.CreateCommand();
        command.CommandText = "begin immediate; create table if not exists note(a)";
        command.ExecuteNonQuery();
        Say("iap_purchase", 1, ("item", "pack_coins_720"), ("external_id", "paid-1"), ("provider", "x"));
        world.Commit();
        Assert.Empty(heard);
    }
}
