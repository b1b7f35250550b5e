using System.Runtime.CompilerServices;
using Microsoft.Data.Sqlite;
using Microsoft.Win32.SafeHandles;

namespace Morvane.World.Tests;

public sealed class LockedFileTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("world").FullName;
    private readonly GameWorld _world;

    public LockedFileTests() =>
        _world = new(new() { DataFile = InFolder("world.db"), Salt = Guest.Salt, PlayMoney = true, Report = static _ => { } });

    public void Dispose()
    {
        _world.Dispose();
        Directory.Delete(_folder, recursive: true);
    }

    private string InFolder(string file) => Path.Combine(_folder, file);

    /// <summary>Nothing can be written until this is disposed.</summary>
    private SqliteConnection Lock()
    {
        var other = new SqliteConnection($"Data Source={InFolder("world.db")};Pooling=false");
        other.Open();
        using var command = other.CreateCommand();
        command.CommandText = "begin immediate; create table if not exists note(a)";
        command.ExecuteNonQuery();
        return other;
    }

    /// <summary>A full disk can end who shares a file with other programs.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_server_can_be_copied_while_it_runs_and_the_game_shares_nothing(bool atHome)
    {
        using var world = new GameWorld(new() { DataFile = InFolder("other.db"), Salt = Guest.Salt, AtHome = atHome });
        _ = new Guest(world);
        Assert.Equal(!atHome, File.Exists(InFolder("other.db-shm")));
        if (atHome)
            return;
        using var other = new SqliteConnection($"Data Source={InFolder("other.db")};Pooling=false");
        other.Open();
        using var command = other.CreateCommand();
        command.CommandText = $"vacuum into '{InFolder("copy.db")}'; attach '{InFolder("copy.db")}' as copy; select count(*) from copy.player";
        Assert.Equal(1L, command.ExecuteScalar());
    }

    [Fact]
    public void What_could_not_be_written_is_not_told_as_done()
    {
        var player = new Guest(_world);
        var heard = new List<string>();
        var visit = new Visit(heard.Add, static () => { });
        void Say(string request, int id, params (string, string)[] parameters) => _world.Take(visit,
            Envelope.Write(request, id, parameters.Select(static one => KeyValuePair.Create(one.Item1, (string?)one.Item2)), default, Guest.Salt));
        Say("user_auth", -1, ("user_id", player.UserId), ("access_token", player.Token));
        _world.Commit();
        heard.Clear();
        using var other = Lock();
        Say("iap_purchase", 1, ("item", "pack_coins_720"), ("external_id", "paid-1"), ("provider", "x"));
        _world.Commit();
        Assert.Empty(heard);
    }

    [UnsafeAccessor(UnsafeAccessorKind.Field, Name = "_log")]
    private static extern ref SafeFileHandle? LogOf(Store store);

    /// <summary>What the log holds may never reach the disk then, and nothing that follows in it would count.</summary>
    [Fact]
    public void After_a_failed_flush_the_file_itself_has_all_before_anything_is_told_as_done()
    {
        var player = new Guest(_world);
        var log = LogOf(_world.Store);
        // Nothing is open there, which fails like a broken disk.
        LogOf(_world.Store) = new SafeFileHandle(int.MaxValue, ownsHandle: false);
        Assert.ThrowsAny<IOException>(() => player.Ask("golden_match"));
        LogOf(_world.Store) = log;
        Assert.True(player.IsSentAway);
        player = new Guest(_world, @as: player);

        File.Copy(InFolder("world.db"), InFolder("without log.db"));
        using var rest = new GameWorld(new() { DataFile = InFolder("without log.db"), Salt = Guest.Salt });
        Assert.Equal(6, new Guest(rest, @as: player).Ask("user_reload")["coins"].Int);
    }

    [Fact]
    public void Others_hear_a_line_once_it_is_written_and_not_before()
    {
        var (owl, mate) = (new Guest(_world), new Guest(_world));
        var club = owl.Ask("club_create", ("club_name", "Owls"), ("join_type", "anyone"))["club_id"].Int;
        mate.Ask("club_join", ("club_id", club));
        using (Lock())
            Assert.False(owl.Ask("club_chat", ("text", "Hello")).Exists);
        Assert.DoesNotContain(mate.Pushes, static push => push.Contains("Hello"));
        new Guest(_world, @as: owl).Ask("club_chat", ("text", "Hello"));
        Assert.Single(mate.Pushes, static push => push.Contains("Hello"));
    }
}
