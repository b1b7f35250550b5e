/*
 * Checks that files, preferences, secrets and logs in a home folder survive restarts, interrupted
 * saves, locked files and disk errors. Each test has its own temporary folder, which Dispose
 * deletes after the apps of the test are closed. Changes are visible through the app at once but
 * reach the disk with a step or when the app is disposed, so tests compare both views. Starting
 * another app on the same folder plays the part of a restart, in which a journal left behind is
 * applied.
 */
using System.Runtime.ExceptionServices;
using System.Text;

namespace Morvane.Engine.Tests;

public sealed class StorageTests : IDisposable
{
    private readonly string _homeFolder = Directory.CreateTempSubdirectory("storage-").FullName;

    public void Dispose() => Directory.Delete(_homeFolder, true);

    /// <summary>
    /// The tests that look at the disk right after a step need the simulated start time. Without
    /// one, saving runs in the background.
    /// </summary>
    private App Start(bool isSimulated = true) =>
        new(new AppOptions { Name = "test", Home = _homeFolder, SimulatedStartTime = isSimulated ? TestApp.Morning : null });

    [Fact]
    public void Home_folders_of_older_versions_are_migrated_once_and_newer_ones_are_rejected()
    {
        App Start(params Action<Storage>[] steps) =>
            new(new AppOptions { Name = "test", Home = _homeFolder, SimulatedStartTime = TestApp.Morning, Migrations = steps });
        static void Add(Storage storage, string text) => storage.Files.Append("done", text);
        Action<Storage> first = storage => Add(storage, "1"), second = storage => Add(storage, "2");
        // A new folder starts without steps, the second start runs the first step, the third runs
        // just the second one, and the fourth runs none. The file would contain more than 12 if a
        // step were repeated.
        foreach (var steps in (Action<Storage>[][])[[], [first], [first, second], [first, second]])
            using (var app = Start(steps))
                app.Step(0.01f);
        Assert.Equal("12", File.ReadAllText($"{_homeFolder}/files/done"));
        // Two steps have been applied to the folder, but this app knows one, so it must refuse to
        // start and name the folder.
        Assert.Contains(_homeFolder, Assert.Throws<CannotStartException>(() => Start(first)).Message);
    }

    [Fact]
    public void Written_files_can_be_read_at_once_and_are_on_disk_after_the_frame()
    {
        using var app = Start();
        Assert.Equal("", app.Files.ReadText("Data/none.json"));
        app.Files.Write("Data/b.json", "é");
        app.Files.Append("Data/b.json", "1");
        // A leading slash and backslashes are accepted and lead to the same file as Data/a.json.
        app.Files.Write("/Data\\a.json", "a");
        app.Files.Write("Data/Deep/c.json", "c");
        // The list is sorted and holds the files directly in the folder, so the one in Deep is
        // missing.
        Assert.Equal(["a.json", "b.json"], app.Files.List("Data"));
        Assert.False(File.Exists($"{_homeFolder}/files/Data/a.json"));
        app.Step(0.01f);
        app.Files.Append("Data/b.json", "2");
        // The last append is still pending while the rest is on disk, and reading has to join
        // them. The size counts UTF-8 bytes: two for é and one for each digit.
        Assert.Equal(("é12", 4), (app.Files.ReadText("Data/b.json"), app.Files.GetSize("Data/b.json")));
        app.Step(0.01f);
        Assert.Equal("é12", File.ReadAllText($"{_homeFolder}/files/Data/b.json"));

        app.Files.Delete("Data/a.json");
        // The deletion shows at once, although the file stays on disk until the next step.
        Assert.Equal((false, "", "b.json"), (app.Files.Exists("Data/a.json"), app.Files.ReadText("Data/a.json"), app.Files.List("Data").Single()));
        app.Files.DeleteFolder("Data");
        app.Step(0.01f);
        Assert.False(Directory.Exists($"{_homeFolder}/files/Data"));
    }

    [Fact]
    public void Foreign_files_with_invalid_names_are_not_listed()
    {
        Assert.SkipWhen(OperatingSystem.IsWindows(), "Windows doesn't allow such file names");
        using var app = Start();
        app.Files.Write("Data/a.json", "a");
        app.Step(0.01f);
        // Written past the app, which would reject such a name, and therefore something that
        // listing has to cope with.
        File.WriteAllText($"{_homeFolder}/files/Data/a: copy", "");
        Assert.Equal(("Data/a.json", "a.json"), (app.Files.AllNames.Single(), app.Files.List("Data").Single()));
    }

    /// <summary>
    /// The rules of all systems apply on each of them. Names that Windows reserves, like con.json
    /// and lpt1, are rejected with or without an extension, but com0x merely resembles one. Parts
    /// that end in a space, control characters, drive letters and steps to a parent folder are
    /// rejected too.
    /// </summary>
    [Theory]
    [InlineData("Data/player_info.qdrz", true)]
    [InlineData("…/com0x/클럽 1.png", true)]
    [InlineData("", false)]
    [InlineData("../key", false)]
    [InlineData("Data\\..\\..\\key", false)]
    [InlineData("C:/x", false)]
    [InlineData("Data/con.json", false)]
    [InlineData("lpt1", false)]
    [InlineData("a /b", false)]
    [InlineData("a\n", false)]
    public void File_names_that_are_unsafe_or_invalid_on_any_system_are_rejected(string name, bool valid)
    {
        using var app = Start();
        Assert.Equal(valid, Files.IsValidName(name));
        // Write has to agree with IsValidName: it throws an ArgumentException for exactly the
        // names that the check rejects.
        Assert.Equal(!valid, Record.Exception(() => app.Files.Write(name, "")) is ArgumentException);
    }

    [Fact]
    public void Text_appended_in_the_same_frame_follows_the_last_written_content()
    {
        using var app = Start();
        app.Files.Append("log", "old");
        // Replaces the pending text as well, so "old" must not come back when the later appends
        // are joined.
        app.Files.Write("log", "a");
        for (var i = 0; i < 3; i++)
            app.Files.Append("log", "b");
        Assert.Equal("abbb", app.Files.ReadText("log"));
        app.Files.Append("log", "c");
        app.Step(0.01f);
        Assert.Equal("abbbc", File.ReadAllText(Path.Combine(_homeFolder, "files", "log")));
    }

    [Fact]
    public void Preferences_are_kept_after_a_restart()
    {
        // No step is run here, so the values reach the disk through the disposal of the app.
        using (var app = Start())
        {
            app.Preferences.Set("int", -3);
            app.Preferences.Set("float", 0.1f);
            app.Preferences.Set("text", "{\"a\":1}");
            app.Preferences.Set("gone", 1);
            app.Preferences.Delete("gone");
        }
        using var restarted = Start();
        var kept = restarted.Preferences;
        // The default of 7 is returned for the deleted key, which shows that its value of 1 is
        // gone and not just hidden from HasKey.
        Assert.Equal((-3, 0.1f, "{\"a\":1}", false, 7),
            (kept.GetInt("int"), kept.GetFloat("float"), kept.GetText("text"), kept.HasKey("gone"), kept.GetInt("gone", 7)));
        kept.DeleteAll();
        restarted.Step(0.01f);
        Assert.Equal("{}", File.ReadAllText($"{_homeFolder}/preferences.json"));
    }

    /// <summary>The process may be killed while it writes the journal, after any byte, or later, after it has updated any number of files.</summary>
    [Fact]
    public void The_changes_of_an_interrupted_frame_are_saved_completely_or_not_at_all()
    {
        // One change of each kind: a replaced file, a deleted one (null content), text appended at
        // offset 1, a new file and the preferences.
        Dictionary<string, FileChange> changes = new()
        {
            ["files/a"] = new("new"u8.ToArray()),
            ["files/deleted"] = new(null),
            ["files/log"] = new("2"u8.ToArray(), 1),
            ["files/made"] = new("new"u8.ToArray()),
            ["preferences.json"] = new("{\"n\":\"2\"}"u8.ToArray()),
        };
        var first = FileChange.Serialize(changes);
        // The second frame appends at offset 2, directly after the "12" that the first frame
        // leaves in the log.
        var second = FileChange.Serialize(new() { ["files/log"] = new("3"u8.ToArray(), 2), ["files/a"] = new("newer"u8.ToArray()) });
        byte[] log = [.. first.Span, .. second.Span];
        // Cuts the journal after every possible byte. Files can have been updated only once the
        // journal holds the whole first frame, so the inner loop runs from 0 to 5 written files at
        // that length and just once, with none, at the others.
        for (var journalLength = 0; journalLength <= log.Length; journalLength++)
            for (var writtenFileCount = 0; writtenFileCount <= (journalLength == first.Length ? changes.Count : 0); writtenFileCount++)
            {
                // Each round starts from the same old state, so the results of the round before
                // have to be overwritten and the new file deleted.
                Directory.CreateDirectory($"{_homeFolder}/files");
                foreach (var file in new[] { "files/a", "files/deleted", "files/log", "preferences.json" })
                    File.WriteAllText($"{_homeFolder}/{file}", file == "preferences.json" ? "{\"n\":\"1\"}" : "1");
                File.Delete($"{_homeFolder}/files/made");
                // Does what the app would have done before it was killed. The log then already
                // contains "12", and applying the journal again must not make it "122", which is
                // why an append carries its offset.
                foreach (var (path, change) in changes.Take(writtenFileCount))
                    if (change.Content is null)
                        File.Delete($"{_homeFolder}/{path}");
                    else
                        File.WriteAllText($"{_homeFolder}/{path}", (change.Offset > 0 ? "1" : "") + Encoding.UTF8.GetString(change.Content));
                File.WriteAllBytes($"{_homeFolder}/journal", log[..journalLength]);

                using var app = Start();
                var state = string.Join(' ', app.Files.List().Select(name => name + ":" + app.Files.ReadText(name))) + " n:" + app.Preferences.GetInt("n");
                // An incomplete first frame leaves everything old. A complete one is applied as a
                // whole, while a partial second frame after it is ignored. With the entire
                // journal, both frames count.
                Assert.Equal(journalLength < first.Length ? "a:1 deleted:1 log:1 n:1"
                    : journalLength < log.Length ? "a:new log:12 made:new n:2"
                    : "a:newer log:123 made:new n:2", state);
            }
    }

    [Fact]
    public void Files_read_during_a_background_save_are_never_outdated()
    {
        var text = "";
        using (var app = Start(isSimulated: false))
            for (var i = 0; i < 300; i++)
            {
                app.Files.Append("log", i + "\n");
                app.Files.Write("number", $"{i}");
                app.Preferences.Set("number", i);
                // Stepping in every third round lets the reads meet changes that are pending,
                // being saved or already on disk.
                if (i % 3 == 0)
                    app.Step(0);
                text += i + "\n";
                // The text consists of ASCII characters, so its length equals the size in bytes.
                Assert.Equal((text, $"{i}", text.Length), (app.Files.ReadText("log"), app.Files.ReadText("number"), app.Files.GetSize("log")));
            }
        using var restarted = Start();
        Assert.Equal((text, "299", 299), (restarted.Files.ReadText("log"), restarted.Files.ReadText("number"), restarted.Preferences.GetInt("number")));
        // An empty journal shows that no change is left to be applied at the next start.
        Assert.Equal(0, new FileInfo($"{_homeFolder}/journal").Length);
    }

    [Fact]
    public void A_file_that_cannot_be_written_is_reported_and_does_not_block_other_files()
    {
        using var app = Start();
        var errors = new List<Exception>();
        app.Failed += errors.Add;
        app.Files.Write("a", "a");
        app.Step(0.01f);
        // The name a belongs to a file on disk, so no folder can be made for a/b and this change
        // can't be written.
        app.Files.Write("a/b", "b");
        app.Files.Write("c", "c");
        app.Step(0.01f);
        app.Step(0.01f);
        // The blocked change is still waiting in the second step, but the error is reported once.
        Assert.Single(errors);
        Assert.Equal("c", File.ReadAllText($"{_homeFolder}/files/c"));
        // With the file a gone, nothing stands in the way of the folder any more.
        app.Files.Delete("a");
        app.Step(0.01f);
        Assert.Equal("b", app.Files.ReadText("a/b"));
    }

    [Fact]
    public void Changes_that_could_not_be_saved_are_written_as_soon_as_the_disk_allows_it()
    {
        var obstacle = $"{_homeFolder}/disk";
        // A file where the parent of the home folder would have to be keeps the folder from being
        // created until the file is deleted.
        File.WriteAllText(obstacle, "");
        var options = new AppOptions { Name = "test", Home = $"{obstacle}/home", SimulatedStartTime = TestApp.Morning };
        using (var app = new App(options))
        {
            var savingStates = new List<bool>();
            // Notes true when saving works again and false when it starts to fail.
            app.Storage.SaveErrorChanged += () => savingStates.Add(app.Storage.SaveError is null);
            var kept = new List<bool>();
            app.Files.Write("a", "1");
            app.Storage.RunAfterCommit(error => kept.Add(error is null));
            app.Step(0.01f);
            app.Files.Append("a", "2");
            app.Preferences.Set("n", 2);
            app.Run(2);
            // Two seconds of failing saves raise no further event, and the app still returns the
            // unsaved content.
            Assert.Equal(("12", false), (app.Files.ReadText("a"), savingStates.Single()));
            File.Delete(obstacle);
            app.Run(2);
            app.Storage.RunAfterCommit(error => kept.Add(error is null));
            // The first callback was called once, with the error of its own commit, and not again
            // after the recovery. The second one waits for the next step.
            Assert.Equal([false], kept);
            app.Step(0.01f);
            Assert.Equal([false, true], kept);
            Assert.Equal([false, true], savingStates);
        }
        using var restarted = new App(options);
        Assert.Equal(("12", 2), (restarted.Files.ReadText("a"), restarted.Preferences.GetInt("n")));
    }

    [Fact]
    public void An_unreadable_file_counts_as_missing_and_is_never_overwritten()
    {
        Directory.CreateDirectory($"{_homeFolder}/files/folder");
        File.WriteAllText($"{_homeFolder}/files/held", "old");
        // The app is declared last and so disposed first, while the file is still locked. Its
        // final save therefore can't replace the old content either.
        using (File.Open($"{_homeFolder}/files/held", FileMode.Open, FileAccess.ReadWrite, FileShare.None))
        using (var app = Start())
        {
            var errors = new List<Exception>();
            app.Failed += errors.Add;
            foreach (var name in new[] { "held", "folder" })
            {
                Assert.Equal("", app.Files.ReadText(name));
                app.Files.Write(name, "new");
                app.Step(0.01f);
                app.Files.Append(name, "er");
                app.Step(0.01f);
                // The content can't be saved, but it is kept in memory, so appending continues
                // from "new" and not from the empty text that was read first.
                Assert.Equal("newer", app.Files.ReadText(name));
            }
            // One error for each name, although each was changed twice.
            Assert.Equal(2, errors.Count);
            // This lets the game warn the player that not everything will be saved.
            Assert.NotNull(app.Storage.SaveError);
        }
        using var restarted = Start();
        // The new text must not come back through the journal either, because the app had never
        // seen the old content that it would replace.
        Assert.Equal("old", restarted.Files.ReadText("held"));
    }

    [Fact]
    public void Reading_a_temporarily_locked_file_is_retried()
    {
        Directory.CreateDirectory($"{_homeFolder}/files");
        File.WriteAllText($"{_homeFolder}/files/copied", "old");
        var lockedFile = File.Open($"{_homeFolder}/files/copied", FileMode.Open, FileAccess.ReadWrite, FileShare.None);
        var readingThreadId = Environment.CurrentManagedThreadId;
        using (var app = Start())
        {
            // This event is raised when an exception is thrown, before it is caught. The handler
            // can thus release the lock between the failed attempt to read and the next one.
            AppDomain.CurrentDomain.FirstChanceException += CloseFile;
            Assert.Equal("old", app.Files.ReadText("copied"));
            AppDomain.CurrentDomain.FirstChanceException -= CloseFile;
            app.Files.Append("copied", ", new");
        }
        // CanRead is false only after the handler has closed the file, which proves that the first
        // attempt really failed.
        Assert.Equal((false, "old, new"), (lockedFile.CanRead, File.ReadAllText($"{_homeFolder}/files/copied")));

        void CloseFile(object? sender, FirstChanceExceptionEventArgs exceptionEvent)
        {
            // The event covers all threads of the process, so exceptions from elsewhere must not
            // release the lock too early.
            if (exceptionEvent.Exception is IOException && Environment.CurrentManagedThreadId == readingThreadId)
                lockedFile.Dispose();
        }
    }

    [Fact]
    public void The_journal_stays_small_while_a_file_cannot_be_written()
    {
        using (var app = Start())
        {
            app.Failed += _ => { };
            app.Files.Write("a", "a");
            app.Step(0.01f);
            // Can't be written while a is a file, so this change has to stay in the journal.
            app.Files.Write("a/b", "blocked");
            for (var i = 0; i < 40; i++)
            {
                app.Files.Write("large", new byte[100_000]);
                app.Step(0.01f);
            }
            // The 40 writes add up to 4,000,000 bytes, so the journal has to drop saved changes as
            // it goes. It can't be empty, because the blocked one is still in it.
            Assert.InRange(new FileInfo($"{_homeFolder}/journal").Length, 1, 1_200_000);
        }
        // Once the obstacle is removed, the next start can write the blocked change from the
        // journal.
        File.Delete($"{_homeFolder}/files/a");
        using var restarted = Start();
        Assert.Equal(("blocked", 100_000), (restarted.Files.ReadText("a/b"), restarted.Files.GetSize("large")));
    }

    [Fact]
    public void A_home_folder_can_be_used_by_only_one_program_at_a_time()
    {
        using (var app = Start())
        using (var other = Start())
        {
            app.Preferences.Set("a", 1);
            // Starting a second app on the folder is allowed. The conflict shows when that app
            // makes a change, and the value of the first one is kept.
            Assert.Throws<HomeFolderInUseException>(() => other.Preferences.Set("a", 2));
        }
        // On Windows, the program must also start while a virus scanner reads the journal. On other systems, scanners don't lock the files that they
        // read. This test can't simulate them there, because .NET does lock such files.
        using var scanner = OperatingSystem.IsWindows() ? File.Open($"{_homeFolder}/journal", FileMode.Open, FileAccess.Read, FileShare.ReadWrite) : null;
        using var restarted = Start();
        Assert.Equal(1, restarted.Preferences.GetInt("a"));
    }

    [Fact]
    public void Secrets_can_be_decrypted_as_long_as_one_copy_of_the_key_exists()
    {
        string secret;
        using (var app = Start())
        {
            secret = app.Secrets.Protect("token é");
            // Protecting the same text twice gives different results, so equal secrets can't be
            // recognized by comparing them.
            Assert.NotEqual(secret, app.Secrets.Protect("token é"));
            Assert.DoesNotContain("token", secret);
        }
        using (var app = Start())
        {
            Assert.True(app.Secrets.TryUnprotect(secret, out var plain));
            Assert.Equal("token é", plain);
            Assert.False(app.Secrets.TryUnprotect("token é", out _));
            Assert.False(app.Secrets.TryUnprotect("aes-gcm:AAAA", out _));
            // Replaces one character at a time with a different one, including those of the
            // prefix. None of these variants may be accepted.
            for (var i = 0; i < secret.Length; i++)
                Assert.False(app.Secrets.TryUnprotect(secret[..i] + (secret[i] == 'A' ? 'B' : 'A') + secret[(i + 1)..], out _));
        }
        if (!OperatingSystem.IsWindows())
            foreach (var file in new[] { "key", "key.copy", "journal" })
                Assert.Equal(UnixFileMode.UserRead | UnixFileMode.UserWrite, File.GetUnixFileMode($"{_homeFolder}/{file}"));
        // Damages one copy of the key after the other. The first start has to restore the key from
        // its copy, or the second round would leave two damaged files and the secret would be
        // lost.
        foreach (var damaged in new[] { "key", "key.copy" })
        {
            var bytes = File.ReadAllBytes($"{_homeFolder}/{damaged}");
            // Changes the byte whatever its value, since 255 wraps round to 0.
            bytes[5]++;
            File.WriteAllBytes($"{_homeFolder}/{damaged}", bytes);
            using var repairedApp = Start();
            Assert.True(repairedApp.Secrets.TryUnprotect(secret, out _));
        }
        File.Delete($"{_homeFolder}/key");
        File.Delete($"{_homeFolder}/key.copy");
        using var appWithoutKey = Start();
        Assert.False(appWithoutKey.Secrets.TryUnprotect(secret, out _));
        // Without both files the app makes a new key, which can't open the old secret but works
        // for new ones, even for an empty text.
        Assert.True(appWithoutKey.Secrets.TryUnprotect(appWithoutKey.Secrets.Protect(""), out _));
    }

    [Fact]
    public void A_full_log_file_is_kept_and_a_new_one_is_started()
    {
        var path = _homeFolder + "/small/a.log";
        using (var log = new LogFile(path, maxBytes: 10))
            foreach (var line in new[] { "first line", "second line", "third line" })
                Assert.True(log.Write(line));
        // Each line with its line break is longer than 10 bytes, so each one fills a file. Just
        // one previous file is kept, and the first line is lost with the third.
        Assert.Equal(("third line\n", "second line\n"), (File.ReadAllText(path), File.ReadAllText(LogFile.GetPreviousLogPath(path))));
    }

    [Fact]
    public void A_full_log_file_is_continued_until_it_can_be_renamed()
    {
        var path = _homeFolder + "/a.log";
        var previousPath = LogFile.GetPreviousLogPath(path);
        using var log = new LogFile(path, maxBytes: 3);
        // A folder with this name can't be replaced, like a file that another program has locked.
        Directory.CreateDirectory(previousPath);
        foreach (var line in new[] { "first", "second", "third", "fourth" })
            Assert.True(log.Write(line));
        // Each line exceeds the limit of 3 bytes, but while the rename fails, the lines go on into
        // the same file and none is lost.
        Assert.Equal(["first", "second", "third", "fourth"], File.ReadAllLines(path));
        Directory.Delete(previousPath);
        Assert.True(log.Write("fifth"));
        // The first write after the obstacle is gone moves the four lines to the previous file and
        // starts a new one.
        Assert.Equal((4, "fifth\n"), (File.ReadAllLines(previousPath).Length, File.ReadAllText(path)));
    }
}
