using System.Runtime.CompilerServices;
using Microsoft.Data.Sqlite;
using Microsoft.Win32.SafeHandles;
using Morvane.World.Storage;
using SQLitePCL;

namespace Morvane.World.Tests;

public sealed class LockedFileTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("world").FullName;
    private readonly GameWorld _world;
    private DateTime _now = new(2026, 12, 22, 18, 0, 0, DateTimeKind.Utc);

    public LockedFileTests() => _world = new(new()
    {
        DataFile = GetPath("world.db"), SignatureSalt = TestClient.Salt, GrantsFreePurchases = true, Clock = () => _now, ReportError = static _ => { },
    });

    public void Dispose()
    {
        _world.Dispose();
        Directory.Delete(_folder, recursive: true);
    }

    private string GetPath(string file) => Path.Combine(_folder, file);

    /// <summary>Locks the data file. The server can't write it until the returned connection is disposed.</summary>
    private SqliteConnection LockDataFile()
    {
        var other = new SqliteConnection($"Data Source={GetPath("world.db")};Pooling=false");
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
    public void Servers_allow_backups_while_they_run_and_the_built_in_one_uses_no_shared_memory(bool isBuiltInServer)
    {
        using var world = new GameWorld(new() { DataFile = GetPath("other.db"), SignatureSalt = TestClient.Salt, IsBuiltInServer = isBuiltInServer });
        _ = new TestClient(world);
        Assert.Equal(!isBuiltInServer, File.Exists(GetPath("other.db-shm")));
        if (isBuiltInServer)
            return;
        using var other = new SqliteConnection($"Data Source={GetPath("other.db")};Pooling=false");
        other.Open();
        using var command = other.CreateCommand();
        command.CommandText = $"vacuum into '{GetPath("copy.db")}'; attach '{GetPath("copy.db")}' as copy; select count(*) from copy.player";
        Assert.Equal(1L, command.ExecuteScalar());
    }

    [Fact]
    public void Requests_are_not_confirmed_while_the_data_file_is_locked()
    {
        var player = new TestClient(_world);
        var received = new List<string>();
        var session = new Session(received.Add, static () => { });
        void Send(string request, int id, params (string, string)[] parameters) => _world.Process(session, Envelope.CreateMessage(request, id,
            parameters.Select(static one => KeyValuePair.Create(one.Item1, (string?)one.Item2)), default, TestClient.Salt));
        Send("user_auth", -1, ("user_id", player.UserId), ("access_token", player.Token));
        _world.Commit();
        received.Clear();
        using var other = LockDataFile();
        Send("iap_purchase", 1, ("item", "pack_coins_720"), ("external_id", "paid-1"), ("provider", "x"));
        _world.Commit();
        Assert.Empty(received);
    }

    [UnsafeAccessor(UnsafeAccessorKind.Field, Name = "_dataFile")]
    private static extern ref DataFile GetDataFile(GameWorld world);

    [UnsafeAccessor(UnsafeAccessorKind.Field, Name = "_logFile")]
    private static extern ref SafeFileHandle? GetLogFile(DataFile file);

    /// <summary>
    /// After a failed flush, a part of SQLite's log may never reach the disk. Everything behind that part would be ignored after a power failure.
    /// </summary>
    [Fact]
    public void After_a_failed_flush_all_changes_are_in_the_data_file_before_any_confirmation()
    {
        var player = new TestClient(_world);
        var dataFile = GetDataFile(_world);
        var log = GetLogFile(dataFile);
        // Flushing a file that isn't open fails, like flushing to a broken disk.
        GetLogFile(dataFile) = new SafeFileHandle(int.MaxValue, ownsHandle: false);
        Assert.ThrowsAny<IOException>(() => player.Request("golden_match"));
        GetLogFile(dataFile) = log;
        Assert.True(player.IsDisconnected);
        player = new TestClient(_world, @as: player);

        File.Copy(GetPath("world.db"), GetPath("without log.db"));
        using var rest = new GameWorld(new() { DataFile = GetPath("without log.db"), SignatureSalt = TestClient.Salt });
        Assert.Equal(6, new TestClient(rest, @as: player).Request("user_reload")["coins"].Int);
    }

    [Fact]
    public void Chat_messages_reach_other_members_once_and_only_after_they_are_saved()
    {
        var owl = new TestClient(_world);
        var mate = new TestClient(_world);
        var club = owl.Request("club_create", ("club_name", "Owls"), ("join_type", "anyone"))["club_id"].Int;
        mate.Request("club_join", ("club_id", club));
        using (LockDataFile())
            Assert.False(owl.Request("club_chat", ("text", "Hello")).Exists);
        Assert.DoesNotContain(mate.PushMessages, static push => push.Contains("Hello"));
        new TestClient(_world, @as: owl).Request("club_chat", ("text", "Hello"));
        Assert.Single(mate.PushMessages, static push => push.Contains("Hello"));
    }

    /// <summary>Otherwise, a single damaged club would silence all others, and old data would never be deleted.</summary>
    [Theory]
    [InlineData(raw.SQLITE_CORRUPT, true)]
    [InlineData(raw.SQLITE_IOERR, true)]
    [InlineData(raw.SQLITE_BUSY, false)]
    public void Periodic_work_continues_if_a_part_of_the_data_file_is_damaged_but_not_if_the_file_is_locked(int errorCode, bool continues) =>
        Assert.Equal(continues, _world.RunIndependentTransaction(() => throw new SqliteException("test", errorCode)));

    [Fact]
    public void Messages_of_simulated_members_are_sent_after_the_data_file_was_locked()
    {
        var client = new TestClient(_world);
        var club = client.Request("club_list")["clubs"].Where(static club => club["join_type"].Text == "anyone").MaxBy(static club => club["member_count"].Int);
        client.Request("club_join", ("club_id", club["club_id"].Int));
        Tick();
        // On the next day, the server also has to save that the player is still online.
        _now += TimeSpan.FromDays(1);
        using (LockDataFile())
            Tick();
        Assert.Empty(client.PushMessages);
        _now += TimeSpan.FromSeconds(1);
        Tick();
        Assert.NotEmpty(client.PushMessages);

        void Tick()
        {
            _world.Tick();
            _world.Commit();
        }
    }
}
