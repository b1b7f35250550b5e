using System.Globalization;

namespace Morvane.Engine.Tests;

public class DeviceTests
{
    private static App Start(string culture) =>
        new(new AppOptions { Name = "test", SimulatedStartTime = TestApp.Morning, Language = CultureInfo.GetCultureInfo(culture) });

    [Theory]
    [InlineData("de-CH", "CH")]
    [InlineData("sv", null)]
    [InlineData("", null)]
    public void The_users_region_is_known_although_numbers_are_formatted_invariantly(string culture, string? region)
    {
        using var app = Start(culture);
        Assert.Equal(region, app.Device.Region?.TwoLetterISORegionName);
        Assert.Equal("1.5", 1.5.ToString());
    }

    [Theory]
    [InlineData("https://example.org/a?b=c", true)]
    [InlineData("http://example.org", true)]
    [InlineData("file:///etc/passwd", false)]
    [InlineData("javascript:alert(1)", false)]
    [InlineData("example.org", false)]
    public void OpenLink_opens_only_web_addresses(string address, bool opened)
    {
        using var app = Start("");
        Assert.Equal(opened, app.Device.OpenLink(address));
        Assert.Equal(opened ? address : null, app.Device.LastOpenedLink);
    }

    [Fact]
    public void A_double_click_opens_a_page_once_and_a_later_click_opens_it_again()
    {
        using var app = Start("");
        var page = Path.Combine(app.Storage.Home, "pages", "data.html");
        app.Device.ShowPage("data", "first");
        app.Step(0.2f);
        app.Device.ShowPage("data", "second");
        Assert.Equal("first", File.ReadAllText(page));
        app.Step(0.4f);
        app.Device.ShowPage("data", "third");
        Assert.Equal("third", File.ReadAllText(page));
    }

    [Fact]
    public void A_page_file_is_private_even_if_it_replaces_a_public_one()
    {
        using var app = Start("");
        var page = Path.Combine(app.Storage.Home, "pages", "data.html");
        Directory.CreateDirectory(Path.GetDirectoryName(page)!);
        File.WriteAllText(page, "an earlier one, which was longer");
        Assert.True(app.Device.ShowPage("data", "<p>é"));
        Assert.Equal("<p>é", File.ReadAllText(page));
        if (!OperatingSystem.IsWindows())
            Assert.Equal(UnixFileMode.UserRead | UnixFileMode.UserWrite, File.GetUnixFileMode(page));
    }

    [Fact]
    public void A_page_that_cannot_be_written_leaves_no_files_behind()
    {
        using var app = Start("");
        var page = Path.Combine(app.Storage.Home, "pages", "data.html");
        Directory.CreateDirectory(page);
        Assert.True(Record.Exception(() => app.Device.ShowPage("data", "text")) is IOException or UnauthorizedAccessException);
        Assert.Equal([page], Directory.GetFileSystemEntries(Path.GetDirectoryName(page)!));
        Assert.Null(app.Device.LastOpenedLink);
    }

    /// <summary>A shell script stands in for the browser.</summary>
    [Fact]
    public void On_Linux_a_page_is_opened_in_the_browser_and_deleted_afterwards()
    {
        if (!OperatingSystem.IsLinux())
            return;
        var folder = Directory.CreateTempSubdirectory("it's a \"browser\" ").FullName;
        var path = Environment.GetEnvironmentVariable("PATH");
        var page = Path.Combine(folder, "a page.html");
        var seen = Path.Combine(folder, "seen");
        var browser = Path.Combine(folder, "xdg-open");
        File.WriteAllText(page, "read");
        File.WriteAllText(browser, "#!/bin/sh\ncp \"$1\" \"${0%/*}/seen\"");
        File.SetUnixFileMode(browser, UnixFileMode.UserRead | UnixFileMode.UserExecute);
        try
        {
            Environment.SetEnvironmentVariable("PATH", $"{folder}:{path}");
            Assert.True(TemporaryPage.Show(page, lifetimeSeconds: 1));
            for (var tries = 0; tries < 500 && File.Exists(page); tries++)
                Thread.Sleep(20);
            Assert.False(File.Exists(page));
            Assert.Equal("read", File.ReadAllText(seen));

            File.Delete(browser);
            File.WriteAllText(page, "unread");
            File.CreateSymbolicLink(Path.Combine(folder, "rm"), "/bin/rm");
            Environment.SetEnvironmentVariable("PATH", folder);
            Assert.False(TemporaryPage.Show(page));
            Assert.False(File.Exists(page));
        }
        finally
        {
            Environment.SetEnvironmentVariable("PATH", path);
            Directory.Delete(folder, recursive: true);
        }
    }

    [Fact]
    public void Only_old_temporary_pages_of_the_same_program_are_deleted()
    {
        var folder = Directory.CreateTempSubdirectory().FullName;
        try
        {
            (string Name, double Hours, bool Stays)[] files =
            [
                (Path.GetFileName(TemporaryPage.CreatePath("Test", "data")), 2, false),
                ($"{Path.GetFileName(TemporaryPage.CreatePath("Test", "data"))}.new", 2, false),
                (Path.GetFileName(TemporaryPage.CreatePath("Test", "data")), .5, true),
                (Path.GetFileName(TemporaryPage.CreatePath("Other", "data")), 2, true),
                ("Test-data-december.html", 2, true),
                ("Test-data.html", 2, true),
            ];
            foreach (var (name, hours, _) in files)
            {
                File.WriteAllText(Path.Combine(folder, name), "");
                File.SetLastWriteTimeUtc(Path.Combine(folder, name), DateTime.UtcNow.AddHours(-hours));
            }
            TemporaryPage.DeleteOldPages("Test", folder);
            Assert.Equal(files.Where(static file => file.Stays).Select(static file => file.Name).Order(),
                Directory.GetFiles(folder).Select(Path.GetFileName).Order());
            TemporaryPage.DeleteOldPages("Test", Path.Combine(folder, "not there"));
        }
        finally
        {
            Directory.Delete(folder, recursive: true);
        }
    }

    [Fact]
    public void The_device_id_is_created_once_and_replaced_if_its_file_is_damaged()
    {
        var folder = Directory.CreateTempSubdirectory();
        try
        {
            var inner = Path.Combine(folder.FullName, "not there yet");
            var id = DeviceId.ReadOrCreate(inner, "Test");
            Assert.Equal(id, DeviceId.ReadOrCreate(inner, "Test"));
            Assert.NotEqual(id, DeviceId.ReadOrCreate(inner, "Other"));
            var file = Path.Combine(inner, "test-device-id");
            if (!OperatingSystem.IsWindows())
            {
                File.SetUnixFileMode(file, (UnixFileMode)0b110_100_100);
                Assert.Equal(id, DeviceId.ReadOrCreate(inner, "Test"));
                Assert.Equal(UnixFileMode.UserRead | UnixFileMode.UserWrite, File.GetUnixFileMode(file));
            }
            File.WriteAllText(file, "");
            id = DeviceId.ReadOrCreate(inner, "Test");
            Assert.Equal(id, DeviceId.ReadOrCreate(inner, "Test"));
            Assert.Equal(2, Directory.GetFiles(inner).Length);
        }
        finally
        {
            folder.Delete(true);
        }
    }
}
