using System.Runtime.CompilerServices;
using Microsoft.Data.Sqlite;
using Microsoft.Win32.SafeHandles;

namespace Morvane.World.Tests;

public sealed class LockedFileTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("world").FullName;
    private readonly GameWorld _world;

    public LockedFileTests() =>
        _world = new(new() { DataFile = InFolder("world.db"), Salt = TestClient.Salt, GrantsFreePurchases = true, Report = static _ => { } });

    public void Dispose()
    {
        _world.Dispose();
        Directory.Delete(_folder, recursive: true);
    }

    private string InFolder(string file) => Path.Combine(_folder, file);

    /// <summary>Locks the data file. The server can't write it until the returned connection is disposed.</summary>
    private SqliteConnection Lock()
    {
        var other = new SqliteConnection($"Data Source={InFolder("world.db")};Pooling=false");
        other.Open();
        using var command = other.CreateCommand();
        command.CommandText = "begin immediate; create table if not exists note(a)";
        command.ExecuteNonQuery();
        return other;
    }

    /// <summary>
    /// Backups of an open database need SQLite's shared memory file. The built-in server doesn't use one: if the disk is full, the system can kill
    /// processes with such a file.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Servers_allow_backups_while_they_run_and_the_built_in_one_uses_no_shared_memory(bool atHome)
    {
        using var world = new GameWorld(new() { DataFile = InFolder("other.db"), Salt = TestClient.Salt, IsBuiltInServer = atHome });
        _ = new TestClient(world);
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
    public void Requests_are_not_confirmed_while_the_data_file_is_locked()
    {
        var player = new TestClient(_world);
        var received = new List<string>();
        var visit = new Session(received.Add, static () => { });
        void Send(string request, int id, params (string, string)[] parameters) => _world.Process(visit, Envelope.CreateMessage(request, id,
            parameters.Select(static one => KeyValuePair.Create(one.Item1, (string?)one.Item2)), default, TestClient.Salt));
        Send("user_auth", -1, ("user_id", player.UserId), ("access_token", player.Token));
        _world.Commit();
        received.Clear();
        using var other = Lock();
        Send("iap_purchase", 1, ("item", "pack_coins_720"), ("external_id", "paid-1"), ("provider", "x"));
        _world.Commit();
        Assert.Empty(received);
    }

    [UnsafeAccessor(UnsafeAccessorKind.Field, Name = "_logFile")]
    private static extern ref SafeFileHandle? LogOf(Store store);

    /// <summary>
    /// After a failed flush, a part of SQLite's log may never reach the disk. Everything behind that part would be ignored after a power failure.
    /// </summary>
    [Fact]
    public void After_a_failed_flush_all_changes_are_in_the_data_file_before_any_confirmation()
    {
        var player = new TestClient(_world);
        var log = LogOf(_world.Store);
        // Flushing a file that isn't open fails, like flushing to a broken disk.
        LogOf(_world.Store) = new SafeFileHandle(int.MaxValue, ownsHandle: false);
        Assert.ThrowsAny<IOException>(() => player.Request("golden_match"));
        LogOf(_world.Store) = log;
        Assert.True(player.IsDisconnected);
        player = new TestClient(_world, @as: player);

        File.Copy(InFolder("world.db"), InFolder("without log.db"));
        using var rest = new GameWorld(new() { DataFile = InFolder("without log.db"), Salt = TestClient.Salt });
        Assert.Equal(6, new TestClient(rest, @as: player).Request("user_reload")["coins"].Int);
    }

    [Fact]
    public void Chat_messages_reach_other_members_once_and_only_after_they_are_saved()
    {
        var (owl, mate) = (new TestClient(_world), new TestClient(_world));
        var club = owl.Request("club_create", ("club_name", "Owls"), ("join_type", "anyone"))["club_id"].Int;
        mate.Request("club_join", ("club_id", club));
        using (Lock())
            Assert.False(owl.Request("club_chat", ("text", "Hello")).Exists);
        Assert.DoesNotContain(mate.Pushes, static push => push.Contains("Hello"));
        new TestClient(_world, @as: owl).Request("club_chat", ("text", "Hello"));
        Assert.Single(mate.Pushes, static push => push.Contains("Hello"));
    }
}
